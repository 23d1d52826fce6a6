import { Answer } from '../core'
import type { Core } from '../index'
import { Refusal } from '../refusal'

/** What users tell of themselves beyond their account: who they are. */
export function profileArea(core: Core) {
  core.post('/api/member/user/audit', ({ user, params }) => {
    if (user.is_audited === 1) throw new Refusal('您已通过实名认证')
    const [real_name, id_card] = [params.text('real_name').trim(), params.text('id_card')]
    if (!real_name || !/^[1-9]\d{14}(\d\d[\dX])?$/.test(id_card)) throw new Refusal('姓名或身份证号不正确')
    user.is_audited = 1
    user.extend = { ...user.extend, real_name, id_card }
    return new Answer('认证成功')
  })
}
