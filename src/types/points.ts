type Numeric = number | string

/** What makes points goods a coupon: `type` 1 takes an amount off, any other leaves a per cent of the price to pay. */
export interface Voucher {
  type: Numeric
  price: Numeric
}

/** A thing or a coupon that points buy. */
export interface PointsGoods {
  sgid: number
  title: string
  /** the price in points */
  score: number
  /** what is left of it */
  all_num: Numeric
  img: string[]
  vouchers?: Voucher
  /** the description, as HTML; only with the details */
  content?: string
}

/** A change of the user's points. */
export interface PointsChange {
  id: number
  /** the kind; it chooses the picture */
  type: number
  score: Numeric
  remark: string
  msg: string
  created_at: number
}
