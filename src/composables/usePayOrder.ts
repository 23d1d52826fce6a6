import { $ajax, $alert, $api, $store } from '../common'
import { once } from '../common/once'
import { payType } from '../estate/pay'
import type { Channel } from '../platform/cashier'
import { raise } from '../platform/events'
import { showBusy } from '../platform/overlays'
import { usePage } from '../platform/pages'
import { useLeave } from './useLeave'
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
  /** Runs as soon as the payment is through, whatever becomes of the page. */
  onPaid?: () => unknown
  /** how long the page shows its success before it ends, in ms; 1500 when absent */
  stay?: number | ((channel: Channel) => number)
  /** What the page does then. Without it the page goes back. */
  end?: () => unknown
  /** The page stays and may pay for something else; any other pays once. */
  again?: boolean
}

/** How each fee is paid. */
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
 * Never runs twice at once; a payment that was cancelled may be tried again.
 *
 *   const { pay } = usePayOrder(payOrders.unit)
 *   pay(method, () => ({ id }))
 *
 *   // With an ending of the page's own, and what the order says read (and checked) only now:
 *   const { pay } = usePayOrder({ url: $api.addLifeOrderPay, wechat: 'wxpay', stay: 2000, end: () => replacePage('/pages/…') })
 *   pay(method, async () => {
 *     await checkPrice(reload)     // from usePrice: throws when the screen shows another price than what is charged
 *     return { soid: await submit() }
 *   })
 */
export function usePayOrder({ url, wechat, field = 'type', event, bills, onPaid, stay = 1500, end, again }: PayOptions) {
  const { isTop, back } = usePage()
  const leaveAfter = useLeave()
  let paid = false

  /** `method` is what the list or the dialog of methods reports; `order` gives what the endpoint wants to know. */
  const pay = once(async (method: string, order: () => object | Promise<object>) => {
    if (paid) return
    const channel = method === 'alipay' ? 'alipay' : 'wxpay'
    const payData = await makeOrder(channel, order)
    if (payData === undefined) return
    await payType(channel, payData)
    paid = !again
    $alert('支付成功!')
    if (event) raise(event)
    if (bills) $store.home_store.is_refresh_pay_list = true
    onPaid?.()
    // The payment stands whether or not the new balance arrives.
    void refreshBalance().catch(() => undefined)
    leaveAfter(typeof stay === 'function' ? stay(channel) : stay, end ?? back)
  })

  /** The indicator holds taps off all the way, so that nothing on the page changes under its own payment. */
  async function makeOrder(channel: Channel, order: () => object | Promise<object>) {
    const busy = showBusy('加载中', true)
    try {
      const ordered = await order()
      // Whoever has left the page meanwhile pays nothing; only the balance may have been taken already.
      if (!isTop.value) return
      const type = channel === 'alipay' ? channel : wechat
      const reply = await $ajax({ url, method: 'POST', data: { ...ordered, [field]: type } })
      // Some orders say in words that the balance has paid everything.
      const data = reply.message === '支付成功' ? 'balance' : reply.data
      return isTop.value || data === 'balance' ? data : undefined
    } finally {
      busy.hide()
    }
  }

  return { pay }
}
