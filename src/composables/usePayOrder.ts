import { $ajax, $alert, $api, $store } from '../common'
import { once } from '../common/once'
import { payType } from '../common/pay'
import { raise } from '../platform/events'
import { usePage } from '../platform/pages'
import { patchUser } from '../store/session'
import type { User } from '../types/user'

export interface PayOptions {
  /** the endpoint that makes the pay order */
  url: string
  /** what that endpoint calls WeChat Pay */
  wechat: 'wechat' | 'wxchat' | 'wxpay'
  /** an event for the lists that show what was paid */
  event?: 'updataStorageRoom'
  /** Whether outstanding bills may have changed. */
  bills?: boolean
  /** how long the page stays after a payment, in ms */
  stay: number
}

/** How each fee is paid. */
export const payOrders = {
  /** houses and shops, and single bills */
  unit: { url: $api.addPay, wechat: 'wechat', bills: true, stay: 1500 },
  carport: { url: $api.addPay, wechat: 'wxchat', event: 'updataStorageRoom', stay: 1000 },
} as const satisfies Record<string, PayOptions>

/**
 * The end of every payment: makes the pay order, hands it to the channel and leaves the page when it is paid.
 * Never runs twice at once, and never again after it was paid; a payment that was cancelled may be tried again.
 *
 *   const { pay } = usePayOrder(payOrders.unit)
 *   pay(method, () => ({ id }))
 */
export function usePayOrder({ url, wechat, event, bills, stay }: PayOptions) {
  const { isTop, after, back } = usePage()
  let paid = false

  /** `method` is what the list or the dialog of methods reports; `order` gives what the endpoint wants to know. */
  const pay = once(async (method: string, order: () => object | Promise<object>) => {
    if (paid) return
    const channel = method === 'alipay' ? 'alipay' : 'wxpay'
    const type = channel === 'alipay' ? channel : wechat
    const ordered = await order()
    // Whoever has left the page meanwhile pays nothing; only the balance may have been taken already.
    if (!isTop.value) return
    const { data } = await $ajax({ url, method: 'POST', data: { ...ordered, type } })
    if (!isTop.value && data !== 'balance') return
    await payType(channel, data)
    paid = true
    $alert('支付成功!')
    if (event) raise(event)
    if (bills) $store.home_store.is_refresh_pay_list = true
    void refreshBalance()
    after(stay, back)
  })

  return { pay }
}

/** Other phones, refunds and payments change the balance, too. */
export async function refreshBalance() {
  const { data } = await $ajax<User | null>({ url: $api.getMyInfo }, false)
  if (data) patchUser({ balance: data.balance })
}
