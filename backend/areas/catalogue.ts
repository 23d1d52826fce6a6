/*
 * Answers merchants' requests about categories, goods and promotions from arrays that are seeded
 * once and then edited in place. Handlers that change something first go through ownShop, directly
 * or by way of ownGoods or ownCategory, and a Refusal thrown on the way ends the request before
 * anything is written. The same arrays are handed back with helpers for shelf, price and specs, so
 * other areas see a merchant's change at once.
 */
import type { GoodsDetails, ListedGoods } from '../../src/types/shops'
import type { Account } from '../accounts'
import { Answer, type Core } from '../core'
import { seedGoods, type StockedGoods } from '../goods'
import type { Params } from '../params'
import { Refusal } from '../refusal'
import type { shopsArea } from './shops'

/** What the shops sell: their categories, goods, stock and promotions, and how merchants change them. */
export function catalogueArea(core: Core, { shops: { ownShop } }: { shops: ReturnType<typeof shopsArea> }) {
  // Handlers push to, splice or assign into these arrays and never replace them; a reassigned
  // array would cut off whoever took the reference returned at the end.
  const { categories, goods, promotions } = seedGoods()

  /** A shop's categories, in the order that it gave them. */
  const categoriesOf = (sid: number) => categories.filter((each) => each.sid === sid).sort((one, other) => Number(other.sort) - Number(one.sort))

  /** What is on a shop's shelves, in one category or in all. */
  const offered = (sid: number, gcid = 0) => goods.filter((each) => each.sid === sid && each.status === 1 && (!gcid || each.gcid === gcid))

  /** What one costs with these values of its specs, before any reduction. */
  const priceWith = (goods: StockedGoods, attr_val_id: string) =>
    goods.price + attr_val_id.split(',').reduce((sum, id) => sum + (goods.extra[Number(id)] ?? 0), 0)

  /** The values of each group, one and no more, as the shop calls them. */
  function readSpecs({ specs }: StockedGoods, attr_val_id: string) {
    // Splitting an empty text would give one id, 0, and goods without specs would then fail the
    // count below.
    const ids = attr_val_id ? attr_val_id.split(',').map(Number) : []
    const values = specs.flatMap(({ attrval }) => attrval.filter(({ val_id }) => ids.includes(val_id)))
    const groups = new Set(values.map(({ attr_key_id }) => attr_key_id))
    // Both counts are needed. With two groups, two values of the same group pass the first test
    // but leave one group in the set, and three values that cover both groups fail the first. An
    // id that belongs to no group also leaves the set too small.
    if (ids.length !== specs.length || groups.size !== specs.length) throw new Refusal('请选择规格')
    // The order of the ids in the request doesn't matter, as the same choice comes back sorted the
    // same way. flatMap has made a new array, so the goods' own specs keep their order.
    return values.sort((one, other) => one.val_id - other.val_id)
  }

  core.post('/api/shop/info/getGoodsCat', ({ params }) => categoriesOf(params.number('sid')))

  // ---- the merchant's side

  function ownGoods(user: Account, sgid: number) {
    // The goods come first because only their record tells which shop has to be checked.
    const found = goods.find((each) => each.sgid === sgid)
    if (!found) throw new Refusal('商品不存在')
    ownShop(user, found.sid)
    return found
  }

  function ownCategory(user: Account, sid: number, gcid: number) {
    // The shop is checked only once the gcid matches, so an unknown category gets the refusal
    // below. A category of another shop fails the comparison of sid.
    const found = categories.find((each) => each.gcid === gcid && each.sid === ownShop(user, sid).sid)
    if (!found) throw new Refusal('分类不存在')
    return found
  }

  const listed = ({ sgid, sid, gcid, title, goods_img, price, sales, status, activity }: StockedGoods): ListedGoods => ({
    sgid,
    sid,
    gcid,
    title,
    goods_img,
    price: price.toFixed(2),
    sales,
    status,
    aid: activity?.aid ?? 0,
  })

  /** Residents ask by GET. Merchants see what is off the shelf, too, if they ask for it. */
  core.post('/api/shop/info/getGoods', ({ user, params }) => {
    const { sid } = ownShop(user, params.number('sid'))
    return goods.filter((each) => each.sid === sid && (each.status === 1 || params.flag('is_shop'))).map(listed)
  })

  core.post('/api/shop/info/getGoodsDetail', ({ user, params }): GoodsDetails[] => {
    const found = ownGoods(user, params.number('sgid'))
    const { original_price, packet_fee, stock, pictures, sid } = found
    const activity = promotions.filter((each) => each.sid === sid)
    const fees = { original_price: original_price.toFixed(2), packet_fee: packet_fee.toFixed(2) }
    // The spread comes first so that the full list of pictures replaces the single cover from
    // listed. activity offers all promotions of the shop, while aid from listed tells which one
    // the goods are in. The app gets an array of one.
    return [{ ...listed(found), ...fees, num: stock, goods_img: pictures, activity }]
  })

  function readGoods(params: Params) {
    const amounts = {
      original_price: params.money('original_price', '商品原价'),
      price: params.money('price', '商品现价'),
      stock: Math.floor(params.number('num', 0, '商品库存')),
      packet_fee: params.money('packet_fee', '包装费', 0),
    }
    // The stock has been rounded down before this test, so -0.5 counts as -1 and is refused, while
    // 2.7 is kept as 2.
    if (Object.values(amounts).some((value) => value < 0)) throw new Refusal('价格和库存不能小于0')
    const pictures = params.list('goods_img').slice(0, 4)
    if (!pictures.length) throw new Refusal('请至少上传一张商品图片')
    return {
      gcid: params.number('gcid'),
      title: params.text('title').slice(0, 60),
      ...amounts,
      pictures,
      goods_img: pictures[0]!,
    }
  }

  /** Without an id the goods are new, and on the shelf at once. */
  core.post('/api/shop/info/changeGoods', ({ user, params }) => {
    // An sgid means a change to existing goods. Their shop then comes from the record and not from
    // the request, so an edit can't move goods to another shop.
    const known = params.has('sgid') ? ownGoods(user, params.number('sgid')) : null
    const sid = known?.sid ?? ownShop(user, params.number('sid')).sid
    const fields = readGoods(params)
    // Called only for its refusal: goods may be filed only under a category of their own shop.
    // Reading and checking are done before the first write, so a refused edit leaves the goods as
    // they were.
    ownCategory(user, sid, fields.gcid)
    // readGoods returns neither sales, status, specs nor activity, so these outlive an edit.
    if (known) Object.assign(known, fields)
    else {
      const sgid = Math.max(...goods.map((each) => each.sgid)) + 1
      goods.push({ sgid, sid, sales: 0, is_specs: 0, specs: [], activity: null, status: 1, extra: {}, ...fields })
    }
    return new Answer(known ? '修改成功' : '添加成功')
  })

  core.post('/api/shop/info/changeStatus', ({ user, params }) => {
    const status = params.number('status')
    // Shelf filters compare the status with exactly 1, so no other number may be stored.
    if (status !== 0 && status !== 1) throw new Refusal('请选择商品状态')
    ownGoods(user, params.number('sgid')).status = status
    return new Answer(status ? '商品已上架' : '商品已下架')
  })

  core.post('/api/shop/info/changeCat', ({ user, params }) => {
    const { sid } = ownShop(user, params.number('sid'))
    // Trimming before the cut keeps leading spaces from using up the 20 characters, and turns a
    // name of spaces into an empty one, which is refused.
    const fields = { gcname: params.text('gcname').trim().slice(0, 20), sort: params.number('sort', 0, '排序') }
    if (!fields.gcname) throw new Refusal('请输入新的分类名')
    if (params.has('gcid')) Object.assign(ownCategory(user, sid, params.number('gcid')), fields)
    else categories.push({ gcid: Math.max(...categories.map(({ gcid }) => gcid)) + 1, sid, ...fields })
    return new Answer(params.has('gcid') ? '修改成功' : '添加成功')
  })

  core.post('/api/shop/info/delCat', ({ user, params }) => {
    const category = ownCategory(user, params.number('sid'), params.number('gcid'))
    // Goods off the shelf count too, since they still carry the gcid and may be put back.
    if (goods.some(({ gcid }) => gcid === category.gcid)) throw new Refusal('该分类下还有商品，不能删除')
    categories.splice(categories.indexOf(category), 1)
    return new Answer('删除成功')
  })

  /** One id changes these goods only. A list is all that take part: what else is on the shelf leaves the promotion. */
  core.post('/api/shop/info/add_activity_goods', ({ user, params }) => {
    const { sid } = ownShop(user, params.number('sid'))
    const aid = params.number('aid')
    const activity = promotions.find((each) => each.aid === aid && each.sid === sid) ?? null
    // An aid of 0 leaves activity null and passes, which takes the chosen goods out of their
    // promotion.
    if (aid && !activity) throw new Refusal('活动不存在')
    const whole = Array.isArray(params.all.sgid)
    // Each id is checked here, before any goods are touched, so one bad id in a list changes
    // nothing.
    const chosen = (whole ? params.list<number | string>('sgid') : [params.number('sgid')]).map((sgid) => ownGoods(user, Number(sgid)))
    // Promotions are compared by identity, so goods must hold the very object from the promotions
    // array. If 3 and 8 take part and the list is 3 and 5, both 3 and 8 are cleared, then 3 and 5
    // are set. Goods off the shelf aren't in offered and keep theirs.
    if (whole && activity) for (const each of offered(sid)) if (each.activity === activity) each.activity = null
    for (const each of chosen) each.activity = activity
    return new Answer('修改成功')
  })

  return { categories, goods, promotions, categoriesOf, offered, priceWith, readSpecs }
}
