import { shallowRef } from 'vue'
import { $ajax, $alert, $api } from '../common'
import type { CouponRule, PeriodChoice } from '../estate/estates'
import { isAmount } from '../common/money'
import { Quiet } from '../common/quiet'
import { usePage } from '../platform/pages'
import type { Coupon } from '../types/coupons'
import { usePayOrder, type PayOptions } from './usePayOrder'
import { priceChanged, usePrice } from './usePrice'

export interface FeeOptions {
  unit: { hid: number | string; zone: string; full?: string }
  /** the fee type code */
  type: number
  periods: PeriodChoice
  /** Without it the fee takes no coupons. */
  couponRule?: CouponRule
  /** the id of a coupon that the user comes with */
  vid?: string
  order: PayOptions
  /** Asks for the price whenever the page shows, and each price starts without the balance. */
  fresh?: boolean
}

interface Quote {
  money: string
  old_money: string
  public_money: string
  remark: string
}

/** What the server makes of a quote, to be paid by its id. */
export interface FeeOrder {
  id: number
  money: string
  remark: string
}

/** Coupons are for whoever pays a year or more at once. */
const couponMonths = 12

/** Paying the periodic fee of a unit. The period gives a quote; the total follows from that, a coupon and the balance. */
export function useFeePayment({ unit, type, periods, couponRule, vid, order, fresh }: FeeOptions) {
  const { pay: payOrder } = usePayOrder(order, () => {
    return { kind: 'unit', ids: [type, unit.hid, unit.zone], name: unit.full ?? unit.zone, cost: price.value }
  })

  // ---- the period and its quote

  const period = shallowRef(periods.list[periods.start]!)
  /** The amounts on screen, with the request that they answer. */
  const quote = shallowRef<Quote & { request: { month_num: number } }>()
  /** The request that counts while it is under way; the reply to an older one is dropped. */
  let asking: object | null = null

  async function askQuote() {
    const request = (asking = { hid: unit.hid, zone: unit.zone, month_num: period.value.value, type })
    try {
      const { data } = await $ajax<Quote | null>({ url: $api.getSubmit, method: 'POST', data: request })
      if (asking !== request) throw new Quiet('another period was chosen')
      if (!data || !isAmount(data.money)) {
        $alert('没有获取到账单，请稍后重试')
        throw new Quiet('a quote without an amount')
      }
      quote.value = { ...data, request }
    } finally {
      if (asking === request) {
        asking = null
        // After a refusal the amounts stay, and so does the period that they are for.
        const shown = quote.value?.request.month_num
        period.value = periods.list.find(({ value }) => value === shown) ?? period.value
      }
    }
  }

  /** Shows the price of the chosen period and coupon. */
  async function ask() {
    await askQuote()
    if (!couponRule) return
    if (coupon.value) couponName.value = couponRule.names.quoted ?? couponName.value
    await needCoupons()
    couponName.value ||= couponRule.names.first
  }

  function choosePeriod(index: number) {
    period.value = periods.list[index]!
    if (fresh) useBalance.value = false
    return ask()
  }

  // ---- the price

  const priced = usePrice({
    due: () => quote.value?.money,
    coupons: couponRule && {
      tag: couponRule.tag,
      apply: () => (quote.value?.request.month_num ?? 0) >= couponMonths,
      rate: () => couponRule.rate,
      wanted: vid,
    },
  })
  const { coupon, needCoupons, hasCoupon, price, useBalance, checkPrice } = priced

  const couponName = shallowRef('')
  function chooseCoupon(chosen: Coupon) {
    coupon.value = chosen
    couponName.value = couponRule?.names.chosen ?? couponName.value
    return ask()
  }

  /** Pays what the screen shows. While there is no quote, a tap asks for one. */
  async function pay(method: string) {
    if (asking) return
    if (!quote.value) return ask()
    await payOrder(method, async () => {
      await checkPrice(askQuote, () => quote.value?.remark)
      return { id: await submit() }
    })
  }

  async function submit() {
    const { request, remark } = quote.value!
    const discounted = hasCoupon.value ? { uvid: coupon.value!.id, discount_name: couponRule!.discount_name } : {}
    const data = { ...request, ...discounted, is_balance: useBalance.value ? 1 : 0 }
    const { data: made } = await $ajax<FeeOrder | null>({ url: $api.postGetPaymentInfo, method: 'POST', data })
    // An earlier payment that was thought lost can still arrive before this order, which is then for the next period.
    // A cent may go either way by rounding.
    if (made?.remark === remark && Math.abs(Number(made.money) - price.value!) < 0.011) return made.id
    void askQuote()
    return priceChanged()
  }

  if (fresh) {
    usePage().onShow(() => {
      useBalance.value = false
      return ask()
    })
  } else void ask()

  return { ...priced, period, choosePeriod, quote, couponName, chooseCoupon, pay }
}
