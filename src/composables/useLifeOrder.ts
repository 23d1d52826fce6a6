/*
 * Turns one order into its current state, the texts and actions of its buttons, and its payment.
 * `order` is a getter that is read anew at each use, so state and requests follow an order that
 * was reloaded. The pay button only opens the choice of methods; `pay` then takes the chosen
 * method and runs the payment.
 */
import { computed, ref } from 'vue'
import { $api } from '../common'
import { once } from '../common/once'
import { cancelOrder, lifeState, type LifeAction } from '../estate/orders'
import { callPhone } from '../platform/device'
import { usePage } from '../platform/pages'
import type { LifeOrder } from '../types/orders'
import { usePayOrder } from './usePayOrder'

/** An order from a local shop with what its state allows. `changed` runs once it was cancelled. */
export function useLifeOrder(order: () => LifeOrder, changed: () => unknown, question?: string) {
  const { openPage } = usePage()
  const state = computed(() => lifeState(order()))

  const choosing = ref(false)
  /** The choice of methods is open. Paid by whichever try, the order needs it no more. */
  const paying = computed({ get: () => choosing.value && state.value.can.includes('pay'), set: (open) => (choosing.value = open) })
  const end = () => void (paying.value = false)
  // With `again` and its own `end` the page stays open and can pay again: a success only closes
  // the choice, with no wait. The `orders` flag is raised after a failed try, too, so the order
  // gets read again.
  const options = { url: $api.addLifeOrderPay, wechat: 'wxpay', orders: 'refreshLifeOrder', stay: 0, end, again: true } as const
  const { pay: payOrder } = usePayOrder(options, () => {
    const { soid, shop, real_price } = order()
    return { kind: 'shopOrder', ids: [soid], name: shop?.title ?? '生活订单', cost: real_price }
  })
  const pay = (method: string) => payOrder(method, () => ({ soid: order().soid }))

  // Without a phone number the tap does nothing.
  const call = (phone?: string) => phone && callPhone(phone)
  const buttons: Record<LifeAction, { text: string; run: () => unknown }> = {
    cancel: {
      text: '取消订单',
      run: once(() => cancelOrder({ url: $api.PostPaymentBack, data: { soid: order().soid } }, changed, question)),
    },
    pay: { text: '立即支付', run: () => (paying.value = true) },
    callCourier: { text: '联系配送员', run: () => call(order().delivery?.phone) },
    callShop: { text: '联系商家', run: () => call(order().shop.linkuser?.phone) },
    evaluate: {
      text: '去评价',
      run: () => openPage('/pages/mypage/comment', { sid: order().shop.sid, title: order().shop.title, soid: order().soid }),
    },
  }

  return { state, buttons, paying, pay }
}
