import { pageOf, type Core } from '../core'
import type { feesArea } from './fees'
import type { paymentsArea } from './payments'

interface Neighbours {
  payments: ReturnType<typeof paymentsArea>
  fees: ReturnType<typeof feesArea>
}

/** The user's bill: whatever was paid, the newest first. */
export function walletArea(core: Core, { payments: { ledger, note }, fees }: Neighbours) {
  // What was paid before the back end started.
  for (const { uid, money, remark, type, updated_at } of fees.records) note(uid, -Number(money), remark, type, updated_at)
  note(101, 20, '活动返现', 11, core.seconds() - 20 * 86_400)

  core.get('/api/member/user/bill', ({ user, params }) =>
    pageOf(
      ledger.filter(({ uid }) => uid === user.uid).sort((one, other) => other.updated_at - one.updated_at),
      params.number('page', 1),
    ),
  )
}
