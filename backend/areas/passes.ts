import type { PassCheck } from '../../src/types/community'
import type { Core } from '../core'
import { Refusal } from '../refusal'
import { kinds, type housingArea } from './housing'

/** Entry passes and their review. */
export function passesArea(core: Core, { housing }: { housing: ReturnType<typeof housingArea> }) {
  /** The one current check of each user. */
  const checks = new Map<number, PassCheck>()
  const applications: Record<string, unknown>[] = []

  core.get('/api/member/pass_check/check', ({ user }) => checks.get(user.uid) ?? null)

  core.post('/api/member/pass_check/audit', ({ user, params }) => {
    const house = housing.ofUser(user.uid, kinds.house).find(({ id }) => id === params.number('user_housing_id', 0))
    if (user.is_audited !== 1) throw new Refusal('请先实名认证')
    if (house?.hid !== user.housing.hid) throw new Refusal('请选择当前小区的住宅')
    if (!/^1[3-9]\d{9}$/.test(params.text('phone', ''))) throw new Refusal('请输入正确的手机号')
    if (!params.has('property_img')) throw new Refusal('请上传房产证图片')
    if (params.number('type') === 2 && !params.has('work_img')) throw new Refusal('请上传工作证明')
    const old = checks.get(user.uid)
    if (old && Number(old.status) !== 2) throw new Refusal(old.status ? '您已有通行证' : '您的申请正在审核中')
    applications.push({ uid: user.uid, ...params.all })
    checks.set(user.uid, { id: applications.length, time: core.seconds(), status: 0, remark: '' })
  })

  /** The reviewer's decision: /dev/pass?status=1, or ?status=2&remark=照片不清楚 */
  core.dev('pass', (query) => {
    const uid = query.number('uid', 101)
    const check = checks.get(uid)
    if (!check) return `${uid} has not applied`
    Object.assign(check, { status: query.number('status', 1), remark: query.text('remark', '') })
    return JSON.stringify(check)
  })

  return { checks, applications }
}
