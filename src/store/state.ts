import { reactive } from 'vue'
import { storage } from '../platform/storage'
import type { ChatListEntry, ChatMessage, Outbox, SocketStatus } from '../types/chat'
import type { ForumArticle, ForumComment, ForumPost, PostCounts } from '../types/forum'
import type { PlateOwner } from '../types/field'
import type { Friend, FriendRequest } from '../types/friends'
import type { Bill } from '../types/fees'
import type { BoundUnit, DiscountTable } from '../types/units'
import type { User } from '../types/user'
import type { MenuItem } from './menus'

/**
 * The fields of the central store. They stand apart from its mutations and actions, since the request function
 * reads them and the actions send requests.
 */

/** The user record on the phone; an empty one when nobody is signed in. */
export const storedUser = (): Partial<User> => {
  const user = storage.get<Partial<User>>('userInfo')
  return user && typeof user === 'object' ? user : {}
}

const initialState = () => ({
  loading: false,
  push_status: false,
  pushContent: { pic: '', title: '', time: '', content: '' } as PushContent,
  refreshTaskList: false,
  /** lottery chances left */
  actChange: 0,
  choujiangB: true as unknown,

  footer_store: {
    footer_nav: [{ name: '', name_code: 'home', icon: '', select_icon: '', size: 'small' }] as MenuItem[],
    now_page_index: 0,
    /** The unread markers hold a flag or a count. */
    new_message: false as boolean | number,
    new_friends: false,
    new_system: false as boolean | number,
    order_type: '' as '' | 'life' | 'score' | 'public' | 'home',
  },

  friend_store: {
    /** The post or article on screen, and its comments; a thread above its page works on the same records. */
    itemDetails: null as ForumPost | null,
    hotDetails: null as ForumArticle | null,
    allComments: [] as ForumComment[],
    refreshFriendsList: false,
    friendApplyList: [] as FriendRequest[],
    friendList: [] as Friend[],
    friendTab: 0,
    /** the post whose counts have changed last; each list takes them over into its own row */
    invitationObj: null as PostCounts | null,
  },

  user_store: {
    userInfo: storedUser(),
    all_bind_house_list: [] as BoundUnit[],
    all_shop_addr_list: [] as BoundUnit[],
    all_car_addr_list: [] as BoundUnit[],
    /** raised by one whenever the current estate changes */
    changeHouse: 0,
    /** what the last look-up of a plate has found */
    userInfoByCar: {} as PlateOwner,
    refresh_my: false,
    /** the wallet balance */
    get yue(): string | undefined {
      return this.userInfo.balance
    },
    /** true while the phone has no network */
    hasNetwork: false,
    downFileInfo: { progress: 0, totalBytesWritten: 0, totalBytesExpectedToWrite: 0, isdown: false },
  },

  home_store: {
    paymentList: [] as Bill[],
    discount: {
      water: { data: null },
      mind_water: { data: null },
      parking: { data: null },
      property_fee: { data: null },
    } as DiscountTable,
    is_refresh_pay_list: false,
    is_refresh_vote_list: false,
    change_bind_house: false,
    isShowDiscount: false,
  },

  push_client_store: { clientInfo: {} as { clientid?: string }, system: '' },

  chat_store: {
    chatList: [] as ChatListEntry[],
    chatDetails: [] as ChatMessage[],
    /** the other side of the chat that was opened last */
    nowUid: '' as number | string,
    /** what the user has written, by the other's id; it outlives a restart (estate/outbox) */
    outboxes: storage.get<Record<string, Outbox>>('outboxes') ?? {},
    staffNumber: {} as Record<string, number>,
    webSoketStatus: {} as SocketStatus,
  },

  life_store: { refreshLifeOrder: false, refreshJfenOrder: false, refreshJZhengOrder: false, changeLifeGoos: 0 },
})

export interface PushContent {
  pic?: string
  title?: string
  time: string
  content: string
}

export const state = reactive(initialState())

/** These tell of the phone, not of the user; `yue` follows the user record by itself. */
const phoneFields = ['hasNetwork', 'downFileInfo', 'webSoketStatus', 'clientInfo', 'system', 'yue']

/** Empties what the store holds of the user, so that the next one to sign in sees nothing of it. */
export function forgetUser() {
  for (const [name, fresh] of Object.entries(initialState())) {
    if (name.endsWith('_store')) {
      const userFields = Object.entries(fresh as object).filter(([field]) => !phoneFields.includes(field))
      Object.assign(state[name as 'user_store'], Object.fromEntries(userFields))
    } else {
      Object.assign(state, { [name]: fresh })
    }
  }
}
