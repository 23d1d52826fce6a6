import type { Account } from './accounts'
import { accountArea } from './areas/account'
import { communityArea } from './areas/community'
import { carsArea } from './areas/cars'
import { couponsArea } from './areas/coupons'
import { discountsArea } from './areas/discounts'
import { feesArea } from './areas/fees'
import { filesArea } from './areas/files'
import { housingArea } from './areas/housing'
import { liveArea } from './areas/live'
import { lotteryArea } from './areas/lottery'
import { paymentsArea } from './areas/payments'
import { shopsArea } from './areas/shops'
import { updateArea } from './areas/update'
import { createCore, type Hosting } from './core'

export type Core = ReturnType<typeof createCore<Account>>
export type Backend = ReturnType<typeof createBackend>

/** A stand-in for the estate's back end: typed state in memory, one file for each area. */
export function createBackend(host: Hosting = { log: () => undefined }) {
  const core = createCore<Account>(host)
  const account = accountArea(core)
  const live = liveArea(core, account)
  const files = filesArea(core)
  const cars = carsArea(core)
  const coupons = couponsArea(core)
  const payments = paymentsArea(core, lotteryArea(core).addChance)
  const update = updateArea(core)
  const housing = housingArea(core)
  const shops = shopsArea(core, account)
  const community = communityArea(core)
  const discounts = discountsArea(core)
  const fees = feesArea(core, { housing, coupons, discounts, payments, live })
  return { ...core, account, cars, community, coupons, discounts, fees, live, files, payments, update, housing, shops }
}
