import type { Account } from '../accounts'
import type { Core } from '../core'

/** The draw: everybody starts with a chance, and each payment through a channel brings one more. */
export function lotteryArea(core: Core) {
  const won = new Map<number, number>()
  const chances = ({ uid }: Account) => 1 + (won.get(uid) ?? 0)

  core.get('/api/system/lottery/is_lottery', () => true)
  core.get('/api/system/lottery/get_goods', ({ user }) => ({ is_lottery: chances(user), goods: [] }))

  return { addChance: ({ uid }: Account) => void won.set(uid, (won.get(uid) ?? 0) + 1) }
}
