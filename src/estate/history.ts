import type { ChatMessage } from '../types/chat'
import { storedUser } from '../store/state'
import { initWebSoket, openings, sendSocket } from '../common/socket'

/** The questions that the server has yet to answer. It does so in their order, and doesn't say which one it means. */
let asked: { opening: number; answer: (page: ChatMessage[] | null) => void; late?: true }[] = []

const patience = 8000

/** Asks for a page of the messages with somebody, the oldest first; answers null when none came. */
export function askHistory(peer: number | string, page: number): Promise<ChatMessage[] | null> {
  // What an earlier connection was asked is never answered.
  asked = asked.filter(({ opening }) => opening === openings.value)
  // One that never is would leave each later answer to the question before it.
  if (asked.some(({ late }) => late)) {
    asked = []
    initWebSoket()
  }
  if (!sendSocket({ type: 'chat_detail', from_uid: storedUser().uid, to_uid: peer, page })) return Promise.resolve(null)
  return new Promise((answer) => {
    const question: (typeof asked)[number] = { opening: openings.value, answer }
    asked.push(question)
    setTimeout(() => {
      question.late = true
      answer(null)
    }, patience)
  })
}

export function takeHistory(page: ChatMessage[]) {
  asked.shift()?.answer(page)
}

/** Whether two records are one message; of one that was written on this phone, the server's time isn't known. */
function isSame(one: ChatMessage, other: ChatMessage) {
  const sameTime = !one.seconds || !other.seconds || one.seconds === other.seconds
  return sameTime && Number(one.is_my) === Number(other.is_my) && (one.sent ?? one.content) === (other.sent ?? other.content)
}

/**
 * How many messages at the end of one piece of a chat stand at the start of the next one again. Messages that came
 * meanwhile move the borders of the server's pages.
 */
export function countRepeated(older: ChatMessage[], newer: ChatMessage[]): number {
  let count = Math.min(older.length, newer.length)
  while (count && !older.slice(-count).every((message, at) => isSame(message, newer[at]!))) count--
  return count
}

/**
 * A chat after a loss of the connection, with the newest page of the server: what came meanwhile follows what was
 * there, and a message that the server doesn't know has never left. `isWhole` is false when more was missed than a page
 * holds, so that only that page is left.
 */
export function catchUp(list: ChatMessage[], newest: ChatMessage[]): { list: ChatMessage[]; isWhole: boolean } {
  const placeOf = (message: ChatMessage) => (message.seconds ? newest.findLastIndex((other) => isSame(message, other)) : -1)
  const last = list.findLastIndex((message) => placeOf(message) >= 0)
  const known = list.slice(0, last + 1)
  const unsure = list.slice(last + 1).filter(({ seconds }) => !seconds)
  const missed = newest.slice(last < 0 ? 0 : placeOf(list[last]!) + 1).map((message) => {
    const at = unsure.findIndex((own) => !own.failed && isSame(own, message))
    // The phone's own record stays, since its picture is already on screen.
    return at < 0 ? message : Object.assign(unsure.splice(at, 1)[0]!, { seconds: message.seconds })
  })
  return { list: [...known, ...missed, ...unsure.map((own) => ({ ...own, failed: true }))], isWhole: last >= 0 }
}
