import { watch } from 'vue'
import { initWebSoket, line, sendSocket } from '../common/socket'
import { storedUser } from '../store/state'
import type { ChatMessage } from '../types/chat'

/** The questions that the server has yet to answer. It does so in their order, and doesn't say which one it means. */
const asked: ((page: ChatMessage[] | null) => void)[] = []

export const patience = 8000

// What a lost connection was asked is never answered.
watch(line, (now) => now === 'down' && asked.splice(0).forEach((answer) => answer(null)), { flush: 'sync' })

/**
 * Asks for a page of the messages with somebody, the oldest first; answers null when none came. A question that stays
 * open would leave each later answer to the question before it, so the connection is made anew then.
 */
export function askHistory(peer: number | string, page: number): Promise<ChatMessage[] | null> {
  if (!sendSocket({ type: 'chat_detail', from_uid: storedUser().uid, to_uid: peer, page })) return Promise.resolve(null)
  return new Promise((resolve) => {
    const timer = setTimeout(initWebSoket, patience)
    asked.push((found) => {
      clearTimeout(timer)
      pageSize = Math.max(pageSize, found?.length ?? 0)
      resolve(found)
    })
  })
}

export function takeHistory(page: ChatMessage[]) {
  asked.shift()?.(page)
}

/** How many messages the server puts on a page, as far as one has shown it. */
let pageSize = 1

/** The page on which the messages before the newest ones stand, or begin. The first page is always there. */
export const pageAfter = (count: number) => Math.max(1, Math.floor(count / pageSize)) + 1

const words = ({ content_type, is_my, content, sent = content }: ChatMessage) => `${content_type} ${is_my} ${sent}`
export const saysSame = (one: ChatMessage, other: ChatMessage) => words(one) === words(other)

/** Whether two records of the server are one message. */
function isSame(one: ChatMessage, other: ChatMessage) {
  if (one.id && other.id) return one.id === other.id
  return Boolean(one.seconds) && one.seconds === other.seconds && saysSame(one, other)
}

/** Where a message stands in a list; -1 when it doesn't. */
export const placeOf = (message: ChatMessage | null | undefined, list: ChatMessage[]) => (message ? list.findLastIndex((other) => isSame(message, other)) : -1)

/**
 * What a page of the history has before a newer piece of the chat. Messages that came meanwhile move the borders of the
 * server's pages, so the page may end with what the piece begins with.
 */
export function before(newer: ChatMessage[], page: ChatMessage[]): ChatMessage[] {
  let repeated = Math.min(page.length, newer.length)
  while (repeated && !page.slice(-repeated).every((message, at) => isSame(message, newer[at]!))) repeated--
  return page.slice(0, page.length - repeated)
}

/**
 * The newest messages with somebody, back to the one that is known already: `news` counts those after it. Without such
 * a one the newest page is enough; null stands for a chat that was empty. `isAll` tells that the history begins there.
 */
export async function readSince(peer: number | string, last?: ChatMessage | null) {
  let rows: ChatMessage[] = []
  for (let page = 1; ; page++) {
    const found = await askHistory(peer, page)
    if (!found) return null
    rows = [...before(rows, found), ...rows]
    const known = placeOf(last, rows)
    if (known >= 0 || last === undefined || !found.length) return { rows, news: rows.length - known - 1, isAll: !found.length }
  }
}
