import type { PassCheck } from '../../src/types/community'
import { Answer, type Core } from '../core'
import { Refusal } from '../refusal'
import { staffOnly } from '../rights'
import { kinds, type housingArea } from './housing'

/** Somebody who has come in (1) or gone out (2) at the gate. */
interface Passage {
  pass: number
  uid: number
  way: number
  at: number
  /** 1 normal, 2 fever; absent until it has been taken */
  temperature?: number
}

/** Entry passes: their review, and the gate that reads them. */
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
    applications.push({ ...params.all, uid: user.uid, hid: house.hid })
    checks.set(user.uid, { id: applications.length, time: core.seconds(), status: 0, remark: '' })
  })

  // ---- the gate

  const passages: Passage[] = []

  core.post('/api/staff/pass/record', ({ user, params }) => {
    staffOnly(user, { departments: [10] })
    // With an empty list the gate's page shows the reason at large.
    const refuse = (reason: string) => new Refusal(reason, 400, [])
    const way = params.number('pass_type')
    if (way !== 1 && way !== 2) throw refuse('请选择进小区或出小区')
    const id = params.number('id', 0)
    const [uid, check] = [...checks].find(([, each]) => each.id === id && each.time === params.number('time', 0)) ?? []
    if (!check) throw refuse('通行证无效')
    const { hid = user.housing.hid, type } = applications[id - 1] ?? {}
    if (hid !== user.housing.hid) throw refuse('这不是本小区的通行证')
    if (Number(check.status) !== 1) throw refuse(Number(check.status) ? '通行证未通过审核' : '通行证正在审核中')
    // A gate whose phone got no answer reads the same code again.
    const last = passages.findLast((passage) => passage.pass === id)
    if (last?.way !== way || core.seconds() - last.at > 60) passages.push({ pass: id, uid: uid!, way, at: core.seconds() })
    return { id, type: Number(type ?? 2) }
  })

  core.post('/api/staff/pass/temperature', ({ user, params }) => {
    staffOnly(user, { departments: [10] })
    const passage = passages.findLast(({ pass }) => pass === params.number('id'))
    const temperature = params.number('temperature')
    if (!passage) throw new Refusal('请先扫描通行证')
    if (temperature !== 1 && temperature !== 2) throw new Refusal('请选择体温信息')
    passage.temperature = temperature
    return new Answer('提交成功')
  })

  /** The reviewer's decision: /dev/pass?status=1, or ?status=2&remark=照片不清楚 */
  core.dev('pass', (query) => {
    const uid = query.number('uid', 101)
    const check = checks.get(uid)
    if (!check) return `${uid} has not applied`
    Object.assign(check, { status: query.number('status', 1), remark: query.text('remark', '') })
    return JSON.stringify(check)
  })

  return { checks, applications, passages }
}
