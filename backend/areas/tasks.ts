/*
 * Lets the staff list, take, assign and finish what residents have ordered or reported. Each kind
 * of order is described by a Task, a thin layer over the array of another area, and the generic
 * helpers know an order only through it. Serve sets up the lists and the grabbing, while assigning
 * and finishing have handlers for each kind. An order passes from open to a worker by way of give;
 * the steps after that go through held, which makes sure that the user is the one who has it.
 */
import { levels, shopOrder, type DepartmentCode } from '../../src/estate/codes'
import type { Account } from '../accounts'
import { Answer, pageOf, type Core } from '../core'
import { cents } from '../money'
import type { Worker } from '../people'
import { Refusal } from '../refusal'
import { isStaff, staffOnly } from '../rights'
import type { Accounts } from './account'
import type { housekeepingArea } from './housekeeping'
import type { Live, Notice } from './live'
import type { pointsArea } from './points'
import type { repairsArea } from './repairs'
import type { shopOrdersArea } from './shopOrders'
import type { waterArea } from './water'

interface Neighbours {
  account: Accounts
  live: Live
  repairs: ReturnType<typeof repairsArea>
  housekeeping: ReturnType<typeof housekeepingArea>
  shopOrders: ReturnType<typeof shopOrdersArea>
  points: ReturnType<typeof pointsArea>
  water: ReturnType<typeof waterArea>
}

/** One kind of the residents' orders, as the department that carries it out works on it. */
interface Task<Order> {
  /**
   * The staff checks in serve, held, grab and assign are made against this department.
   */
  department: DepartmentCode
  /**
   * The array of the other area itself, taken once at the start. That area must change it in
   * place: a new array put in its stead would not be seen here.
   */
  orders: readonly Order[]
  idOf: (order: Order) => number
  /**
   * True while somebody may still take the order. Give relies on it turning false once take has
   * run, or a second worker could get the same order.
   */
  isOpen: (order: Order) => boolean
  /**
   * May answer null although a worker is on record, as visits does for some statuses. Mine and
   * held go by this answer alone.
   */
  workerOf: (order: Order) => Worker | null
  /** when it last went on, in Unix seconds */
  changedAt: (order: Order) => number
  /** Gives the order to a worker and tells the resident. */
  take: (order: Order, worker: Worker) => void
}

/** The residents' orders and reports as the tasks of the staff. What is done here shows on the resident's phone. */
export function tasksArea(core: Core, { account: { accounts, contactOf }, live, repairs, housekeeping, shopOrders, points, water }: Neighbours) {
  // ---- what the kinds have alike

  const open = <Order>({ orders, isOpen }: Task<Order>) => orders.filter(isOpen).reverse()
  /** What the user holds or has done, the latest first. */
  const mine = <Order>({ orders, workerOf, changedAt }: Task<Order>, user: Account) =>
    orders
      .filter((order) => workerOf(order)?.uid === user.uid)
      .reverse()
      .sort((one, other) => changedAt(other) - changedAt(one))

  // Refuses instead of answering undefined, so the callers can use the order without a check of
  // their own.
  function find<Order>(task: Task<Order>, id: number) {
    const order = task.orders.find((each) => task.idOf(each) === id)
    if (!order) throw new Refusal('没有找到该订单')
    return order
  }

  /** An order that the user holds. */
  function held<Order>(task: Task<Order>, user: Account, id: number) {
    // The rights come first, so somebody from another department does not learn whether the order
    // exists.
    staffOnly(user, { departments: [task.department] })
    const order = find(task, id)
    // An order without a worker gives undefined here, which equals no uid, and is refused as well.
    if (task.workerOf(order)?.uid !== user.uid) throw new Refusal('该订单不在您的任务中')
    return order
  }

  // Checks no rights itself: grab and assign have done so before. Nothing is awaited between the
  // check and the taking, so of two workers who go for one order the second finds it closed.
  function give<Order>(task: Task<Order>, id: number, { uid, nickname, phone }: Account) {
    const order = find(task, id)
    if (!task.isOpen(order)) throw new Refusal('该订单已被接走')
    // The order gets an object of its own with these three fields, so a phone number changed later
    // in the account does not reach it.
    task.take(order, { uid, nickname, phone })
  }

  function grab<Order>(task: Task<Order>, user: Account, id: number) {
    staffOnly(user, { departments: [task.department] })
    give(task, id, user)
    return new Answer('抢单成功')
  }

  // A missing job counts as 0 in the comparison with the level.
  const workersOf = (department: DepartmentCode) =>
    accounts.filter((account) => isStaff(account, { departments: [department] }) && (account.job ?? 0) >= levels.employee)

  function listWorkers(user: Account, department: DepartmentCode, job?: number) {
    // Asks for the same level as assign, since this list is what a head picks the worker from.
    staffOnly(user, { departments: [department], level: levels.head })
    return workersOf(department)
      .filter((worker) => !job || worker.job === job)
      .map(({ uid, face, nickname, phone }) => ({ uid, face, nickname, phone }))
  }

  function assign<Order>(task: Task<Order>, user: Account, id: number, uid: number) {
    staffOnly(user, { departments: [task.department], level: levels.head })
    // The worker is looked for within the task's department, so a uid from elsewhere is refused
    // even if the account exists.
    const worker = workersOf(task.department).find((each) => each.uid === uid)
    if (!worker) throw new Refusal('请选择员工')
    give(task, id, worker)
    // Comes after give, so the worker hears nothing of an order that give has refused. The
    // resident is told by the task's own take.
    live.push(uid, { content_type: 'assign_repair', content: '部长给您指派了新的任务，请及时处理', extra: { pk: id } })
    return new Answer('指派成功')
  }

  // What push gives back is dropped, so nobody waits for it and a take can end with this call.
  const tell = (uid: number, content_type: string, content: string, pk: number) =>
    void live.push(uid, { content_type, content, extra: { pk } } satisfies Notice)

  /** The lists and the taking of a kind, at its addresses. */
  function serve<Order>(task: Task<Order>, shown: (order: Order) => Record<string, unknown>, paths: { open?: string; mine?: string; grab: string }) {
    if (paths.open) {
      core.get(paths.open, ({ user, params }) => {
        staffOnly(user, { departments: [task.department] })
        return pageOf(open(task).map(shown), params.number('page', 1), params.number('page_size', 10))
      })
    }
    if (paths.mine) {
      core.get(paths.mine, ({ user, params }) => {
        staffOnly(user, { departments: [task.department] })
        const rows = mine(task, user).map(shown)
        // The filter looks at the rows as shown, not at the orders. A housekeeping order in status
        // 5 is shown as 2, so asking for 2 finds it too. Number is needed because the fields of a
        // row are typed as unknown.
        const wanted = params.has('status') ? rows.filter(({ status }) => Number(status) === params.number('status')) : rows
        // Whoever asks for no page gets up to 100 rows at once instead of 10.
        return pageOf(wanted, params.number('page', 1), params.has('page') ? 10 : 100)
      })
    }
    // The id may come under either name; soid wins if both are there.
    core.post(paths.grab, ({ user, params }) => grab(task, user, params.number(params.has('soid') ? 'soid' : 'id')))
  }

  // ---- repair reports

  type Report = (typeof repairs.reports)[number]
  const reports: Task<Report> = {
    department: 6,
    orders: repairs.reports,
    idOf: ({ id }) => id,
    // Handled is asked as well, so a report that was dealt with without a worker is not offered.
    isOpen: ({ worker, handled }) => !worker && !handled,
    workerOf: ({ worker }) => worker,
    changedAt: ({ updated_at }) => updated_at,
    take(report, worker) {
      report.worker = worker
      report.updated_at = core.seconds()
      tell(report.uid, 'repair_take', `${worker.nickname}已受理您的报修，电话${worker.phone}`, report.id)
    },
  }
  // The status is worked out from two fields, and handled must be asked first because a finished
  // report keeps its worker: both set give 3, a worker alone gives 2, neither gives 1.
  serve(
    reports,
    ({ id, uid, type, worker, handled, address, explain, img, created_at }) => ({
      id,
      type: String(type),
      status: handled ? 3 : worker ? 2 : 1,
      user: contactOf(uid),
      address,
      explain,
      img: img.join(','),
      remark: '',
      created_at,
    }),
    { open: '/api/staff/repairs/index', mine: '/api/staff/repairs/mine', grab: '/api/staff/repairs/repair' },
  )
  core.get('/api/staff/repairs/repair_users', ({ user }) => listWorkers(user, 6))
  core.post('/api/staff/repairs/assign', ({ user, params }) => assign(reports, user, params.number('id'), params.number('worker_uid')))
  core.post('/api/staff/repairs/complete', ({ user, params }) => {
    const report = held(reports, user, params.number('id'))
    // Held still lets a finished report through, so this check is what keeps the resident from
    // being told twice.
    if (report.handled) throw new Refusal('该报修已完成')
    Object.assign(report, { handled: true, updated_at: core.seconds() })
    tell(report.uid, 'repair_done', '您的报修已处理完成，欢迎评价', report.id)
    return new Answer('操作成功')
  })

  // ---- repairs at home

  type Repair = (typeof repairs.orders)[number]
  // The status goes from 1, open, to 2 when taken, 3 when the price is set and 5 when done, with 0
  // for a cancelled visit. Completing starts from 4, which the handlers here wait for but do not
  // set.
  const homeRepairs: Task<Repair> = {
    department: 6,
    orders: repairs.orders,
    idOf: ({ id }) => id,
    isOpen: ({ status }) => status === 1,
    workerOf: ({ worker }) => worker,
    changedAt: ({ updated_at }) => updated_at,
    take(order, worker) {
      // The helper is a const declared further down. That works because take runs on a request,
      // when the whole area has been set up.
      moveRepair(order, 2, { worker })
      tell(order.uid, 'receive_housing_repair', '维修师傅已接单，请保持电话畅通', order.id)
    },
  }
  // The status and the time come last, so nothing in more can override them. The time is renewed
  // at each step because mine sorts by it.
  const moveRepair = (order: Repair, status: number, more: Partial<Repair> = {}) => Object.assign(order, more, { status, updated_at: core.seconds() })
  // Here remark and remarks are two things: remarks holds what the worker writes on cancelling or
  // completing, and it goes out as explain.
  const shownRepair = ({ id, item, status, price, username, phone, full, remark, remarks, imgs, repairImgs, created_at, updated_at }: Repair) => ({
    id,
    status,
    price: price.toFixed(2),
    extra: { repair_category_name: item.category, repair_name: item.name },
    user: { nickname: username, phone },
    address: full,
    remark,
    imgs: imgs.join(','),
    explain: remarks,
    repair_imgs: repairImgs.join(','),
    created_at,
    updated_at,
  })
  serve(homeRepairs, shownRepair, {
    open: '/api/staff/housing_repair/index',
    mine: '/api/staff/housing_repair/mine',
    grab: '/api/staff/housing_repair/receive',
  })
  core.post('/api/staff/housing_repair/assign', ({ user, params }) => assign(homeRepairs, user, params.number('id'), params.number('worker_uid')))
  // Goes through held, so even a head gets the details only of orders that are their own.
  core.get('/api/staff/housing_repair/order_detail', ({ user, params }) => shownRepair(held(homeRepairs, user, params.number('id'))))

  // Adds an exact status to what held asks, so a step can be neither skipped nor repeated: a
  // second assign_amount finds 3 instead of 2 and is refused.
  function atStep(user: Account, id: number, status: number) {
    const order = held(homeRepairs, user, id)
    if (order.status !== status) throw new Refusal('订单状态已变化，请刷新后再试')
    return order
  }
  core.post('/api/staff/housing_repair/assign_amount', ({ user, params }) => {
    const order = atStep(user, params.number('id'), 2)
    const price = cents(params.number('price'))
    // The bounds are applied after cents, to the very value that is stored. A price of 0 passes
    // here, while the fee of a housekeeping visit must be above it.
    if (price < 0 || price > 100_000) throw new Refusal('维修金额不正确')
    moveRepair(order, 3, { price })
    tell(order.uid, 'repair_assign_amount', `维修金额已确定：￥${price.toFixed(2)}，请支付`, order.id)
    return new Answer('金额已确认')
  })
  core.post('/api/staff/housing_repair/cancel', ({ user, params }) => {
    const order = atStep(user, params.number('id'), 2)
    // Status 0 does not open the order again, since isOpen asks for 1. The worker stays on it, so
    // it keeps its place in that worker's own list.
    moveRepair(order, 0, { remarks: params.text('explain').slice(0, 500) })
    // Read after the move, so the message carries the shortened text that was stored.
    tell(order.uid, 'housing_repair_cancel', `维修师傅已取消预约：${order.remarks}`, order.id)
    return new Answer('预约已取消')
  })
  core.post('/api/staff/housing_repair/complete', ({ user, params }) => {
    const order = atStep(user, params.number('id'), 4)
    // What goes beyond 500 characters or four pictures is cut off without a refusal.
    moveRepair(order, 5, { remarks: params.text('explain').slice(0, 500), repairImgs: params.list('repair_imgs').slice(0, 4) })
    tell(order.uid, 'housing_repair_done', '维修已完成，欢迎评价', order.id)
    return new Answer('操作成功')
  })

  // ---- housekeeping

  type Booking = (typeof housekeeping.orders)[number]
  const visits: Task<Booking> = {
    department: 2,
    orders: housekeeping.orders,
    idOf: ({ id }) => id,
    isOpen: ({ status }) => status === 1,
    // In any other status the visit counts as nobody's, even with a worker still on it: it drops
    // out of the worker's list and held refuses it.
    workerOf: ({ status, worker }) => ([2, 3, 5].includes(status) ? worker : null),
    changedAt: ({ updated_at }) => updated_at,
    take(order, worker) {
      Object.assign(order, { status: 2, worker, updated_at: core.seconds() })
      tell(order.uid, 'house_take', `${worker.nickname}已接单，将按约定时间上门`, order.id)
    },
  }
  // The total goes out less off, so 120 with 20 off is shown as 100.00. The rest is not part of it
  // and has its own field and its own mark for being paid.
  serve(
    visits,
    ({ id, order_no, created_at, service, status, total, off, rest, restPaid, number, appointment, remark, nickname, phone, full }) => ({
      id,
      hcid: service.hcid,
      order_no,
      created_at,
      // Until it is done the housekeeper has it in hand, also while the resident is to pay.
      status: status === 5 ? 2 : status,
      total: (total - off).toFixed(2),
      real_price: rest.toFixed(2),
      is_realpay: restPaid ? 1 : 0,
      number,
      appointment,
      remark,
      extra: { title: service.title, is_area: String(service.is_area), nickname, phone, full },
    }),
    { open: '/api/staff/h_order/index', mine: '/api/staff/h_order/mine', grab: '/api/staff/h_order/receive' },
  )
  // A job of 0, the value when none is sent, lifts the filter in listWorkers.
  core.get('/api/staff/h_order/workers', ({ user, params }) => listWorkers(user, 2, params.number('job', 0)))
  core.post('/api/staff/h_order/assign', ({ user, params }) => assign(visits, user, params.number('id'), params.number('worker_uid')))
  core.post('/api/staff/h_order/complete', ({ user, params }) => {
    // Held passes the statuses 2, 3 and 5 alike; what follows for each is up to finish in the
    // housekeeping area.
    housekeeping.finish(held(visits, user, params.number('id')))
    return new Answer('操作成功')
  })
  core.post('/api/staff/h_order/set_money', ({ user, params }) => {
    const order = held(visits, user, params.number('id'))
    const rest = cents(params.number('real_price'))
    if (rest <= 0 || rest > 100_000) throw new Refusal('服务费不正确')
    housekeeping.setRest(order, rest)
    return new Answer('服务费已确认')
  })

  // ---- deliveries: shop orders and points orders have ids apart

  type Sold = (typeof shopOrders.orders)[number]
  const deliveries: Task<Sold> = {
    department: 10,
    orders: shopOrders.orders,
    idOf: ({ soid }) => soid,
    isOpen: ({ status }) => status === shopOrder.accepted,
    workerOf: ({ courier }) => courier,
    changedAt: ({ updated_at }) => updated_at,
    take(order, worker) {
      // Entered first, so the order already has its courier when advance takes over.
      order.courier = worker
      shopOrders.advance(order)
    },
  }
  // The open ones come from the address of the merchants' orders.
  serve(
    deliveries,
    (order) => {
      // Each line gets its title once more at extend.title, the place where a points order has its
      // own, and remarks is renamed to remark.
      const { remarks, orderinfo, ...shown } = shopOrders.shownAtWork(order)
      return { ...shown, remark: remarks, orderinfo: orderinfo.map((line) => ({ ...line, extend: { title: line.goodsinfo.title } })) }
    },
    { mine: '/api/staff/delivery/mine', grab: '/api/staff/delivery/apply' },
  )
  core.post('/api/staff/delivery/complete', ({ user, params }) => {
    const order = held(deliveries, user, params.number('id'))
    // Held looks at the courier alone, so the status has to be asked too, or a repeated request
    // would advance the order once more.
    if (order.status !== shopOrder.delivering) throw new Refusal('该订单已送达')
    shopOrders.advance(order)
    return new Answer('操作成功')
  })

  type Exchange = (typeof points.orders)[number]
  const exchanges: Task<Exchange> = {
    department: 10,
    orders: points.orders,
    idOf: ({ id }) => id,
    // An order with another stype is never offered, and give refuses it whatever its status.
    isOpen: ({ status, stype }) => status === 1 && stype === 1,
    workerOf: ({ worker }) => worker,
    changedAt: ({ updated_at }) => updated_at,
    take(order, worker) {
      order.worker = worker
      points.advance(order)
      tell(order.uid, 'score_take', `您兑换的“${order.extend.title}”已由工作人员揽收`, order.id)
    },
  }
  // One address for two lists: with is_my what the user holds, narrowed by status unless that is 0
  // or absent; otherwise the open ones, where the status is ignored.
  core.get('/api/staff/score/order_list', ({ user, params }) => {
    staffOnly(user, { departments: [10] })
    const status = params.number('status', 0)
    const orders = params.flag('is_my') ? mine(exchanges, user).filter((order) => !status || order.status === status) : open(exchanges)
    const rows = orders.map(({ id, uid, status, price, number, extend, created_at }) => ({
      id,
      status,
      price,
      number,
      extend,
      created_at,
      user: contactOf(uid),
    }))
    return pageOf(rows, params.number('page', 1))
  })
  core.post('/api/staff/score/take', ({ user, params }) => grab(exchanges, user, params.number('id')))
  core.post('/api/staff/score/finish', ({ user, params }) => {
    const order = held(exchanges, user, params.number('id'))
    if (order.status !== 2) throw new Refusal('该订单已送达')
    points.advance(order)
    tell(order.uid, 'score_order_complete', `您兑换的“${order.extend.title}”已送达，欢迎评价`, order.id)
    return new Answer('操作成功')
  })
  core.get('/api/staff/delivery/workers', ({ user }) => listWorkers(user, 10))
  core.post('/api/staff/delivery/assign', ({ user, params }) => {
    const [id, uid] = [params.number('id'), params.number('delivery_uid')]
    // One address assigns both kinds and relies on their ids not overlapping. An id found among
    // the points orders is an exchange; any other is tried as a delivery, and find refuses it
    // there if it is unknown.
    return points.orders.some((order) => order.id === id) ? assign(exchanges, user, id, uid) : assign(deliveries, user, id, uid)
  })

  // ---- water that the staff top up

  type Errand = (typeof water.errands)[number]
  const errands: Task<Errand> = {
    department: 17,
    orders: water.errands,
    // An errand has no id of its own and goes by that of its payment record, which the messages to
    // the resident carry as well.
    idOf: ({ record }) => record.id,
    // Nothing takes the worker off again, so a finished errand stays closed without a look at its
    // tag.
    isOpen: ({ worker }) => !worker,
    workerOf: ({ worker }) => worker,
    // This one list has the latest at its end.
    changedAt: ({ record }) => -record.updated_at,
    take(errand, worker) {
      errand.worker = worker
      // The payment record gets just the phone; the whole worker stays on the errand.
      errand.record.caretaker = { phone: worker.phone }
      tell(errand.record.uid, 'nb_water_take', '您的水费充值已受理，工作人员将尽快上门', errand.record.id)
    },
  }
  serve(
    errands,
    ({ record: { id, uid, tag, updated_at }, full, volume }) => ({
      id,
      tag,
      num: volume,
      remark: `${full}充值${volume}立方`,
      created_at: updated_at,
      user: contactOf(uid),
    }),
    { open: '/api/staff/caretaker/waters', mine: '/api/staff/caretaker/my_job', grab: '/api/staff/caretaker/rob' },
  )
  /** Also finishes one that nobody has taken, for whoever does it on the way. */
  core.post('/api/staff/caretaker/water_handle', ({ user, params }) => {
    const id = params.number('id')
    // An open errand is first taken in the user's name, with the same message to the resident as
    // for any grab, so held passes below. One that a colleague has is not open, is left alone here
    // and is refused by held.
    if (errands.isOpen(find(errands, id))) grab(errands, user, id)
    const { record } = held(errands, user, id)
    // The worker stays on after the work, so the tag is what stops a second request: addErrand
    // sets 2, and the line below makes it 3.
    if (record.tag !== 2) throw new Refusal('该充值已完成')
    record.tag = 3
    tell(record.uid, 'water_done', '您的水费已充值到表', id)
    return new Answer('操作成功')
  })

  return {}
}
