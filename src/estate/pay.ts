import { requestPayment, type Channel } from '../platform/cashier'
import { toast } from '../platform/overlays'
import { $store } from '../store'
import { Quiet } from '../common/quiet'

/** A payment that didn't go through. The user knows, so nobody has to catch it. */
export class PaymentFailed extends Quiet {
  constructor(readonly msg: string) {
    super(msg)
  }

  /** The money may have been taken. */
  get isUnknown(): boolean {
    return this.msg === 'unknown'
  }
}

/**
 * The last step of every payment: hands the server's pay data to the channel.
 * Resolves when the payment went through, and only then.
 */
export async function payType(channel: Channel, data: unknown): Promise<unknown> {
  if (data === 'balance') return { msg: '支付成功!' }
  const result = await requestPayment(channel, orderInfo(channel, data))
  if (!result.paid && result.reason === 'missing') throw told('该支付方式暂未开通')
  if (!result.paid) throw new PaymentFailed(result.reason)
  $store.commit('actChange')
  return result
}

/** Alipay takes a text, WeChat Pay a record as its JSON text. */
function orderInfo(channel: string, data: unknown): string {
  if (channel !== 'alipay' && channel !== 'wxpay') throw told('错误的支付方式')
  if (channel === 'alipay' && typeof data === 'string' && data.trim()) return data
  if (channel === 'wxpay' && typeof data === 'object' && data && !Array.isArray(data)) return JSON.stringify(data)
  throw told('错误的支付信息')
}

/** No channel opens that could tell the user. */
function told(problem: string) {
  toast(problem)
  return new PaymentFailed(problem)
}
