/**
 * What the user writes in chats, until the server's history shows it. The server confirms no message, so the history is
 * the only witness: it is asked when a chat opens and after each loss of the connection. What was sent before the
 * question and isn't in the answer never arrived.
 */
import { watch } from 'vue'
import { previewOf } from '../common/chats'
import { sameId } from '../common/ids'
import { initConnectWebSoket, line, sendMessage } from '../common/socket'
import { formatTime } from '../common/time'
import { stack } from '../platform/pages'
import { storage } from '../platform/storage'
import { $store } from '../store'
import type { ChatListEntry, ChatMessage, Outbox } from '../types/chat'
import { patience, placeOf, readSince, saysSame } from './history'

const { chat_store, user_store } = $store

export function outboxOf(peer: Outbox['peer']): Outbox {
  chat_store.outboxes[peer.uid] ??= { peer, sent: [], unsent: [] }
  return chat_store.outboxes[peer.uid]!
}

/** A file on this phone can't be read after a restart, but it has been uploaded. Nothing waits by then, either. */
const stored = ({ sent, ...message }: ChatMessage) => ({ ...message, content: sent ?? message.content })
const isUsed = ({ sent, unsent }: Outbox) => sent.length + unsent.length > 0
watch(
  () => chat_store.outboxes,
  (outboxes) => {
    const kept = Object.entries(outboxes).filter(([, box]) => isUsed(box))
    const boxes = kept.map(([uid, { sent, unsent, ...box }]) => {
      return [uid, { ...box, sent: sent.map(stored), unsent: unsent.map((message) => ({ ...stored(message), failed: true })) }]
    })
    if (boxes.length) storage.set('outboxes', Object.fromEntries(boxes))
    else storage.remove('outboxes')
  },
  { deep: true },
)

/** Sends what the user has written; `content` is what the other one gets, `local` what this phone shows of it. */
export async function write(peer: Outbox['peer'], content_type: string, content: string, local = content) {
  const { uid, face = '' } = user_store.userInfo
  const created_time = formatTime(Date.now() / 1000)
  const message: ChatMessage = { content_type, content: local, created_time, face, from_uid: uid, is_my: 1 }
  if (local !== content) message.sent = content
  $store.commit('pushChatToChatList', { ...peer, content_type, created_time, content: previewOf({ content_type, content }) })

  const box = outboxOf(peer)
  box.unsent.push(message)
  const own = box.unsent.at(-1)!
  // Without a network the connection would hold the message back, and nobody could tell whether it ever left.
  const isKnown = !user_store.hasNetwork && (line.value === 'known' || (line.value === 'open' && (await untilKnown())))
  if (isKnown && (box.last !== undefined || (await readLast(box))) && sendMessage(peer.uid, content_type, content)) {
    box.unsent = box.unsent.filter((other) => other !== own)
    box.sent.push(own)
    if (sameId(chat_store.nowUid, peer.uid)) $store.commit('pushChatToChatDetails', own)
  } else {
    own.failed = true
    initConnectWebSoket()
  }
}

/** Waits for the answer to the login; false when it doesn't come. */
const untilKnown = () =>
  new Promise<boolean>((resolve) => {
    const end = () => {
      stop()
      clearTimeout(timer)
      resolve(line.value === 'known')
    }
    const timer = setTimeout(end, patience)
    const stop = watch(line, end, { flush: 'sync' })
  })

/** What the chat ends with before something is written: the same words may stand there already. */
async function readLast(box: Outbox) {
  const told = await readSince(box.peer.uid)
  if (told && box.last === undefined) box.last = told.rows.at(-1) ?? null
  return Boolean(told)
}

export function writeAgain(peer: Outbox['peer'], message: ChatMessage) {
  const box = outboxOf(peer)
  box.unsent = box.unsent.filter((other) => other !== message)
  return write(peer, message.content_type, message.sent ?? message.content, message.content)
}

/**
 * Brings a chat up to date: the messages that the phone has, up to the last one of the history, then what the server
 * tells since, then what has come or left since the question. Answers null when the server doesn't.
 */
export async function catchUp(peer: Outbox['peer'], listNow: () => ChatMessage[]) {
  const box = outboxOf(peer)
  const { last } = box
  const doubted = [...box.sent]
  const told = await readSince(peer.uid, last)
  if (!told) return null

  const list = listNow()
  const known = placeOf(last, list) + 1
  const since = [...doubted.filter((own) => !list.includes(own)), ...list.slice(known)]
  const start = told.rows.length - told.news
  const news = told.rows.slice(start)
  let end = since.length
  // The phone's own records stay, since they are on screen already.
  for (let at = news.length - 1; at >= 0; at--) {
    const row = news[at]!
    const here = since.slice(0, end).findLastIndex((one) => saysSame(one, row) && (!Number(one.is_my) || doubted.includes(one)))
    if (here < 0) continue
    const [own] = since.splice(here, 1) as [ChatMessage]
    // What was written after another's message had come can't stand before it: those words are from another phone.
    end = own.seconds && own.seconds === row.seconds ? here : end - 1
    news[at] = Object.assign(own, row, { content: own.content, sent: own.sent })
  }

  const lost = box.sent.filter((own) => doubted.includes(own) && since.includes(own))
  for (const own of lost) own.failed = true
  box.sent = box.sent.filter((own) => !doubted.includes(own))
  box.unsent = [...lost, ...box.unsent]
  box.last = told.rows.at(-1) ?? null
  return {
    list: [...(known && start ? list.slice(0, known) : told.rows.slice(0, start)), ...news, ...since.filter((one) => !doubted.includes(one))],
    isAll: told.isAll,
  }
}

// A chat that is open asks by itself.
const isOpen = ({ peer }: Outbox) => stack.some(({ path, options }) => path === 'pages/message/chatdetails' && sameId(options.to_uid, peer.uid))
watch(line, (now) => {
  if (now !== 'known') return
  for (const box of Object.values(chat_store.outboxes)) if (box.sent.length && !isOpen(box)) void catchUp(box.peer, () => [])
})

const failedTo = (uid: number | string) => chat_store.outboxes[uid]?.unsent.findLast(({ failed }) => failed)
export const hasFailed = (uid: number | string) => Boolean(failedTo(uid))

/** The conversations, with those whose only words never arrived. */
export function withUnsent(list: ChatListEntry[]): ChatListEntry[] {
  const missing = Object.values(chat_store.outboxes).filter(({ peer }) => !list.some(({ uid }) => sameId(uid, peer.uid)))
  const entries = missing.flatMap(({ peer }) => {
    const message = failedTo(peer.uid)
    const { content_type, created_time } = message ?? {}
    return message ? [{ ...peer, content_type, created_time: created_time!, content: previewOf(message), no_read: 0 }] : []
  })
  return [...entries, ...list]
}
