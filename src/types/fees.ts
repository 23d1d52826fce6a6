/** A payment that is done, as the lists of payments show it. */
export interface PaymentRecord {
  id: number
  /** the fee: 1 shop, 2 garage or parking space, 3 house, 4 water, 5 storage room, 6 heating */
  type: number
  /** 2 for a water top-up that the staff carries out */
  tag: number
  remark: string
  /** stands in for an empty remark */
  msg: string
  money: string
  updated_at: number
  /** who has taken the top-up */
  caretaker: { phone: string } | null
  time_begin: string
  time_end: string
}

/** What the property has charged for a period and nobody has paid yet. */
export interface Bill {
  id: number
  /** the fee, as above, up to 4 */
  type: number
  money: string | number
  /** the months that it covers */
  num: number
  time_begin: string
  time_end: string
  full: string
  /** where a garage is */
  zone: string
  remark: string
}
