/*
 * Takes the staff's applications for leave, trips and expenses from handing in to decision. A
 * request passes the reader of its kind, `add` assigns it to the applicant's first head and stores
 * it in one shared array, and that head gets a live message. The decision changes the stored
 * record in place and sends a message back to the applicant. What the app reads goes through
 * `shown`, which leaves out the fields meant for the server. When the area is created, the same
 * `add` also enters some examples.
 */
import { approval as kinds, approvalStates, expenseTypes, journeys, leaveTypes, levels, vehicles } from '../../src/estate/codes'
import type { Approval } from '../../src/types/staff'
import { Answer, pageOf, type Call, type Core } from '../core'
import { daysAgo, fromChina } from '../days'
import type { Params } from '../params'
import { Refusal } from '../refusal'
import { staffOnly } from '../rights'
import { headsOf, memberOf } from '../staff'
import type { Accounts } from './account'
import type { filesArea } from './files'
import type { Live } from './live'

/**
 * The union of the values in `kinds`. `readers` is typed by it, so a new kind doesn't compile
 * until it has a reader.
 */
type Kind = (typeof kinds)[keyof typeof kinds]
/** What an application says beside its state. */
type Request = Omit<Approval, 'id' | 'type' | 'status' | 'status_text' | 'created_at' | 'user' | 'remark'>

interface Application extends Request {
  id: number
  uid: number
  /** who decides on it */
  head: number
  type: Kind
  /** 0 until somebody has decided */
  status: number
  /**
   * null until a decision is made; a head who decides without a remark leaves an empty string.
   */
  remark: string | null
  created_at: number
}

interface Areas {
  account: Accounts
  live: Live
  files: ReturnType<typeof filesArea>
}

const names = { [kinds.leave]: '请假', [kinds.trip]: '出差', [kinds.expense]: '报销' }

/** What the staff ask their heads for. */
export function approvalsArea(core: Core, { account: { accounts }, live, files: { files } }: Areas) {
  const approvals: Application[] = []
  const at = daysAgo(core)

  // Without options this is a fresh application: undecided, without a remark, made now. The
  // options let the examples below carry a past date and a decision. The id comes from the length
  // of the array, which works as long as nothing is ever taken out of it.
  function add(uid: number, type: Kind, request: Request, { status = 0, remark = null as string | null, created_at = core.seconds() } = {}) {
    // Only the first of the heads decides; somebody who has none can't apply at all.
    const [head] = headsOf(uid)
    if (!head) throw new Refusal('您没有需要提交审批的上级')
    const application = { id: approvals.length + 1, uid, head, type, status, remark, created_at, ...request }
    // Put in front, so the lists begin with what was added last.
    approvals.unshift(application)
    return application
  }

  // The empty `imgs` comes before the spread so that an expense's own pictures replace it, while
  // leave and trips still have a list. The user is looked up on each reading, so the account's
  // present data is used rather than that of the day of applying.
  const shown = ({ uid, head: _, ...application }: Application): Approval => ({
    imgs: [],
    ...application,
    status_text: approvalStates[application.status]!,
    user: memberOf(accounts.find((account) => account.uid === uid)!),
  })

  // ---- applying

  function choice<Text>(params: Params, name: string, texts: readonly Text[]): Text {
    // The app counts choices from 1: a 1 takes the first text, and a 0 looks at index -1, finds
    // nothing and is refused.
    const text = texts[params.number(name) - 1]
    if (!text) throw new Refusal(`参数 ${name} 不正确`)
    return text
  }

  function readPeriod(params: Params) {
    // Each value is a day and a time with a space between them; a part that is absent is passed on
    // as an empty string.
    const [start_at = NaN, end_at = NaN] = ['start_at', 'end_at'].map((name) => {
      const [day = '', time = ''] = params.text(name).split(' ')
      return fromChina(day, time)
    })
    // Both checks are written as a negated comparison because every comparison with NaN is false:
    // a time that came out as NaN is refused here too, where `start_at <= now` would let it
    // through.
    if (!(start_at > core.seconds())) throw new Refusal('不能选择已经过去的时间')
    if (!(end_at > start_at)) throw new Refusal('结束时间必须大于开始时间')
    return { start_at, end_at }
  }

  // Each reader takes only the fields of its own kind and throws on the first that is wrong, so
  // whatever it returns can be stored as it is.
  const readers: Record<Kind, (params: Params) => Request> = {
    [kinds.leave]: (params) => ({
      leave_text: choice(params, 'leave_id', leaveTypes),
      reason: params.text('reason'),
      ...readPeriod(params),
    }),
    [kinds.trip]: (params) => ({
      vehicle_text: choice(params, 'vehicle', vehicles),
      drive_type_text: choice(params, 'drive_type', journeys),
      start_city: params.text('start_city'),
      end_city: params.text('end_city'),
      reason: params.text('reason'),
      ...readPeriod(params),
    }),
    [kinds.expense](params) {
      const [amount, fee_type, imgs] = [params.money('amount', '报销金额'), params.text('fee_type'), params.list('img')]
      // Refuses zero, negative amounts and NaN alike. The amount is then kept as text with two
      // decimals, so 386 becomes "386.00".
      if (!(amount >= 0.01)) throw new Refusal('请输入正确的报销金额')
      if (!expenseTypes.some((type) => type === fee_type)) throw new Refusal('请输入正确的报销类型')
      // Pictures may be left out, but there can be four at most, and each path must be one that
      // `files` knows.
      if (imgs.length > 4 || imgs.some((path) => !files.has(path))) throw new Refusal('图片不正确，请重新上传')
      return { amount: amount.toFixed(2), fee_type, imgs, reason: params.text('reason') }
    },
  }

  // Makes the handler for one kind. The reader runs before `add` is entered, so a refused request
  // leaves no record and sends no message.
  const apply =
    (type: Kind) =>
    ({ user, params }: Call) => {
      staffOnly(user)
      const { head } = add(user.uid, type, readers[type](params))
      live.push(head, { content_type: 'approval', content: `${user.nickname}提交了${names[type]}申请，请您审批` })
      return new Answer('提交成功，请等待审批')
    }
  core.post('/api/staff/approval/leave', apply(kinds.leave))
  core.post('/api/staff/approval/travel', apply(kinds.trip))
  core.post('/api/staff/approval/fee', apply(kinds.expense))

  // ---- reading and deciding

  const list =
    (whose: 'uid' | 'head') =>
    ({ user, params }: Call) => {
      staffOnly(user)
      // Whether a status was sent has to be asked separately, because 0 is a real one: it stands
      // for what is still undecided. Without a status the list holds all of them.
      const [type, status] = [params.number('type'), params.has('status') ? params.number('status') : null]
      const rows = approvals.filter((row) => row[whose] === user.uid && row.type === type && (status === null || row.status === status))
      return pageOf(rows.map(shown), params.number('page', 1), params.number('page_size', 20))
    }
  core.get('/api/staff/approval/index', list('uid'))
  core.get('/api/staff/approval/lists', list('head'))

  core.post('/api/staff/approval/handle', ({ user, params }) => {
    staffOnly(user, { level: levels.head })
    const [id, status] = [params.number('id'), params.number('status')]
    // Looked for by id and head together, so another head's application gets the same refusal as
    // an id that doesn't exist.
    const application = approvals.find((row) => row.id === id && row.head === user.uid)
    if (!application || ![1, 2].includes(status)) throw new Refusal('您没有权限处理该申请')
    // A decision is final. All checks come before the record is touched, so a refused request
    // changes nothing.
    if (application.status !== 0) throw new Refusal('该申请已经处理过了')
    Object.assign(application, { status, remark: params.text('remark', '') })
    const content = `您的${names[application.type]}申请${status === 1 ? '已通过' : '被驳回'}`
    live.push(application.uid, { content_type: 'handle_approval', content })
  })

  /** What waits for this member of staff. */
  core.get('/api/staff/user/event_count', ({ user }) => {
    staffOnly(user)
    return { approval_count: approvals.filter(({ head, status }) => head === user.uid && status === 0).length }
  })

  // ---- what there was before

  const period = (days: number, length: number) => ({ start_at: at(days, 9), end_at: at(days - length + 1, 18) })
  // The length counts the first day too: `leave(27, 5, …)` runs from 9:00 27 days ago to 18:00 23
  // days ago, as 27 - 5 + 1 = 23. Negative days lie ahead: `leave(-3, 3, …)` begins in three days
  // and ends in five.
  const leave = (days: number, length: number, leave_text: (typeof leaveTypes)[number], reason: string): Request => ({
    leave_text,
    reason,
    ...period(days, length),
  })
  const trip = (days: number, length: number, [start_city, end_city]: [string, string], vehicle_text: string, reason: string): Request => ({
    ...period(days, length),
    reason,
    start_city,
    end_city,
    vehicle_text,
    drive_type_text: '往还',
  })
  const expense = (amount: string, fee_type: (typeof expenseTypes)[number], reason: string, picture?: string): Request => ({
    amount,
    fee_type,
    reason,
    imgs: picture ? [`/static/seed/${picture}.jpg`] : [],
  })
  const before = (days: number, hour: number, status = 0, remark: string | null = null) => ({ created_at: at(days, hour), status, remark })

  // These go straight to `add`, past the readers, which would refuse periods already gone, and
  // they send no live messages. They get the ids 1 to 11 in this order, and the last one stands
  // first in the lists.
  add(265, kinds.leave, leave(38, 1, '事假', '陪家人去医院复查'), before(40, 10, 1, '同意，注意交接'))
  add(102, kinds.leave, leave(27, 5, '年假', '回老家看望父母'), before(33, 9, 1, '同意，工作请李大力代理'))
  add(266, kinds.leave, leave(19, 2, '调休', '上月值班两天，申请调休'), before(21, 16, 2, '本周有消防检查，请改到下周'))
  add(315, kinds.leave, leave(11, 1, '病假', '感冒发烧，需要休息一天'), before(12, 8, 1, ''))
  add(102, kinds.trip, trip(16, 3, ['上海', '杭州'], '火车', '参加电梯维保培训'), before(20, 14, 1, '同意，回来后给部门做一次分享'))
  add(265, kinds.trip, trip(-4, 2, ['上海', '苏州'], '汽车', '到水泵厂家验收备用水泵'), before(1, 15))
  add(266, kinds.expense, expense('386.00', '维修费', '紧急采购3栋地下室排水泵的电机和密封圈', 'cover/water-outage'), before(9, 11, 1, null))
  add(102, kinds.expense, expense('1268.50', '差旅费', '杭州电梯维保培训的往返车票和两晚住宿'), before(8, 10, 2, '请补充住宿发票后重新提交'))
  add(265, kinds.expense, expense('152.80', '办公费', '购买工单打印纸、标签纸和记号笔各两盒'), before(2, 17))
  add(266, kinds.leave, leave(-3, 3, '婚假', '领证办婚礼，申请婚假三天'), before(1, 9))
  add(102, kinds.leave, leave(-6, 1, '调休', '元旦前值班一天，申请调休'), before(1, 11))
  return { approvals, add }
}
