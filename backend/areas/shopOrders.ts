import { shopOrder } from '../../src/estate/codes'
import type { LifeOrder, ShopOrder } from '../../src/types/orders'
import type { Review } from '../../src/types/shops'
import type { Account } from '../accounts'
import { Answer, pageOf, type Call, type Core } from '../core'
import { clockOf } from '../days'
import { cents } from '../money'
import type { StockedGoods } from '../goods'
import { neighboursOrders } from '../neighboursOrders'
import type { Worker } from '../people'
import { Refusal } from '../refusal'
import { isStaff } from '../rights'
import { workerOf } from '../staff'
import type { Accounts } from './account'
import type { cartsArea } from './carts'
import type { catalogueArea } from './catalogue'
import { kinds, type housingArea } from './housing'
import type { liveArea, Notice } from './live'
import type { paymentsArea } from './payments'
import type { shopsArea } from './shops'

interface Ordered {
  goods: StockedGoods
  /** the goods as they were then */
  bought: LifeOrder['orderinfo'][number]['goodsinfo']
  num: number
  specs_content: string[]
  total: number
}

interface Order {
  soid: number
  uid: number
  sid: number
  status: number
  evaluated: boolean
  lines: Ordered[]
  packet: number
  delivery: number
  discount: number
  total: number
  useBalance: boolean
  /** what the balance has paid */
  fromBalance: number
  created_at: number
  /** when it last went on */
  updated_at: number
  /** whether the shop has prepared the goods */
  ready: boolean
  remarks: string
  full: string
  courier: Worker | null
}

const asBought = ({ title, goods_img, is_specs }: StockedGoods): Ordered['bought'] => ({ title, goods_img, is_specs })

const couriers = [305, 306].map(workerOf)

/** Whom shops call about an order. */
const managers = [{ phone: '021-55550131' }, { phone: '021-55550132' }]

/** How an order goes on after its payment, and what the customer and the shop are told. */
const steps: Record<number, { customer: Notice; shop?: Notice; couriers?: Notice }> = {
  2: {
    customer: { content_type: 'shop_take', content: '商家已接单，正在为您备货' },
    couriers: { content_type: 'new_delivery', content: '有新的订单等待配送' },
  },
  3: {
    customer: { content_type: 'delivery_apply_to_user', content: '配送员已取货，正在赶来' },
    shop: { content_type: 'delivery_apply_to_shop', content: '配送员已接单，请准备好商品' },
  },
  4: {
    customer: { content_type: 'life_order_complete', content: '您的订单已送达，欢迎评价' },
    shop: { content_type: 'life_order_complete', content: '您的店铺有一笔订单已送达' },
  },
}

interface Neighbours {
  account: Accounts
  shops: ReturnType<typeof shopsArea>
  catalogue: ReturnType<typeof catalogueArea>
  carts: ReturnType<typeof cartsArea>
  housing: ReturnType<typeof housingArea>
  payments: ReturnType<typeof paymentsArea>
  live: ReturnType<typeof liveArea>
}

/** The orders of the local shops, and what residents say of them. */
export function shopOrdersArea(core: Core, { account: { accounts, contactOf }, shops, catalogue, carts, housing, payments, live }: Neighbours) {
  const orders: Order[] = []
  const reviews: (Review & { sid: number })[] = []

  // ---- what there is at first

  /** Also one that is closed by now: its orders stay. */
  const shopOf = (sid: number) => shops.shops.find((shop) => shop.sid === sid)!
  const home = '海棠湾3栋2单元1201室'

  const nextId = () => Math.max(9000, ...orders.map(({ soid }) => soid)) + 1

  function seedOrder(sid: number, status: number, hoursAgo: number, names: string[], more: Partial<Order> = {}) {
    const lines = names.map((name) => {
      const goods = catalogue.goods.find((each) => each.sid === sid && each.title.includes(name))!
      const specs_content = goods.specs.map(({ attrval }) => attrval[0]!.attr_value)
      return { goods, bought: asBought(goods), num: 1, specs_content, total: goods.price }
    })
    const sum = lines.reduce((all, { total }) => all + total, 0)
    const courier = status >= 3 ? couriers[orders.length % couriers.length]! : null
    const created_at = core.seconds() - hoursAgo * 3600
    const amounts = { packet: 1, delivery: 3, discount: 0, total: cents(sum + 4), useBalance: false, fromBalance: 0 }
    orders.push({
      soid: nextId(),
      uid: 101,
      sid,
      status,
      evaluated: false,
      lines,
      ...amounts,
      created_at,
      updated_at: Math.min(created_at + Math.abs(status) * 600, core.seconds()),
      ready: status > 2,
      remarks: '',
      full: home,
      courier,
      ...more,
    })
  }
  for (const [index, [sid, status, hoursAgo, names, more]] of neighboursOrders().entries())
    seedOrder(sid, status, hoursAgo, names, { soid: 8001 + index, ...more })
  const evaluated = { evaluated: true }
  seedOrder(8, 4, 700, ['衬衫', 'T恤'], evaluated)
  seedOrder(5, 4, 620, ['番茄', '初生蛋'], evaluated)
  seedOrder(7, 4, 540, ['生日花束'], { remarks: '卡片写：生日快乐' })
  seedOrder(6, -1, 420, ['大米'])
  seedOrder(3, 4, 310, ['吐司', '可颂'], evaluated)
  seedOrder(2, 4, 260, ['牛肉面', '卤蛋'], evaluated)
  seedOrder(1, 4, 190, ['脐橙', '奶油草莓', '圣女果', '小青菜'], evaluated)
  seedOrder(4, 4, 120, ['拿铁', '黄油可颂'], evaluated)
  seedOrder(6, 4, 74, ['抽纸', '纯牛奶'])
  seedOrder(2, 4, 28, ['番茄鸡蛋面'], { fromBalance: 10 })
  seedOrder(3, 3, 0.7, ['核桃包', '鲜牛奶'])
  seedOrder(5, 2, 0.4, ['小青菜', '番茄', '初生蛋'], { remarks: '番茄要熟一点的' })
  seedOrder(4, 1, 0.2, ['美式'])
  seedOrder(1, 0, 0.1, ['苹果', '脐橙', '奶油草莓', '土鸡蛋'], { remarks: '放门口就好，谢谢' })

  const neighbours = [
    { nickname: '赵叔叔', face: '/static/seed/avatar/4.jpg' },
    { nickname: '糖糖妈妈', face: '/static/seed/avatar/5.jpg' },
    { nickname: '橘子', face: '/static/seed/avatar/6.jpg' },
    null,
  ]
  const said: [sid: number, hoursAgo: number, level: number, comment: string, pictures?: string[]][] = [
    [1, 5, 5, '草莓很甜，个头也大，孩子一口气吃了半盒。', ['strawberries', 'apples', 'oranges']],
    [1, 30, 5, '送得很快，还帮忙把坏果挑出来换了。', ['oranges']],
    [1, 75, 4, '苹果脆甜，就是包装袋有点薄。', ['apples', 'tomatoes']],
    [1, 190, 5, '老顾客了，一直很新鲜。'],
    [2, 8, 5, '面很筋道，牛肉给得足。', ['noodles']],
    [2, 52, 4, '汤包得严实，到家还是热的。'],
    [3, 20, 5, '可颂酥得掉渣，早上排队买不到，送上门真好。', ['croissant', 'bread']],
    [4, 44, 5, '拿铁不甜不苦刚刚好。', ['coffee']],
    [5, 16, 5, '净菜很干净，洗一遍就能下锅。'],
    [6, 60, 4, '半夜也能送，救急。'],
  ]
  for (const [index, [sid, hours, shop_level, comment, pictures = []]] of said.entries()) {
    const img = pictures.map((picture) => `/static/seed/goods/${picture}.jpg`)
    reviews.push({ sid, linkuser: neighbours[index % 4]!, created_at: core.seconds() - hours * 3600, shop_level, comment, img })
  }

  // ---- orders

  const ownOrder = (user: Account, soid: number) => {
    const order = orders.find((each) => each.soid === soid && each.uid === user.uid)
    if (!order) throw new Refusal('没有找到该订单')
    return order
  }

  /** What the balance has paid, or is about to pay. */
  const balanceFor = ({ uid, status, useBalance, total, fromBalance }: Order) =>
    status === 0 && useBalance ? Math.min(Number(accounts.find((account) => account.uid === uid)!.balance), total) : fromBalance

  function shown(order: Order): LifeOrder {
    const fromBalance = balanceFor(order)
    const { soid, sid, status, evaluated, lines, packet, delivery, discount, total, created_at, remarks, full, courier } = order
    const shop = shopOf(sid)
    return {
      soid,
      sid,
      shop: { sid, title: shop.title, linkuser: { phone: shops.phoneOf(shop) } },
      status,
      is_evaluate: evaluated ? 1 : 0,
      orderinfo: lines.map(({ bought, num, specs_content, total }, index) => ({
        infoid: soid * 100 + index,
        num,
        total_price: total.toFixed(2),
        specs_content,
        goodsinfo: bought,
      })),
      total_price: total.toFixed(2),
      distribution_fee: delivery.toFixed(2),
      packet_fee: packet.toFixed(2),
      discount_price: discount.toFixed(2),
      balance: fromBalance.toFixed(2),
      real_price: (total - fromBalance).toFixed(2),
      order_no: `LS${created_at}${soid}`,
      created_at,
      remarks,
      expect_time: clockOf(created_at + Number(shop.delivery_time) * 60),
      full,
      delivery: courier,
    }
  }

  core.get('/api/life/info/get_orders', ({ user, params }) => {
    const own = orders.filter(({ uid, status }) => uid === user.uid && (!params.has('status') || status === params.number('status')))
    return pageOf(own.reverse().map(shown), params.number('page', 1))
  })

  core.get('/api/life/info/order_info', ({ user, params }) => shown(ownOrder(user, params.number('soid'))))

  /** Makes an order of the user's cart. The goods are put aside for it. */
  core.post('/api/shop/info/payment', ({ user, params }) => {
    const shop = shops.findShop(params.number('sid'))
    if (shop.business !== '1') throw new Refusal('该店铺已打烊')
    const [hid, full] = [params.number('hid', 0), params.text('full', '')]
    if (!housing.ofUser(user.uid, kinds.shop, kinds.house).some((unit) => unit.hid === hid && unit.full === full)) throw new Refusal('请选择收货地址')
    if (!String(shop.hid).split(',').includes(String(hid))) throw new Refusal('该地址不在配送范围内')
    const chosen = carts.cartOf(user, shop.sid).filter(carts.isSold)
    if (!chosen.length) throw new Refusal('购物车里没有可购买的商品')
    const short = chosen.find(({ goods, num }) => num > goods.stock)
    if (short) throw new Refusal(`${short.goods.title}库存不足`)
    const { total, packet, delivery, reduction, discount } = carts.priceOf(chosen)
    const lines = chosen.map((line) => ({ ...line, bought: asBought(line.goods), total: cents(carts.fullPrice(line) * line.num) }))
    for (const { goods, num } of chosen) goods.stock -= num
    const order: Order = {
      soid: nextId(),
      uid: user.uid,
      sid: shop.sid,
      status: 0,
      evaluated: false,
      lines,
      packet,
      delivery,
      discount: cents(reduction + discount),
      total,
      useBalance: params.flag('is_balance'),
      fromBalance: 0,
      created_at: core.seconds(),
      updated_at: core.seconds(),
      ready: false,
      remarks: params.text('remarks', '').slice(0, 200),
      full,
      courier: null,
    }
    orders.push(order)
    carts.clear(user, shop.sid)
    return { data: shown(order), price: { new_price: total.toFixed(2) } }
  })

  core.post('/api/shop/payment/create_pay', ({ user, params }) => {
    const order = ownOrder(user, params.number('soid'))
    const checkOpen = () => {
      if (order.status !== 0) throw new Refusal(order.status < 0 ? '订单已取消' : '订单已支付')
    }
    checkOpen()
    const fromBalance = balanceFor(order)
    return payments.createOrder({
      user,
      amount: order.total,
      useBalance: order.useBalance,
      subject: shopOf(order.sid).title,
      channel: params.text('type'),
      onPaid() {
        checkOpen()
        changeStatus(order, shopOrder.paid)
        order.fromBalance = fromBalance
        tellShop(order, { content_type: 'new_order', content: '您有新的订单，请及时处理' })
      },
    })
  })

  /** Gives the shop's merchant a notice; not every shop has one with an account. */
  function tellShop({ sid, soid }: Order, notice: Notice) {
    const { uid } = shopOf(sid)
    if (uid) live.push(uid, { ...notice, extra: { pk: soid, sid } })
  }

  /** The shop's other phones show its orders, too. */
  function tellOtherPhones({ user, token }: Call, { soid }: Order) {
    live.sendTo(user.uid, { type: 'change', content_type: 'order_change', extra: { pk: soid } }, token)
  }

  function cancel(order: Order) {
    for (const { goods, num } of order.lines) goods.stock += num
    const customer = accounts.find(({ uid }) => uid === order.uid)
    if (customer && order.status === shopOrder.paid) payments.refund(customer, order.total, order.fromBalance, shopOf(order.sid).title)
    changeStatus(order, shopOrder.cancelled)
  }

  /** The customer or the shop cancels an order that the shop hasn't taken. What the customer's balance had paid goes back there. */
  core.post('/api/shop/payment/back', (call) => {
    const { user, params } = call
    const soid = params.number('soid')
    const sold = orders.find((each) => each.soid === soid && each.uid !== user.uid && shopOf(each.sid).uid === user.uid)
    const order = sold ?? ownOrder(user, soid)
    const paid = order.status === shopOrder.paid
    if (!paid && (sold || order.status !== shopOrder.unpaid)) throw new Refusal('订单状态已变化，无法取消')
    cancel(order)
    if (sold) {
      live.push(order.uid, { content_type: 'shop_cancel', content: '商家已取消订单，款项将原路退回', extra: { pk: soid } })
      tellOtherPhones(call, order)
    } else if (paid) tellShop(order, { content_type: 'order_cancel', content: '顾客取消了订单' })
    return new Answer(paid ? '订单已取消，款项将原路退回' : '订单已取消')
  })

  // ---- the shop and the courier

  function soldOrder(user: Account, soid: number) {
    const order = orders.find((each) => each.soid === soid)
    if (!order) throw new Refusal('没有找到该订单')
    shops.ownShop(user, order.sid)
    return order
  }

  core.post('/api/shop/info/change_order', (call) => {
    const { user, params } = call
    const order = soldOrder(user, params.number('soid'))
    if (order.status !== shopOrder.paid || params.number('status') !== shopOrder.accepted) throw new Refusal('订单状态已变化，请刷新后再试')
    advance(order)
    tellOtherPhones(call, order)
    return new Answer('接单成功')
  })

  core.post('/api/shop/info/change_ready', (call) => {
    const { user, params } = call
    const order = soldOrder(user, params.number('soid'))
    if (order.status !== shopOrder.accepted && order.status !== shopOrder.delivering) throw new Refusal('订单状态已变化，请刷新后再试')
    order.ready = true
    tellOtherPhones(call, order)
  })

  /** What the shop earns: the courier's fee isn't its own. */
  const incomeOf = ({ total, delivery }: Order) => cents(total - delivery)

  function shownAtWork(order: Order): ShopOrder {
    const { uid, lines, ready, updated_at } = order
    const { shop, orderinfo, ...rest } = shown(order)
    return {
      ...rest,
      shop: { ...shop, addr: shopOf(order.sid).addr },
      updated_at,
      is_ready: ready ? 1 : 0,
      expects_price: incomeOf(order).toFixed(2),
      user: contactOf(uid),
      link: managers,
      orderinfo: orderinfo.map((line, index) => {
        const { goods, num, total } = lines[index]!
        return { ...line, price: (total / num).toFixed(2), goodsinfo: { ...line.goodsinfo, price: goods.price.toFixed(2) } }
      }),
    }
  }

  /** Merchants see their shop's orders, from the row that `page` names; couriers see what waits for one of them, page by page. */
  core.get('/api/shop/info/getOrders', ({ user, params }) => {
    const [status, page] = [params.number('status', NaN), params.number('page', 0)]
    const newest = (wanted: (order: Order) => boolean) =>
      orders
        .filter(wanted)
        .sort((one, other) => other.created_at - one.created_at || other.soid - one.soid)
        .map(shownAtWork)
    if (isStaff(user, { departments: [10] }))
      return pageOf(
        newest((order) => order.status === shopOrder.accepted),
        page || 1,
      )
    const { sid } = shops.ownShop(user, params.number('sid'))
    const rows = newest((order) => order.sid === sid && (Number.isNaN(status) || order.status === status))
    return { data: rows.slice(page, page + params.number('page_size', 20)) }
  })

  // ---- what residents say

  core.post('/api/life/info/comment', ({ user, params }) => {
    const order = ownOrder(user, params.number('soid'))
    if (order.status !== 4) throw new Refusal('订单送达后才能评价')
    if (order.evaluated) throw new Refusal('您已经评价过了')
    const [shop_level, rider_level] = [params.number('shop_level'), params.number('rider_level')]
    if (![shop_level, rider_level].every((level) => [1, 2, 3, 4, 5].includes(level))) throw new Refusal('请选择评分')
    const { nickname, face } = user
    const comment = params.text('comment', '').slice(0, 500)
    reviews.push({ sid: order.sid, linkuser: { nickname, face }, created_at: core.seconds(), shop_level, comment, img: params.list('img').slice(0, 3) })
    order.evaluated = true
    return new Answer('评价成功，感谢您的支持')
  })

  core.get('/api/life/info/evaluate', ({ params }) =>
    reviews
      .filter(({ sid }) => sid === params.number('sid'))
      .sort((one, other) => other.created_at - one.created_at)
      .map(({ sid: _, ...review }) => review),
  )

  function changeStatus(order: Order, status: number) {
    Object.assign(order, { status, updated_at: core.seconds() })
  }

  /** The next step after the payment: the shop takes the order, the courier takes it, the courier has delivered it. */
  function advance(order: Order) {
    const next = steps[order.status + 1]
    if (order.status < shopOrder.paid || !next) throw new Refusal('订单状态已变化')
    changeStatus(order, order.status + 1)
    if (order.status === shopOrder.delivering) order.courier ??= couriers[order.soid % couriers.length]!
    const extra = { pk: order.soid }
    live.push(order.uid, { ...next.customer, extra })
    if (next.shop) tellShop(order, next.shop)
    if (next.couriers) live.pushDepartment(10, { ...next.couriers, extra })
  }

  return { orders, reviews, advance, incomeOf, shownAtWork }
}
