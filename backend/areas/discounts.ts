import type { DiscountTable } from '../../src/types/units'
import type { Core } from '../core'

/**
 * What the estates take off their fees, as the app gets it: for each fee a list of `{ hid, data }`, where `data` holds
 * the percent that is paid, under the fee's own name. An estate that isn't in a list pays the full fee.
 * The reduction itself comes with a coupon, when the fee is paid.
 */
const rules: Record<string, Record<number, number>> = {
  housing_property_fee: { 1: 98, 2: 98, 3: 98 },
  business_property_fee: { 1: 98, 5: 98 },
  parking_property_fee: { 1: 98, 2: 95 },
  parking_fee: {},
}

/** Leased parking spaces, which only one estate has: the percent that is paid, for leases of so many months. */
const leases = { hid: 2, data: { 95: [12, 24] } }

const listOf = (fee: string) => Object.entries(rules[fee]!).map(([hid, percent]) => ({ hid: Number(hid), data: { [fee]: percent } }))

export function discountsArea(core: Core) {
  const table: DiscountTable = {
    ...Object.fromEntries(Object.keys(rules).map((fee) => [fee, listOf(fee)])),
    parking_property_fee: [...listOf('parking_property_fee').filter(({ hid }) => hid !== leases.hid), leases],
    // The older discount, alike for all estates: there is none now.
    property_fee: { data: null },
  }
  core.get('/api/system/discount/index', () => table)
  return { table }
}
