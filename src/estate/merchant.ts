/** The merchant's own shop: what it sells, and what it earns. */
import { $ajax, $api } from '../common'
import { findRow, listOf, recordOf } from '../common/lists'
import { raise } from '../platform/events'
import { storedUser } from '../store/state'
import type { Paged } from '../types/lists'
import type { PayoutAccount, Revenue, Withdrawal } from '../types/merchant'
import type { GoodsCategory, GoodsDetails, ListedGoods, Promotion } from '../types/shops'
import type { BoundShop } from '../types/user'

/** Asked for at each request, since a merchant may change to another shop. */
export const ownSid = () => storedUser().bind?.bind_shop?.sid

/** Sends a merchant's request, which names the shop. */
export const askAsShop = <T>(url: string, data: Record<string, unknown> = {}, showLoading = false) =>
  $ajax<T>({ url, method: 'POST', data: { sid: ownSid(), ...data } }, showLoading)

/** The same for a question that the server takes by GET. */
export const readAsShop = <T>(url: string, data: Record<string, unknown> = {}, showLoading = false) =>
  $ajax<T>({ url, data: { sid: ownSid(), ...data } }, showLoading)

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

// ---- the shop itself

/** All shops of the user. */
export const getOwnShops = () => listOf($ajax<BoundShop[] | null>({ url: $api.getMyBindShop }, false))

export const isOpen = ({ business }: Pick<BoundShop, 'business'>) => Number(business) === 1

/** The estates that a shop serves: the server joins them with ",". */
export const servedEstates = ({ hid }: Pick<BoundShop, 'hid'>) =>
  String(hid ?? '')
    .split(',')
    .filter(Boolean)
    .map(Number)

// ---- promotions

export const getPromotions = (page: number) => readAsShop<Paged<Promotion>>($api.GetShopactivityList, { page }, true)

export const findPromotion = (isWanted: (promotion: Promotion) => boolean) => findRow(getPromotions, isWanted, 'untilEmpty')

// ---- money

/** What the shop has earned today, or from one date to another, such as "2024-03-08". */
export const getRevenue = (range?: { datetimes: string; endtimes: string }) => recordOf(readAsShop<Revenue | null>($api.postShopInfotodayOrder, range, true))

export const getWithdrawals = (showLoading = false) => listOf(readAsShop<Withdrawal[] | null>($api.postShopInfoCashLog, { uid: storedUser().uid }, showLoading))

/** The accounts that the shop's money can be paid to, the default one first. */
export const getPayoutAccounts = (showLoading = true) => listOf(readAsShop<PayoutAccount[] | null>($api.getBindingAccount, {}, showLoading))

const payoutKinds: Record<string, { icon: string; title: string } | undefined> = {
  1: { icon: '/static/business/pay/zhifubao.png', title: '支付宝' },
  2: { icon: '/static/business/pay/weixin.png', title: '微信' },
  3: { icon: '/static/business/pay/bankCard.png', title: '银行卡' },
}

/** How an account is shown; one of a kind that the app doesn't know isn't. */
export function payoutKind({ type, bank }: Pick<PayoutAccount, 'type' | 'bank'>) {
  const kind = payoutKinds[type]
  return kind && { ...kind, title: bank || kind.title }
}
