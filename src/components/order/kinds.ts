/*
 * Describes each list of orders as data: where to ask for it, which tabs it has, and which page a
 * single order opens. The entries share the shape `Kind`, but each is typed by its own order, so
 * `details` and `keep` can read that order's fields. Tabs choose by `code`, and the life orders'
 * last tab also asks `lifeState` whether an order can still be evaluated.
 */
import { $api } from '../../common'
import { lifeState } from '../../estate/orders'
import type { OrderListOptions } from '../../composables/useOrderList'
import type { Query, Route } from '../../platform/pages'
import type { ExchangeOrder, HomeOrder, LifeOrder, RepairOrder } from '../../types/orders'

interface Kind<Order> extends OrderListOptions<Order> {
  /** above the list in the orders hub */
  title: string
  /** what the card calls them */
  page: 'life' | 'home' | 'rhservice' | 'exchange'
  /** the page of a single order */
  details: (order: Order) => [Route, Query]
}

/**
 * Returns its argument unchanged. It is there for the type: each entry is checked against its own
 * order type, while `orderKinds` keeps its exact keys.
 */
const kind = <Order>(options: Kind<Order>) => options

/** The lists of orders, by the names that the orders hub knows them by. */
export const orderKinds = {
  lifeOrder: kind<LifeOrder>({
    title: '生活订单',
    page: 'life',
    url: $api.lifeOrderList,
    id: 'soid',
    flag: 'refreshLifeOrder',
    tabs: [{ name: '全部' }, { name: '待配送', code: 2 }, { name: '待评论', code: 4, keep: (order) => lifeState(order).can.includes('evaluate') }],
    // Reads `shop.title` directly, so a life order must come with its `shop`.
    details: ({ soid, shop }) => ['/pages/mypage/life_order_details', { id: soid, title: shop.title, page: 'life' }],
  }),
  homeService: kind<HomeOrder>({
    title: '家政订单',
    page: 'home',
    url: $api.getAppointmentOrderList,
    flag: 'refreshJZhengOrder',
    tabs: [{ name: '全部' }, { name: '待接单', code: 1 }, { name: '已完成', code: 3 }],
    // Without `extra` the page still opens, with an undefined title. `useChargeOnce` opens the
    // same route with the same `page` and `lu`, so a change of these parameters concerns both.
    details: ({ id, extra }) => ['/pages/mypage/order_details', { id, title: extra?.attr_title, page: 'home', lu: 2 }],
  }),
  exChange: kind<ExchangeOrder>({
    title: '积分订单',
    page: 'exchange',
    url: $api.getScoreExchangeLog,
    flag: 'refreshJfenOrder',
    tabs: [{ name: '全部' }, { name: '待发货', code: 1 }, { name: '待收货', code: 2 }, { name: '已完成', code: 3 }],
    details: ({ id, extend }) => ['/pages/mypage/exchange_order_details', { id, title: extend?.title, page: 'exchange' }],
  }),
  rhservice: kind<RepairOrder>({
    title: '检修订单',
    page: 'rhservice',
    url: $api.getRhService,
    flag: 'refreshLifeOrder',
    tabs: [{ name: '全部' }, { name: '待上门', code: 2 }, { name: '待支付', code: 3 }, { name: '待评价', code: 5 }],
    details: ({ id, extra }) => ['/pages/mypage/rhService_order_fetail/rhService_order_fetail', { id, title: extra?.repair_category_name, page: 'life' }],
  }),
}

/**
 * Follows the keys above. `useChargeOnce` also writes 'exChange' into a route query as plain text,
 * so renaming that key reaches beyond this type.
 */
export type OrderKind = keyof typeof orderKinds
