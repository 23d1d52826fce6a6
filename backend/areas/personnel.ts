/*
 * Shows staff the company's departments and members, their payslips and their honours. The figures
 * are computed from the user id, so a member gets the same ones each time, and praise from the
 * evaluation area adds to the honour points. Payslips are worked out once when the area is set up,
 * whereas the staff list and the points are read afresh for each request.
 */
import { departments, levels, type DepartmentCode } from '../../src/estate/codes'
import type { Honours, Payslip, StaffedDepartment } from '../../src/types/office'
import type { Account } from '../accounts'
import type { Core } from '../core'
import { isStaff, staffOnly } from '../rights'
import type { Accounts } from './account'
import type { evaluationArea } from './evaluation'

/** As the company draws itself up: its office stands first. */
const listed: DepartmentCode[] = [7, 6, 10, 11, 2, 17, 4]

/**
 * Must stay in rising order and start at 0: the honour lookup takes the last rung reached and
 * relies on finding one.
 */
const ladder = (
  [
    ['见习之星', 0],
    ['勤勉之星', 100],
    ['服务之星', 300],
    ['匠心之星', 600],
    ['先锋之星', 1000],
    ['卓越之星', 1500],
    ['金牌管家', 2200],
    ['荣誉殿堂', 3000],
  ] as const
).map(([honor_name, worker_num]) => ({ honor_name, worker_num }))

/** Who works for the company, what they are paid, and the honours that they have earned. */
export function personnelArea(core: Core, { account: { accounts }, evaluation }: { account: Accounts; evaluation: ReturnType<typeof evaluationArea> }) {
  // Filters anew at each call, so changes to the accounts show up.
  const staff = () => accounts.filter((account) => isStaff(account))

  core.get('/api/staff/org/list', ({ user }) => {
    staffOnly(user)
    return listed.map(
      (oid): StaffedDepartment => ({
        oid,
        oname: departments[oid],
        child_list: staff()
          .filter((member) => member.oid === oid)
          .map(({ uid, nickname, face, phone, job }) => ({ uid, nickname, face, phone, job: String(job) })),
      }),
    )
  })

  // ---- pay

  const yearsOf = (uid: number) => 1 + (uid % 7)

  /** The slip of a month that has ended, so many months ago. */
  function payslip({ uid, job = levels.employee }: Account, ago: number): Payslip {
    const today = new Date(core.now())
    // A month below 0 rolls back into the previous year: in January, 1 month ago is December.
    const month = new Date(today.getFullYear(), today.getMonth() - ago, 1)
    const days = new Date(month.getFullYear(), month.getMonth() + 1, 0).getDate()
    // Counts Monday to Friday, with Sunday as 0 and Saturday as 6; public holidays aren't
    // considered.
    const should_day = Array.from({ length: days }, (_, day) => (month.getDay() + day) % 7).filter((day) => day > 0 && day < 6).length
    // One day is missed when uid + ago divides by 3: for uid 101 that is 1 and 4 months ago. It
    // costs the attendance bonus and brings both deductions.
    const missed = (uid + ago) % 3 === 0 ? 1 : 0
    const plus = {
      seniority: yearsOf(uid) * 100,
      station: job <= levels.manager ? 9800 : job === levels.head ? 7200 : 4600,
      perf: 600 + ((uid * 37 + ago * 110) % 9) * 50,
      present: missed ? 0 : 200,
      subsidy: 300,
    }
    // The 0.175 in the tax is social and accumulation together. A station of 7200 with a perf of
    // 800 leaves 1740 above the 5000, so the tax is 52; below that threshold it is 0.
    const minus = {
      check: missed * 50,
      withhold: missed * 120,
      social: Math.round(plus.station * 0.105),
      accumulation: Math.round(plus.station * 0.07),
      tax: Math.max(0, Math.round((plus.station + plus.perf - 5000 - plus.station * 0.175) * 0.03)),
    }
    const sum = (amounts: object) => Object.values(amounts).reduce((total: number, amount: number) => total + amount, 0)
    const date = `${month.getFullYear()}年${String(month.getMonth() + 1).padStart(2, '0')}月`
    return { id: uid * 100 + ago, date, count: (sum(plus) - sum(minus)).toFixed(2), should_day, reality_day: should_day - missed, ...plus, ...minus }
  }

  /** By the member; the latest first. */
  const payslips = new Map(staff().map((member) => [member.uid, [1, 2, 3, 4].map((ago) => payslip(member, ago))]))
  core.get('/api/staff/finance/user_salary', ({ user }) => {
    staffOnly(user)
    return payslips.get(user.uid) ?? []
  })

  // ---- honours

  /** Points come with the years, and with every resident's praise. */
  const pointsOf = (uid: number) => yearsOf(uid) * 120 + evaluation.comments.filter(({ worker, type }) => worker === uid && type === 1).length * 20

  core.get('/api/staff/user/honor', ({ user }): Honours => {
    staffOnly(user)
    const workerNum = pointsOf(user.uid)
    // Uid 101 has 4 years, so 480 points without praise: the rung at 300, with 600 next.
    const place = ladder.findLastIndex(({ worker_num }) => worker_num <= workerNum)
    const curHonor = ladder[place]!
    // Counts members on this rung or higher, not just those on the same one.
    const honorCount = staff().filter(({ uid }) => pointsOf(uid) >= curHonor.worker_num).length
    // On the top rung there is no next honour, and a threshold of 0 stands in for it.
    return { workerNum, curHonor, nextHonor: ladder[place + 1] ?? { worker_num: 0 }, honors: ladder, honorCount }
  })

  return { payslips }
}
