/*
 * Answers water prices, takes payments for topping up and sells smart meters. Asking for a payment
 * changes no meter, errand or order here; the effect sits in onPaid, which fills a smart meter,
 * creates an errand for department 17 or enters a bought meter as an order. Binding a meter
 * removes such an order, and giving it back refunds it. The area ends by adding its first data
 * through the same helpers, so housing must already know the units of user 101.
 */
import type { MeterGoods, MeterOrder, SmartMeter, WaterPrice } from '../../src/types/water'
import type { Account } from '../accounts'
import { Answer, type Core } from '../core'
import { cents } from '../money'
import type { Worker } from '../people'
import { Refusal } from '../refusal'
import type { feesArea } from './fees'
import { kinds, type housingArea, type Unit } from './housing'
import type { liveArea } from './live'
import type { paymentsArea } from './payments'

/** Yuan for a cubic metre in a house and in a shop, and for the way of the staff who top an ordinary meter up. */
const prices: Record<number, [house: string, shop: string, service: string]> = {
  1: ['3.50', '4.80', '5.00'],
  2: ['3.20', '4.60', '5.00'],
  4: ['4.00', '5.20', '6.00'],
}
/**
 * Stands in for a hid that has no prices of its own, with the three values in the same order.
 */
const usualPrice = ['3.60', '4.90', '5.00'] as const

const meterGoods: MeterGoods = {
  id: 1,
  title: '智能水表 NB-IoT 远传阀控表',
  price: '268.00',
  img: '/static/seed/goods/meter-1.jpg,/static/seed/goods/meter-2.jpg,/static/seed/goods/meter-3.jpg',
  content: [
    '<p>余量随时可查，手机充值即时到账，不用再等物业人员上门代充。</p>',
    '<ul><li>含上门安装，下单后立即安排</li><li>余量不足自动提醒</li><li>电池可用 6 年，整机质保 2 年</li></ul>',
  ].join(''),
}

interface Meter {
  number: string
  unit: Unit
  /**
   * Topping up raises this one alone and leaves use_num as it is.
   */
  all_num: number
  use_num: number
}

/**
 * The two added fields stay inside: get_order leaves them out, and paid is the sum that a return
 * pays back.
 */
type Order = MeterOrder & { uid: number; paid: number }

/** An ordinary top-up, which the staff carry out on the spot. How far it is stands in its payment record. */
interface Errand {
  record: ReturnType<ReturnType<typeof feesArea>['addRecord']>
  full: string
  volume: number
  worker: Worker | null
}

interface Neighbours {
  housing: ReturnType<typeof housingArea>
  fees: ReturnType<typeof feesArea>
  payments: ReturnType<typeof paymentsArea>
  live: ReturnType<typeof liveArea>
}

/** Water: what it costs, topping up, and smart meters from their purchase to their binding. */
export function waterArea(core: Core, { housing, fees, payments, live }: Neighbours) {
  const meters: Meter[] = []
  const orders: Order[] = []
  const errands: Errand[] = []
  // Only ever goes up, so an id does not come back after its order has been taken out.
  let lastOrder = 0

  /** Only houses and shops have water. */
  function readUnit(user: Account, id: number) {
    // Searches the user's own units, so the id of somebody else's is refused like an unknown one.
    const unit = housing.ofUser(user.uid, kinds.house, kinds.shop).find((each) => each.id === id)
    if (!unit) throw new Refusal('您还没有绑定该地址')
    return unit
  }

  const priceOf = (hid: number) => prices[hid] ?? usualPrice
  // A meter counts only while its very unit object is still in housing.units. Once the unit has
  // gone, the meter stays in the list but no longer blocks its number from being bound again.
  const bound = () => meters.filter(({ unit }) => housing.units.includes(unit))

  function addOrder(uid: number, full: string, paid: number) {
    lastOrder++
    // Made of the day in UTC without dashes and the running number on six places, so order 7 ends
    // in 000007. The number does not start over with a new day.
    const order_no = `SB${new Date(core.now()).toISOString().slice(0, 10).replaceAll('-', '')}${String(lastOrder).padStart(6, '0')}`
    orders.push({ id: lastOrder, uid, full, order_no, paid })
  }

  // The tag is 1 unless the caller says otherwise; addErrand passes 2 for work still to be done.
  // Both ends of the period are the UTC day of the given time.
  function record(uid: number, remark: string, amount: number, tag = 1, updated_at = core.seconds()) {
    const day = new Date(updated_at * 1000).toISOString().slice(0, 10)
    return fees.addRecord({ uid, type: 4, tag, remark, money: amount.toFixed(2), updated_at, time_begin: day, time_end: day })
  }

  // A time left out is passed on as undefined, which makes record fall back to the present.
  function addErrand(uid: number, full: string, volume: number, amount: number, updated_at?: number) {
    errands.push({ record: record(uid, `${full} 水费${volume}立方`, amount, 2, updated_at), full, volume, worker: null })
  }

  core.post('/api/member/payment/water_price', ({ params }): WaterPrice => {
    const [water_price, shop_water_price, water_server_price] = priceOf(params.number('hid'))
    return { water_price, shop_water_price, water_server_price, water_server_time: '08:30-17:30' }
  })

  core.post('/api/member/payment/water_pay', ({ user, params }) => {
    const unit = readUnit(user, params.number('uhid'))
    const volume = params.number('num')
    // Written as a negation so that NaN is refused too. A volume that cents would change is
    // refused instead of being rounded quietly.
    if (!(volume > 0) || cents(volume) !== volume) throw new Refusal('购买数量不正确')
    const smart = params.flag('is_wit')
    const meter = bound().find((each) => each.unit === unit)
    // This is what lets onPaid rely on the meter being there.
    if (smart && !meter) throw new Refusal('该地址还没有绑定智能水表')
    const [house, shop, service] = priceOf(unit.hid)
    // The way of the staff is charged for an ordinary meter only. For a house in hid 1, 10 cubic
    // metres cost 3.50 * 10 + 5.00 = 40.00, and 35.00 with a smart meter.
    const amount = cents(Number(unit.type === kinds.shop ? shop : house) * volume + (smart ? 0 : Number(service)))
    return payments.createOrder({
      user,
      amount,
      useBalance: params.flag('is_balance'),
      subject: smart ? '智能水表充值' : '水费',
      channel: params.text('type'),
      onPaid() {
        // Rounded again after adding, since sums of decimals can leave a tail in floating point.
        if (smart) meter!.all_num = cents(meter!.all_num + volume)
        if (smart) record(user.uid, `${unit.full} 智能水表充值${volume}立方`, amount)
        else {
          // Makes the payment record itself, so this branch must not call record as well.
          addErrand(user.uid, unit.full, volume, amount)
          live.pushDepartment(17, { content_type: 'nb_water', content: `新的代充水费：${unit.full}，${volume}立方米` })
        }
      },
    })
  })

  // The unit is cut down to its id and address, so the rest of it does not go out with the meter.
  core.get('/api/member/water/list', ({ user }): SmartMeter[] =>
    bound()
      .filter(({ unit }) => unit.uid === user.uid)
      .map(({ unit: { id, full }, ...meter }) => ({ ...meter, housing: { id, full } })),
  )

  core.post('/api/member/water/bind', ({ user, params }) => {
    const number = params.text('number')
    if (number.length !== 12) throw new Refusal('水表编号不正确')
    const unit = readUnit(user, params.number('uhid'))
    if (bound().some((each) => each.number === number)) throw new Refusal('该水表已被绑定')
    if (bound().some((each) => each.unit === unit)) throw new Refusal('该地址已绑定智能水表')
    meters.push({ number, unit, all_num: 0, use_num: 0 })
    // A meter that is bound has been installed.
    const order = orders.findIndex(({ uid, full }) => uid === user.uid && full === unit.full)
    // Takes out the first order for this address, so a meter that is in use can no longer be given
    // back for a refund.
    if (order >= 0) orders.splice(order, 1)
  })

  // ---- meters as goods

  core.get('/api/system/goods/get_goods', ({ params }) => {
    if (params.number('id') !== meterGoods.id) throw new Refusal('商品不存在或已下架')
    return meterGoods
  })

  core.post('/api/system/goods/submit', ({ user, params }) => {
    if (params.number('id') !== meterGoods.id) throw new Refusal('商品不存在或已下架')
    const [full, zone, count] = [params.text('full'), params.text('zone'), params.number('num')]
    // The address and the zone must both be those of one of the user's houses; a shop does not
    // count here, unlike for topping up.
    const home = housing.ofUser(user.uid, kinds.house).find((unit) => unit.full === full && unit.zone === zone)
    if (!home) throw new Refusal('您还没有绑定该地址')
    if (count !== 1) throw new Refusal('每次限购一只')
    const amount = Number(meterGoods.price)
    const onPaid = () => addOrder(user.uid, full, amount)
    return payments.createOrder({ user, amount, subject: '智能水表', channel: params.text('type'), onPaid })
  })

  core.get('/api/system/goods/get_order', ({ user }): MeterOrder[] =>
    orders.filter(({ uid }) => uid === user.uid).map(({ id, full, order_no }) => ({ id, full, order_no })),
  )

  core.post('/api/system/goods/back', ({ user, params }) => {
    const id = params.number('id')
    // Asks for id and owner together, so another user's order is answered like one that does not
    // exist.
    const index = orders.findIndex((order) => order.id === id && order.uid === user.uid)
    if (index < 0) throw new Refusal('没有找到该订单')
    // Taken out before the refund, so a repeated request finds nothing to pay back. The cast holds
    // because the index was found just above.
    const [{ paid }] = orders.splice(index, 1) as [Order]
    payments.refund(user, paid, paid, '智能水表')
    return new Answer('退款成功，款项已退回账户余额')
  })

  // User 101 must have two houses: the first gets a bound meter, the second an order that still
  // waits for one.
  const [home, other] = housing.ofUser(101, kinds.house)
  meters.push({ number: '202103080617', unit: home!, all_num: 120, use_num: 83.46 })
  addOrder(101, other!.full, Number(meterGoods.price))

  // Listed from the oldest to the latest, since the staff's list of open errands turns the array
  // round. The amounts follow the house price of hid 1: 10 cubic metres give 10 * 3.5 + 5 = 40.
  for (const [uid, full, volume, hoursAgo] of [
    [902, '海棠湾5栋1单元302室', 10, 20],
    [915, '海棠湾8栋2单元201室', 25, 5],
    [918, '海棠湾6栋1单元905室', 8, 1.2],
    [903, '海棠湾2栋3单元1801室', 15, 0.3],
  ] as const)
    addErrand(uid, full, volume, cents(volume * 3.5 + 5), core.seconds() - Math.round(hoursAgo * 3600))

  return { meters, orders, errands }
}
