/** The merchant's own shop: its id, and what it sells. */
import { $ajax, $api } from '../common'
import { listOf } from '../common/lists'
import { raise } from '../platform/events'
import { storedUser } from '../store/state'
import type { GoodsCategory, GoodsDetails, ListedGoods } from '../types/shops'

/** Asked for at each request, since a merchant may change to another shop. */
export const ownSid = () => storedUser().bind?.bind_shop?.sid

/** Sends a merchant's request, which names the shop. */
export const askAsShop = <T>(url: string, data: Record<string, unknown> = {}, showLoading = false) =>
  $ajax<T>({ url, method: 'POST', data: { sid: ownSid(), ...data } }, showLoading)

/** The categories in their order. */
export const getCategories = () => listOf(askAsShop<GoodsCategory[] | null>($api.postShopInfoGetGoodsCat))

/** All goods of the shop, or only those on the shelf. */
export const getGoods = (all = true) => listOf(askAsShop<ListedGoods[] | null>($api.postShopInfoGetGoods, all ? { is_shop: 1 } : {}))

export async function getGoodsDetails(sgid: unknown): Promise<GoodsDetails | null> {
  const [goods] = await listOf(askAsShop<GoodsDetails[] | null>($api.postShopInfoGetGoodsDetail, { sgid }))
  return goods ?? null
}

/** Tells the goods tab, which lies under the pages that change goods and categories. */
export const goodsChanged = () => raise('updateClassAndGoods')
