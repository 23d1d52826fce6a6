/*
 * Prices, books and bills home services and carries each order from booking to evaluation. A
 * booking is priced from the catalogue and the user's own bound home, less a coupon, and waits at
 * status 0 until the payment's callback marks it paid. A housekeeper then takes it and either
 * finishes it or names a further amount, which the resident confirms and pays through the same
 * payment code. Handlers, callbacks and the housekeeper's steps all change the same order objects
 * in one array, so each checks the status before it acts.
 */
import type { Account } from '../accounts'
import { Answer, pageOf, type Core } from '../core'
import { cents } from '../money'
import type { Params } from '../params'
import { people, phoneOfNeighbour, type Worker } from '../people'
import { Refusal } from '../refusal'
import { guarantees, housekeepingServices, type Service } from '../services'
import { workerOf } from '../staff'
import type { couponsArea } from './coupons'
import { kinds, type housingArea } from './housing'
import type { liveArea } from './live'
import type { paymentsArea } from './payments'

interface Booking {
  id: number
  uid: number
  service: Service
  option: string
  /** pieces or hours, or the m² of the home */
  number: number
  /**
   * The price before the coupon; what the booking costs is total less off.
   */
  total: number
  /**
   * The id of the chosen coupon. It is only noted here and counts as used once the booking is
   * paid.
   */
  coupon?: number
  /** what the coupon takes off */
  off: number
  /**
   * The resident's wish at booking; fromBalance holds the sum, and only after payment.
   */
  useBalance: boolean
  /** what the balance has paid */
  fromBalance: number
  /** 0 to be paid, 1 paid, 2 taken by a housekeeper, 5 being done, 3 done, 4 cancelled */
  status: number
  /** what is left to pay after the visit; the resident agrees to it first */
  rest: number
  confirmed: boolean
  /** Nothing is left to pay, also when the housekeeper has asked for nothing more. */
  restPaid: boolean
  evaluation?: { level: number; comment: string; img: string[] }
  appointment: string
  remark: string
  full: string
  nickname: string
  phone: string
  worker: Worker | null
  order_no: string
  created_at: number
  updated_at: number
}

const workers = [226, 227].map(workerOf)

/**
 * The types follow what each area function returns, so a change there shows up here at compile
 * time.
 */
interface Neighbours {
  coupons: ReturnType<typeof couponsArea>
  housing: ReturnType<typeof housingArea>
  live: ReturnType<typeof liveArea>
  payments: ReturnType<typeof paymentsArea>
}

/** Coupons for housekeeping. */
const couponTag = 5

/** Housekeeping services, their bookings and orders. */
export function housekeepingArea(core: Core, { coupons, housing, live, payments }: Neighbours) {
  const services = housekeepingServices()
  const orders: Booking[] = []

  function findService(hwid: number) {
    const service = services.find((each) => each.hwid === hwid)
    if (!service) throw new Refusal('该服务已下架')
    return service
  }

  // ---- the catalogue

  core.get('/api/system/housewifery/index', ({ params }) => {
    const listed = services.filter(({ hcid }) => hcid === params.number('hcid'))
    return pageOf(
      listed.map(({ hwid, title, img, price, make_price, unit }) => ({ hwid, title, img, price, make_price, unit })),
      params.number('page', 1),
    )
  })

  /** The second order gets half off while it costs less than the first; the voucher for that is good once. */
  function firstPrice(user: Account, price: number) {
    // Orders stand in the order they were added, so find gives the user's earliest one that is
    // neither unpaid nor cancelled. The result is that order's total, or 0 when the offer does not
    // apply: after a first order of 120, a price of 80 gives 120, but a price of 120 gives 0.
    const first = orders.find(({ uid, status }) => uid === user.uid && ![0, 4].includes(status))
    const hasVoucher = coupons.usable(user, couponTag, price).some(({ extend }) => extend.type === 2)
    return first && hasVoucher && price < first.total ? first.total : 0
  }

  core.get('/api/system/housewifery/detail', ({ user, params }) => {
    const service = findService(params.number('id'))
    // The offer depends on the price of the chosen option, so it is worked out only when a price
    // is sent; "0.00" means there is none.
    return params.has('price') ? { ...service, first_price: firstPrice(user, params.number('price')).toFixed(2) } : service
  })

  core.get('/api/system/manage/ensure', () => guarantees)

  core.get('/api/staff/customer_service/platform', () => people.find(({ uid }) => uid === 904))

  // ---- booking

  function priceOf(user: Account, params: Params) {
    // The price comes from the catalogue and the bound home, not from a sum in the request. For a
    // service billed by area the number sent is ignored: 98.5 m² at 4 each makes 394.
    const service = findService(params.number('id'))
    const option = service.attr[params.number('attr_id')]
    // Searches the user's own houses only, so the id of another user's home finds nothing.
    const home = housing.ofUser(user.uid, kinds.house).find(({ id }) => id === params.number('uhid'))
    if (!option) throw new Refusal('请选择服务项目')
    if (!home?.area) throw new Refusal('请选择上门地址')
    const number = service.is_area ? home.area.area : params.number('number')
    // Pieces or hours must be whole and from 1 to 99; an area may be a fraction and skips this
    // test.
    if (!service.is_area && !(Number.isInteger(number) && number > 0 && number < 100)) throw new Refusal('数量不正确')
    return { service, option: option.title, full: home.full, number, total: cents(Number(option.original_price) * number) }
  }

  function couponFor(user: Account, id: number, total: number) {
    // The total before any discount decides which coupons are usable.
    const coupon = coupons.usable(user, couponTag, total).find((each) => each.id === id)
    if (!coupon || (coupon.extend.type === 2 && !firstPrice(user, total))) throw new Refusal('该优惠券不可用于本次预约')
    const price = Number(coupon.extend.price)
    // For type 2 the coupon's price is a percentage: 50 on a total of 80 takes off 40. Otherwise
    // it is a sum, capped at the total, so a coupon of 30 on a total of 20 takes off 20 and the
    // amount due never falls below 0.
    return { coupon: id, off: coupon.extend.type === 2 ? cents((total * price) / 100) : Math.min(total, price) }
  }

  const ownOrder = (user: Account, id: number) => {
    // Another user's order gets the same refusal as one that does not exist.
    const order = orders.find((each) => each.id === id && each.uid === user.uid)
    if (!order) throw new Refusal('没有找到该订单')
    return order
  }

  /** What is due now: the booking, or what is left after the visit. */
  function dueOf(order: Booking) {
    // Also serves as a guard, since it throws whenever nothing can be paid. A total of 120 with 20
    // off gives 100 at status 0; at status 5 it gives the rest, but only between the resident's
    // confirmation and the payment.
    if (order.status === 5 && order.confirmed && !order.restPaid) return order.rest
    if (order.status !== 0) throw new Refusal(order.status === 4 ? '订单已取消' : '订单已支付')
    return cents(order.total - order.off)
  }

  /** The balance is for the booking alone. */
  const balanceFor = (user: Account, order: Booking) =>
    order.status === 0 && order.useBalance ? Math.min(Number(user.balance), cents(order.total - order.off)) : order.fromBalance

  core.post('/api/system/housewifery_order/appointment', ({ user, params }) => {
    // With a hoid the user goes back to an order that is already there instead of making another.
    const order = params.has('hoid') ? ownOrder(user, params.number('hoid')) : undefined
    // Called for its refusals alone: a paid or cancelled order must not be booked again.
    if (order) dueOf(order)
    // After the visit there is nothing to book any more.
    if (order?.status === 5) return { id: order.id }
    const appointment = params.text('appointment')
    // Written as a negation because an unreadable date parses to NaN, which fails every
    // comparison; testing for "not later than now" would let it through.
    if (!(Date.parse(appointment) > core.now())) throw new Refusal('请选择正确的上门时间')
    const priced = priceOf(user, params)
    const discount = params.has('uvid') ? couponFor(user, params.number('uvid'), priced.total) : { off: 0 }
    const remark = params.text('remark', '').slice(0, 200)
    // The undefined coupon has to be there as a key: when an order is booked again without a
    // coupon, Object.assign then clears the earlier one. The spread of discount comes after it and
    // puts a chosen coupon back.
    const booked = { ...priced, coupon: undefined, ...discount, appointment, remark, useBalance: params.flag('is_balance') }
    // Changing the order in place keeps its id, order number and time of creation.
    return { id: (order ? Object.assign(order, booked) : addOrder(user, booked)).id }
  })

  // What a new order must bring along; addOrder has a default for the other fields.
  type Booked = Pick<Booking, 'service' | 'option' | 'full' | 'number' | 'total' | 'appointment'> & Partial<Booking>
  function addOrder({ uid, nickname, phone }: Pick<Account, 'uid' | 'nickname' | 'phone'>, booked: Booked) {
    // Orders are cancelled but not removed here, so the length gives a fresh number: 8001, then
    // 8002. Taking one out of the array would make ids repeat.
    const id = 8001 + orders.length
    // The seeds pass updated_at to place an order in the past; a real booking has none and gets
    // the current time.
    const created_at = booked.updated_at ?? core.seconds()
    // The defaults come first and booked last, so any field that booked holds wins.
    const order: Booking = {
      id,
      order_no: `HS${created_at}${id}`,
      uid,
      nickname,
      phone,
      off: 0,
      useBalance: false,
      fromBalance: 0,
      status: 0,
      rest: 0,
      confirmed: false,
      restPaid: false,
      remark: '',
      worker: null,
      created_at,
      updated_at: created_at,
      ...booked,
    }
    orders.push(order)
    return order
  }

  function createPay(user: Account, order: Booking, channel: string) {
    // Fixed when the payment is created and kept for onPaid, which records this number. With a
    // balance of 30 and 100 due it is 30. For the payment after the visit it is just the share
    // recorded earlier.
    const fromBalance = balanceFor(user, order)
    return payments.createOrder({
      user,
      amount: dueOf(order),
      useBalance: order.status === 0 && order.useBalance,
      subject: order.service.title,
      channel,
      onPaid() {
        // Time passes between creating a payment and paying it. This throws if the order has been
        // cancelled or paid meanwhile, before a coupon is used or the status changes.
        dueOf(order)
        // The payment after the visit ends here; going on would use the coupon again and set the
        // status back to 1.
        if (order.status === 5) {
          order.restPaid = true
          if (order.worker) live.push(order.worker.uid, { content_type: 'house_paid', content: `${order.full}的服务费已支付`, extra: { pk: order.id } })
          return
        }
        if (order.coupon) coupons.use(order.coupon)
        Object.assign(order, { status: 1, fromBalance })
        live.pushDepartment(2, {
          content_type: 'new_housewifery_order',
          content: `新的家政订单：${order.service.title}，${order.appointment}`,
          extra: { pk: order.id },
        })
      },
    })
  }

  core.post('/api/system/housewifery_order/create_pay', ({ user, params }) => createPay(user, ownOrder(user, params.number('id')), params.text('type')))

  // ---- orders

  function shown(user: Account, order: Booking) {
    const { id, order_no, service, option, number, total, off, status, confirmed, restPaid, evaluation, appointment, remark, worker } = order
    // At status 0 this is a forecast from the present balance, later the recorded share. A total
    // of 120 with 20 off and 30 from the balance shows a real_price of 70.00; once a rest of 36 is
    // named, it shows 36.00 and a balance of 0.00.
    const fromBalance = balanceFor(user, order)
    const paid = status === 0 ? 0 : total - off
    return {
      id,
      hwid: service.hwid,
      hcid: service.hcid,
      status,
      is_confirm: confirmed ? 1 : 0,
      is_realpay: restPaid ? 1 : 0,
      is_evaluate: evaluation ? 1 : 0,
      number,
      total: total.toFixed(2),
      price: paid.toFixed(2),
      real_price: (order.rest || total - off - fromBalance).toFixed(2),
      // What the balance paid belongs to the booking, not to what is left after the visit.
      balance: (order.rest ? 0 : fromBalance).toFixed(2),
      order_no,
      // The resident reads it as the time of the order.
      updated_at: order.created_at,
      appointment,
      remark,
      worker,
      extra: {
        img: service.img,
        title: service.title,
        attr_title: option,
        is_area: String(service.is_area),
        nickname: order.nickname,
        phone: order.phone,
        full: order.full,
      },
    }
  }

  core.get('/api/system/housewifery_order/list', ({ user, params }) => {
    // filter copies, so the reverse below puts the newest first without turning orders itself
    // round, where firstPrice relies on the oldest coming first.
    const own = orders.filter(({ uid, status }) => uid === user.uid && (!params.has('status') || status === params.number('status')))
    return pageOf(
      own.reverse().map((order) => shown(user, order)),
      params.number('page', 1),
    )
  })

  core.get('/api/system/housewifery_order/detail', ({ user, params }) => shown(user, ownOrder(user, params.number('id'))))

  /** Cancels an order that no housekeeper has taken. What the balance and a coupon had paid comes back. */
  core.post('/api/system/housewifery_order/cancel', ({ user, params }) => {
    const order = ownOrder(user, params.number('id'))
    if (order.status > 1) throw new Refusal('订单状态已变化，无法取消')
    // Read before the status becomes 4, as the answer at the end still depends on it.
    const paid = order.status === 1
    if (paid) {
      // Hands over the whole sum paid and the part of it that the balance covered, for example 100
      // and 30.
      payments.refund(user, cents(order.total - order.off), order.fromBalance, order.service.title)
      const coupon = coupons.coupons.find(({ id }) => id === order.coupon)
      if (coupon) coupon.used = false
    }
    order.status = 4
    return new Answer(paid ? '预约已取消，款项将原路退回' : '预约已取消')
  })

  core.post('/api/system/housewifery_order/confirm_money', ({ user, params }) => {
    const order = ownOrder(user, params.number('id'))
    if (order.status !== 5) throw new Refusal('订单状态已变化')
    // Until this is set, dueOf refuses to give the rest as an amount due.
    order.confirmed = true
  })

  core.post('/api/system/housewifery_order/create_realpay', ({ user, params }) => {
    const order = ownOrder(user, params.number('id'))
    // A rest that is already paid passes this test but is refused by dueOf inside createPay.
    if (order.status !== 5 || !order.confirmed) throw new Refusal('请先确认金额')
    return createPay(user, order, params.text('type'))
  })

  core.post('/api/system/housewifery_order/comment', ({ user, params }) => {
    const order = ownOrder(user, params.number('oid'))
    if (order.status !== 3) throw new Refusal('服务完成后才能评价')
    if (order.evaluation) throw new Refusal('您已经评价过了')
    const level = params.number('rider_level')
    // The list also turns away fractions such as 4.5, which a range check would accept.
    if (![1, 2, 3, 4, 5].includes(level)) throw new Refusal('请选择评分')
    order.evaluation = { level, comment: params.text('comment', '').slice(0, 500), img: params.list('img').slice(0, 3) }
    return new Answer('评价成功，感谢您的支持')
  })

  // ---- what the housekeeper does after the visit

  /** Names what is left to pay. */
  function setRest(order: Booking, rest: number) {
    // Leaves status 2 for good, so the amount cannot change once the resident has been asked to
    // confirm it.
    if (order.status !== 2) throw new Refusal('订单状态已变化，请刷新后再试')
    Object.assign(order, { status: 5, rest })
    live.push(order.uid, { content_type: 'house_real_money', content: '家政服务金额已确定，请确认并支付', extra: { pk: order.id } })
  }

  function finish(order: Booking) {
    if (![2, 5].includes(order.status)) throw new Refusal('该订单已完成')
    // An order still at status 2 may finish directly, as no further amount was named; one at 5 has
    // to be paid first.
    if (order.status === 5 && !order.restPaid) throw new Refusal('用户还没有支付服务费')
    // Setting restPaid here covers the order that went from 2 straight to 3 without a second
    // payment.
    Object.assign(order, { status: 3, restPaid: true, updated_at: core.seconds() })
    live.push(order.uid, { content_type: 'house_order_complete', content: `您预约的${order.service.title}已完成，欢迎评价`, extra: { pk: order.id } })
  }

  /** Moves an order on by one step: taken, being done with its last amount named, done. */
  function moveOn(order: Booking, rest = 36) {
    // Housekeepers take turns by order id: with two of them, 8001 goes to the second and 8002 to
    // the first.
    if (order.status === 1) Object.assign(order, { status: 2, worker: workers[order.id % workers.length]! })
    else if (order.status === 2) setRest(order, rest)
    else finish(order)
  }

  core.dev('housekeeping', (query) => {
    // Without an id it takes the order added last among those at status 1, 2 or 5; an unpaid order
    // cannot be moved on from here.
    const order = orders.find(({ id }) => id === query.number('id', orders.findLast(({ status }) => [1, 2, 5].includes(status))?.id))
    if (!order) throw new Refusal('no such order')
    moveOn(order, query.number('rest', 36))
    return `${order.id}: ${order.status}`
  })

  // ---- what there is at first

  const seed = (hwid: number, option: number, number: number, daysAgo: number, more: Partial<Booking>, by?: Pick<Account, 'uid' | 'nickname' | 'phone'>) => {
    const service = findService(hwid)
    const { title, original_price } = service.attr[option]!
    // A negative daysAgo lies ahead. Two hours are added and the minutes dropped, so with 0 at
    // 14:35 the visit is at 16:00. The order time below uses at least 0 days, which keeps it in
    // the past even when the visit is still to come.
    const time = new Date(core.now() - daysAgo * 86_400_000 + 7_200_000)
    const appointment = `${time.toLocaleDateString('sv').replaceAll('-', '/')} ${String(time.getHours()).padStart(2, '0')}:00`
    const resident = { uid: 101, nickname: '林晓月', phone: '13800000001' }
    addOrder(by ?? resident, {
      service,
      option: title,
      full: '海棠湾3栋2单元1201室',
      number,
      total: cents(Number(original_price) * number),
      appointment,
      updated_at: core.seconds() - Math.max(0, daysAgo) * 86_400 - 1800,
      ...more,
    })
  }
  const done = { status: 3, confirmed: true, restPaid: true, rest: 40 }
  const [lady, man] = [workers[0]!, workers[1]!]
  // The sequence of seeds matters: it sets the ids from 8001 on, and makes this the first order
  // that firstPrice finds for resident 101.
  seed(801, 0, 2, 68, { ...done, worker: man, evaluation: { level: 5, comment: '洗得很干净', img: [] } })
  seed(601, 0, 3, 33, { ...done, worker: lady })
  seed(703, 0, 1, 21, { status: 4 })
  seed(602, 1, 4, 0.1, { status: 5, rest: 68, worker: lady, fromBalance: 20 })
  seed(701, 0, 98.5, -1, { status: 2, worker: man, remark: '阳台窗户请重点擦一下' })
  seed(804, 1, 1, -2, { status: 1 })
  seed(605, 1, 1, -3, { status: 0 })
  const neighbour = (uid: number, nickname: string) => ({ uid, nickname, phone: phoneOfNeighbour(uid) })
  seed(602, 0, 4, -1, { status: 1, full: '海棠湾2栋3单元1801室', remark: '家里有小孩，请用无香的清洁剂' }, neighbour(903, '糖糖妈妈'))
  seed(701, 0, 64, -2, { status: 1, full: '海棠湾8栋2单元201室' }, neighbour(915, '王阿姨'))
  seed(801, 0, 2, -2, { status: 1, full: '海棠湾1栋1单元1102室', remark: '两台都在客厅' }, neighbour(912, '阿木'))
  seed(601, 0, 3, -1, { status: 2, worker: lady, full: '海棠湾5栋1单元302室' }, neighbour(902, '赵叔叔'))

  return { services, orders, setRest, finish, moveOn }
}
