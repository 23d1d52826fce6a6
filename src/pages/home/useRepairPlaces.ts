import { computed, reactive, ref, type Ref } from 'vue'
import { $store } from '../../common'
import { sameId } from '../../common/ids'
import { useBoundUnits, useHouses } from '../../composables/useBoundUnits'
import { usePage } from '../../platform/pages'
import type { BoundUnit } from '../../types/units'

interface PlaceKind {
  name: string
  missing: string
  textOf: (unit: BoundUnit) => string
  /** Leads on whoever has none. */
  bind: () => void
}

/** Where a repair can be reserved: in the user's houses and shops of the current estate. */
export function useRepairPlaces() {
  const { openPage, after } = usePage()
  const { houses, ...ofHouses } = useHouses()
  const { units: shops, ...ofShops } = useBoundUnits('shop', { fresh: true })

  const kinds = [
    placesOf(houses, ofHouses, {
      name: '住宅地址',
      missing: '请选择正确的住宅地址。',
      textOf: ({ full }) => full,
      bind: () => openPage('/pages/login/bind_house', { change: 'addAddr' }),
    }),
    placesOf(shops, ofShops, {
      name: '商铺地址',
      missing: '请选择正确的商铺地址。',
      textOf: ({ zone, housing }) => `${housing.name}${zone}`,
      bind: () => openPage('/pages/mypage/bind_shop_addr'),
    }),
  ]
  const kindIndex = ref(0)
  const kind = computed(() => kinds[kindIndex.value]!)

  /** The user's places of a kind. The choice stays while it is among them. */
  function placesOf(units: Ref<BoundUnit[]>, { known, failed, load }: typeof ofShops, { name, missing, textOf, bind }: PlaceKind) {
    const chosen = ref<number>()
    const places = computed(() =>
      units.value.filter(({ hid }) => sameId(hid, $store.user_store.userInfo.housing?.hid)).map((unit) => ({ value: unit.id, text: textOf(unit) })),
    )
    const place = computed(() => places.value.find(({ value }) => sameId(value, chosen.value)) ?? places.value[0])
    const needOne = () => (known.value ? after(500, bind) : load())
    return reactive({ name, missing, known, failed, needOne, places, place, chosen })
  }

  return { kinds, kindIndex, kind }
}
