/*
 * Handles two kinds of work: in-home repairs that are ordered and paid for, and plain reports of
 * something broken. An order starts at status 1; the routes here cancel it from 1 or 2, move it
 * from 3 to 4 once it is paid, and from 5 to 6 when it is evaluated. A report has no status
 * number: its worker, `handled` and `evaluation` together tell how far it is. New work is
 * announced to department 6, and later news of an order goes to its worker. Both arrays are only
 * appended to, and ids are counted from their length.
 */
import type { Account } from '../accounts'
import { Answer, pageOf, type Core } from '../core'
import { estateName } from '../estates'
import type { Params } from '../params'
import { phoneOfNeighbour, type Worker } from '../people'
import { Refusal } from '../refusal'
import { onTheSpot, repairCategories, repairItems, type Repairable } from '../repairItems'
import { kinds, type housingArea } from './housing'
import type { liveArea } from './live'
import type { paymentsArea } from './payments'

interface Evaluation {
  stars: number
  comment: string
  imgs: string[]
}

interface Order {
  id: number
  uid: number
  item: Repairable
  /** 1 reserved, 2 taken, 3 priced, 4 paid, 5 done, 6 evaluated, 0 cancelled */
  status: number
  /**
   * Kept as a number for paying; `shown` makes it a text with two decimals.
   */
  price: number
  full: string
  username: string
  phone: string
  remark: string
  /** what the worker says of it */
  remarks: string
  imgs: string[]
  /** the worker's pictures of what was done */
  repairImgs: string[]
  worker: Worker | null
  created_at: number
  updated_at: number
  evaluation?: Evaluation
}

interface Report {
  id: number
  uid: number
  /** 1 in a common area, 2 in a home */
  type: number
  /**
   * The estate, by which a report in a common area is checked against the user's own.
   */
  hid: number
  address: string
  explain: string
  img: string[]
  /** who has taken it */
  worker: Worker | null
  handled: boolean
  created_at: number
  updated_at: number
  evaluation?: Evaluation
}

interface Neighbours {
  housing: ReturnType<typeof housingArea>
  live: ReturnType<typeof liveArea>
  payments: ReturnType<typeof paymentsArea>
}

/**
 * The one object that the seeded orders and reports share as their worker.
 */
const worker = { uid: 102, nickname: '周师傅', phone: '13800000002' }

/** In-home repairs and repair reports. */
export function repairsArea(core: Core, { housing, live, payments }: Neighbours) {
  const orders: Order[] = []
  const reports: Report[] = []

  function findItem(id: number) {
    const item = repairItems.find((each) => each.id === id)
    if (!item) throw new Refusal('该检修项目已下架')
    return item
  }

  // `level` and `pictures` are names of parameters, since the two forms differ: orders send
  // `stars` and `imgs`, reports `rider_level` and `img`. Stars outside 1 to 5 are refused, while a
  // long comment or too many pictures are cut.
  function readEvaluation(params: Params, level: string, pictures: string, most: number): Evaluation {
    const stars = params.number(level)
    if (![1, 2, 3, 4, 5].includes(stars)) throw new Refusal('请选择评分')
    return { stars, comment: params.text('comment', '').slice(0, 500), imgs: params.list(pictures).slice(0, most) }
  }

  // ---- the catalogue and reservations

  core.get('/api/member/housing_repair/index', () => repairCategories)
  core.post('/api/member/housing_repair/detail', ({ params }) => findItem(params.number('id')))

  core.post('/api/member/housing_repair/order', ({ user, params }) => {
    const item = findItem(params.number('id'))
    // Looks only among the user's own houses and shops, so an id of somebody else's unit is
    // refused.
    const unit = housing.ofUser(user.uid, kinds.house, kinds.shop).find(({ id }) => id === params.number('user_housing_id'))
    if (!unit) throw new Refusal('请选择正确的上门地址')
    const { id } = addOrder(user, item, unit.full, { remark: params.text('remark', '').slice(0, 500), imgs: params.list('imgs').slice(0, 4) })
    live.pushDepartment(6, { content_type: 'housing_repair_order', content: `新的入户检修：${item.name}，${unit.full}`, extra: { pk: id } })
    return { id }
  })

  // Asks for just four fields of the account, so that the seeds can pass plain objects.
  function addOrder(user: Pick<Account, 'uid' | 'nickname' | 'phone' | 'extend'>, item: Repairable, full: string, more: Partial<Order> = {}) {
    // `more` overrides the defaults before it, but `updated_at` comes after it and follows
    // `created_at`; an `updated_at` in `more` would have no effect. The id relies on orders never
    // being removed, which is why a cancelled one stays with status 0. An empty real name falls
    // back to the nickname.
    const order: Order = {
      id: 6001 + orders.length,
      uid: user.uid,
      item,
      status: 1,
      price: 0,
      full,
      username: user.extend?.real_name || user.nickname,
      phone: user.phone,
      remark: '',
      remarks: '',
      imgs: [],
      repairImgs: [],
      worker: null,
      created_at: core.seconds(),
      ...more,
      updated_at: more.created_at ?? core.seconds(),
    }
    orders.push(order)
    return order
  }

  // ---- orders

  const ownOrder = (user: Account, id: number) => {
    const order = orders.find((each) => each.id === id && each.uid === user.uid)
    if (!order) throw new Refusal('没有找到该订单')
    return order
  }

  function shown({ id, item, status, price, remark, remarks, imgs, username, phone, full, worker, created_at }: Order) {
    // Where the price is settled on the spot, `extra` gets 0.00 while the outer `reference_price`
    // keeps the original words.
    const reference_price = item.reference_price === onTheSpot ? '0.00' : item.reference_price
    return {
      id,
      status,
      price: price.toFixed(2),
      reference_price: item.reference_price,
      extra: { repair_category_name: item.category, repair_name: item.name, reference_price },
      order_no: `RX${created_at}${id}`,
      created_at,
      remark,
      remarks,
      imgs_arr: imgs,
      username,
      phone,
      address: full,
      worker,
    }
  }

  core.get('/api/member/housing_repair/mine', ({ user, params }) => {
    // Status 0 is a real filter here, for cancelled orders, so `has` decides whether to filter and
    // not the value.
    const own = orders.filter(({ uid, status }) => uid === user.uid && (!params.has('status') || status === params.number('status')))
    // The newest come first; the array reversed is the one that `filter` made, not `orders`.
    return pageOf(own.reverse().map(shown), params.number('page', 1))
  })

  core.get('/api/member/housing_repair/order_detail', ({ user, params }) => shown(ownOrder(user, params.number('id'))))

  core.post('/api/member/housing_repair/cancel', ({ user, params }) => {
    const order = ownOrder(user, params.number('id'))
    if (![1, 2].includes(order.status)) throw new Refusal('订单状态已变化，无法取消')
    order.status = 0
    // Before somebody has taken the order there is nobody to tell.
    if (order.worker) live.push(order.worker.uid, { content_type: 'housing_repair_cancel', content: `用户已取消${order.full}的检修`, extra: { pk: order.id } })
    return new Answer('订单已取消')
  })

  core.post('/api/member/housing_repair/pay', ({ user, params }) => {
    const order = ownOrder(user, params.number('id'))
    // Runs before the payment is created and again when it is paid, because the order may have
    // changed in between, for example through a second payment for it.
    const checkOpen = () => {
      if (order.status !== 3) throw new Refusal(order.status > 3 ? '订单已支付' : '订单还不能支付')
    }
    checkOpen()
    const data = payments.createOrder({
      user,
      amount: order.price,
      useBalance: params.flag('is_balance'),
      subject: order.item.name,
      channel: params.text('pay_type'),
      // The order counts as paid only from here on; creating the payment leaves it at 3.
      onPaid() {
        checkOpen()
        order.status = 4
        order.updated_at = core.seconds()
        if (order.worker) live.push(order.worker.uid, { content_type: 'repair_paid', content: `${order.full}的检修费用已支付`, extra: { pk: order.id } })
      },
    })
    // The words alone say that the balance has paid everything.
    return data === 'balance' ? new Answer('支付成功') : data
  })

  core.post('/api/member/housing_repair/comment', ({ user, params }) => {
    const order = ownOrder(user, params.number('id'))
    if (order.status !== 5) throw new Refusal(order.status === 6 ? '您已经评价过了' : '检修完成后才能评价')
    // Read before the status changes, so that bad stars leave the order at 5 and the user can try
    // again.
    order.evaluation = readEvaluation(params, 'stars', 'imgs', 4)
    order.status = 6
    if (order.worker) live.push(order.worker.uid, { content_type: 'repair_complete', content: `${order.full}的检修已评价`, extra: { pk: order.id } })
    return new Answer('评价成功，感谢您的支持')
  })

  // ---- repair reports

  function addReport(user: Account, type: number, hid: number, address: string, params: Params) {
    const explain = params.text('explain', '')
    // The shortest length is refused, but beyond 1000 characters the text is cut without a word.
    if (explain.length < 10) throw new Refusal('请您描述基本情况,不低于10个字。')
    // Taken before the push, as the notice below needs the same id.
    const id = 4001 + reports.length
    reports.push({
      id,
      uid: user.uid,
      type,
      hid,
      address,
      explain: explain.slice(0, 1000),
      img: params.list('img').slice(0, 4),
      worker: null,
      handled: false,
      created_at: core.seconds(),
      updated_at: core.seconds(),
    })
    live.pushDepartment(6, { content_type: 'repair_order', content: `新的报修：${address}`, extra: { pk: id } })
  }

  core.post('/api/staff/repairs/public', ({ user, params }) => {
    const [hid, address] = [params.number('hid'), params.text('address', '')]
    // A user of type 3 can choose just the estate in `user.housing`; others choose from all that
    // `housing` finds for them.
    const own = user.type === 3 ? [user.housing] : housing.estatesOf(user)
    if (!own.some((estate) => estate.hid === hid)) throw new Refusal('请选择报修小区')
    if (!address) throw new Refusal('请您填写具体位置')
    addReport(user, 1, hid, `${estateName(hid)} ${address}`, params)
  })

  core.post('/api/staff/repairs/house', ({ user, params }) => {
    // `id` is that of the user's unit here, not of a report. Unlike for orders, no kinds are
    // given.
    const unit = housing.ofUser(user.uid).find(({ id }) => id === params.number('id'))
    if (!unit) throw new Refusal('请您选择您的具体位置')
    addReport(user, 2, unit.hid, unit.full, params)
  })

  // Handled but not yet evaluated. The list and the evaluation both go through this, so an
  // evaluated report drops out and can't be evaluated twice.
  const openReports = (user: Account) => reports.filter(({ uid, handled, evaluation }) => uid === user.uid && handled && !evaluation)

  core.get('/api/staff/repairs/no_comment', ({ user }) =>
    openReports(user).map(({ id, address, explain, updated_at }) => ({ id, address, explain, updated_at })),
  )

  core.post('/api/staff/repairs/comment', ({ user, params }) => {
    const report = openReports(user).find(({ id }) => id === params.number('oid'))
    if (!report) throw new Refusal('没有找到待评价的报修')
    report.evaluation = readEvaluation(params, 'rider_level', 'img', 3)
    return new Answer('评价成功，感谢您的支持')
  })

  // ---- what there is at first

  const resident = { uid: 101, nickname: '林晓月', phone: '13800000001', extend: { real_name: '林晓月', id_card: '' } }
  // `more` comes last, so a seed can take the worker away again with null.
  const seed = (id: number, daysAgo: number, more: Partial<Order>) =>
    addOrder(resident, findItem(id), '海棠湾3栋2单元1201室', { created_at: core.seconds() - daysAgo * 86_400, worker, ...more })
  // One order for each status, from old to new, because the reversed list relies on the array
  // running with time.
  seed(201, 96, { status: 6, price: 80, remark: '客厅一开空调就跳闸', remarks: '已更换老化的空气开关' })
  seed(300, 58, { status: 0, remark: '门锁偶尔打不开', worker: null })
  seed(102, 12, { status: 5, price: 95, remark: '马桶一直进水，水箱满了也不停', remarks: '已更换进水阀，质保一年' })
  seed(500, 4, { status: 4, price: 150, remark: '热水忽冷忽热' })
  seed(100, 1, { status: 3, price: 128, remark: '厨房水龙头滴水，关紧了也滴', imgs: ['/static/seed/cover/water-outage.jpg'] })
  seed(203, 0.4, { status: 2, remark: '想在阳台加一个插座' })
  seed(302, 0.1, { status: 1, remark: '次卧纱窗破了一个洞', worker: null })

  function report(type: number, daysAgo: number, address: string, explain: string, handled: boolean, more: Partial<Report> = {}) {
    // Rounding keeps whole seconds for parts of a day: 0.05 days are 4320 seconds.
    const time = core.seconds() - Math.round(daysAgo * 86_400)
    const about = { type, hid: 1, address, explain, img: [], worker: handled ? worker : null, handled }
    // `more` comes last and can replace the reporter or the worker.
    reports.push({ id: 4001 + reports.length, uid: 101, ...about, created_at: time, updated_at: time, ...more })
  }
  // This report and the next are handled without an evaluation, so user 101 has two to evaluate at
  // first.
  report(1, 9, '海棠湾 3栋2单元一楼大厅', '单元门闭门器坏了，关门声音很大，晚上影响一楼住户休息。', true)
  report(2, 5, '海棠湾3栋2单元1201室', '卫生间吊顶有渗水的痕迹，麻烦师傅上门看一下是不是楼上漏水。', true)
  report(1, 0.2, '海棠湾 中心花园东侧', '花园东侧的路灯不亮了，晚上散步看不清台阶。', false)
  // Taken by the worker but not handled yet, which `handled` alone couldn't express.
  report(1, 1.1, '海棠湾 5栋1单元电梯厅', '5栋1单元左边的电梯按钮没有反应，要按好几次才亮。', false, { uid: 902, worker })
  report(2, 0.15, '海棠湾2栋3单元1801室', '厨房下水管漏水，柜子里都湿了，先把总阀关了。', false, { uid: 903, img: ['/static/seed/cover/water-outage.jpg'] })
  report(1, 0.05, '海棠湾 地下车库B区 27号车位旁', '车库顶上的管道在滴水，地面很滑，请放个提示牌。', false, { uid: 912 })
  // Without `extend` the order shows the nickname as the name.
  const neighbour = (uid: number, nickname: string) => ({ uid, nickname, phone: phoneOfNeighbour(uid), extend: null })
  // Ninety minutes old and thus newer than the last seed above, which is 8640 seconds old.
  addOrder(neighbour(911, '曾小满'), findItem(100), '海棠湾7栋2单元604室', { remark: '洗手盆的龙头松了，一开就晃', created_at: core.seconds() - 5400 })
  addOrder(neighbour(918, '乐乐爸'), findItem(200), '海棠湾6栋1单元905室', {
    remark: '儿童房想加两个带保护门的插座，晚上七点后在家',
    created_at: core.seconds() - 1500,
  })

  return { orders, reports }
}
