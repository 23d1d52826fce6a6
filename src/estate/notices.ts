/** The live notices of each role: what the app does when one arrives, and when its notification is tapped. */
import { nextTick } from 'vue'
import { raise } from '../platform/events'
import { toast } from '../platform/overlays'
import { back, openAddress, openPage, stack, type Route } from '../platform/pages'
import { storage } from '../platform/storage'
import { $store } from '../store'
import type { ShellType } from '../store/menus'
import { $api } from '../common/api'
import { recordOf } from '../common/lists'
import type { Sound } from '../common/sounds'
import { $ajax } from '../common/request'
import { readUser } from '../common/user'

/** Orders of shops and repairs at home, of points, and of housekeeping. */
export type OrderFlag = 'refreshLifeOrder' | 'refreshJfenOrder' | 'refreshJZhengOrder'

interface Notice {
  sound?: Sound
  /** The order sound switch of the merchant centre silences this one. */
  switchable?: true
  /** What else happens on arrival; `pk` is the id of the record that the notice is about. */
  arrive?: (pk?: number | string) => void
  tap?: Route | (() => void)
}

interface RoleMessages {
  notices: Record<string, Notice | undefined>
  /** Whether the shell has a messages tab, with its list and unread marks. */
  inbox: boolean
  /** Notices count in a message of any type. */
  anyType?: true
  /** How long after its arrival a notice is posted on the phone, in ms. */
  delay: number
  /** The connection is back; its notices were missed meanwhile. */
  catchUp?: () => void
}

/** Goes back to the shell, which is the lowest page, and opens one of its tabs. */
export function returnToTab(index: number) {
  if (stack.length > 1) back(stack.length - 1)
  $store.commit('change_page', index)
}

// ---- residents

const markFriends = () => void ($store.footer_store.new_friends = true)

/** What the staff do for a resident has gone on; the pages on either side that show it load it anew. */
const tellTask = () => raise('taskNews')

function catchUpResident() {
  tellTask()
  raise('feedbackNews')
  Object.assign($store.life_store, { refreshLifeOrder: true, refreshJfenOrder: true, refreshJZhengOrder: true })
}

/** The pages that show such orders load them anew. */
const orders = (flag: OrderFlag, notice: Notice = {}): Notice => ({
  ...notice,
  arrive(pk) {
    $store.life_store[flag] = true
    notice.arrive?.(pk)
  },
})

/** The notification opens the order that the latest notice of its kind was about. */
const repairNotice = (key: string): Notice => ({
  arrive: (pk) => {
    if (pk) storage.set(key, pk)
  },
  tap() {
    const id = storage.get<number | string>(key)
    if (id) return openPage('/pages/mypage/rhService_order_fetail/rhService_order_fetail', { id, title: '订单支付', page: 'life' })
    const address = storage.get<string>('rhServiceOrderFetailParams')
    if (address) openAddress(address)
    else toast('当前没有获取到缓存信息。')
  },
})

const residentNotices: RoleMessages['notices'] = {
  add_friends: { arrive: markFriends, tap: '/pages/message/apply_list' },
  sure_friends: { arrive: markFriends },
  confirm_friends: { arrive: markFriends },
  payment: { sound: 'payment', tap: '/pages/home/payment' },
  payment_shop: { sound: 'payment_shop', tap: '/pages/charge/store_charge2' },
  payment_car: { sound: 'payment_car', tap: '/pages/charge/car_charge2' },
  payment_house: { sound: 'payment_house', tap: '/pages/charge/house_charge2' },
  no_water: { sound: 'no_water', tap: '/pages/home/smart_water_list' },
  nb_water_take: { sound: 'nb_water_take', arrive: tellTask },
  water_done: { arrive: tellTask },
  repair_take: { arrive: tellTask },
  repair_done: {
    arrive(pk) {
      tellTask()
      if (pk) storage.set('repairToEvaluate', pk)
    },
    tap() {
      const oid = storage.get<number | string>('repairToEvaluate')
      if (oid) openPage('/pages/mypage/serviceComment/serviceComment', { oid })
    },
  },
  new_order: { sound: 'new_order' },
  shop_take: orders('refreshLifeOrder'),
  // What the balance had paid is back in it.
  shop_cancel: orders('refreshLifeOrder', { arrive: () => void readUser() }),
  delivery_apply_to_user: orders('refreshLifeOrder', { sound: 'delivery_take', switchable: true, tap: '/pages/mypage/life_order' }),
  life_order_complete: orders('refreshLifeOrder'),
  receive_housing_repair: orders('refreshLifeOrder', repairNotice('rhServiceOrderFetailOrderPay')),
  repair_assign_amount: orders('refreshLifeOrder', repairNotice('rhServiceOrderFetailOrderPay2')),
  housing_repair_cancel: orders('refreshLifeOrder'),
  housing_repair_done: orders('refreshLifeOrder', repairNotice('housingRepairToEvaluate')),
  feedback_done: { arrive: () => raise('feedbackNews'), tap: () => openPage('/pages/home/suggestion', { tab: 1 }) },
  house_take: orders('refreshJZhengOrder'),
  house_real_money: orders('refreshJZhengOrder', { sound: 'house_real_money', tap: '/pages/mypage/home_service' }),
  house_order_complete: orders('refreshJZhengOrder', { tap: '/pages/mypage/home_service' }),
  score_take: orders('refreshJfenOrder'),
  score_order_complete: orders('refreshJfenOrder'),
  comment: { tap: '/pages/message/system_list' },
}

// ---- staff

/** Reads the counters of what waits for this member of staff. */
export async function getEventCount() {
  const counts = await recordOf($ajax<Record<string, number> | null>({ url: $api.getStaffEventCount }, false))
  if (counts) $store.chat_store.staffNumber = counts
}

function refreshTasks() {
  $store.refreshTaskList = true
  void getEventCount()
}

/** One of the tasks that the member holds has gone on. */
const ownTask: Notice = {
  arrive() {
    $store.refreshTaskList = true
    tellTask()
  },
}

function catchUpTasks() {
  refreshTasks()
  tellTask()
  raise('feedbackNews')
}

const openTasks = () => returnToTab(1)

const staffNotices: RoleMessages['notices'] = {
  approval: {
    sound: 'approval',
    arrive() {
      raise('updateListToDealwithApproval', { refresh: false })
      void getEventCount()
    },
    tap: '/pages/staff_page/home/dealwith_approval',
  },
  handle_approval: { tap: '/pages/staff_page/home/my_approval' },
  new_delivery: { sound: 'new_delivery', arrive: refreshTasks, tap: openTasks },
  new_housewifery_order: { sound: 'new_housewifery_order', arrive: refreshTasks, tap: openTasks },
  repair_order: {
    sound: 'repair_order',
    arrive: refreshTasks,
    tap() {
      $store.footer_store.order_type = 'public'
      openTasks()
    },
  },
  housing_repair_order: { sound: 'repair_order', arrive: refreshTasks },
  nb_water: { sound: 'nb_water', arrive: refreshTasks, tap: openTasks },
  assign_repair: {
    sound: 'assigned_repair',
    arrive() {
      refreshTasks()
      openTasks()
    },
  },
  feedback: {
    sound: 'feedback',
    arrive() {
      raise('feedbackNews')
      void getEventCount()
    },
  },
  // The worker can go on, or need not come, or learns what the resident says.
  repair_paid: ownTask,
  repair_complete: ownTask,
  house_paid: ownTask,
  housing_repair_cancel: ownTask,
  water_pay: { sound: 'charge_water', arrive: () => void getEventCount() },
}

// ---- merchants

const openOrders = () => returnToTab(0)

const merchantNotices: RoleMessages['notices'] = {
  new_order: { sound: 'new_order', switchable: true, arrive: () => raise('pushAndUpdateOrderList'), tap: openOrders },
  delivery_apply_to_shop: {
    sound: 'delivery_take',
    switchable: true,
    arrive: () => raise('pushAndUpdateOrderList2'),
    tap() {
      openOrders()
      // The order board may only now be created.
      void nextTick(() => raise('changeTabBarToDelivery'))
    },
  },
  life_order_complete: { arrive: () => raise('pushAndUpdateOrderList3'), tap: openOrders },
  order_cancel: { arrive: () => raise('pushAndUpdateOrderList') },
  // Another phone of the shop has accepted, cancelled or prepared one.
  order_change: { arrive: () => raise('missedOrders') },
}

export const roleMessages: Record<ShellType, RoleMessages> = {
  user: { notices: residentNotices, inbox: true, delay: 5000, catchUp: catchUpResident },
  staff: { notices: staffNotices, inbox: true, delay: 5000, catchUp: catchUpTasks },
  business: { notices: merchantNotices, inbox: false, anyType: true, delay: 3000, catchUp: () => raise('missedOrders') },
}
