import { $ajax, $api, $store } from '../common'
import { sameId } from '../common/ids'
import { recordOf } from '../common/lists'
import { once } from '../common/once'
import { raise } from '../platform/events'
import { usePage } from '../platform/pages'

export interface Person {
  uid: number | string
  nickname: string
  /** The picture's path on the file server. */
  face?: string | null
}

/** The ways to other people: a chat with somebody or with the customer service, and somebody's personal home page. */
export function usePeople() {
  const { isTop, openPage } = usePage()

  function openChat({ uid, nickname, face }: Person) {
    if (!isTop.value) return
    $store.chat_store.nowUid = uid
    $store.commit('toChatDetailsThenClearListNoread', uid)
    raise('updateChatlist', { to_uid: uid, content: '' })
    openPage('/pages/message/chatdetails', { to_uid: uid, nickname, face })
  }

  const openService = once(async () => {
    const service = await recordOf($ajax<Person>({ url: $api.getCustomerChat }))
    if (service?.uid) openChat(service)
  })

  /** The user's own page is another one than that of everybody else. */
  const openHome = (uid: number | string) => openPage('/pages/mypage/my_page', { from: sameId(uid, $store.user_store.userInfo.uid) ? 'my' : 'he', uid })

  return { openChat, openService, openHome }
}
