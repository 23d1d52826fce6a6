import type { Bill, PaymentRecord } from '../../src/types/fees'
import type { Account } from '../accounts'
import { pageOf, type Core } from '../core'
import { dayAfter } from '../days'
import { cents } from '../money'
import type { Params } from '../params'
import { Refusal } from '../refusal'
import { heatingMonthsFrom, nextHeatingDay } from '../season'
import type { couponsArea } from './coupons'
import type { discountsArea } from './discounts'
import { kinds, type housingArea, type Unit } from './housing'
import type { liveArea } from './live'
import type { paymentsArea } from './payments'

interface Fee {
  kind: number
  name: string
  /** yuan for each m² and month */
  rate: number
  /** the same for the costs that all residents share */
  shared: number
  discount?: string
  /** the date of a place up to which this fee is paid; `end_at` when absent */
  date?: 'heating_end_at'
}

/** The periodic fees by their type code. Water is charged by volume. */
const fees: Record<number, Fee> = {
  1: { kind: kinds.shop, name: '商铺物业费', rate: 5.6, shared: 0, discount: 'business_property_fee' },
  2: { kind: kinds.carport, name: '车库物业费', rate: 5, shared: 0, discount: 'parking_property_fee' },
  3: { kind: kinds.house, name: '住宅物业费', rate: 2.4, shared: 0.2, discount: 'housing_property_fee' },
  5: { kind: kinds.storage, name: '储藏间服务费', rate: 3, shared: 0 },
  6: { kind: kinds.shop, name: '采暖费', rate: 6.5, shared: 0, date: 'heating_end_at' },
}

/** The one estate that heats its shops. */
const heatingEstate = 4

/** In this estate the fee of a parking space is one for a service, with coupons of its own. */
const serviceEstate = 2

/** What a coupon does for a fee, whichever coupon of that tag it is. */
function couponRule(type: number, hid: number) {
  return type === 2 && hid === serviceEstate ? { tag: 3, rate: 0.05, discount: 'parking_server_fee' } : { tag: 1, rate: 0.02, discount: fees[type]!.discount }
}

const feeName = (type: number, hid: number) => (type === 2 && hid === serviceEstate ? '车位服务费' : fees[type]!.name)

interface Quote {
  type: number
  unit: Unit
  months: number
  /** up to when the unit was paid; once that has changed, the quote is void */
  paidUntil: string | undefined
  time_begin: string
  time_end: string
  old_money: number
  public_money: number
  money: number
  remark: string
}

interface FeeOrder extends Quote {
  id: number
  uid: number
  coupon?: number
  useBalance: boolean
  /** ordered by the older garage form, which knows the older discount only */
  older?: boolean
  /** drawn up by the property for a period that is over */
  isBill: boolean
}

type OwnRecord = PaymentRecord & { uid: number }

function addMonths(day: string, months: number) {
  const date = new Date(day)
  date.setUTCMonth(date.getUTCMonth() + months)
  return date.toISOString().slice(0, 10)
}

interface Neighbours {
  housing: ReturnType<typeof housingArea>
  coupons: ReturnType<typeof couponsArea>
  discounts: ReturnType<typeof discountsArea>
  payments: ReturnType<typeof paymentsArea>
  live: ReturnType<typeof liveArea>
}

/** The fees of bound units: quotes, orders, outstanding bills and the records of what was paid. */
export function feesArea(core: Core, { housing, coupons, discounts, payments, live }: Neighbours) {
  const orders: FeeOrder[] = []
  const records: OwnRecord[] = []

  /** Other areas add what they were paid, too. */
  function addRecord(record: Omit<OwnRecord, 'id' | 'tag' | 'msg' | 'caretaker'> & Partial<OwnRecord>): OwnRecord {
    const added = { id: 5001 + records.length, tag: 1, msg: '', caretaker: null, ...record }
    records.push(added)
    return added
  }

  function recordPayment({ type, unit, money, time_begin, time_end }: Quote, uid: number, updated_at = core.seconds()) {
    const remark = `${unit.full} ${feeName(type, unit.hid)}`
    addRecord({ uid, type, remark, money: money.toFixed(2), updated_at, time_begin, time_end })
  }

  function quoteFor(type: number, unit: Unit, months: number): Quote {
    const { area } = unit
    if (!area) throw new Refusal('该地址暂无缴费信息，请联系物业')
    const { rate, shared, date = 'end_at' } = fees[type]!
    const paidUntil = area[date]
    const time_begin = date === 'end_at' ? dayAfter(area.end_at) : nextHeatingDay(paidUntil, core.now())
    if (date === 'heating_end_at' && months > heatingMonthsFrom(time_begin)) throw new Refusal('缴费月份错误', 400, [])
    // A period ends the day before the next one begins.
    const time_end = dayAfter(addMonths(time_begin, months), -1)
    const old_money = cents(area.area * rate * months)
    const public_money = cents(area.area * shared * months)
    const money = cents(old_money + public_money)
    const period = { months, paidUntil, time_begin, time_end, remark: `${time_begin}至${time_end}` }
    // A copy of the binding: the user may give it another number, and the order is still for this place.
    return { type, unit: { ...unit }, ...period, old_money, public_money, money }
  }

  function readQuote(user: Account, params: Params) {
    const type = params.number('type')
    const fee = fees[type]
    const hid = params.number('hid')
    if (!fee || (type === 6 && hid !== heatingEstate)) throw new Refusal('缴费类型不正确')
    const unit = housing.at(fee.kind, hid, params.text('zone')).find(({ uid }) => uid === user.uid)
    if (!unit) throw new Refusal('您还没有绑定该地址')
    const months = params.number('month_num')
    if (!Number.isInteger(months) || months < 1 || months > 36) throw new Refusal('缴费月份错误')
    return quoteFor(type, unit, months)
  }

  /** Takes the coupon off; it has to be one for this fee, and for a year at least. */
  function withCoupon(user: Account, quote: Quote, params: Params) {
    if (!params.has('uvid')) return quote
    const coupon = params.number('uvid')
    const { tag, rate, discount } = couponRule(quote.type, quote.unit.hid)
    const fits = coupons.usable(user, tag, quote.money).some(({ id }) => id === coupon)
    if (!fits || quote.months < 12 || params.text('discount_name') !== discount) throw new Refusal('该优惠券不可用于本次缴费')
    return { ...quote, coupon, money: cents((1 - rate) * quote.money) }
  }

  function addOrder(user: { uid: number }, quote: Quote & { coupon?: number }, options: Partial<FeeOrder>) {
    const order: FeeOrder = { ...quote, id: 7001 + orders.length, uid: user.uid, useBalance: false, isBill: false, ...options }
    orders.push(order)
    return order
  }

  /** The property draws up a bill for the quarter that comes next. */
  const addBill = (type: number, unit: Unit) => addOrder(unit, quoteFor(type, unit, 3), { isBill: true })

  /** The bills of houses, and what the older garage form orders, may cost less than they say. */
  function discounted(order: FeeOrder): FeeOrder {
    const { data } = discounts.table.property_fee as { data: { property_fee: number } | null }
    if (!data || !(order.older || (order.isBill && order.type === 3))) return order
    return { ...order, money: Number(((order.money * data.property_fee) / 100).toFixed(2)) }
  }

  /** Each payment moves the date on, so no period is paid twice, by whichever order. */
  const isOpen = ({ type, unit, paidUntil }: FeeOrder) => unit.area?.[fees[type]!.date ?? 'end_at'] === paidUntil

  function settle(user: Account, order: FeeOrder) {
    if (!isOpen(order)) throw new Refusal('该账单已缴清')
    if (order.coupon) coupons.use(order.coupon)
    order.unit.area![fees[order.type]!.date ?? 'end_at'] = order.time_end
    recordPayment(order, user.uid)
    live.push(user.uid, { content_type: 'payment', content: `${feeName(order.type, order.unit.hid)}已缴至${order.time_end}` })
  }

  core.post('/api/member/payment/get_submit', ({ user, params }) => {
    const { money, old_money, public_money, remark } = readQuote(user, params)
    return { money: money.toFixed(2), old_money: old_money.toFixed(2), public_money: public_money.toFixed(2), remark }
  })

  core.post('/api/member/payment/submit', ({ user, params }) => {
    const older = params.number('type') === 2 && !params.has('is_balance')
    const order = addOrder(user, withCoupon(user, readQuote(user, params), params), { useBalance: params.flag('is_balance'), older })
    return { id: order.id, money: order.money.toFixed(2), remark: order.remark }
  })

  core.post('/api/member/payment/create_pay', ({ user, params }) => {
    const id = params.number('id')
    const found = orders.find((each) => each.id === id && each.uid === user.uid)
    if (!found) throw new Refusal('没有找到该账单')
    const order = discounted(found)
    if (!isOpen(order)) throw new Refusal('该账单已缴清')
    return payments.createOrder({
      user,
      amount: order.money,
      useBalance: order.useBalance,
      subject: feeName(order.type, order.unit.hid),
      channel: params.text('type'),
      onPaid: () => settle(user, order),
      type: order.type,
      rewardsInviter: order.months >= 12,
    })
  })

  core.get('/api/member/payment/list', ({ user, params }): Bill[] => {
    const type = params.number('type', 0)
    return orders
      .filter((order) => order.isBill && order.uid === user.uid && isOpen(order) && (!type || order.type === type))
      .map(({ id, type, money, months, time_begin, time_end, remark, unit: { full, zone } }) => {
        return { id, type, money: money.toFixed(2), num: months, time_begin, time_end, full, zone, remark }
      })
  })

  const recordsOf = (user: Account, type = 0) =>
    records.filter((record) => record.uid === user.uid && (!type || record.type === type)).sort((a, b) => b.updated_at - a.updated_at)

  core.get('/api/member/payment/pay_list', ({ user, params }) => pageOf(recordsOf(user, params.number('type', 0)), params.number('page', 1)))

  /** When somebody last paid for monthly parking, which the area of parking knows. */
  const parking = { lastPaid: (_user: Account): number | undefined => undefined }

  core.post('/api/member/payment/last_paytime', ({ user }) => {
    const last = (type: number) => {
      const record = recordsOf(user, type)[0]
      return record ? { pay_at: record.updated_at } : null
    }
    const pay_at = parking.lastPaid(user)
    return { house: last(3), shop: last(1), car: last(2), water: last(4), stop_car: pay_at ? { pay_at } : null, store: last(5), heating: last(6) }
  })

  // Until now everybody paid by the quarter. For a quarter that has gone by unpaid there is a bill.
  for (const unit of housing.units) {
    const type = Number(Object.keys(fees).find((code) => fees[Number(code)]!.kind === unit.type))
    if (!type || !unit.area) continue
    const next = quoteFor(type, unit, 3)
    for (const months of [-12, -9, -6, -3]) {
      const time_begin = addMonths(next.time_begin, months)
      const time_end = dayAfter(addMonths(time_begin, 3), -1)
      const updated_at = Date.parse(`${dayAfter(time_begin, 4)}T10:24:00+08:00`) / 1000
      if (updated_at < core.seconds()) recordPayment({ ...next, time_begin, time_end }, unit.uid, updated_at)
    }
    if (Date.parse(next.time_end) < core.now()) addBill(type, unit)
  }

  return { parking, orders, records, addRecord, addBill }
}
