import { $ajax, $api } from '../common'
import type { Goods, GoodsCategory, Promotion } from '../types/shops'
import { sameId } from '../common/ids'
import { listOf } from '../common/lists'
import { RequestFailed } from '../common/request'

/** What a promotion takes off, in words: 满30减5 or 8折. */
export function promotionText(promotion?: Promotion | null) {
  const kind = Number(promotion?.type)
  if (kind === 1) return `满${promotion!.reduct_num}减${promotion!.reduct_val}`
  return kind === 2 ? `${promotion!.dicount_val}折` : ''
}

/** A category with its goods, as the payment page leaves them for the shop's page. */
export interface Shelf extends GoodsCategory {
  /** its place in the list */
  id: number
  children: Goods[]
  cartNumChildren: Goods['cart_num'][]
}

/**
 * Loads what a shop offers, one category after the other; one whose goods the server refuses is left out. `arrived` gets
 * what there is so far: at first the names alone.
 */
export async function loadShelves(sid: unknown, arrived: (shelves: Shelf[]) => void = () => undefined): Promise<Shelf[]> {
  const categories = await listOf($ajax<GoodsCategory[]>({ url: $api.postShopInfoGetGoodsCat, method: 'POST', data: { sid } }, false))
  let shelves = categories.map((category, id): Shelf => ({ ...category, id, children: [], cartNumChildren: [] }))
  arrived(shelves)
  for (const category of categories) {
    const children = await goodsOf(sid, category.gcid)
    shelves = shelves.flatMap((shelf) => {
      if (shelf.gcid !== category.gcid) return [shelf]
      return children ? [{ ...shelf, children, cartNumChildren: children.map(({ cart_num }) => cart_num) }] : []
    })
    arrived(shelves)
  }
  return shelves.map((shelf, id) => ({ ...shelf, id }))
}

/** The goods of one category, or null when the server refuses them. */
async function goodsOf(sid: unknown, gcid: unknown): Promise<Goods[] | null> {
  try {
    const { data } = await $ajax<Goods[] | null>({ url: $api.postShopInfoGetGoods, data: { sid, gcid } }, false)
    return data ?? []
  } catch (failure) {
    if (failure instanceof RequestFailed && failure.reply?.status === 400) return null
    throw failure
  }
}

/** Whether a list that was kept is of this shop. */
export const isOfShop = (shelves: unknown, sid: unknown): shelves is Shelf[] =>
  Array.isArray(shelves) && shelves.length > 0 && (shelves as Shelf[]).every(({ children }) => children.every((goods) => sameId(goods.sid, sid)))
