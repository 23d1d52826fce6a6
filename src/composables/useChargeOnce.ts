import { $alert, RequestFailed } from '../common'
import { modal } from '../common/ask'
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

/** A payment or exchange that was sent, and whose end isn't known yet. */
interface Try {
  uid: unknown
  what: string
  cost: unknown
  /** what its proof said before; absent when that couldn't be read */
  marks?: string[]
  /** when it was sent */
  at: number
}

const day = 86_400_000

/** What the user does, and where it is written down. */
const acts: Partial<Record<Costly['kind'], { act: string; records: [Route, Query?] }>> = {
  exchange: { act: '兑换', records: ['/pages/mypage/my_order', { display: 'exChange' }] },
  withdrawal: { act: '提现', records: ['/pages/business_page/personal/withdraw_record'] },
}
const actOf = ({ kind }: Costly) => acts[kind] ?? { act: '支付', records: ['/pages/home/pay_history'] as [Route] }
const nameOf = ({ kind, ids }: Costly) => [kind, ...ids].join(' ')
const isFor = (thing: Costly) => ({ uid, what }: Try) => sameId(uid, storedUser().uid) && what === nameOf(thing)

const openTries = () => (storage.get<Try[]>(openTriesKey) ?? []).filter(({ at }) => Math.abs(Date.now() - at) < day)
const openTry = (thing: Costly) => openTries().find(isFor(thing))

/** Remembers the one try for a thing, or that there is none. */
function remember(thing: Costly, mine?: Try) {
  const isThis = isFor(thing)
  storage.set(openTriesKey, [...openTries().filter((each) => !isThis(each)), ...(mine ? [mine] : [])])
}

/** Absent when the server refuses to tell. */
async function marksOf({ kind, ids, name }: Costly): Promise<string[] | undefined> {
  try {
    return await proofs[kind](ids.map(String), name)
  } catch (failure) {
    if (failure instanceof RequestFailed && !failure.isUnknown) return undefined
    throw failure
  }
}

/** What the marks of now say of a try. */
function judge({ marks: before }: Try, now?: string[]): 'done' | 'not done' | 'unclear' {
  if (!before || !now) return 'unclear'
  const fresh = now.filter((mark) => !before.includes(mark))
  if (!fresh.length) return 'not done'
  return fresh.every((mark) => mark.endsWith('?')) ? 'unclear' : 'done'
}
const lookUp = async (mine: Try, thing: Costly) => judge(mine, await marksOf(thing))

const isUnknown = (failure: unknown) => (failure instanceof RequestFailed || failure instanceof PaymentFailed) && failure.isUnknown

/**
 * Charges for a thing once, though an answer may get lost. Each try is remembered on the phone until its end is known;
 * the next one for the same thing first looks whether it came through, and then charges nothing.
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

  /** Nothing tells what became of the earlier try, so the user decides. */
  async function askAgain({ cost }: Try, thing: Costly) {
    const { act, records } = actOf(thing)
    const price = thing.kind === 'exchange' ? `${cost}积分` : `￥${yuan(cost)}`
    const content = `上次${act}“${thing.name}”（${price}）的结果未能确认，可能已经成功。是否再次${act}？`
    const answer = await modal({ content, cancelText: `再次${act}`, confirmText: '查看记录' })
    if (answer === 'confirm') return remember(thing)
    openPage(...records)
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
    const found = earlier && (await busily(() => lookUp(earlier!, thingNow())))
    if (found === 'done') return settle(thingNow(), 'earlier')
    if (found === 'unclear') {
      await askAgain(earlier!, thingNow())
      earlier = undefined
    }

    const [prepared, marks] = await busily(async () => [await prepare(), await marksOf(thingNow())] as const)
    const thing = thingNow()
    // The earlier one may have arrived just now.
    if (earlier && judge(earlier, marks) === 'done') return settle(thing, 'earlier')
    if (!isTop.value) throw new Quiet('the page was left')

    const mine: Try = { uid: storedUser().uid, what: nameOf(thing), cost: thing.cost, marks, at: Date.now() }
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

  /** Whether a try whose end wasn't known has come through. */
  async function isCharged(thing: Costly): Promise<boolean> {
    const earlier = openTry(thing)
    return Boolean(earlier) && (await lookUp(earlier!, thing)) === 'done'
  }

  return { chargeOnce, isCharged }
}
