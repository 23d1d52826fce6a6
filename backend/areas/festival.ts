import { Answer, type Core } from '../core'
import { Refusal } from '../refusal'
import type { paymentsArea } from './payments'

const day = 86_400_000
/** The campaign runs from 18 to 31 January 2020, by the days of China. */
const begins = Date.parse('2020-01-18T00:00+08:00')
const amounts = [8.88, 6.66, 5.2, 16.8, 1.88, 2.66]

/**
 * The new-year campaign: its time, and its red envelopes. It is always on: when the server starts, the fifth day has begun.
 * /dev/festival?at=2020-01-24T19:59:30 moves it, together with the clock of phones that load the app anew;
 * `stock` says how many envelopes are left. Without either, everything is as at the start.
 */
export function festivalArea(core: Core, { payments }: { payments: ReturnType<typeof paymentsArea> }) {
  const today = Math.floor((core.now() + day / 3) / day) * day - day / 3
  const atStart = begins + 4 * day - today
  let offset = atStart
  let surplus = 88
  const received = new Map<number, number>()

  const festival = {
    /** which day of the campaign it is; the first one is 0, the last one 13 */
    today: () => Math.floor((core.now() + offset - begins) / day),
    days: 14,
    begins,
    phoneShift: () => (offset === atStart ? 0 : offset),
    setStock: (envelopes: number) => void (surplus = envelopes),
    received,
  }

  core.dev('festival', (query) => {
    if (query.has('at')) {
      const time = Date.parse(`${query.text('at')}+08:00`)
      if (Number.isNaN(time)) throw new Refusal('at=2020-01-24T19:59:30, the time in China')
      offset = time - core.now()
    }
    if (query.has('stock')) surplus = query.number('stock')
    if (!query.has('at') && !query.has('stock')) {
      offset = atStart
      surplus = 88
      received.clear()
    }
    const time = new Date(core.now() + offset + day / 3).toISOString().slice(0, 19)
    return `In the campaign it is ${time}, and ${surplus} envelopes are left. Load the app anew.`
  })

  core.get('/api/member/redpack/receive_status', ({ user }) => ({ receiveAmount: received.get(user.uid) ?? null, surplus }))

  core.get('/api/member/redpack/receive', ({ user }) => {
    if (received.has(user.uid)) return new Answer('您已领取过红包')
    if (surplus < 1) return new Answer('对不起,红包已抢光啦。')
    const amount = amounts[Math.floor(Math.random() * amounts.length)]!
    surplus--
    received.set(user.uid, amount)
    payments.give(user, amount, '新年红包')
    return { amount }
  })

  return festival
}
