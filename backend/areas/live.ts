import type { DepartmentCode } from '../../src/estate/codes'
import type { Core } from '../core'
import { isStaff } from '../rights'
import type { Accounts } from './account'

type Said = [from: number, to: number, minutesAgo: number, content: string, unread?: 'unread']

const conversations: Said[] = [
  [103, 101, 2885, '林姐，今天的樱桃很新鲜，要给您留一箱吗？'],
  [101, 103, 2880, '好呀，留两斤，下班来取'],
  [103, 101, 2878, '没问题，放在前台写着您的名字'],
  [101, 102, 1500, '周师傅，厨房水龙头又开始滴水了'],
  [102, 101, 1490, '收到，明天上午九点我过来换个阀芯'],
  [101, 102, 1488, '太好了，辛苦您#点赞;'],
  [901, 101, 180, '您好，本周六 9:00-12:00 清洗二次供水水箱，请提前储水。', 'unread'],
  [101, 902, 50, '赵叔叔，阳台那几盆月季是怎么养的呀？'],
  [902, 101, 42, '晒足太阳，见干见湿就行#微笑;', 'unread'],
  [902, 101, 41, '回头剪两枝给你扦插', 'unread'],
  [102, 265, 210, '大力，3栋202换完阀芯记得让业主签字'],
  [265, 102, 95, '换好了，业主很满意#点赞;', 'unread'],
  [314, 102, 26, '周部长，5栋二单元电梯有异响，业主很着急，麻烦先派人看一下', 'unread'],
  [225, 224, 35, '吴部长，明天上午的两单保洁都排好了', 'unread'],
  [304, 305, 70, '小飞，6栋的快递先送'],
  [305, 304, 64, '收到，已经在路上了', 'unread'],
  [275, 273, 130, '高经理，周例会改到下午三点', 'unread'],
  [375, 374, 48, '江部长，二号水泵压力正常', 'unread'],
]

interface ChatRow {
  id: number
  from: number
  to: number
  content_type: string
  content: string
  created_time: number
  read: boolean
  /** Whoever deleted the conversation sees this message no more. */
  hiddenFor: Set<number>
}

interface Phone {
  /** whose phone it is: the session that the login message named */
  token?: string
  send: (text: string) => void
}

type Words = Pick<ChatRow, 'content_type' | 'content'>

export interface Notice {
  /** the kind, such as "payment" */
  content_type: string
  content: string
  extra?: Record<string, unknown>
}

const pageSize = 20

export type Live = ReturnType<typeof liveArea>

/** The live connections: chats between users, and notices from the other areas. */
export function liveArea(core: Core, { account: { accounts, authorOf, personOf } }: { account: Accounts }) {
  const phones = new Set<Phone>()
  const chats: ChatRow[] = []
  const notices: (Notice & { id: number; uid: number; created_at: number; read: boolean })[] = []
  /** What a person says to a message, for those whom the back end plays itself. */
  const answers = new Map<number, (words: Words) => string>()

  const userOf = (phone: Phone) => core.sessions.get(phone.token ?? '')?.uid

  function addChat(from: number, to: number, content_type: string, content: string, created_time = core.seconds(), read = false) {
    const chat: ChatRow = { id: chats.length + 1, from, to, content_type, content, created_time, read, hiddenFor: new Set() }
    chats.push(chat)
    return chat
  }
  for (const [from, to, minutes, content, unread] of conversations) addChat(from, to, 'text', content, core.seconds() - minutes * 60, !unread)

  /** Sends to every phone of a user, but for the one of a session; answers how many there are. */
  function sendTo(uid: number, message: Record<string, unknown>, except?: string): number {
    const own = [...phones].filter((phone) => userOf(phone) === uid && phone.token !== except)
    for (const phone of own) phone.send(JSON.stringify(message))
    return own.length
  }

  /** What a user can see with one other person, or with everybody, the newest first. */
  const chatsOf = (uid: number, peer?: number) =>
    chats
      .filter(({ from, to, hiddenFor }) => !hiddenFor.has(uid) && (from === uid || to === uid) && (peer === undefined || peer === (from === uid ? to : from)))
      .reverse()

  const unreadOf = (uid: number, peer?: number) => chatsOf(uid, peer).filter(({ to, read }) => to === uid && !read)

  function listOf(uid: number) {
    const latest = new Map<number, ChatRow>()
    for (const chat of chatsOf(uid)) {
      const peer = chat.from === uid ? chat.to : chat.from
      if (!latest.has(peer)) latest.set(peer, chat)
    }
    return [...latest].map(([peer, { id, content, content_type, created_time }]) => ({
      id,
      ...authorOf(peer),
      content,
      content_type,
      created_time,
      no_read: unreadOf(uid, peer).length,
    }))
  }

  const historyOf = (uid: number, peer: number, page: number) =>
    chatsOf(uid, peer)
      .slice((page - 1) * pageSize, page * pageSize)
      .map(({ id, from, content_type, content, created_time }) => {
        const { nickname, face } = personOf(from) ?? {}
        return { id, from_uid: from, nickname, face, content_type, content, created_time, is_my: from === uid ? 1 : 0 }
      })

  /** Gives a message to its receiver, at once when one of the phones is connected. */
  function say(uid: number, peer: number, { content_type, content }: Words, isGreeting = false) {
    const { created_time } = addChat(uid, peer, content_type, content, core.seconds(), isGreeting)
    const { nickname, face } = personOf(uid)!
    sendTo(peer, { type: 'chat', uid, nickname, face, content, content_type, created_time, is_greetings: isGreeting ? 1 : 0 })
    const answer = answers.get(peer)
    if (answer) setTimeout(() => say(peer, uid, { content_type: 'text', content: answer({ content_type, content }) }), 1200)
  }

  /** What a user's phone asks for, and the answer to it. */
  function answer(uid: number, message: Record<string, unknown>): unknown {
    const peer = Number(message.to_uid)
    if (message.type === 'chat_list') return listOf(uid)
    if (message.type === 'chat_detail') return historyOf(uid, peer, Number(message.page) || 1)
    if (message.type === 'chat_read') {
      for (const chat of unreadOf(uid, Number(message.from_uid))) chat.read = true
    }
    if (message.type === 'chat' && personOf(peer) && message.content && ['text', 'image', 'sound'].includes(String(message.content_type))) {
      say(uid, peer, { content_type: String(message.content_type), content: String(message.content) })
    }
    return undefined
  }

  core.post('/api/member/user/chat_del', ({ user, params }) => {
    for (const chat of chatsOf(user.uid, params.number('to_uid'))) {
      chat.hiddenFor.add(user.uid)
      if (chat.to === user.uid) chat.read = true
    }
  })

  function addNotice(uid: number, notice: Notice, created_at = core.seconds(), read = false) {
    notices.push({ extra: {}, ...notice, id: notices.length + 1, uid, created_at, read })
  }

  /** The notices again, to read at leisure: a plain list, the newest first. */
  core.get('/api/system/message/sys_msg', ({ user, params }) => {
    const own = notices.filter(({ uid }) => uid === user.uid).sort((one, other) => other.created_at - one.created_at || other.id - one.id)
    for (const notice of own) notice.read = true
    const [page, size] = [params.number('page', 1), params.number('page_size', 20)]
    return own.slice((page - 1) * size, page * size).map(({ uid: _, read: __, ...notice }) => notice)
  })

  /** Gives a user a notice; answers how many phones got it at once. */
  function push(uid: number, notice: Notice): number {
    addNotice(uid, notice)
    return sendTo(uid, { type: 'push', extra: {}, ...notice })
  }

  /** Gives everybody of a department of the staff a notice. */
  function pushDepartment(oid: DepartmentCode, notice: Notice) {
    for (const account of accounts) if (isStaff(account, { departments: [oid] })) push(account.uid, notice)
  }

  core.dev('push', (query) => {
    const [uid, kind] = [query.number('uid', 101), query.text('kind', 'notice')]
    const phones = push(uid, { content_type: kind, content: query.text('content', '测试通知'), extra: { pk: query.text('pk', '') || undefined } })
    return `${kind}: ${phones} connected`
  })

  // A long history to try out the chat: /dev/chats?peer=902&count=5000
  core.dev('chats', (query) => {
    const [uid, peer, count] = [query.number('uid', 101), query.number('peer', 902), query.number('count', 5000)]
    for (let at = count; at > 0; at--) {
      const [from, to] = at % 3 ? [uid, peer] : [peer, uid]
      addChat(from, to, 'text', `第${count - at + 1}条${'，聊聊今天的事'.repeat(at % 7)}`, core.seconds() - at * 60, true)
    }
    return `${count} messages between ${uid} and ${peer}`
  })

  return {
    chats,
    notices,
    answers,
    addNotice,
    say,

    /** A phone's connection: `send` takes the texts for it. */
    connect(send: (text: string) => void) {
      const phone: Phone = { send }
      phones.add(phone)
      return {
        receive(text: string) {
          const message = readRecord(text)
          if (message?.type === 'login') {
            const token = String(message.api_token)
            const uid = core.sessions.get(token)?.uid
            // Without its session anybody could read anybody's chats.
            phone.token = uid === Number(message.uid) ? token : undefined
            if (!phone.token || !uid) return
            const sys_noread = notices.filter((notice) => notice.uid === uid && !notice.read).length
            send(JSON.stringify({ type: 'login', sys_noread, chat_noread: unreadOf(uid).length }))
          } else if (message) {
            const uid = userOf(phone)
            const data = uid && answer(uid, message)
            if (data) send(JSON.stringify({ type: message.type, data }))
          }
        },
        close: () => void phones.delete(phone),
      }
    },

    sendTo,
    push,
    pushDepartment,
  }
}

function readRecord(text: string): Record<string, unknown> | null {
  try {
    const value: unknown = JSON.parse(text)
    return typeof value === 'object' ? (value as Record<string, unknown> | null) : null
  } catch {
    return null
  }
}
