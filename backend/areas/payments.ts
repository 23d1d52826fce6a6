import type { Account } from '../accounts'
import type { Core } from '../index'
import { Refusal } from '../refusal'

export interface PayOrder {
  user: Account
  /** in yuan, after everything that the balance and coupons take over */
  amount: number
  subject: string
  /** as the app's pages name it */
  channel: string
  /** What the payment is for. Runs once; a refusal from it leaves the order unpaid. */
  onPaid: () => void
}

/** Pay orders, and the side of the payment channels that the app's cashier talks to. */
export function paymentsArea(core: Core, { lottery: { addChance } }: { lottery: { addChance: (user: Account) => void } }) {
  const orders = new Map<string, PayOrder & { paid: boolean }>()

  /** Answers the `data` of a pay request: what the app hands to the channel, or "balance" when nothing is left to pay. */
  function createOrder(order: PayOrder) {
    const { amount, channel, onPaid } = order
    if (!Number.isFinite(amount)) throw new Refusal('支付金额不正确')
    if (!['alipay', 'wechat', 'wxchat', 'wxpay'].includes(channel)) throw new Refusal('支付方式不正确')
    if (Math.round(amount * 100) <= 0) {
      onPaid()
      return 'balance'
    }
    const sign = crypto.randomUUID()
    orders.set(sign, { ...order, paid: false })
    if (channel === 'alipay') return new URLSearchParams({ method: 'alipay.trade.app.pay', sign }).toString()
    return { package: 'Sign=WXPay', timestamp: core.seconds(), sign }
  }

  /** The order's own secret is all that the channel shows; it needs no session. */
  core.app.on(['GET', 'POST'], '/cashier/:sign', (context) => {
    const order = orders.get(context.req.param('sign'))
    if (!order) return context.json({ message: '订单不存在或已失效' })
    const view = { amount: order.amount.toFixed(2), subject: order.subject }
    if (context.req.method === 'GET' || order.paid) return context.json({ order: view })
    try {
      order.onPaid()
    } catch (error) {
      if (error instanceof Refusal) return context.json({ message: error.message })
      throw error
    }
    order.paid = true
    addChance(order.user)
    return context.json({ order: view })
  })

  return { createOrder }
}
