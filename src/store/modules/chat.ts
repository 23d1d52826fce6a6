/*
 * Keeps the conversation list, the messages of the conversation on screen and the socket status in
 * the shared state. Own and incoming messages take different ways into the list: the first update
 * an entry where it stands, the second move it to the top and count it as unread. Conversations
 * are matched by uid through `sameId` throughout.
 */
import { previewOf } from '../../common/chats'
import { sameId } from '../../common/ids'
import type { ChatMessage, IncomingChat, SocketStatus } from '../../types/chat'
import { state } from '../state'
import { footerMutations } from './footer'

type OwnMessage = Omit<IncomingChat, 'is_greetings'>

export const chatMutations = {
  set_websoket_status(status: SocketStatus) {
    state.chat_store.webSoketStatus = status
  },
  pushChatToChatDetails(message: ChatMessage) {
    state.chat_store.chatDetails.push(message)
  },
  /** The user's own message: its conversation keeps its place and its unread count. */
  pushChatToChatList({ uid, nickname, face, content, content_type, created_time }: OwnMessage) {
    const { chatList } = state.chat_store
    const entry = chatList.find((chat) => sameId(chat.uid, uid))
    if (entry) Object.assign(entry, { face, nickname, content, content_type, created_time })
    else chatList.unshift({ uid, nickname, face, content, content_type, created_time, no_read: 0 })
  },
  /** Somebody else's message: its conversation moves to the top with one more unread. */
  chat(message: IncomingChat) {
    const { chatList, nowUid, chatDetails } = state.chat_store
    const index = chatList.findIndex((chat) => sameId(chat.uid, message.uid))
    // `splice` takes a known conversation out while its count is read, so the `unshift` below
    // doesn't list it twice: 2 unread become 3. A new one starts at 1, or at 0 when the message is
    // a greeting.
    const unread = index < 0 ? (message.is_greetings === 1 ? 0 : 1) : Number(chatList.splice(index, 1)[0]!.no_read) + 1
    chatList.unshift({ ...message, content: previewOf(message), no_read: unread })
    // The list gets the preview, the details get the content itself. The unread count has gone up
    // in this case as well; `toChatDetailsThenClearListNoread` sets it back to 0.
    if (sameId(nowUid, message.uid)) {
      const { content_type, content, nickname, face, created_time, seconds, uid } = message
      chatDetails.push({ content_type, content, nickname, face, created_time, seconds, from_uid: uid, is_my: 0 })
    }
  },
  toChatDetailsThenClearListNoread(uid: number | string) {
    for (const chat of state.chat_store.chatList) if (sameId(chat.uid, uid)) chat.no_read = 0
  },
}

export const chatActions = {
  send_websoket_failure() {
    chatMutations.set_websoket_status({
      status: false,
      statusText: '连接中...',
      message: '连接webSoket失败,可能是因为信号不好或网络波动.',
    })
  },
  send_websoket_success() {
    chatMutations.set_websoket_status({ status: true, statusText: '连接成功', message: 'webSoket连接成功,请正常使用.' })
  },
  /** After a conversation was deleted: drops it and sets the unread dot by what remains. */
  is_unread_message({ to_uid }: { to_uid: number | string }) {
    const chats = state.chat_store.chatList.filter((chat) => !sameId(chat.uid, to_uid))
    state.chat_store.chatList = chats
    delete state.chat_store.outboxes[to_uid]
    // Counts may come as text; without `Number`, 0, '1' and 2 would be joined to '012' instead of
    // adding up to 3.
    footerMutations.change_message_status(chats.reduce((sum, chat) => sum + Number(chat.no_read), 0) > 0)
  },
}
