import { computed, ref, shallowRef } from 'vue'
import { $ajax, $api } from '../../common'
import { estateRules } from '../../estate/estates'
import { sameId } from '../../common/ids'
import { listOf, recordOf } from '../../common/lists'
import { isAmount, roundNum } from '../../common/money'
import { latest } from '../../common/once'
import type { Coupon } from '../../types/coupons'
import type { EstateParking, ParkingRule } from '../../types/parking'
import type { Estate } from '../../types/units'
import { useBoundUnits } from '../../composables/useBoundUnits'
import { payOrders, usePayOrder } from '../../composables/usePayOrder'
import { usePrice } from '../../composables/usePrice'

export const monthList = Array.from({ length: 12 }, (_, index) => ({ title: `${index + 1}个月`, value: index + 1 }))

/** Coupons are for a whole year. */
const couponMonths = 12

/** Monthly parking for a car. With `renewed` it is for that estate; else the user chooses one, and a car park. */
export function useMonthlyParking(carId: string, plate: string, renewed?: string) {
  const { pay: payOrder } = usePayOrder(payOrders.parking, () => {
    return { kind: 'parking', ids: [carId, hid.value], name: plate, cost: price.value }
  })

  // ---- where

  const estates = shallowRef<Estate[]>([])
  const estate = shallowRef<Estate>()
  const hid = computed(() => renewed ?? estate.value?.hid)

  const estateParks = shallowRef<EstateParking[]>([])
  /** Those of the estate that the user has chosen; most estates have none to choose from. */
  const parks = shallowRef<{ name: string; housing_parking_id: string }[]>([])
  const parkIndex = ref(0)
  const park = computed(() => parks.value[parkIndex.value] ?? parks.value[0])

  async function loadEstates() {
    const all = await listOf($ajax<Estate[]>({ url: $api.getHouseList }, false))
    // That estate leases its spaces.
    estates.value = all.filter((each) => !estateRules(each.hid).hasRentals)
    estate.value = estates.value[0]
    if (!estate.value) return
    void ask()
    estateParks.value = await listOf($ajax<EstateParking[]>({ url: $api.getMemberCarOrderPayHousingParking }))
  }

  function pickerChange(index: number) {
    estate.value = estates.value[index]
    parks.value = estateParks.value
      .filter((each) => sameId(each.hid, hid.value))
      .flatMap(({ lot }) => Object.entries(lot ?? {}).map(([housing_parking_id, { name }]) => ({ name, housing_parking_id })))
    return ask()
  }

  // ---- the price

  const month = shallowRef(monthList[0]!)
  const rule = shallowRef<ParkingRule | null>(null)
  const houses = useBoundUnits('house')
  const shops = useBoundUnits('shop')
  /** Whoever has a house or a shop in the estate pays less. */
  const isOutcar = computed(() => ![...houses.units.value, ...shops.units.value].some((unit) => sameId(unit.hid, hid.value)))

  const due = computed(() => {
    // The price of the estate before is nobody's to pay.
    if (!rule.value || !sameId(rule.value.hid, hid.value) || !houses.known.value || !shops.known.value) return undefined
    const price = isOutcar.value ? rule.value.outside_car_price : rule.value.parking_price
    return isAmount(price) ? roundNum(Number(price) * month.value.value)! : undefined
  })

  /** An amount off, or the per cent that is still paid. */
  const rate = ({ extend: { type, price } }: Coupon) => (Number(type) === 1 ? Math.min(1, Number(price) / Number(due.value)) : 1 - Number(price) / 100)
  const priced = usePrice({ due: () => due.value, coupons: { tag: 2, apply: () => month.value.value === couponMonths, rate } })
  const { coupon, hasCoupon, loadCoupons, price, useBalance, total, checkPrice } = priced
  const couponName = computed(() => {
    if (!coupon.value) return ''
    const { type, price } = coupon.value.extend
    return `${Number(price)}${Number(type) === 1 ? '元' : '折'}优惠券`
  })

  const askRule = latest(async (asked: unknown) => {
    const found = await recordOf($ajax<ParkingRule>({ url: $api.getMemberHouseRule, data: { hid: asked } }, false))
    return found && { ...found, hid: found.hid ?? asked }
  })
  const loadRule = async () => void (rule.value = await askRule(hid.value))

  /** Asks for all that the price follows from. */
  async function ask() {
    // A failure tells the user; a tap on the bar then tries again.
    const missing = [houses, shops].filter(({ failed }) => failed.value)
    await Promise.all([loadRule(), ...missing.map(({ load }) => load())])
    if (month.value.value === couponMonths) await loadCoupons()
  }

  function pickerChangeMonth(index: number) {
    month.value = monthList[index]!
    useBalance.value = false
    return ask()
  }

  // ---- the payment

  async function pay(method: string) {
    if (hid.value === undefined) return loadEstates()
    if (total.value === undefined) return ask()
    await payOrder(method, async () => {
      await checkPrice(
        () => Promise.all([loadRule(), houses.load(), shops.load()]),
        () => [hid.value, month.value.value, park.value?.housing_parking_id],
      )
      return {
        hid: hid.value,
        car_id: carId,
        months: month.value.value,
        ...(hasCoupon.value ? { uvid: coupon.value!.id } : {}),
        ...(park.value ? { housing_parking_id: park.value.housing_parking_id } : {}),
        is_balance: useBalance.value ? 1 : 0,
      }
    })
  }

  void (renewed ? ask() : loadEstates())

  const place = { estates, estate, pickerChange, parks, park, parkIndex }
  return { ...priced, ...place, month, pickerChangeMonth, due, couponName, pay }
}
