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
  /** Its goods have yet to come. */
  isMissing?: true
}

/**
 * Loads what a shop offers, one category after the other; one whose goods the server refuses is left out. `arrived` gets
 * what there is so far: at first the names alone. With `begun`, which a broken load has left, only the rest is asked for.
 */
export async function loadShelves(sid: unknown, arrived: (shelves: Shelf[]) => void = () => undefined, begun: Shelf[] = []): Promise<Shelf[]> {
  let shelves = begun.length ? begun : await namesOf(sid)
  arrived(shelves)
  for (const { gcid } of shelves.filter(({ isMissing }) => isMissing)) {
    const children = await goodsOf(sid, gcid).catch(() => goodsOf(sid, gcid))
    shelves = shelves.flatMap(({ isMissing, ...shelf }) => {
      if (shelf.gcid !== gcid) return [isMissing ? { ...shelf, isMissing } : shelf]
      return children ? [{ ...shelf, children, cartNumChildren: children.map(({ cart_num }) => cart_num) }] : []
    })
    arrived(shelves)
  }
  return shelves.map((shelf, id) => ({ ...shelf, id }))
}

async function namesOf(sid: unknown): Promise<Shelf[]> {
  const categories = await listOf($ajax<GoodsCategory[]>({ url: $api.postShopInfoGetGoodsCat, method: 'POST', data: { sid } }, false))
  return categories.map((category, id) => ({ ...category, id, children: [], cartNumChildren: [], isMissing: true }))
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
