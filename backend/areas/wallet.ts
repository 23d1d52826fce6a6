import type { Core } from '../index'

/** What was paid and earned: the ledger behind wallet and bill. */
export function walletArea(_core: Core) {
  return {}
}
