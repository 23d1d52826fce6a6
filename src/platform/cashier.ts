import { shallowRef } from 'vue'
import { wire } from './wire'

/**
 * Stands in for the phone's Alipay and WeChat Pay. A cashier sheet shows the order and settles it with the payment
 * side of the server, which tells the estate's before the app hears of it.
 */

export type Channel = 'alipay' | 'wxpay'
/**
 * `unknown` is a payment that may have gone through: its answer got lost, or nobody waited for it. `missing` is a
 * channel that isn't connected.
 */
export type PayResult = { paid: true } | { paid: false; reason: 'cancelled' | 'unknown' | 'missing' }

export interface Payment {
  channel: Channel
  /** names the order, and proves that the server made it */
  sign: string
  end: (result: PayResult) => void
}

export interface CashierOrder {
  amount: string
  subject: string
  paid: boolean
}

/** The payment that is open in the cashier. */
export const payment = shallowRef<Payment | null>(null)

/** Opens a channel with the order data of the server; answers when the user has paid or gone back. */
export async function requestPayment(channel: Channel, orderInfo: string): Promise<PayResult> {
  if (!import.meta.env.VITE_STAND_INS) return { paid: false, reason: 'missing' }
  payment.value?.end({ paid: false, reason: 'unknown' })
  return new Promise((resolve) => {
    payment.value = {
      channel,
      sign: readSign(channel, orderInfo),
      end: (result) => {
        payment.value = null
        resolve(result)
      },
    }
  })
}

function readSign(channel: Channel, orderInfo: string): string {
  if (channel === 'alipay') return new URLSearchParams(orderInfo).get('sign') ?? ''
  return String((JSON.parse(orderInfo) as { sign?: unknown }).sign ?? '')
}

export const readOrder = ({ sign }: Payment) => ask('GET', sign)
export const settle = ({ sign }: Payment) => ask('POST', sign)

/** Resolves when the payment side agrees; else rejects with words for the user. */
async function ask(method: string, sign: string): Promise<CashierOrder> {
  const reply = await wire
    .request({ url: `/cashier/${encodeURIComponent(sign)}`, method, headers: {}, timeout: 8000 })
    .then(({ text }) => JSON.parse(text) as { order?: CashierOrder; message?: string })
    .catch(() => null)
  if (reply?.order) return reply.order
  throw new Error(reply?.message ?? '网络异常，请稍后重试')
}
