import { toast } from '../platform/overlays'
import { stack, topPage } from '../platform/pages'
import { askAgain, tipsModal } from './ask'
import { sameId } from './ids'
import { Quiet } from './quiet'
import { RequestFailed, type Reply } from './request'

/** Whether everything now is as the arguments ask; the answer may be the record that says so. */
export type Arrived<A extends unknown[]> = (...args: A) => Promise<unknown>

/** How to tell the record that a try has made from those that were there before. */
export interface Made<Data, Row extends { id: unknown }> {
  /** The records that are as the data asks: the same thing with the same content. Absent where the user may read none. */
  like?: (data: Data) => Promise<Row[]>
  /** How the user knows it, to learn which version is there after a correction. */
  name?: (data: Data) => string
  /** What to send in place of the corrected data, so that it changes the record that is there. Without it the user decides. */
  change?: (made: Row, data: Data) => Data
  /** There can be only one, which can't be changed. */
  final?: boolean
}

/** A try whose end nobody knows: what it asked for, and which such records were there before. */
interface Try<Data> {
  data: Data
  /** absent when that couldn't be read */
  before?: string[]
}

const same = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

/**
 * An action that changes something, and whose answer may get lost after the server has acted. Then `proof` finds out:
 * after each try that ends unknown, after a refusal that follows one, and before the next try. If what the user asks for
 * now has arrived, that is its success, and `message` tells so in the place of the server's words. If it has arrived
 * as it was before the user corrected it, it is changed, or the user learns of it and decides. The user decides,
 * too, where nobody can tell what has arrived.
 *
 *   certain(send, async ({ id }) => !holds(await getCars(), id))                // sets something, which can then be read
 *   certain(send, { like: async (data) => (await own()).filter((row) => row.content === data.content), name: … })   // adds a record
 */
export function certain<T, A extends unknown[], Row extends { id: unknown } = { id: unknown }>(
  request: (...args: A) => Promise<Reply<T>>,
  proof: Arrived<A> | Made<A[0], Row>,
  message = '提交成功!',
) {
  const made = typeof proof === 'function' ? null : proof
  let open: Try<A[0]> | undefined
  /** What an earlier try has made, and is being changed now. */
  let known: Row | undefined

  async function look(args: A): Promise<unknown> {
    if (!open) return
    if (typeof proof === 'function') return proof(...args)
    const { data, before } = open
    return before && (await proof.like!(data)).find(({ id }) => !before.includes(String(id)))
  }

  const settle = () => void (open = known = undefined)
  function succeed(found: unknown): Reply<T> {
    settle()
    toast(message)
    return { status: 200, message, data: (typeof found === 'object' ? found : null) as T }
  }

  const nameOf = (data: A[0]) => (made?.name ? `“${made.name(data)}”` : '')

  /** Nobody knows which records were there before the earlier try. Unless there is none like it now, the user decides. */
  async function decide({ like }: Made<A[0], Row>, { data }: Try<A[0]>) {
    const now = await unlessRefused(like?.(data), true)
    const isAgain = now?.length === 0 || (await askAgain('提交', nameOf(data), { isKnown: false }))
    if (!isAgain) throw new Quiet('the earlier one may stand')
    open = undefined
  }

  /** An earlier version has arrived. Answers what is sent now, if anything. */
  async function correct({ change, final }: Made<A[0], Row>, found: Row, data: A[0]): Promise<{ data: A[0] } | undefined> {
    const earlier = nameOf(open!.data)
    if (final) return void tipsModal(`上次提交的${earlier}已成功，不能再修改。`)
    if (!change && !(await askAgain('提交', earlier))) throw new Quiet('the earlier version stays')
    open = undefined
    if (change) known = found
    return { data: change ? change(found, data) : data }
  }

  return async (...given: A): Promise<Reply<T>> => {
    let args = given
    // What the user types while it is under way belongs to the next try.
    if (made) args = JSON.parse(JSON.stringify(given)) as A
    if (known) args = [made!.change!(known, args[0])] as unknown as A
    // The first try goes out though its page is left.
    const page = open && topPage()
    if (made && open && !open.before) await decide(made, open)
    const earlier = await unlessRefused(look(args))
    if (earlier) {
      const corrected = made && !same(open!.data, args[0]) && (await correct(made, earlier as Row, args[0]))
      if (!corrected) return succeed(earlier)
      args = [corrected.data] as unknown as A
    }
    const before = made && !made.final ? (await unlessRefused(made.like?.(args[0]), true))?.map(({ id }) => String(id)) : []
    if (page && !stack.includes(page)) throw new Quiet('the page has been left')

    try {
      const reply = await request(...args)
      settle()
      return reply
    } catch (failure) {
      if (!(failure instanceof RequestFailed)) throw failure
      const isRetry = open && (!made || same(open.data, args[0]))
      if (failure.isUnknown && !isRetry) open = { data: args[0], before }
      // An earlier version is no success; the next try deals with it.
      const found = (isRetry || failure.isUnknown) && (await look(args).catch(() => undefined))
      if (found) return succeed(found)
      if (failure.isUnknown && open && !open.before) toast('网络异常，提交结果未确认')
      throw failure
    }
  }
}

/**
 * A server that refuses to tell doesn't hold an action up. Without an answer nobody knows more than before, and nothing is
 * sent, unless that `mayFail`.
 */
async function unlessRefused<T>(question?: Promise<T>, mayFail = false): Promise<T | undefined> {
  try {
    return await question
  } catch (failure) {
    if (failure instanceof RequestFailed && (mayFail || !failure.isUnknown)) return undefined
    throw failure
  }
}

/** Whether a list holds the record. */
export const holds = <Row extends { id: number | string }>(rows: readonly Row[] | null, id: unknown) => Boolean(rows?.some((row) => sameId(row.id, id)))
