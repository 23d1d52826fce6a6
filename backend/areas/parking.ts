/*
 * Sells parking by the month for a car in an estate, and twelve-month leases of single spaces.
 * Both go the same way: a checked request becomes an order, `payments.createOrder` takes the
 * money, and the `onPaid` callback grants the parking time or the lease. An unpaid lease order
 * holds its space until its deadline. Leases and deadlines end by comparison with the clock, not
 * by a timer, so code must ask `leaseOf` and `isOpen` rather than read the fields.
 */
import type { Account } from '../accounts'
import { Answer, pageOf, type Core } from '../core'
import { estateName, findEstate } from '../estates'
import { cents } from '../money'
import type { Params } from '../params'
import { Refusal } from '../refusal'
import type { carsArea } from './cars'
import type { couponsArea } from './coupons'
import type { feesArea } from './fees'
import { kinds, type housingArea } from './housing'
import type { paymentsArea } from './payments'

/** The estate that leases spaces in place of monthly parking. */
export const leasing = 2
const day = 86_400
/** How long a lease order waits for its payment, in seconds. */
const patience = 600
const leaseMonths = 12
/** for a whole lease, in yuan */
const usageFee = 2760
const serviceFee = 240
/** the part that is paid; the app gets it with the table of discounts */
const leaseRate = 0.95

/**
 * Yuan for one month, for residents and for outside cars; estates not named here pay the fallback
 * in `priceOf`.
 */
const prices: Record<number, [own: string, outside: string]> = { 1: ['150.00', '300.00'], 3: ['120.00', '240.00'], 4: ['99.90', '200.00'] }
const priceOf = (hid: number) => prices[hid] ?? ['160.00', '320.00']

/** Car parks by estate and id. */
const parks: Record<number, Record<string, { name: string; max_count: number }>> = {
  1: { 11: { name: '地下停车场 B1', max_count: 320 }, 12: { name: '地面停车场', max_count: 86 } },
  3: { 31: { name: '东区停车场', max_count: 140 } },
}

/** Unix seconds, so many calendar months later; the last day of a month stays one. */
function later(from: number, months: number) {
  const date = new Date(from * 1000)
  const wanted = date.getDate()
  // Goes to day 1 of the target month first, because a 31st would spill over into the month after
  // a short one. The next line puts the day back, capped at the month's length: 31 January and 1
  // month give 1 February, then the 28th, or the 29th in a leap year.
  date.setMonth(date.getMonth() + months, 1)
  date.setDate(Math.min(wanted, new Date(date.getFullYear(), date.getMonth() + 1, 0).getDate()))
  return Math.floor(date.getTime() / 1000)
}

interface Space {
  id: number
  zone: string
  /** Ends by itself with its last second. */
  lease?: { uid: number; plates: string[]; expire_at: number }
}

interface LeaseOrder {
  id: number
  uid: number
  space: Space
  plates: string[]
  deadline: number
  /** what the lease has been extended to once it is paid */
  until: number
  renewal: boolean
  paid: boolean
}

interface Needs {
  cars: ReturnType<typeof carsArea>
  coupons: ReturnType<typeof couponsArea>
  fees: ReturnType<typeof feesArea>
  housing: ReturnType<typeof housingArea>
  payments: ReturnType<typeof paymentsArea>
}

/** Monthly parking and leased spaces. */
export function parkingArea(core: Core, { cars, coupons, fees, housing, payments }: Needs) {
  // ---- monthly parking

  const orders: { id: number; uid: number; car_no: string; housing_name: string; months: number; status: number; created_at: number; amount: string }[] = []
  const addOrder = (uid: number, car_no: string, hid: number, months: number, amount: number, status = 0, created_at = core.seconds()) => {
    const order = { id: orders.length + 1, uid, car_no, housing_name: estateName(hid), months, status, created_at, amount: amount.toFixed(2) }
    orders.push(order)
    return order
  }
  // Sample history, oldest first: `back` 12 is three months in estate 3 for 360.00, while 9 stays
  // unpaid and 5 has status 2.
  for (let back = 14; back > 0; back--) {
    const status = back === 5 ? 2 : back === 9 ? 0 : 1
    addOrder(
      101,
      '京A82K36',
      back % 3 ? 1 : 3,
      back % 4 ? 1 : 3,
      (back % 3 ? 150 : 120) * (back % 4 ? 1 : 3),
      status,
      core.seconds() - back * 31 * day - back * 4321,
    )
  }

  // Orders are appended as time passes, so the last match is the newest paid one. The answer is
  // when it was placed, or undefined if there is none.
  fees.parking.lastPaid = (user) => orders.findLast(({ uid, status }) => uid === user.uid && status === 1)?.created_at

  core.get('/api/member/car_order/housing_parking', () => Object.entries(parks).map(([hid, lot]) => ({ hid: Number(hid), lot })))

  core.get('/api/member/housing/rule', ({ params }) => {
    const hid = params.number('hid')
    const [parking_price, outside_car_price] = priceOf(hid)
    return { hid, parking_price, outside_car_price }
  })

  core.get('/api/member/car_order/index', ({ user, params }) =>
    pageOf(
      orders.filter(({ uid }) => uid === user.uid).toSorted((a, b) => b.created_at - a.created_at),
      params.number('page', 1),
    ),
  )

  function couponFor(user: Account, params: Params, months: number, price: number) {
    if (!params.has('uvid')) return
    const coupon = coupons.usable(user, 2, price).find(({ id }) => id === params.number('uvid'))
    // A coupon that is named but doesn't fit refuses the whole request instead of charging the
    // full price; it needs a payment for exactly 12 months.
    if (!coupon || months !== 12) throw new Refusal('优惠券不可用')
    return coupon
  }

  core.post('/api/member/car_order/pay', ({ user, params }) => {
    const car = cars.own(user, params.number('car_id'))
    const [hid, months] = [params.number('hid'), params.number('months')]
    if (!findEstate(hid) || hid === leasing) throw new Refusal('请选择所在小区')
    if (!Number.isInteger(months) || months < 1 || months > 12) throw new Refusal('请选择缴费月数')
    // The car park is optional, but one that is named must belong to the chosen estate.
    if (params.has('housing_parking_id') && !parks[hid]?.[params.text('housing_parking_id')]) throw new Refusal('请选择停车场')

    // An estate, house or shop unit of the user in this very estate earns the lower price.
    const isResident = housing.ofUser(user.uid, kinds.estate, kinds.house, kinds.shop).some((unit) => unit.hid === hid)
    const price = Number(priceOf(hid)[isResident ? 0 : 1]) * months
    const coupon = couponFor(user, params, months, price)
    const worth = Number(coupon?.extend.price)
    // Type 1 takes its worth off, never below 0; for the others the worth is the percentage still
    // to pay. From 1800 yuan, a worth of 100 leaves 1700 with type 1, and a worth of 90 leaves
    // 1620 otherwise.
    const left = !coupon ? price : coupon.extend.type === 1 ? Math.max(0, price - worth) : (price * worth) / 100
    const amount = cents(left)
    // Must exist before `createOrder`, which runs `onPaid` at once when the balance covers
    // everything. Within this handler the name hides the `order` function for leases.
    const order = addOrder(user.uid, car.num, hid, months, amount)

    function onPaid() {
      // A second call changes nothing, so one order can't extend the parking twice or use up the
      // coupon again.
      if (order.status !== 0) return
      if (coupon) coupons.use(coupon.id)
      order.status = 1
      const paid = car.parking_times.find((each) => each.hid === hid)
      // Counts from the end of the time still running, or from now if that has passed: with ten
      // days left, one month ends a month after those ten days.
      const expire_at = later(Math.max(core.seconds(), paid?.expire_at ?? 0), months)
      if (paid) paid.expire_at = expire_at
      else car.parking_times.push({ hid, housing_name: estateName(hid), expire_at })
    }
    return payments.createOrder({
      user,
      amount,
      useBalance: params.flag('is_balance'),
      subject: `停车租赁 ${car.num}`,
      channel: params.text('type'),
      onPaid,
      rewardsInviter: true,
    })
  })

  // ---- leased spaces

  const spaces: Space[] = ['A', 'B', 'C', 'D'].flatMap((group, at) =>
    Array.from({ length: 9 }, (_, index) => ({ id: at * 100 + index + 1, zone: `${group}${101 + index * 7}` })),
  )
  // One lease is close enough to its end to be renewed; the next, with 200 days left and two cars,
  // can be neither renewed nor given another car.
  spaces[3]!.lease = { uid: 101, plates: ['京A82K36'], expire_at: core.seconds() + 2 * day }
  spaces[12]!.lease = { uid: 101, plates: ['京A82K36', '京AD06218'], expire_at: core.seconds() + 200 * day }
  const leaseOrders: LeaseOrder[] = []

  // A lease that has run out stays on the space but counts as none here.
  const leaseOf = ({ lease }: Space) => (lease && lease.expire_at > core.seconds() ? lease : undefined)
  const isOpen = ({ paid, deadline }: LeaseOrder) => !paid && deadline > core.seconds()
  const openOrder = (space: Space) => leaseOrders.find((order) => order.space === space && isOpen(order))
  const isFree = (space: Space) => !leaseOf(space) && !openOrder(space)

  /** The space with the user's own lease, or a refusal. */
  function ownLease(user: Account, id: number) {
    const space = spaces.find((each) => each.id === id)
    const lease = space && leaseOf(space)
    // An unknown space, a lapsed lease and somebody else's lease all end in the same refusal.
    if (lease?.uid !== user.uid) throw new Refusal('没有找到这个车位')
    return { space: space!, lease }
  }

  const canRenew = ({ expire_at }: { expire_at: number }) => expire_at - core.seconds() <= 3 * day

  /** One open order for each space; whoever asks again gets the same one. */
  function order(user: Account, space: Space, plates: string[], from: number, renewal: boolean) {
    // Doesn't compare the order's user with the caller: `rent` lets nobody but the holder reach an
    // open order, and `renew` asks for the user's own lease first.
    let found = openOrder(space)
    if (!found) {
      found = {
        id: 7001 + leaseOrders.length,
        uid: user.uid,
        space,
        plates,
        deadline: core.seconds() + patience,
        until: later(from, leaseMonths),
        renewal,
        paid: false,
      }
      leaseOrders.push(found)
    }
    // Asking again may change the cars, but the deadline and the end of the lease stay as first
    // set, so repeating the request can't hold a space longer.
    found.plates = plates
    return { pay_id: found.id, pay_expire_at: found.deadline }
  }

  function ownOrder(user: Account, id: number) {
    const found = leaseOrders.find((each) => each.id === id && each.uid === user.uid)
    if (!found) throw new Refusal('没有找到这个订单')
    return found
  }

  core.get('/api/member/parking_lot/mine', ({ user }) =>
    spaces.flatMap((space) => {
      const lease = leaseOf(space)
      if (lease?.uid !== user.uid) return []
      return [{ id: space.id, zone: space.zone, car_no: lease.plates.join(','), expire_at: lease.expire_at, can_renew: canRenew(lease) }]
    }),
  )

  core.get('/api/member/parking_lot/renew', ({ user, params }) => {
    const { space, lease } = ownLease(user, params.number('id'))
    if (!canRenew(lease)) throw new Refusal('车位租赁到期前3天可续费')
    // The new term starts where the old one ends, so renewing early loses no days.
    return order(user, space, lease.plates, lease.expire_at, true)
  })

  core.post('/api/member/parking_lot/edit', ({ user, params }) => {
    const { lease } = ownLease(user, params.number('id'))
    const { num } = cars.own(user, params.number('car_id'))
    if (lease.plates.includes(num)) throw new Refusal('这辆车已经绑定了')
    if (lease.plates.length >= 2) throw new Refusal('最多可以绑定2辆车')
    lease.plates.push(num)
    return new Answer('绑定成功')
  })

  core.get('/api/member/parking_lot/leases', () => {
    const groups: Record<string, Pick<Space, 'id' | 'zone'>[]> = {}
    // Groups by the first letter of the zone; a letter with nothing free is left out, and with no
    // free space at all the answer is null.
    for (const { id, zone } of spaces.filter(isFree)) (groups[zone[0]!] ??= []).push({ id, zone })
    return Object.keys(groups).length ? groups : null
  })

  core.post('/api/member/parking_lot/rent', ({ user, params }) => {
    const space = spaces.find(({ id }) => id === params.number('id'))
    // The set drops a car that was sent twice, so it counts once towards the limit of two.
    const plates = [...new Set(params.list<number>('car_id').map((id) => cars.own(user, Number(id)).num))]
    if (!plates.length || plates.length > 2) throw new Refusal('请选择1至2辆车')
    // Besides a free space, this lets through one that is held by the user's own open order, so
    // that the cars can be chosen again.
    if (!space || !(isFree(space) || (!leaseOf(space) && openOrder(space)?.uid === user.uid))) throw new Refusal('这个车位已被租用')
    return order(user, space, plates, core.seconds(), false)
  })

  core.get('/api/member/parking_lot/pay', ({ user, params }) => {
    const { space, plates, until } = ownOrder(user, params.number('id'))
    // (2760 + 240) * 0.95 gives 2850.00 to pay, while `extends` shows both fees before the
    // discount.
    return {
      amount: ((usageFee + serviceFee) * leaseRate).toFixed(2),
      months: leaseMonths,
      car_no: plates.join(','),
      extends: { parking_lot_zone: space.zone, expire_at: until, parking_price: usageFee.toFixed(2), parking_service_price: serviceFee.toFixed(2) },
    }
  })

  core.post('/api/member/parking_lot/pay', ({ user, params }) => {
    const found = ownOrder(user, params.number('id'))
    // The channel may be done only after the deadline, or after another payment.
    function check() {
      if (found.paid) throw new Refusal('订单已支付')
      if (!isOpen(found)) throw new Refusal('订单已超时，请重新提交')
    }
    check()
    return payments.createOrder({
      user,
      amount: (usageFee + serviceFee) * leaseRate,
      useBalance: params.flag('is_balance'),
      subject: `车位租赁 ${found.space.zone}`,
      channel: params.text('trade_type'),
      onPaid() {
        // Payments call this before touching the balance, so a refusal here leaves both the lease
        // and the balance as they were.
        check()
        found.paid = true
        // A renewal takes the plates of the running lease, with any car bound since the order was
        // made; once that lease has lapsed, those of the order serve.
        const plates = (found.renewal && leaseOf(found.space)?.plates) || found.plates
        found.space.lease = { uid: user.uid, plates, expire_at: found.until }
      },
    })
  })

  return { orders, spaces, leaseOrders }
}
