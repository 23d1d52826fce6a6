import { computed, shallowRef } from 'vue'
import { sameId } from '../../../common/ids'
import { readUnits } from '../../../common/user'
import type { BoundUnit } from '../../../types/units'
import { useAnswer } from '../../../composables/useAnswer'

/** Shops and houses. Nobody is there to take goods in a storage room. */
const takesGoods = [1, 3]

/**
 * Where a shop's order goes: one of the user's homes in the estates that the shop serves, in the shop's order of them.
 * It is the first one until the user chooses.
 */
export function useDeliveryAddress(estates = '') {
  const { answer: units, load } = useAnswer(() => readUnits(), { fresh: true })
  const places = computed(() => (units.value ?? []).filter(({ type }) => takesGoods.includes(Number(type))))
  const homes = computed(() => estates.split(',').flatMap((estate) => places.value.filter(({ hid }) => sameId(hid, estate))))
  const known = computed(() => units.value !== null)

  const chosen = shallowRef<BoundUnit>()
  const address = computed(() => chosen.value ?? homes.value[0])
  const choose = (home: BoundUnit) => (chosen.value = home)
  return { homes, known, load, address, choose }
}
