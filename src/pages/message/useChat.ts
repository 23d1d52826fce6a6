import { computed, shallowRef, watch } from 'vue'
import { $store } from '../../common'
import { previewOf } from '../../common/chats'
import { askHistory, catchUp, countRepeated } from '../../estate/history'
import { initConnectWebSoket, openings, sendMessage, sendSocket } from '../../common/socket'
import { formatTime } from '../../common/time'
import { usePage } from '../../platform/pages'
import type { ChatMessage } from '../../types/chat'
import type { Person } from '../../composables/usePeople'

/** Whose messages the store holds: those of the page that opened last. One under it may be for somebody else. */
const owner = shallowRef<symbol>()

/** The messages with one person: older ones by pages, new ones as they come, and what the user sends. */
export function useChat(peer: Person) {
  const { chat_store, user_store } = $store
  const { isTop, onShow } = usePage()
  let self = Symbol()
  /** The last page of the history that has come, and how many messages the first one had. */
  let page = 0
  let pageSize = Infinity
  let more = true
  let loading: Promise<void> | null = null

  const isOpen = () => owner.value === self

  function open() {
    owner.value = self = Symbol()
    loading = null
    chat_store.nowUid = peer.uid
    chat_store.chatDetails = []
    page = 0
    pageSize = Infinity
    more = true
    void loadOlder()
  }

  async function load() {
    const asker = self
    // Each message since the first page has pushed the older ones further back.
    const known = chat_store.chatDetails.filter(({ failed }) => !failed).length
    const next = Math.max(page, Math.floor(known / pageSize)) + 1
    const found = await askHistory(peer.uid, next)
    if (!found || owner.value !== asker) return
    if (!page) pageSize = found.length || Infinity
    page = next
    more = found.length > 0
    const fresh = found.slice(0, found.length - countRepeated(found, chat_store.chatDetails))
    if (fresh.length) chat_store.chatDetails = [...fresh, ...chat_store.chatDetails]
    else if (more) await load()
  }

  function loadOlder() {
    if (loading) return loading
    const mine = (loading = load().finally(() => {
      if (loading === mine) loading = null
    }))
    return mine
  }

  /** After a loss of the connection: what came meanwhile, or the first page when that was lost. */
  async function resume() {
    // Whatever the lost connection was asked stays without an answer.
    loading = null
    const asker = self
    if (!isOpen()) return
    if (!page) return loadOlder()
    const newest = await askHistory(peer.uid, 1)
    if (!newest || owner.value !== asker) return
    const caughtUp = catchUp(chat_store.chatDetails, newest)
    chat_store.chatDetails = caughtUp.list
    if (!caughtUp.isWhole) page = 1
    markRead()
  }

  function markRead() {
    if (!isTop.value || !isOpen()) return
    sendSocket({ from_uid: peer.uid, to_uid: user_store.userInfo.uid, type: 'chat_read' })
    $store.commit('toChatDetailsThenClearListNoread', peer.uid)
  }

  /** `content` is what the other one gets, `local` what this phone shows of it. */
  function send(content_type: string, content: string, local = content) {
    const { uid, face = '' } = user_store.userInfo
    // Without a network the connection would hold the message back, and nobody could tell whether it ever left.
    const sent = !user_store.hasNetwork && sendMessage(peer.uid, content_type, content)
    if (!sent) initConnectWebSoket()
    const created_time = formatTime(Date.now() / 1000)
    if (isOpen()) {
      const message: ChatMessage = { content_type, content: local, created_time, face, from_uid: uid, is_my: 1 }
      if (local !== content) message.sent = content
      if (!sent) message.failed = true
      $store.commit('pushChatToChatDetails', message)
    }
    const echo = { uid: peer.uid, nickname: peer.nickname, face: peer.face ?? '', content_type, created_time }
    $store.commit('pushChatToChatList', { ...echo, content: previewOf({ content_type, content }) })
  }

  function sendAgain(message: ChatMessage) {
    chat_store.chatDetails = chat_store.chatDetails.filter((other) => other !== message)
    send(message.content_type, message.sent ?? message.content, message.content)
  }

  open()
  onShow(() => {
    if (!isOpen()) open()
  })
  watch(openings, resume)
  watch([() => chat_store.chatDetails.length, isTop], markRead, { immediate: true })

  return {
    messages: computed(() => (isOpen() ? chat_store.chatDetails : [])),
    /** Whether the last page brought something, so that another one may. */
    hasMore: () => more,
    loadOlder,
    send,
    sendAgain,
  }
}
