/*
 * Gives each helping account an automatic reply, stored in live.answers under its uid, and tells
 * the app which of these accounts a user can write to.
 */
import type { Core } from '../core'
import { merchantService, serviceOf } from '../people'
import { estates } from '../estates'
import { Refusal } from '../refusal'
import type { Live } from './live'

/** The accounts that help: one for each estate, and those for merchants. They answer by themselves. */
export function customerServiceArea(core: Core, { live }: { live: Live }) {
  for (const person of [...estates.map(({ hid }) => serviceOf(hid)!), ...merchantService]) {
    // The kind of message decides first. Text with a question mark, 吗 or 呢 anywhere gets the reply
    // for questions: 修好了吗 does, 谢谢 doesn't.
    live.answers.set(person.uid, ({ content_type, content }) => {
      if (content_type === 'image') return '图片收到了，我们马上核实#OK;'
      if (content_type === 'sound') return '语音收到了，稍后给您回复'
      return /[?？吗呢]/.test(content) ? '您好，这个问题我帮您问一下同事，请稍等#微笑;' : '您好，已经记下了，处理后第一时间通知您'
    })
  }

  core.get('/api/staff/customer_service/customer', ({ user }) => {
    const service = serviceOf(user.housing.hid)
    if (!service) throw new Refusal('您还没有绑定小区，暂无客服')
    return service
  })

  core.get('/api/staff/customer_service/index', ({ params }) => (params.text('see_area', '') === '1' ? merchantService : []))

  return {}
}
