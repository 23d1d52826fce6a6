import { $store } from '../store'

/** The percent of a bill's amount that is paid; undefined while bills have no discount. */
export const billPercent = () => $store.home_store.discount.property_fee?.data?.property_fee
