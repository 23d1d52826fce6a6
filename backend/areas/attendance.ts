import { levels } from '../../src/estate/codes'
import type { Punch, PunchMonth, PunchSetting } from '../../src/types/staff'
import type { Account } from '../accounts'
import { Answer, type Call, type Core } from '../core'
import { dateOf, dayBegins, daysAgo, timeOf } from '../days'
import { Refusal } from '../refusal'
import { isStaff, staffOnly } from '../rights'
import { headsOf, memberOf, members } from '../staff'
import type { Accounts } from './account'

interface StoredPunch extends Punch {
  uid: number
  /** such as "2024-06-15" */
  day: string
  /** which of the rule's four times it belongs to, from 0; those who punch twice a day have the first and the last */
  slot: number
  created_at: number
}

const never = { type: 1, status: -1, created_at: '-1', updated_at: 0, address: '', content: '' }
const rule = { lng: 121.4745, lat: 31.2281, address: '上海市海棠路315号', start_at: '09:00:00', end_at: '18:00:00', allow_area: '200' }

const timesOf = ({ start_at, morning_end_at, afternoon_start_at, end_at }: PunchSetting) => [start_at, morning_end_at, afternoon_start_at, end_at] as const
const slotsOf = ({ type }: PunchSetting) => (type === 1 ? [0, 1, 2, 3] : [0, 3])
const weekday = (day: string) => new Date(`${day}T12:00:00Z`).getUTCDay()
const isWeekend = (day: string) => [0, 6].includes(weekday(day))

/** When and where the staff punch in and out, and what the heads have ruled about that. */
export function attendanceArea(core: Core, { account: { accounts } }: { account: Accounts }) {
  /** By the head who made it; it holds for everybody below without a nearer head who has one. */
  const settings = new Map<number, PunchSetting>([
    [273, { ...rule, type: 0, morning_end_at: '12:00:00', afternoon_start_at: '13:00:00' }],
    [102, { ...rule, type: 1, start_at: '08:30:00', morning_end_at: '12:00:00', afternoon_start_at: '13:30:00', end_at: '17:30:00' }],
  ])
  /** What held for the days before `until`, the oldest first; a head may have had no rule then. */
  const former: { head: number; until: string; setting?: PunchSetting }[] = []
  const punches: StoredPunch[] = []

  const today = () => dateOf(core.seconds())
  const ruleOf = (head: number, day: string) => (former.find((old) => old.head === head && day < old.until) ?? { setting: settings.get(head) }).setting
  const settingOf = (uid: number, day = today()) => [...headsOf(uid), uid].map((head) => ruleOf(head, day)).find(Boolean) ?? null
  const punchesOf = (uid: number, day: string) => punches.filter((punch) => punch.uid === uid && punch.day === day)

  function punch(uid: number, setting: PunchSetting, slot: number, seconds: number, { type = 1, address = setting.address, content = '' } = {}) {
    const [day, time, due] = [dateOf(seconds), timeOf(seconds), timesOf(setting)[slot]!]
    const isStart = slot % 2 === 0
    const status = isStart && time > due ? 1 : !isStart && time < due ? 2 : 0
    punches.push({ uid, day, slot, type, status, created_at: seconds, updated_at: seconds, address, content })
  }

  /** What somebody punches next. What was missed until the time of the one after it has come stays missing. */
  function nextSlot(uid: number, setting: PunchSetting) {
    const [day, time] = [today(), timeOf(core.seconds())]
    const last = Math.max(-1, ...punchesOf(uid, day).map(({ slot }) => slot))
    const left = slotsOf(setting).filter((slot) => slot > last)
    return left.find((_, index) => index === left.length - 1 || time < timesOf(setting)[left[index + 1]!]!)
  }

  // ---- punching

  core.get('/api/staff/user_sign/today', ({ user }) => {
    staffOnly(user)
    const setting = settingOf(user.uid)
    const slot = setting ? nextSlot(user.uid, setting) : 0
    return { userSigns: punchesOf(user.uid, today()), currentSignType: slot === undefined ? null : slot + 1 }
  })

  const take =
    (type: 1 | 2) =>
    ({ user, params }: Call) => {
      staffOnly(user)
      const [setting, slot] = [settingOf(user.uid), params.number('sign_type') - 1]
      if (!setting) throw new Refusal('暂未设置打卡地址')
      const made = punchesOf(user.uid, today())
      // A tap too many right after a punch isn't the next one.
      if (!slotsOf(setting).includes(slot) || made.some((other) => other.slot >= slot || core.seconds() - other.created_at < 60))
        throw new Refusal('您已经打过卡了')
      punch(user.uid, setting, slot, core.seconds(), { type, address: params.text('address', ''), content: params.text('content', '') })
      return new Answer('打卡成功')
    }
  core.post('/api/staff/user_sign/sign', take(1))
  core.post('/api/staff/user_sign/outside', take(2))

  core.post('/api/staff/user_sign/lat_to_address', ({ user, params }) => {
    staffOnly(user)
    const [lng, lat] = [params.number('lng'), params.number('lat')]
    if (Math.abs(lng) > 180 || Math.abs(lat) > 90) throw new Refusal('地址解析失败')
    const number = Math.abs(Math.round(lng * 5000) + Math.round(lat * 5000)) % 400
    return `上海市海棠路${number + 1}号`
  })

  // ---- the rule

  core.get('/api/staff/user_sign/get_setting', ({ user }) => {
    staffOnly(user)
    return settingOf(user.uid)
  })

  core.get('/api/staff/user_sign/get_setting_v2', ({ user }) => {
    staffOnly(user, { level: levels.head })
    return { self: settings.get(user.uid) ?? null }
  })

  core.post('/api/staff/user_sign/setting', ({ user, params }) => {
    staffOnly(user, { level: levels.head })
    const setting: PunchSetting = {
      type: params.number('type'),
      lng: params.number('lng'),
      lat: params.number('lat'),
      address: params.text('address', ''),
      start_at: params.text('start_at'),
      morning_end_at: params.text('morning_end_at'),
      afternoon_start_at: params.text('afternoon_start_at'),
      end_at: params.text('end_at'),
      allow_area: params.text('allow_area'),
    }
    if (![0, 1].includes(setting.type)) throw new Refusal('请先选择打卡类型')
    if (!/^\d+$/.test(setting.allow_area)) throw new Refusal('请输入正确的打卡范围')
    const times = slotsOf(setting).map((slot) => timesOf(setting)[slot]!)
    if (times.some((time, index) => !/^([01]\d|2[0-3])(:[0-5]\d){2}$/.test(time) || (index > 0 && time <= times[index - 1]!))) {
      throw new Refusal('下班时间必须晚于上班时间')
    }
    former.push({ head: user.uid, until: today(), setting: settings.get(user.uid) })
    settings.set(user.uid, setting)
    return new Answer('保存成功')
  })

  // ---- the records

  /** The human resources department reads everybody's, the heads those of their people, and all their own. */
  const mayRead = (user: Account, uid: number) => uid === user.uid || headsOf(uid).includes(user.uid) || isStaff(user, { departments: [7] })

  core.get('/api/staff/user/members', ({ user }) => {
    if (!isStaff(user, { departments: [7] })) staffOnly(user, { level: levels.head })
    // Whoever stands above the heads doesn't punch.
    return accounts.filter((account) => isStaff(account) && account.job! >= levels.head && mayRead(user, account.uid)).map(memberOf)
  })

  core.get('/api/staff/user_sign/records', ({ user, params }): PunchMonth => {
    staffOnly(user)
    const [uid, month] = [params.number('uid'), params.text('month').replace('/', '-')]
    if (!members.some((member) => member.uid === uid) || !mayRead(user, uid)) throw new Refusal('您没有权限查看该员工的打卡记录')
    if (!/^\d{4}-(0[1-9]|1[0-2])$/.test(month)) throw new Refusal('参数 month 不正确')

    const records: PunchMonth['records'] = {}
    for (let date = 31; date > 0; date--) {
      const day = `${month}-${String(date).padStart(2, '0')}`
      // Not every month has so many, and not all of them have come.
      if (!(dayBegins(day) <= core.seconds()) || dateOf(dayBegins(day)) !== day) continue
      const [made, setting] = [punchesOf(uid, day), settingOf(uid, day)]
      if (!made.length && (isWeekend(day) || dayBegins(day) < began)) continue
      // What can still be punched today isn't missing yet.
      const next = setting && day === today() ? (nextSlot(uid, setting) ?? 4) : 4
      const due = setting ? slotsOf(setting).filter((slot) => slot < next) : []
      const shown = [0, 1, 2, 3].map((slot) => made.find((punch) => punch.slot === slot) ?? (due.includes(slot) ? never : null))
      if (shown.some(Boolean)) records[`${day.slice(5)} 周${'日一二三四五六'[weekday(day)]}`] = shown
    }
    return { records, setting: settingOf(uid, `${month}-31`) }
  })

  // ---- what there was before

  const at = daysAgo(core)
  const began = at(60, 0)
  for (let days = 60; days > 0; days--) {
    if (isWeekend(dateOf(at(days, 12)))) continue
    for (const { uid, job } of members) {
      const setting = settingOf(uid)
      if (!setting || job < levels.head) continue
      for (const slot of slotsOf(setting)) {
        const luck = (uid * 31 + days * 17 + slot * 7) % 41
        if (luck === 0) continue
        const [hours, minutes] = timesOf(setting)[slot]!.split(':').map(Number)
        // Most come a little early and leave a little late.
        const early = slot % 2 === 0 ? 1 + (luck % 16) : -1 - (luck % 22)
        const minute = hours! * 60 + minutes! - (luck === 1 ? -early : early)
        const outside = luck === 2 ? { type: 2, address: '上海市云栖街26号', content: '在云栖里处理报修' } : {}
        punch(uid, setting, slot, at(days, minute / 60) + ((luck * 13) % 60), outside)
      }
    }
  }
  return { settings, punches }
}
