import { computed, ref, shallowRef } from 'vue'
import { $ajax, $alert, $api } from '../common'
import { estateRules } from '../estate/estates'
import { sameId } from '../common/ids'
import { listOf } from '../common/lists'
import { isAmount, roundNum } from '../common/money'
import { latest } from '../common/once'
import { readUnits } from '../common/user'
import type { BoundUnit } from '../types/units'
import type { SmartMeter, WaterPrice } from '../types/water'
import { payOrders, usePayOrder } from './usePayOrder'
import { usePrice } from './usePrice'

const shop = 1
const house = 3

/** The user's units that have water. */
export async function loadWaterUnits(): Promise<BoundUnit[]> {
  const units = await readUnits()
  return units.filter(({ type }) => Number(type) === shop || Number(type) === house)
}

export const getMeters = () => listOf($ajax<SmartMeter[]>({ url: $api.getMemberWaterList }, false))

/** What water costs at the unit that was asked for last. */
export function useWaterPrice() {
  /** Absent while it isn't known, and for another unit than the last one. */
  const water = shallowRef<{ unit: unknown; price: number; fee: number; hours: string }>()
  const request = latest(({ hid, id }: BoundUnit) => $ajax<WaterPrice | null>({ url: $api.waterPrice, method: 'POST', data: { hid, id } }, false))

  async function askPrice(unit: BoundUnit) {
    if (!sameId(water.value?.unit, unit.id)) water.value = undefined
    const { data } = await request(unit)
    const price = Number(unit.type) === shop ? data?.shop_water_price : data?.water_price
    const known = data && isAmount(price) && isAmount(data.water_server_price)
    water.value = known ? { unit: unit.id, price: Number(price), fee: Number(data.water_server_price), hours: data.water_server_time } : undefined
  }
  return { water, askPrice }
}

interface TopUp {
  /** a smart meter, which takes the water by itself, without a fee for the staff */
  smart?: boolean
  /** the id of the one unit that is topped up; without it the user chooses */
  id?: string
}

/** Buying water for a unit: by volume, or where the estate sells it so, by amount. */
export function useWaterTopUp({ smart = false, id }: TopUp) {
  const { pay: payOrder } = usePayOrder(smart ? payOrders.meter : payOrders.water, () => {
    return { kind: smart ? 'meter' : 'water', ids: [unit.value!.id], name: unit.value!.full, cost: price.value }
  })
  const { water, askPrice } = useWaterPrice()

  const units = shallowRef<BoundUnit[]>()
  const unit = shallowRef<BoundUnit>()
  const volume = ref(1)
  const amount = ref(50)
  const byAmount = computed(() => estateRules(unit.value?.hid).sellsWaterByAmount)

  function choose(chosen?: BoundUnit) {
    unit.value = chosen
    volume.value = 1
    if (chosen) void askPrice(chosen)
  }

  async function load() {
    units.value = await loadWaterUnits()
    choose(smart ? units.value.find((each) => sameId(each.id, id)) : units.value[0])
  }

  /** What is bought, in cubic metres. */
  const number = computed(() => {
    if (!byAmount.value) return volume.value
    return water.value ? Number(roundNum(amount.value / water.value.price)) : 0
  })

  const { balance, useBalance, price, total, checkPrice } = usePrice({
    due: () => {
      if (!water.value || !(number.value > 0)) return undefined
      return roundNum(water.value.price * number.value + (smart ? 0 : water.value.fee))
    },
  })

  /** A tap that can't pay says why, and asks again for what is missing. */
  async function pay(method: string) {
    const chosen = unit.value
    if (!chosen) {
      $alert('请先选择地址再进行缴费')
      return units.value ? undefined : load()
    }
    if (!water.value) return askPrice(chosen)
    if (!(number.value > 0)) return $alert('请输入正确的购买数量')
    await payOrder(method, async () => {
      await checkPrice(
        () => askPrice(chosen),
        () => [unit.value?.id, number.value],
      )
      return { uhid: chosen.id, num: number.value, is_wit: smart ? '1' : '0', is_balance: useBalance.value ? 1 : 0 }
    })
  }

  void load()
  return { units, unit, choose, water, volume, amount, byAmount, balance, useBalance, total, pay }
}
