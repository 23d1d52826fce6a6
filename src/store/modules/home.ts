/*
 * Fetches the bills and the discounts and keeps them in the shared state. Both discount actions
 * ask the same address: one stores the whole table, the other only whether the current estate has
 * a discount in it. An empty discount answer leaves the former value standing.
 */
import { $api } from '../../common/api'
import { sameId } from '../../common/ids'
import { listOf } from '../../common/lists'
import { $ajax } from '../../common/request'
import type { Bill } from '../../types/fees'
import type { DiscountTable } from '../../types/units'
import { state, storedUser } from '../state'

export const homeMutations = {
  set_payment_list(list: Bill[]) {
    state.home_store.paymentList = list
  },
  set_payment_discount(table: DiscountTable) {
    state.home_store.discount = table
  },
  is_show_discount(flag: boolean) {
    state.home_store.isShowDiscount = flag
  },
}

const fees = ['parking_fee', 'housing_property_fee', 'business_property_fee', 'parking_property_fee'] as const

/** Whether the current estate has a discount. Its entry in the last of the fees that lists it decides. */
export function hasDiscount(table: DiscountTable, ...of: (typeof fees)[number][]): boolean {
  const hid = storedUser().housing?.hid
  // The order of the fees passed in matters: if 'parking_fee' lists the estate with data and
  // 'parking_property_fee', which comes later, lists it with null, the later entry is found and
  // the answer is false.
  const entry = of.flatMap((fee) => table[fee] ?? []).findLast((discount) => sameId(discount.hid, hid))
  // No entry at all counts as no discount, while data of 0 or an empty text still counts as one.
  return entry?.data != null
}

export const homeActions = {
  async get_payment_list(parameters?: Record<string, unknown>) {
    const data = await listOf($ajax<Bill[]>({ url: $api.getPaymentList, data: parameters }, false))
    homeMutations.set_payment_list(data)
  },
  async get_payment_discount() {
    const { data } = await $ajax<DiscountTable | null>({ url: $api.discountHome }, false)
    if (data) homeMutations.set_payment_discount(data)
  },
  async is_show_discount() {
    const { data } = await $ajax<DiscountTable | null>({ url: $api.discountHome })
    if (data) homeMutations.is_show_discount(hasDiscount(data, ...fees))
  },
}
