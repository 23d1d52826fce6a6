import { computed, ref, shallowRef, watch } from 'vue'
import { $store } from '../../common'
import { initConnectWebSoket, openings, sendSocket } from '../../common/socket'
import type { Person } from '../../composables/usePeople'
import { askHistory, before, pageAfter, patience } from '../../estate/history'
import { catchUp, outboxOf, write, writeAgain } from '../../estate/outbox'
import { usePage } from '../../platform/pages'
import type { ChatMessage } from '../../types/chat'

/** Whose messages the store holds: those of the page that opened last. One under it may be for somebody else. */
const owner = shallowRef<symbol>()

/** The messages with one person: older ones by pages, new ones as they come, and what the user sends. */
export function useChat({ uid, nickname, face }: Person) {
  const peer = { uid, nickname, face: face ?? '' }
  const { chat_store, user_store } = $store
  const { isTop, onShow, after } = usePage()
  let self = Symbol()
  let more = true
  let loading: Promise<void> | null = null
  /** Until the newest messages have come; `late` offers another try. */
  const state = ref<'loading' | 'late' | 'ready'>('loading')

  const isOpen = () => owner.value === self

  function open() {
    owner.value = self = Symbol()
    chat_store.nowUid = uid
    chat_store.chatDetails = []
    // The newest page is enough, unless it has to tell what became of the user's own words.
    const box = outboxOf(peer)
    if (!box.sent.length) box.last = undefined
    start()
  }

  function start() {
    state.value = 'loading'
    const asker = self
    after(patience, () => {
      if (self === asker && state.value === 'loading') state.value = 'late'
    })
    initConnectWebSoket()
    void update()
  }

  /** The newest messages: at first, and after each loss of the connection. */
  const update = () =>
    run(async (isMine) => {
      const found = await catchUp(peer, () => (isMine() ? chat_store.chatDetails : []))
      if (!found || !isMine()) return
      chat_store.chatDetails = found.list
      more = !found.isAll
      state.value = 'ready'
      markRead()
    })

  async function loadPage(isMine: () => boolean, page: number): Promise<void> {
    const found = await askHistory(uid, page)
    if (!found || !isMine()) return
    more = found.length > 0
    const fresh = before(chat_store.chatDetails, found)
    if (fresh.length) chat_store.chatDetails = [...fresh, ...chat_store.chatDetails]
    else if (more) await loadPage(isMine, page + 1)
  }

  function loadOlder() {
    if (loading) return loading
    return state.value === 'ready' ? run((isMine) => loadPage(isMine, pageAfter(chat_store.chatDetails.length))) : update()
  }

  /** One question at a time; what a newer one has overtaken changes nothing. */
  function run(step: (isMine: () => boolean) => Promise<void>) {
    const asker = self
    const mine: Promise<void> = step(() => owner.value === asker && loading === mine).finally(() => {
      if (loading === mine) loading = null
    })
    return (loading = mine)
  }

  function markRead() {
    if (!isTop.value || !isOpen()) return
    sendSocket({ from_uid: uid, to_uid: user_store.userInfo.uid, type: 'chat_read' })
    $store.commit('toChatDetailsThenClearListNoread', uid)
  }

  open()
  onShow(() => {
    if (!isOpen()) open()
  })
  watch(openings, () => isOpen() && update())
  watch([() => chat_store.chatDetails.length, isTop], markRead, { immediate: true })

  return {
    /** What hasn't left stands at the end, until it does. */
    messages: computed(() => (isOpen() ? [...chat_store.chatDetails, ...(chat_store.outboxes[uid]?.unsent ?? [])] : [])),
    state,
    retry: start,
    /** Whether the last page brought something, so that another one may. */
    hasMore: () => more,
    loadOlder,
    /** `content` is what the other one gets, `local` what this phone shows of it. */
    send: (content_type: string, content: string, local?: string) => void write(peer, content_type, content, local),
    sendAgain: (message: ChatMessage) => void writeAgain(peer, message),
  }
}
