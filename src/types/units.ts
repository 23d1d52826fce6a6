/** A house, shop, garage or parking space bound to the user. */
export interface BoundUnit {
  /** the id of the binding */
  id: number
  /** the estate */
  hid: number
  /** 1 shop, 3 house, 4 storage room */
  type: number
  /** the whole address */
  full: string
  area: { type: number; [field: string]: unknown }
  created_at?: string | number
  updated_at?: string | number
  [field: string]: unknown
}

export interface Discount {
  hid: number
  data: unknown
}

/** The discounts of all estates; a fee whose list isn't there has none. */
export interface DiscountTable {
  parking_fee?: Discount[]
  housing_property_fee?: Discount[]
  business_property_fee?: Discount[]
  parking_property_fee?: Discount[]
  [fee: string]: unknown
}
