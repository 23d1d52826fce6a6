import type { Account } from './accounts'
import { accountArea } from './areas/account'
import { createCore, type Hosting } from './core'

export type Core = ReturnType<typeof createCore<Account>>
export type Backend = ReturnType<typeof createBackend>

/** A stand-in for the estate's back end: typed state in memory, one file for each area. */
export function createBackend(host: Hosting = { log: () => undefined }) {
  const core = createCore<Account>(host)
  const account = accountArea(core)
  return { ...core, account }
}
