import { computed, ref, shallowRef, watchEffect } from 'vue'
import { $store } from '../common'
import { sameId } from '../common/ids'
import { readUnits } from '../common/user'
import { usePage } from '../platform/pages'
import type { BoundUnit } from '../types/units'

const lists = {
  house: ['all_bind_house_list', 'get_bind_house_list'],
  shop: ['all_shop_addr_list', 'get_bind_shop_addr_list'],
  carport: ['all_car_addr_list', 'get_bind_car_addr_list'],
} as const

/** What the server lists of somebody without a house, or who has only bound the estate. */
export const isPlaceholder = ({ zone }: BoundUnit) => zone === '0-0-0-000'

/**
 * The units of a kind that the user has bound, as the store holds them. An empty list is loaded first: a page that an
 * address or a notice opened comes before the pages that load it. With `fresh` it is loaded whenever the page shows, with `idle`
 * only by `load`.
 *
 *   const { units, known, failed, load } = useBoundUnits('house')
 *
 * Until `known` is true an empty list means nothing, and no price may follow from it. `load` asks again, such as after
 * it has `failed`.
 */
export function useBoundUnits(kind: keyof typeof lists, { fresh = false, idle = false } = {}) {
  const [list, action] = lists[kind]
  const units = computed(() => $store.user_store[list])
  const answered = ref(false)
  const known = computed(() => answered.value || units.value.length > 0)
  const failed = ref(false)

  async function load() {
    failed.value = false
    try {
      await $store.dispatch(action)
      answered.value = true
    } catch (failure) {
      failed.value = !known.value
      throw failure
    }
  }
  if (fresh) usePage().onShow(load)
  else if (!idle && !known.value) void load()
  return { units, known, failed, load }
}

export const getStorageRooms = () => readUnits(4)

/** The houses to pay for, loaded whenever the page shows. The store also lists estates where the user has no house yet. */
export function useHouses() {
  const { units, ...rest } = useBoundUnits('house', { fresh: true })
  return { houses: computed(() => units.value.filter(({ type }) => Number(type) === 3)), ...rest }
}

/** The bound unit that the route names: undefined while it is looked up, null when there is none. */
export function useRouteUnit(kind: keyof typeof lists, id: unknown) {
  const { units, known, failed, load } = useBoundUnits(kind)
  const unit = shallowRef<BoundUnit | null>()
  // Once found it stays the same record, also when the list is loaded again.
  watchEffect(() => (unit.value ??= units.value.findLast((each) => sameId(each.id, id)) ?? (known.value ? null : undefined)))
  return { unit, failed, load }
}
