/*
 * Keeps the points mall in memory: goods with their stock, the log of points and the orders that
 * come of exchanges. Each call of `pointsArea` builds its own arrays, fills them with a past for
 * user 101 and a few neighbours, and then registers the routes. An exchange looks up the goods,
 * passes every check, and then lowers the stock, takes the points, hands out a coupon if there is
 * one and adds an order. `change` moves a balance and its log entry together, whereas `note`
 * writes the log alone. Orders for delivery climb from status 1 to 3 through `advance`, and can be
 * evaluated once at the end.
 */
import type { Coupon } from '../../src/types/coupons'
import type { PointsChange, PointsGoods } from '../../src/types/points'
import type { Account } from '../accounts'
import { Answer, pageOf, type Core } from '../core'
import { withPictures } from '../news'
import type { Worker } from '../people'
import { Refusal } from '../refusal'
import { workerOf } from '../staff'
import type { couponsArea } from './coupons'
import { kinds, type housingArea } from './housing'
import type { Live } from './live'

interface Neighbours {
  coupons: ReturnType<typeof couponsArea>
  housing: ReturnType<typeof housingArea>
  live: Live
}

interface Goods extends PointsGoods {
  /**
   * HTML for the detail page; the list leaves it out.
   */
  content: string
  /** the coupon that the user gets */
  coupon?: Coupon['extend']
}

interface Order {
  id: number
  uid: number
  /** 1 waiting for delivery, 2 on its way, 3 done */
  status: 1 | 2 | 3
  number: number
  /**
   * In points: the score of the goods when the order was made.
   */
  price: number
  is_evaluate: 0 | 1
  /** 1 is delivered by somebody, 2 is a coupon */
  stype: 1 | 2
  /**
   * `type` and `price` are there only for coupons; `full` is the delivery address and may be empty
   * for them.
   */
  extend: { title: string; img: string[]; full: string; type?: number; price?: number | string }
  worker: Worker | null
  created_at: number
  updated_at: number
}

const picture = (name: string) => `/static/seed/goods/${name}.jpg`
const description = (text: string, name: string) =>
  `<p>${text}</p><p><img src="${picture(name)}"></p><p>兑换成功后由物业配送员送至所选地址，请保持电话畅通。</p>`

/**
 * Needs at least one picture, because the first one is also shown inside the description.
 */
const thing = (title: string, score: number, all_num: number, text: string, ...pictures: string[]): Omit<Goods, 'sgid'> => ({
  title,
  score,
  all_num,
  img: pictures.map(picture),
  content: description(text, pictures[0]!),
})

const couponText = '<p>兑换后立即放入“我的优惠券”，3个月内有效。</p><p>每笔订单限用一张，不可与其他优惠叠加。</p>'
/**
 * Sets `vouchers` and `coupon` together, and both matter: `addOrder` tells a coupon by `vouchers`,
 * the exchange by `coupon`. Goods with just one of them would be treated half as a delivery.
 */
const coupon = (title: string, score: number, all_num: number, extend: Coupon['extend']): Omit<Goods, 'sgid'> => ({
  title,
  score,
  all_num,
  img: [],
  vouchers: { type: extend.type, price: extend.price },
  coupon: extend,
  content: couponText,
})

/**
 * The position decides the `sgid`, so inserting in the middle renumbers what follows: the rice is
 * 1, the first coupon 2. Goods with a stock of 0 stay in the list, but an exchange of them is
 * refused.
 */
const goodsList = [
  thing('东北长粒香大米 5kg', 680, 36, '当季新米，真空包装。', 'rice', 'dumplings'),
  coupon('家政满减券', 200, 120, { type: 1, price: '20.00', condition: 150, tag: 5 }),
  thing('散养土鸡蛋 30枚', 420, 18, '农场直供，独立蛋托，破损包赔。', 'eggs'),
  coupon('物业费折扣券', 360, 60, { type: 2, price: 98, condition: 0, tag: '1,2' }),
  thing('鲜牛奶 950ml×2', 260, 0, '每日清晨到货，请冷藏保存。', 'milk'),
  thing('抽纸 3层×24包', 320, 52, '原生木浆，湿水不破。', 'paper'),
  thing('当季水果礼盒', 560, 25, '苹果、橙子和草莓的组合，约3kg。', 'apples', 'oranges', 'strawberries'),
  coupon('家政5折券', 900, 0, { type: 2, price: 50, condition: 0, tag: 5 }),
  thing('手冲咖啡豆 250g', 480, 14, '中度烘焙，坚果与可可风味。', 'coffee'),
  thing('现烤吐司', 120, 30, '由小区烘焙坊当日现烤。', 'bread', 'croissant'),
  thing('鲜花一束', 390, 9, '按当季花材搭配，附养护卡。', 'bouquet'),
  thing('手工水饺 1kg', 240, 40, '猪肉白菜馅，速冻包装。', 'dumplings'),
  thing('有机蔬菜包', 180, 33, '四种时令叶菜，约1.5kg。', 'greens', 'tomatoes'),
]

const rules = [
  '<h3>如何获得积分</h3><p>1. 按时缴纳物业费、车位费等，每缴纳1元得1积分；</p><p>2. 每日签到、参与社区活动和邻里发帖可获得积分；</p><p>3. 邀请邻居注册并完成住户认证，双方各得100积分。</p>',
  '<h3>如何使用积分</h3><p>积分可在积分商城兑换实物或优惠券。实物由物业配送员送至您绑定的住宅地址，优惠券立即到账。</p>',
  '<h3>注意事项</h3><p>1. 积分不可转让，不可兑换现金；</p><p>2. 兑换成功后不支持取消，商品如有破损请在签收当日联系物业；</p><p>3. 通过不正当手段获得的积分将被收回。</p>',
].join('')

/** What came and went before, in points and days ago. Together they are what the resident has. */
const past: [score: number, remark: string, type: number, days: number][] = [
  [20, '每日签到', 9, 0.02],
  [709, '缴纳住宅物业费', 3, 1.4],
  [-240, '兑换 手工水饺 1kg', 8, 2],
  [20, '每日签到', 9, 3],
  [-200, '兑换 家政满减券', 11, 6],
  [100, '邀请邻居注册', 9, 9],
  [198, '缴纳车库物业费', 2, 21],
  [-320, '兑换 抽纸 3层×24包', 8, 30],
  [20, '参与投票', 9, 34],
  [30, '邻里发帖', 9, 41],
  [709, '缴纳住宅物业费', 3, 92],
  [-120, '兑换 现烤吐司', 8, 100],
  [354, '注册与住户认证', 9, 160],
]

/** The points mall: goods, exchange and the log of points. */
export function pointsArea(core: Core, { coupons, housing, live }: Neighbours) {
  // The spread makes new objects, so lowering `all_num` later leaves `goodsList` as it is.
  const goods: Goods[] = goodsList.map((each, index) => ({ sgid: index + 1, ...each }))
  const log: (PointsChange & { uid: number })[] = []
  const orders: Order[] = []

  // The id is the length plus one, which stays unique only while entries are never removed.
  const note = (uid: number, score: number, remark: string, type = 9, created_at = core.seconds()) =>
    void log.push({ id: log.length + 1, uid, type, score, remark, msg: '', created_at })

  /** Gives somebody points, or takes them. */
  function change(user: Account, score: number, remark: string, type?: number) {
    // There is no check for a balance below zero here; a caller that takes points has to compare
    // first, as the exchange does.
    user.score += score
    note(user.uid, score, remark, type)
  }

  // Touches neither stock nor points, which is why the seeds below can use it freely. A coupon
  // needs no delivery and so starts out done, with status 3.
  function addOrder(uid: number, { title, img, score, vouchers }: Goods, full: string) {
    const order: Order = {
      id: orders.length + 1,
      uid,
      status: vouchers ? 3 : 1,
      number: 1,
      price: score,
      is_evaluate: 0,
      stype: vouchers ? 2 : 1,
      extend: { title, img, full, ...(vouchers && { type: Number(vouchers.type), price: vouchers.price }) },
      worker: null,
      created_at: core.seconds(),
      updated_at: core.seconds(),
    }
    orders.push(order)
    return order
  }

  /** Takes an order one step on. */
  function advance(order: Order) {
    // A finished order stays as it is, worker and time included.
    if (order.status === 3) return
    order.status++
    // The first step sets the worker; `??=` keeps the same one for later steps.
    order.worker ??= workerOf(305)
    order.updated_at = core.seconds()
  }

  // Goes through `note`, not `change`, so the account's score is left alone; the entries add up to
  // 1280. `past` runs from new to old, so here the lowest id is the newest entry, and the log has
  // to be sorted by time before id.
  for (const [score, remark, type, days] of past) note(101, score, remark, type, core.seconds() - Math.round(days * 86_400))
  // User 101 must already have a house in `housing`, or this throws while the area is being built.
  const home = housing.ofUser(101, kinds.house)[0]!.full
  // The four goods that `past` records as exchanged, with the steps each order has taken. Two
  // steps lead from 1 to 3, one leads to 2, and the coupon needs none as it starts at 3.
  for (const [title, steps] of [
    ['现烤', 2],
    ['抽纸', 2],
    ['家政满减', 0],
    ['手工水饺', 1],
  ] as const) {
    const order = addOrder(101, goods.find((each) => each.title.startsWith(title))!, home)
    for (let step = 0; step < steps; step++) advance(order)
  }
  // The first order is done and evaluated; the second is done too but can still be evaluated.
  orders[0]!.is_evaluate = 1
  // Orders of neighbours that nobody has taken yet: status 1 and no worker.
  for (const [uid, title, full] of [
    [902, '散养土鸡蛋', '海棠湾5栋1单元302室'],
    [911, '手冲咖啡豆', '海棠湾7栋2单元604室'],
    [919, '有机蔬菜包', '海棠湾3栋1单元502室'],
  ] as const) {
    addOrder(uid, goods.find((each) => each.title.startsWith(title))!, full)
  }

  // Returns the stored object itself, so the exchange can lower its stock through it.
  const find = (sgid: number) => {
    const found = goods.find((each) => each.sgid === sgid)
    if (!found) throw new Refusal('该商品已下架')
    return found
  }
  // An order of somebody else gets the same refusal as one that doesn't exist.
  const ownOrder = (uid: number, id: number) => {
    const order = orders.find((each) => each.id === id && each.uid === uid)
    if (!order) throw new Refusal('没有找到该订单')
    return order
  }

  core.get('/api/system/webset/score_rule', () => rules)

  core.get('/api/system/score_goods/list', ({ params }) =>
    pageOf(
      goods.map(({ coupon: _, content: __, ...listed }) => listed),
      params.number('page', 1),
      params.number('page_size', 10),
    ),
  )

  core.get('/api/system/score_goods/detail', ({ params, origin }) => {
    // The terms of the coupon stay behind; `vouchers` still tells its type and price.
    const { coupon: _, ...details } = find(params.number('sgid'))
    return withPictures(details, origin)
  })

  core.get('/api/member/user/score_log', ({ user, params }) =>
    pageOf(
      log.filter(({ uid }) => uid === user.uid).sort((one, other) => other.created_at - one.created_at || other.id - one.id),
      params.number('page', 1),
    ),
  )

  core.post('/api/system/score_goods/exchange', ({ user, params }) => {
    const wanted = find(params.number('sgid'))
    // Searches only the user's own houses. A coupon can go without one, so a missing `uhid` isn't
    // refused yet.
    const house = housing.ofUser(user.uid, kinds.house).find(({ id }) => id === params.number('uhid', 0))
    // All refusals come before the first change, so a refused exchange costs neither stock nor
    // points.
    if (Number(wanted.all_num) < 1) throw new Refusal('该商品已兑完')
    if (user.score < wanted.score) throw new Refusal('积分不足')
    if (!wanted.coupon && !house) throw new Refusal('请选择配送地址')
    wanted.all_num = Number(wanted.all_num) - 1
    // With 1280 points, the rice at 680 leaves 600, and its stock has just gone from 36 to 35. The
    // log types 11 for coupons and 8 for things match those in `past`.
    change(user, -wanted.score, `兑换 ${wanted.title}`, wanted.coupon ? 11 : 8)
    if (wanted.coupon) coupons.give(user.uid, wanted.coupon)
    const { id } = addOrder(user.uid, wanted, house?.full ?? '')
    // The notice carries the order's id, so the order has to be added first.
    if (!wanted.coupon) live.pushDepartment(10, { content_type: 'new_delivery', content: `新的积分订单：${wanted.title}`, extra: { pk: id } })
    return new Answer('兑换成功')
  })

  core.get('/api/system/score_goods/record', ({ user, params }) => {
    // 0 stands for orders of every status.
    const status = params.number('status', 0)
    const wanted = orders.filter((order) => order.uid === user.uid && (!status || order.status === status))
    // Orders are appended, so reversing puts the newest first. `filter` has made a new array, so
    // `orders` keeps its order.
    return pageOf(wanted.reverse(), params.number('page', 1))
  })

  core.get('/api/system/score_goods/order_detail', ({ user, params }) => ownOrder(user.uid, params.number('id')))

  core.post('/api/system/score_goods/comment', ({ user, params }) => {
    const order = ownOrder(user.uid, params.number('oid'))
    const stars = params.number('rider_level')
    // Coupons have status 3 from the start, so the status alone wouldn't keep them out.
    if (order.status !== 3 || order.stype !== 1) throw new Refusal('该订单还不能评价')
    if (order.is_evaluate) throw new Refusal('您已经评价过了')
    if (![1, 2, 3, 4, 5].includes(stars) || params.text('comment', '').length > 500) throw new Refusal('评价内容不正确')
    order.is_evaluate = 1
    return new Answer('评价成功，感谢您的支持')
  })

  return { goods, orders, log, change, advance }
}
