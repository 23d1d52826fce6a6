import { $ajax, $alert, $api, $store } from '../common'
import { once } from '../common/once'
import { Quiet } from '../common/quiet'
import { payType } from '../estate/pay'
import type { Costly } from '../estate/proofs'
import type { Channel } from '../platform/cashier'
import { raise } from '../platform/events'
import { usePage } from '../platform/pages'
import { laterInSession } from '../store/session'
import { useChargeOnce } from './useChargeOnce'
import { useLeave } from './useLeave'
import type { OrderFlag } from './useOrderChanges'
import { refreshBalance } from './usePrice'

export interface PayOptions {
  /** the endpoint that makes the pay order */
  url: string
  /** what that endpoint calls WeChat Pay */
  wechat: 'wechat' | 'wxchat' | 'wxpay'
  /** the field that carries the method, where it isn't `type` */
  field?: string
  /** an event for the lists that show what was paid */
  event?: 'updataStorageRoom'
  /** Whether outstanding bills may have changed. */
  bills?: boolean
  /** The orders that it pays: they are read again after each try, whatever its end. */
  orders?: OrderFlag
  /** Runs as soon as the payment is through, whatever becomes of the page. */
  onPaid?: () => unknown
  /** how long the page shows its success before it ends, in ms; 1500 when absent */
  stay?: number | ((channel: Channel) => number)
  /** What the page does then. Without it the page goes back. */
  end?: () => unknown
  /** The page stays and may pay for something else; any other pays once. */
  again?: boolean
}

/** How each fee is paid. Where it shows that it is stands in `estate/proofs`. */
export const payOrders = {
  /** houses and shops, and single bills */
  unit: { url: $api.addPay, wechat: 'wechat', bills: true },
  /** garages, parking spaces and storage rooms */
  carport: { url: $api.addPay, wechat: 'wxchat', event: 'updataStorageRoom', stay: 1000 },
  heating: { url: $api.addPay, wechat: 'wechat', event: 'updataStorageRoom', bills: true },
  water: { url: $api.waterPay, wechat: 'wxchat', event: 'updataStorageRoom', stay: 1000 },
  /** the recharge of a smart meter */
  meter: { url: $api.waterPay, wechat: 'wxchat', event: 'updataStorageRoom', stay: (channel) => (channel === 'wxpay' ? 1500 : 1000) },
  /** the form for merchants, which leads on to the records and stays below them */
  shopWater: { url: $api.waterPay, wechat: 'wxpay', bills: true, stay: 0, again: true },
  /** monthly parking; its endpoint makes the order and starts the payment in one */
  parking: { url: $api.getMemberCarOrderPay, wechat: 'wechat', bills: true },
  /** a leased parking space */
  lease: { url: $api.payRentCar, wechat: 'wxchat', field: 'trade_type', stay: 1000 },
  meterPurchase: { url: $api.postSystemGoodsSubmit, wechat: 'wxpay' },
} as const satisfies Record<string, PayOptions>

/**
 * The end of every payment: makes the pay order, hands it to the channel, tells the success and ends the page.
 * Never runs twice at once, and charges once for a thing (`useChargeOnce`); a payment that was cancelled may be tried again.
 *
 *   const { pay } = usePayOrder(payOrders.lease, () => ({ kind: 'lease', ids: [zone], order: id, name: `车位 ${zone}`, cost: amount }))
 *   pay(method, () => ({ id }))
 *
 *   // With an ending of the page's own, and what the order says read (and checked) only now:
 *   const { pay } = usePayOrder({ url: $api.addLifeOrderPay, wechat: 'wxpay', stay: 2000, end: () => replacePage('/pages/…') }, thing)
 *   pay(method, async () => {
 *     await checkPrice(reload)     // from usePrice: throws when the screen shows another price than what is charged
 *     return { soid: await submit() }
 *   })
 */
export function usePayOrder(options: PayOptions, thing: () => Costly) {
  const { url, wechat, field = 'type', event, bills, orders, onPaid, stay = 1500, end, again } = options
  const { isTop, back } = usePage()
  const leaveAfter = useLeave()
  const { chargeOnce, isCharged } = useChargeOnce()
  let paid = false

  /** `method` is what the list or the dialog of methods reports; `order` gives what the endpoint wants to know. */
  const pay = once(async (method: string, order: () => object | Promise<object>) => {
    if (paid) return
    const channel = method === 'alipay' ? 'alipay' : 'wxpay'
    let by: 'this' | 'earlier'
    try {
      by = await chargeOnce(thing, order, async (ordered) => payType(channel, await makeOrder(channel, ordered)))
    } finally {
      if (orders) $store.life_store[orders] = true
    }
    paid = !again
    // Whoever meant to pay another time learns that this was the last one.
    $alert(by === 'this' ? '支付成功!' : '上次支付已成功')
    tellPages()
    // The estate may hear of the payment later than the phone.
    laterInSession(1500, tellPages)
    onPaid?.()
    // The payment stands whether or not the new balance arrives.
    void refreshBalance().catch(() => undefined)
    leaveAfter(typeof stay === 'function' ? stay(channel) : stay, end ?? back)
  })

  /** What shows the thing as unpaid is read again. */
  function tellPages() {
    if (event) raise(event)
    if (bills) $store.home_store.is_refresh_pay_list = true
    if (orders) $store.life_store[orders] = true
  }

  async function makeOrder(channel: Channel, ordered: object) {
    const type = channel === 'alipay' ? channel : wechat
    const reply = await $ajax({ url, method: 'POST', data: { ...ordered, [field]: type } })
    // Some orders say in words that the balance has paid everything.
    const data = reply.message === '支付成功' ? 'balance' : reply.data
    // No channel opens for somebody who has left the page; the balance may have paid already.
    if (!isTop.value && data !== 'balance') throw new Quiet('the page was left')
    return data
  }

  /** Whether it is paid, also by a try whose answer got lost. */
  const isPaid = async () => paid || isCharged(thing())

  return { pay, isPaid }
}
