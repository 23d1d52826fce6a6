import { computed, ref, shallowRef } from 'vue'
import { $ajax, $alert, $api, $store } from '../common'
import type { CouponRule, PeriodChoice } from '../common/estates'
import { sameId } from '../common/ids'
import { roundNum } from '../common/money'
import { Quiet } from '../common/quiet'
import type { Coupon } from '../types/coupons'
import type { BoundUnit } from '../types/units'
import { refreshBalance, usePayOrder, type PayOptions } from './usePayOrder'

export interface FeeOptions {
  unit: { hid: number | string; zone: string }
  /** the fee type code */
  type: number
  periods: PeriodChoice
  couponRule: CouponRule
  /** the id of a coupon that the user comes with */
  vid?: string
  order: PayOptions
}

interface Quote {
  money: string
  old_money: string
  public_money: string
  remark: string
}

/** Coupons are for whoever pays a year or more at once. */
const couponMonths = 12

/** Paying the periodic fee of a unit. The period gives a quote; the total follows from that, a coupon and the balance. */
export function useFeePayment({ unit, type, periods, couponRule, vid, order }: FeeOptions) {
  const { pay: payOrder } = usePayOrder(order)

  // ---- the period and its quote

  const period = shallowRef(periods.list[periods.start]!)
  /** The amounts on screen, with the request that they answer. */
  const quote = shallowRef<Quote & { request: { month_num: number } }>()
  /** The request that counts while it is under way; the reply to an older one is dropped. */
  let asking: object | null = null

  async function ask() {
    const request = (asking = { hid: unit.hid, zone: unit.zone, month_num: period.value.value, type })
    try {
      const { data } = await $ajax<Quote>({ url: $api.getSubmit, method: 'POST', data: request })
      if (asking !== request) return
      quote.value = { ...data, request }
      if (coupon.value) couponName.value = couponRule.names.quoted ?? couponName.value
      await loadCoupons(data.money)
    } finally {
      if (asking === request) {
        asking = null
        // After a refusal the amounts stay, and so does the period that they are for.
        const shown = quote.value?.request.month_num
        period.value = periods.list.find(({ value }) => value === shown) ?? period.value
      }
    }
  }

  function choosePeriod(index: number) {
    period.value = periods.list[index]!
    return ask()
  }

  // ---- coupons: asked for with the first price, and again after a payment that failed

  const coupons = shallowRef<Coupon[]>([])
  const coupon = shallowRef<Coupon>()
  const couponName = ref('')
  let asked = false

  async function loadCoupons(price: string) {
    if (asked) return
    asked = true
    const { data } = await $ajax<Coupon[]>({ url: $api.getDiscount, data: { tag: couponRule.tag, price } })
    coupons.value = data.filter(({ is_can }) => is_can === 1)
    const wanted = coupon.value?.id ?? vid
    coupon.value = coupons.value.find(({ id }) => sameId(id, wanted)) ?? coupons.value[0]
    couponName.value ||= couponRule.names.first
  }

  function chooseCoupon(chosen: Coupon) {
    coupon.value = chosen
    couponName.value = couponRule.names.chosen ?? couponName.value
    return ask()
  }

  // ---- the total

  // The page's own copy: a payment changes the balance while the page still shows what was paid.
  const balance = ref($store.user_store.userInfo.balance ?? '0')
  const useBalance = ref(false)
  async function loadBalance() {
    // Without an answer the payment goes on with the balance that is known.
    await refreshBalance().catch(() => undefined)
    balance.value = $store.user_store.userInfo.balance ?? '0'
    if (Number(balance.value) <= 0) useBalance.value = false
  }

  const hasCoupon = computed(() => Boolean(coupon.value) && (quote.value?.request.month_num ?? 0) >= couponMonths)
  const money = computed(() => Number(quote.value?.money ?? 0))
  const discount = computed(() => roundNum(couponRule.rate * money.value))
  const price = computed(() => roundNum(hasCoupon.value ? (1 - couponRule.rate) * money.value : money.value)!)
  const total = computed(() => Math.max(0, roundNum(price.value - (useBalance.value ? Number(balance.value) : 0))!))

  /**
   * The period may have been paid meanwhile: on another phone, or by a payment whose answer got lost. An order would
   * then be for the next one, so the user has to see that first.
   */
  async function checkScreen() {
    const onScreen = () => JSON.stringify([quote.value, total.value])
    const before = onScreen()
    await Promise.all([ask(), loadBalance()])
    if (onScreen() === before) return
    $alert('账单有变化，请核对后再支付')
    throw new Quiet('the bill has changed')
  }

  /** Pays what the screen shows. While there is no quote, a tap asks for one. */
  async function pay(method: string) {
    if (asking) return
    if (!quote.value) return ask()
    try {
      await payOrder(method, async () => {
        await checkScreen()
        const discounted = hasCoupon.value ? { uvid: coupon.value!.id, discount_name: couponRule.discount_name } : {}
        const data = { ...quote.value!.request, ...discounted, is_balance: useBalance.value ? 1 : 0 }
        const { data: order } = await $ajax<{ id: number }>({ url: $api.postGetPaymentInfo, method: 'POST', data })
        return { id: order.id }
      })
    } catch (failure) {
      // It may have been paid after all, or its coupon is spent: show what the next tap would pay.
      asked = false
      void checkScreen()
      throw failure
    }
  }

  void ask()
  void loadBalance()

  const couponChoice = { coupons, coupon, couponName, chooseCoupon }
  return { period, choosePeriod, quote, ...couponChoice, balance, useBalance, hasCoupon, discount, total, pay }
}

/**
 * The bound unit that the route names; null when there is none. A page that an address opened loads the list first,
 * and has undefined until then.
 */
export function useRouteUnit(id: unknown, list: 'all_bind_house_list' | 'all_shop_addr_list') {
  const find = () => $store.user_store[list].findLast((unit) => sameId(unit.id, id))
  const unit = shallowRef<BoundUnit | null | undefined>(find())
  const load = list === 'all_bind_house_list' ? 'get_bind_house_list' : 'get_bind_shop_addr_list'
  if (!unit.value) void $store.dispatch(load).finally(() => (unit.value = find() ?? null))
  return unit
}
