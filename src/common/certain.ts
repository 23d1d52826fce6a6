import { toast } from '../platform/overlays'
import { stack, topPage } from '../platform/pages'
import { sameId } from './ids'
import { Quiet } from './quiet'
import { RequestFailed, type Reply } from './request'

/**
 * How to see whether an action has arrived: reads what it changes and answers whether it is in there, or the record
 * that it has made. `since` is when the first try without an answer began, for `isSince`.
 */
export type Arrived<A extends unknown[]> = (since: number, ...args: A) => Promise<unknown>

/**
 * An action that changes something, and whose answer may get lost after the server has acted. Then `arrived` finds out:
 * after each try that ends unknown, after a refusal that follows one, and before the next try, which is sent only if
 * the first hasn't arrived. If it has, that is its success, and `message` tells so in the place of the server's words.
 */
export function certain<T, A extends unknown[]>(request: (...args: A) => Promise<Reply<T>>, arrived: Arrived<A>, message = '提交成功!') {
  /** When the first of the tries began whose end nobody knows. */
  let since: number | undefined

  async function look(...args: A): Promise<Reply<T> | undefined> {
    if (since === undefined) return
    const found = await arrived(since, ...args)
    if (!found) return
    since = undefined
    toast(message)
    return { status: 200, message, data: (typeof found === 'object' ? found : null) as T }
  }

  return async (...args: A): Promise<Reply<T>> => {
    const page = topPage()
    const earlier = await look(...args).catch((failure: unknown) => {
      // Without an answer nobody knows more than before, and nothing is sent.
      if (!(failure instanceof RequestFailed) || failure.isUnknown) throw failure
    })
    if (earlier) return earlier
    if (page && !stack.includes(page)) throw new Quiet('the page has been left')

    const began = Date.now()
    try {
      const reply = await request(...args)
      since = undefined
      return reply
    } catch (failure) {
      if (!(failure instanceof RequestFailed)) throw failure
      if (failure.isUnknown) since ??= began
      const reply = await look(...args).catch(() => undefined)
      if (reply) return reply
      throw failure
    }
  }
}

/** Whether the server made a record (its time in Unix seconds) since then. The two clocks may differ a little. */
export const isSince = (seconds: number | string, since: number) => Number(seconds) * 1000 > since - 60_000

/** Whether a list holds the record. */
export const holds = <Row extends { id: number | string }>(rows: readonly Row[] | null, id: unknown) => Boolean(rows?.some((row) => sameId(row.id, id)))
