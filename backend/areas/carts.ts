/*
 * Holds the lines of all carts in one array, `chosen`; somebody's cart at a shop is a filter over
 * it, not an object of its own. `change` is where lines are added, altered or removed one by one,
 * and `clear` empties a whole cart. Prices aren't stored: `priceOf` works them out from the goods
 * on each call, so a new price or activity shows in carts already filled. The goods lists and the
 * search use the same lines to say how many of each the user has taken.
 */
import type { Cart, CartLine, GoodsHit } from '../../src/types/shops'
import type { Account } from '../accounts'
import type { Core } from '../core'
import { cents } from '../money'
import type { StockedGoods } from '../goods'
import { Refusal } from '../refusal'
import type { catalogueArea } from './catalogue'
import type { shopsArea } from './shops'

/** One kind of goods in somebody's cart; with specs, one combination of them. */
export interface Chosen {
  uid: number
  goods: StockedGoods
  /**
   * At least 1, since `change` removes a line that is set to 0.
   */
  num: number
  attr_val_id: string
  /**
   * Taken when the line is first put in; a later change of the number doesn't renew them.
   */
  specs_content: string[]
}

/** The bag; what goods need besides is the merchant's to say. */
const packetFee = 1
const deliveryFee = 3

interface Neighbours {
  shops: ReturnType<typeof shopsArea>
  catalogue: ReturnType<typeof catalogueArea>
}

/** The carts that the residents fill, one for each user and shop, and the goods as somebody with a cart sees them. */
export function cartsArea(core: Core, { shops: { findShop, listed, serving }, catalogue: { goods, offered, readSpecs, priceWith } }: Neighbours) {
  const chosen: Chosen[] = []

  const cartOf = ({ uid }: Account, sid: number) => chosen.filter((line) => line.uid === uid && line.goods.sid === sid)
  // Adds up pieces, not lines; without a `sgid` it counts the whole cart.
  const countOf = (lines: Chosen[], sgid?: number) =>
    lines.filter(({ goods }) => sgid === undefined || goods.sgid === sgid).reduce((sum, { num }) => sum + num, 0)

  // Drops the fields that the app doesn't get and replaces the numeric price by text with two
  // decimals. `cart_num` covers every combination of specs of these goods.
  function shown({ extra: _, stock: __, original_price: ___, packet_fee: ____, pictures: _____, price, ...rest }: StockedGoods, user: Account): GoodsHit {
    return { ...rest, price: price.toFixed(2), cart_num: countOf(cartOf(user, rest.sid), rest.sgid) }
  }

  /** The goods of one category, or of the whole shop. */
  core.get('/api/shop/info/getGoods', ({ user, params }) => {
    const [sid, gcid] = [params.number('sid'), params.number('gcid', 0)]
    return offered(sid, gcid).map((each) => shown(each, user))
  })

  core.get('/api/shop/info/searchShop', ({ user, params }) => {
    const word = params.text('title').trim().toLowerCase()
    const near = serving(user)
    // Tag 1 searches the shops by title and keywords; anything else searches goods by title.
    if (params.number('tag') === 1) return near.filter(({ title, keywords }) => `${title} ${keywords}`.toLowerCase().includes(word)).map(listed)
    const sid = params.number('sid', 0)
    const sellers = sid ? [findShop(sid)] : near
    // Goods whose shop isn't among the sellers drop out here, because `flatMap` gets an empty list
    // for them.
    return goods
      .filter((each) => each.status === 1 && each.title.toLowerCase().includes(word))
      .flatMap((each) => sellers.filter((shop) => shop.sid === each.sid).map((shop) => ({ ...shown(each, user), shop: listed(shop) })))
  })

  // ---- the cart

  const isSold = ({ goods }: Chosen) => goods.status === 1
  const fullPrice = ({ goods, attr_val_id }: Chosen) => priceWith(goods, attr_val_id)
  /** What one costs: a rate comes off each, an amount off the whole cart. */
  const rateOf = ({ goods: { activity } }: Chosen) => (Number(activity?.type) === 2 ? Number(activity!.dicount_val) / 10 : 1)
  // Goes through `cents` for one piece, before multiplying, so that the total agrees with the unit
  // price shown: 1.99 at a rate of 0.75 is 1.4925, which counts as 1.49, and three of them cost
  // 4.47.
  const reducedPrice = (line: Chosen) => cents(fullPrice(line) * rateOf(line))

  /** Each reduction counts once, when the goods that take part come to its sum. */
  function reductionOf(lines: Chosen[]) {
    // Sums are kept by activity, so different goods can reach a limit together. With 5 off from
    // 30, lines of 18 and 14 make 32 and take off 5; a sum of 64 takes off 5 as well, not 10.
    const sums = new Map<number, { activity: NonNullable<StockedGoods['activity']>; sum: number }>()
    for (const line of lines) {
      const { activity } = line.goods
      if (Number(activity?.type) !== 1) continue
      sums.set(activity!.aid, { activity: activity!, sum: (sums.get(activity!.aid)?.sum ?? 0) + fullPrice(line) * line.num })
    }
    // The sum passes through `cents` before the comparison, since adding decimals can end just
    // below a limit: 0.1 + 0.7 gives 0.7999999999999999.
    return [...sums.values()].reduce((all, { activity, sum }) => all + (cents(sum) >= Number(activity.reduct_num) ? Number(activity.reduct_val) : 0), 0)
  }

  // Two pieces at 20 with a rate of 0.8 and a packet fee of 0.5 each: full 40, discounted 32,
  // discount 8, packet 1 + 2 * 0.5 = 2, delivery 3, total 37.
  function priceOf(all: Chosen[]) {
    // Goods no longer sold stay in the cart but cost nothing and don't help to reach a reduction.
    const lines = all.filter(isSold)
    const full = cents(lines.reduce((sum, line) => sum + fullPrice(line) * line.num, 0))
    const discounted = cents(lines.reduce((sum, line) => sum + reducedPrice(line) * line.num, 0))
    const reduction = reductionOf(lines)
    const packing = lines.reduce((sum, { goods, num }) => sum + goods.packet_fee * num, 0)
    // With nothing left that is sold, the bag and the delivery cost nothing either.
    const [packet, delivery] = lines.length ? [cents(packetFee + packing), deliveryFee] : [0, 0]
    const goodsPrice = cents(discounted - reduction)
    return { goodsPrice, reduction, discount: cents(full - discounted), packet, delivery, total: cents(goodsPrice + packet + delivery) }
  }

  // `price` includes the chosen specs, while the one in `get_goods` is the goods' own.
  // `dicount_price` stays empty unless a rate applies, and `cart_num` counts the other
  // combinations of the same goods as well.
  function shownLine(line: Chosen, lines: Chosen[]): CartLine {
    const { goods, num, specs_content, attr_val_id } = line
    const { sid, sgid, title, goods_img, price, status, is_specs } = goods
    return {
      sid,
      sgid,
      num,
      specs_content,
      attr_val_id,
      price: fullPrice(line).toFixed(2),
      dicount_price: rateOf(line) < 1 ? reducedPrice(line).toFixed(2) : '',
      cart_num: countOf(lines, sgid),
      get_goods: { title, goods_img, price: price.toFixed(2), status, is_specs },
    }
  }

  core.get('/api/shop/info/cart_info', ({ user, params }): Cart => {
    const lines = cartOf(user, params.number('sid'))
    const { goodsPrice, reduction, discount, packet, delivery, total } = priceOf(lines)
    const price = {
      price: goodsPrice.toFixed(2),
      reduc_price: reduction.toFixed(2),
      discount_price: discount.toFixed(2),
      packet_fee: packet.toFixed(2),
      all_discount: (reduction + discount).toFixed(2),
      distribution_fee: delivery.toFixed(2),
      new_price: total.toFixed(2),
    }
    return { cart_count: countOf(lines), data: lines.map((line) => shownLine(line, lines)), price }
  })

  /** Sets how many of one line there are; 0 takes it out. */
  function change(user: { uid: number }, sid: number, sgid: number, num: number, attr_val_id = '') {
    const found = goods.find((each) => each.sgid === sgid && each.sid === sid)
    if (!found) throw new Refusal('商品不存在')
    if (!Number.isInteger(num) || num < 0) throw new Refusal('商品数量不正确')
    // Goods are compared as objects, so a line is found only while the catalogue keeps the same
    // object and alters it in place. Without a line the index is -1, `chosen[old]` is undefined,
    // and the number so far counts as 0.
    const old = chosen.findIndex((line) => line.uid === user.uid && line.goods === found && line.attr_val_id === attr_val_id)
    // Stands before the checks on sale and stock, so a line can be taken out whatever has become
    // of the goods.
    if (num === 0) return void (old >= 0 && chosen.splice(old, 1))
    // Of goods off sale a user may keep or lower the number, but not raise it.
    if (found.status === 0 && num > (chosen[old]?.num ?? 0)) throw new Refusal('该商品已下架')
    const values = readSpecs(found, attr_val_id)
    // All combinations of specs draw on one stock: with 5 in stock and 3 in other lines, going
    // from 1 to 3 here is refused, as 3 + 3 is more than 5.
    const others = chosen.filter((line, index) => index !== old && line.uid === user.uid && line.goods === found)
    // Whoever takes some out may still have more than there is.
    if (num > (chosen[old]?.num ?? 0) && num + countOf(others) > found.stock) throw new Refusal(`库存不足，仅剩${found.stock}件`)
    if (old >= 0) chosen[old]!.num = num
    else chosen.push({ uid: user.uid, goods: found, num, attr_val_id, specs_content: values.map(({ attr_value }) => attr_value) })
  }

  core.post('/api/shop/info/change_cart', ({ user, params }) =>
    change(user, params.number('sid'), params.number('sgid'), params.number('num'), params.text('attr_val_id', '')),
  )

  function clear(user: Account, sid: number) {
    const rest = chosen.filter((line) => line.uid !== user.uid || line.goods.sid !== sid)
    // Refilled in place because `chosen` is also handed out below; whoever holds it has to see the
    // same array.
    chosen.splice(0, Infinity, ...rest)
  }

  core.post('/api/life/info/clear_cart', ({ user, params }) => clear(user, params.number('sid')))

  return { chosen, cartOf, priceOf, fullPrice, isSold, change, clear }
}
