/*
 * Turns a system message into a function that opens the page it is about, or into undefined when
 * it leads nowhere. The message's content type picks an entry from one table, and that entry gets
 * the message's `pk` and `sid` to decide whether there is a way. Nothing moves until the caller
 * runs the function it got back.
 */
import { openPage, relaunch, stack, type Query, type Route } from '../platform/pages'
import type { SystemMessage } from '../types/chat'
import { returnToTab } from './notices'

type Id = number | string
type Way = (pk?: Id, sid?: Id) => (() => void) | undefined

/**
 * Ignores both ids, so a message of such a type has a way even without `extra`.
 */
const page =
  (route: Route, query?: Query): Way =>
  () =>
  () =>
    openPage(route, query)
/** A page about one record needs the record's id. */
const record =
  (route: Route, query?: Query, key = 'id'): Way =>
  (id) =>
    Number(id) ? () => openPage(route, { [key]: id, ...query }) : undefined
/** Staff and merchants also read their messages on the residents' side, where the tab is another one. */
const tab =
  (shell: Route, index: number): Way =>
  () =>
  () => {
    // The paths in the stack lack the leading slash that a route has. The shell has to be at the
    // bottom before the tab is chosen, since the index counts among that shell's tabs.
    if (`/${stack[0]!.path}` !== shell) relaunch(shell)
    returnToTab(index)
  }

const lifeOrders = page('/pages/mypage/my_order', { display: 'lifeOrder' })
const pointsOrders = page('/pages/mypage/my_order', { display: 'exChange' })
const payment = page('/pages/home/payment')
/**
 * A `pk` of 12 opens with `{ id: 12, page: 'life' }`; 0, a missing one or text that is no number
 * gives undefined.
 */
const repairOrder = record('/pages/mypage/rhService_order_fetail/rhService_order_fetail', { page: 'life' })
const repairTask = record('/pages/staff_page/task/task_details')
const orderBoard = tab('/pages/business_page/index', 0)
const tasks = tab('/pages/staff_page/index', 1)

/**
 * Keys are matched exactly, and a type without an entry has no way.
 */
const ways: Record<string, Way> = {
  notice: record('/pages/home/notice_details'),
  comment: record('/pages/friend/details', { type: 'bbs' }),
  add_friends: page('/pages/message/apply_list'),
  payment,
  no_water: payment,
  payment_shop: payment,
  payment_car: payment,
  payment_house: payment,
  shop_take: lifeOrders,
  delivery_take: lifeOrders,
  delivery_apply_to_user: lifeOrders,
  // The shop is told, too.
  life_order_complete: (_, sid) => (sid ? orderBoard : lifeOrders)(),
  score_take: pointsOrders,
  score_order_complete: pointsOrders,
  house_order_complete: page('/pages/mypage/my_order', { display: 'homeService' }),
  nb_water_take: page('/pages/home/smart_water_list'),
  repair_assign_amount: repairOrder,
  housing_repair_done: repairOrder,
  repair_done: record('/pages/mypage/serviceComment/serviceComment', {}, 'oid'),
  repair_paid: repairTask,
  repair_complete: repairTask,
  approval: page('/pages/staff_page/home/dealwith_approval'),
  handle_approval: page('/pages/staff_page/home/my_approval'),
  feedback_done: page('/pages/home/suggestion', { tab: 1 }),
  feedback: page('/pages/staff_page/home/adviceback_list'),
  new_order: orderBoard,
  new_delivery: tasks,
  assign_repair: tasks,
  nb_water: tasks,
  new_housewifery_order: tasks,
  house_paid: tasks,
}

/** The way to what a system message is about; some are only to be read. */
export const wayOf = ({ content_type, extra }: SystemMessage) => (Object.hasOwn(ways, content_type) ? ways[content_type]!(extra?.pk, extra?.sid) : undefined)
