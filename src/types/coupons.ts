/** A coupon of the user. */
export interface Coupon {
  id: number
  /** 0 not yet used, 1 used */
  status: number
  /** 1 expired */
  is_due: number
  /** 1 when it can be spent on the fee and the price that the request named */
  is_can: number
  /** the day up to which it is good, as people read it */
  expire_at: string
  extend: {
    /** 1 an amount off, 2 a rate */
    type: number
    /** kind 1: yuan off; kind 2: the per cent of the price that is still paid */
    price: number | string
    /** kind 1: the smallest amount that takes it, in yuan */
    condition: number
    /** what it is for: 1 property fees, 2 monthly parking, 3 parking-space service, 5 housekeeping; several joined with "," */
    tag: number | string
  }
}
