/*
 * Keeps each user's chances to draw a prize in memory, by user id. A settled payment adds one
 * through the listener handed to payments, and a draw takes one and picks a prize at random. A
 * prize with an amount is put on the balance through payments; the others are just named in the
 * reply.
 */
import type { Account } from '../accounts'
import type { Core } from '../core'
import { Refusal } from '../refusal'
import type { paymentsArea } from './payments'

interface Prize {
  title: string
  img: string
  /** 4 goes to the account; people of the property bring the others */
  level: number
  /** in yuan, for the account */
  amount?: number
}

const prizes: Prize[] = [
  { title: '8.8元缴费红包', img: '/static/activity/red_open.png', level: 4, amount: 8.8 },
  { title: '东北长粒香大米一袋', img: '/static/seed/goods/rice.jpg', level: 2 },
  { title: '5元缴费红包', img: '/static/activity/red_open.png', level: 4, amount: 5 },
  { title: '抽纸一提', img: '/static/seed/goods/paper.jpg', level: 3 },
  { title: '当季水果一份', img: '/static/seed/goods/oranges.jpg', level: 3 },
]

/** The draw: everybody starts with a chance, and each payment brings one more. */
export function lotteryArea(core: Core, { payments }: { payments: ReturnType<typeof paymentsArea> }) {
  const chances = new Map<number, number>()
  // A user without an entry has 1, so a first payment makes it 2 and a first draw 0.
  const left = ({ uid }: Account) => chances.get(uid) ?? 1
  const change = (user: Account, by: number) => void chances.set(user.uid, left(user) + by)
  payments.whenPaid(({ user }) => change(user, 1))

  core.get('/api/system/lottery/is_lottery', () => true)
  core.unsigned('/api/system/lottery/get_goods', ({ user }) => ({ is_lottery: left(user), goods: [] }))
  core.unsigned('/api/system/lottery/get_reward', ({ user }) => {
    if (left(user) < 1) throw new Refusal('您还没有抽奖机会')
    change(user, -1)
    // The five prizes are equally likely. The amount is split off, so the reply carries title, img
    // and level.
    const { amount, ...prize } = prizes[Math.floor(Math.random() * prizes.length)]!
    if (amount) payments.give(user, amount, '抽奖红包')
    return prize
  })

  return { left, change }
}
