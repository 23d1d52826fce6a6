import { $alert, RequestFailed } from '../common'
import { askAgain } from '../common/ask'
import { sameId } from '../common/ids'
import { yuan } from '../common/money'
import { Quiet } from '../common/quiet'
import { PaymentFailed } from '../estate/pay'
import { proofs, type Costly } from '../estate/proofs'
import { showBusy } from '../platform/overlays'
import { usePage, type Query, type Route } from '../platform/pages'
import { storage } from '../platform/storage'
import { holdSession, openTriesKey } from '../store/session'
import { storedUser } from '../store/state'

/** A payment or exchange that was sent, and whose end isn't known yet. Its name is a matter of the session. */
interface Try extends Omit<Costly, 'name'> {
  uid: unknown
  /** what its proof said before; absent when that couldn't be read */
  marks?: string[]
  /** when it was sent */
  at: number
}

const day = 86_400_000

interface Act {
  act: string
  /** where it is written down */
  records: (mine: Try) => [Route, Query?]
  /** What is paid once and for all; the rest can be bought again. */
  once?: boolean
}
const payment: Act = { act: '支付', records: () => ['/pages/home/pay_history'] }
const acts: Partial<Record<Costly['kind'], Act>> = {
  exchange: { act: '兑换', records: () => ['/pages/mypage/my_order', { display: 'exChange' }] },
  withdrawal: { act: '提现', records: () => ['/pages/business_page/personal/withdraw_record'] },
  homeOrder: { ...payment, once: true, records: ({ ids: [id] }) => ['/pages/mypage/order_details', { id: String(id), page: 'home', lu: 2 }] },
  ...Object.fromEntries((['bill', 'shopOrder', 'homeRest', 'repair'] as const).map((kind) => [kind, { ...payment, once: true }])),
}
const actOf = ({ kind }: Pick<Costly, 'kind'>) => acts[kind] ?? payment

/** Whether a try was for this thing. An id that isn't known yet, since the order is still to be made, stands for any. */
const isFor =
  ({ kind, ids }: Costly) =>
  (mine: Try) =>
    sameId(mine.uid, storedUser().uid) && mine.kind === kind && ids.every((id, index) => id === undefined || sameId(id, mine.ids[index]))
/** Whether a try that came through has paid for this very thing, so that nothing is left to pay. */
const isSettled = (mine: Try, thing: Costly): boolean =>
  thing.order ? sameId(thing.order, mine.order) : Boolean(actOf(thing).once) && thing.ids.every((id, index) => sameId(id, mine.ids[index]))

const openTries = () => (storage.get<Try[]>(openTriesKey) ?? []).filter(({ kind, at }) => kind && Math.abs(Date.now() - at) < day)
/** The newest one; those before it were looked up when it was made. */
const openTry = (thing: Costly) => openTries().findLast(isFor(thing))

/** Remembers the one try for a thing, or that there is none. */
function remember(thing: Costly, mine?: Try) {
  const isThis = isFor(thing)
  storage.set(openTriesKey, [...openTries().filter((each) => !isThis(each)), ...(mine ? [mine] : [])])
}

/** Absent when the server refuses to tell. */
async function marksOf({ kind, ids, ...thing }: Costly): Promise<string[] | undefined> {
  try {
    return await proofs[kind](ids.map(String), thing)
  } catch (failure) {
    if (failure instanceof RequestFailed && !failure.isUnknown) return undefined
    throw failure
  }
}

type End = 'done' | 'not done' | 'unclear'

/** What the marks of now say of a try. */
function judge({ marks: before }: Try, now?: string[]): End {
  if (!before || !now) return 'unclear'
  const nameOf = (mark: string) => mark.replace('?', '')
  const known = before.map(nameOf)
  const fresh = now.filter((mark) => !known.includes(nameOf(mark)))
  if (!fresh.length) return 'not done'
  return fresh.every((mark) => mark.endsWith('?')) ? 'unclear' : 'done'
}
const lookUp = async (mine: Try, { name }: Costly) => judge(mine, await marksOf({ ...mine, name }))

const isUnknown = (failure: unknown) => (failure instanceof RequestFailed || failure instanceof PaymentFailed) && failure.isUnknown

/**
 * Charges for a thing once, though an answer may get lost. Each try is remembered on the phone until its end is known;
 * the next one for the same thing first looks whether it came through. Then a bill or an order is paid, and nothing is
 * charged; for what can be bought again the user decides.
 *
 *   await chargeOnce(() => thing, prepare, charge)   // resolves once the thing is paid, with 'this' or the 'earlier' try
 *
 * `thing` is asked for again after `prepare`, which may have made the order that it names.
 * `prepare` checks and orders what costs nothing yet. `charge` doesn't run for somebody who has left the page by then.
 */
export function useChargeOnce() {
  const { isTop, openPage } = usePage()

  /** The indicator holds taps off all the way, so that nothing on the page changes under its own payment. */
  async function busily<T>(task: () => Promise<T>): Promise<T> {
    const busy = showBusy('加载中', true)
    try {
      return await task()
    } finally {
      busy.hide()
    }
  }

  /** The user decides whether to pay another time. Whoever knows that the earlier one is done isn't asked again. */
  async function decide(earlier: Try, thing: Costly, end: End) {
    const { act, records } = actOf(thing)
    const price = thing.kind === 'exchange' ? `${earlier.cost}积分` : `￥${yuan(earlier.cost)}`
    const isAgain = await askAgain(act, `“${thing.name}”（${price}）`, { isKnown: end === 'done', other: '查看记录' })
    if (isAgain || end === 'done') remember(thing)
    if (isAgain) return
    openPage(...records(earlier))
    throw new Quiet('looks it up')
  }

  /** Settles a try, and says which one has paid. */
  function settle(thing: Costly, by: 'this' | 'earlier') {
    remember(thing)
    return by
  }

  async function chargeOnce<T>(thingNow: () => Costly, prepare: () => T | Promise<T>, charge: (prepared: T) => Promise<unknown>) {
    const stillSignedIn = holdSession()
    let earlier = openTry(thingNow())
    /** Answers whether the earlier try has paid. */
    async function isPaid(thing: Costly, end: End) {
      if (end === 'not done') return false
      if (end === 'done' && isSettled(earlier!, thing)) return true
      await decide(earlier!, thing, end)
      earlier = undefined
      return false
    }
    if (earlier && (await isPaid(thingNow(), await busily(() => lookUp(earlier!, thingNow()))))) return settle(thingNow(), 'earlier')

    const [prepared, marks, end] = await busily(async () => {
      const ready = await prepare()
      const now = await marksOf(thingNow())
      // The earlier one may have arrived just now.
      return [ready, now, earlier && (await lookUp(earlier, thingNow()))] as const
    })
    const thing = thingNow()
    if (end === 'done' && (await isPaid(thing, end))) return settle(thing, 'earlier')
    if (!isTop.value) throw new Quiet('the page was left')

    const { name: _, ...known } = thing
    const mine: Try = { ...known, uid: storedUser().uid, marks, at: Date.now() }
    remember(thing, mine)
    try {
      await charge(prepared)
    } catch (failure) {
      // Whoever has signed in since isn't told, and asks nothing in this one's name.
      stillSignedIn()
      const mayBeDone = isUnknown(failure)
      const isDone = (mayBeDone || earlier) && (await busily(() => lookUp(mine, thing)).catch(() => 'unclear')) === 'done'
      if (!isDone) {
        if (mayBeDone) $alert(`网络异常，${actOf(thing).act}结果未确认`)
        else remember(thing, earlier)
        throw failure
      }
    }
    return settle(thing, 'this')
  }

  /** Whether a try whose end wasn't known has paid for this very thing. */
  async function isCharged(thing: Costly): Promise<boolean> {
    const earlier = openTry(thing)
    return earlier !== undefined && isSettled(earlier, thing) && (await lookUp(earlier, thing)) === 'done'
  }

  return { chargeOnce, isCharged }
}
