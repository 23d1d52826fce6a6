/** What the app does with the live messages, by the role of the signed-in user. */
import { isIos } from '../platform/device'
import { askToNotify, notify, onNotificationTap } from '../platform/notify'
import { openPage, topPage } from '../platform/pages'
import { storage } from '../platform/storage'
import { $store } from '../store'
import type { ShellType } from '../store/menus'
import { laterInSession } from '../store/session'
import { storedUser } from '../store/state'
import type { ChatListEntry, ChatMessage, IncomingChat } from '../types/chat'
import { previewOf } from '../common/chats'
import { takeHistory } from './history'
import { sameId } from '../common/ids'
import { roleMessages } from './notices'
import { shellOf } from './roles'
import { playAudio } from '../common/sounds'
import { formatTime, formatTimeBase } from '../common/time'
import { initConnectWebSoket, onSocket, openings, sendLogin, takeLogin } from '../common/socket'

/** A message as it arrives; `type` tells which of the fields it has. */
interface Message {
  type?: string
  content_type?: string
  content?: string
  extra?: { pk?: number | string } | null
  data?: unknown
  sys_noread?: number | string
  chat_noread?: number | string
}

/** The shell that the user has opened, which a merchant or member of staff may change; else the one of the own role. */
let opened: { uid?: number; role: ShellType } | null = null
const roleNow = (): ShellType => {
  const user = storedUser()
  return opened && opened.uid === user.uid ? opened.role : shellOf(user).role
}

/** Takes messages and notification taps from the app's start on, whichever page it opens with. */
export function startMessages() {
  opened = null
  onSocket('message', (text) => {
    const message = readMessage(text)
    if (message && storedUser().uid) receive(roleNow(), message)
  })
  // What shows at the first opening has only just been read.
  onSocket('open', () => openings.value > 1 && storedUser().uid && roleMessages[roleNow()].catchUp?.())
  onNotificationTap((kind) => {
    if (!storedUser().uid) return
    const { notices } = roleMessages[roleNow()]
    const tap = Object.hasOwn(notices, kind) ? notices[kind]?.tap : undefined
    if (typeof tap === 'string') openPage(tap)
    else tap?.()
  })
}

/** Each shell calls this when it loads: the messages are for its role from now on, and the counts come anew. */
export function listenAs(role: ShellType) {
  opened = { uid: storedUser().uid, role }
  $store.chat_store.chatList = []
  askToNotify()
  if (!sendLogin()) {
    void $store.dispatch('send_websoket_failure')
    initConnectWebSoket()
  }
}

function readMessage(text: string): Message | null {
  try {
    const message: unknown = JSON.parse(text)
    return typeof message === 'object' && !Array.isArray(message) ? message : null
  } catch {
    return null
  }
}

const rowsOf = <Row>({ data }: Message) => (Array.isArray(data) ? data.filter((row): row is Row => typeof row === 'object' && row !== null) : [])
const withTime = <T extends { created_time: number | string; content: unknown }>(record: T): T => ({
  ...record,
  content: typeof record.content === 'string' ? record.content : '',
  seconds: Number(record.created_time),
  created_time: formatTime(record.created_time),
})

/** Whether the chat with the sender is open, so that the message is read as it comes. */
const isOnScreen = ({ uid }: IncomingChat) => topPage()?.path === 'pages/message/chatdetails' && sameId($store.chat_store.nowUid, uid)

function receive(role: ShellType, message: Message) {
  const { inbox, anyType } = roleMessages[role]
  const { chat_store, footer_store } = $store
  void $store.dispatch('send_websoket_success')
  if (message.type === 'login') takeLogin()

  if (message.type === 'login' && inbox) {
    if (Number(message.sys_noread) > 0) footer_store.new_system = Number(message.sys_noread)
    if (Number(message.chat_noread) > 0) footer_store.new_message = Number(message.chat_noread)
  } else if (message.type === 'chat_list' && inbox) {
    chat_store.chatList = rowsOf<ChatListEntry>(message).map((entry) => withTime({ ...entry, content: previewOf(entry) }))
  } else if (message.type === 'chat_detail') {
    takeHistory(rowsOf<ChatMessage>(message).reverse().map(withTime))
  } else if (message.type === 'chat' && 'uid' in message) {
    $store.commit('chat', withTime(message as IncomingChat))
    if (inbox && !isOnScreen(message as IncomingChat)) $store.commit('change_message_status', true)
  }
  const isNotice = message.type === 'push'
  if (isNotice && inbox) footer_store.new_system = true
  if (isNotice || anyType) react(role, message)
  if (isNotice) announce(role, message)
}

function react(role: ShellType, { content_type = '', extra }: Message) {
  const { notices } = roleMessages[role]
  const notice = Object.hasOwn(notices, content_type) ? notices[content_type] : undefined
  const silenced = notice?.switchable && String(storage.get('isOpenBusinessAudio')) === '1'
  if (notice?.sound && !silenced) playAudio(notice.sound)
  notice?.arrive?.(extra?.pk)
}

/** The banner in the app, and after a while a notification of the phone's own. */
function announce(role: ShellType, message: Message) {
  const { content = '', content_type = '' } = message
  if (!isIos) {
    const time = formatTimeBase(Date.now(), 'Y-M-D h:m:s')
    $store.commit('change_push_status', { status: true, content: { pic: '', title: '', time, content } })
  }
  laterInSession(roleMessages[role].delay, () => notify(previewOf(message), content_type))
}
