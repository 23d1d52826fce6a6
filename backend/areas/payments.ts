import type { Account } from '../accounts'
import type { Core } from '../core'
import { cents } from '../money'
import { Refusal } from '../refusal'

export interface PayOrder {
  user: Account
  /** in yuan, after coupons */
  amount: number
  /** The balance pays as much as it can; it is taken with the rest, not before. */
  useBalance?: boolean
  subject: string
  /** as the app's pages name it */
  channel: string
  /** What the payment is for. Runs once; a refusal from it leaves the order unpaid. */
  onPaid: () => void
  /** its kind on the user's bill */
  type?: number
  /** A year's property fee or a parking rent: whoever has invited the user gets points for it. */
  rewardsInviter?: boolean
}

/** A line of somebody's bill. */
export interface Entry {
  id: number
  uid: number
  /** the picture beside it: the fee type, or another of the app's kinds of records */
  type: number
  msg: string
  /** in yuan; below 0 for what was spent */
  money: string
  updated_at: number
}

/** Pay orders, the bills that they are written on, and the side of the payment channels that the app's cashier talks to. */
export function paymentsArea(core: Core) {
  const orders = new Map<string, PayOrder & { paid: boolean }>()
  const listeners: ((order: PayOrder) => void)[] = []

  const ledger: Entry[] = []
  /** Writes a line on somebody's bill; payments do it by themselves. */
  const note = (uid: number, money: number, msg: string, type = 10, updated_at = core.seconds()) =>
    void ledger.push({ id: ledger.length + 1, uid, type, msg, money: money.toFixed(2), updated_at })

  /** Puts money on somebody's balance. */
  function give(user: Account, money: number, msg: string) {
    user.balance = (Number(user.balance) + money).toFixed(2)
    note(user.uid, money, msg)
  }

  /** Gives back what was paid for a thing: to the balance what came from there, the rest by the way it came. */
  function refund(user: Account, total: number, fromBalance: number, subject: string) {
    user.balance = (Number(user.balance) + fromBalance).toFixed(2)
    note(user.uid, total, `${subject}退款`)
  }

  /** Answers the `data` of a pay request: what the app hands to the channel, or "balance" when nothing is left to pay. */
  function createOrder(order: PayOrder) {
    const { user, amount, useBalance, channel } = order
    if (!Number.isFinite(amount)) throw new Refusal('支付金额不正确')
    if (!['alipay', 'wechat', 'wxchat', 'wxpay'].includes(channel)) throw new Refusal('支付方式不正确')
    const fromBalance = useBalance ? Math.min(Number(user.balance), amount) : 0
    function onPaid() {
      if (Number(user.balance) < fromBalance) throw new Refusal('余额不足，请重新提交')
      order.onPaid()
      user.balance = (Number(user.balance) - fromBalance).toFixed(2)
      if (amount > 0) note(user.uid, -amount, order.subject, order.type)
      for (const listener of listeners) listener(order)
    }
    const left = cents(amount - fromBalance)
    if (left <= 0) {
      onPaid()
      return 'balance'
    }
    const sign = crypto.randomUUID()
    orders.set(sign, { ...order, amount: left, onPaid, paid: false })
    if (channel === 'alipay') return new URLSearchParams({ method: 'alipay.trade.app.pay', sign }).toString()
    return { package: 'Sign=WXPay', timestamp: core.seconds(), sign }
  }

  /** How the channels tell the estate of a payment: at once, or a second after the phone was told. */
  const channel = { late: false }
  core.dev('late-payments', () => {
    channel.late = !channel.late
    return `The channels tell the estate of a payment ${channel.late ? 'a second late' : 'at once'}`
  })

  /** The order's own secret is all that the channel shows; it needs no session. */
  core.app.on(['GET', 'POST'], '/cashier/:sign', (context) => {
    const order = orders.get(context.req.param('sign'))
    if (!order) return context.json({ message: '订单不存在或已失效' })
    const answer = () => context.json({ order: { amount: order.amount.toFixed(2), subject: order.subject, paid: order.paid } })
    if (context.req.method === 'GET') return answer()
    return core.end('/cashier/', context, () => {
      if (order.paid) return answer()
      const settle = () => attempt(order.onPaid)
      // A late refusal no longer reaches the phone.
      if (channel.late) setTimeout(settle, 1000)
      else {
        const message = settle()
        if (message) return context.json({ message })
      }
      order.paid = true
      return answer()
    })
  })

  /** What else a payment brings about, in areas that payments know nothing of. */
  const whenPaid = (listener: (order: PayOrder) => void) => void listeners.push(listener)

  return { createOrder, channel, ledger, note, give, refund, whenPaid }
}

/** Answers the words of a refusal. */
function attempt(action: () => void): string | undefined {
  try {
    action()
  } catch (error) {
    if (error instanceof Refusal) return error.message
    throw error
  }
}
