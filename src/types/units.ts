/** An estate with what its buildings have alike. */
export interface Estate {
  hid: number
  name: string
  /** buildings in the estate */
  dong: number
  /** units in a building */
  unit: number
  /** floors in a unit */
  floor: number
  /** rooms on a floor */
  room: number
  /** 1 for a street of shops */
  is_business: number
}

/** What is known of the place itself, whoever has bound it. */
export interface UnitArea {
  id: number
  /** floor area in m² */
  area: number
  /** 1 for a shop */
  type: number
  /** the day up to which its fee is paid */
  end_at: string
  /** the same for heating, in the heating estate */
  heating_end_at?: string
  /** the car that a garage or parking space is for */
  shop_name?: string
}

/** A house, shop, garage, parking space or storage room bound to the user. */
export interface BoundUnit {
  /** the id of the binding */
  id: number
  /** the estate */
  hid: number
  /** 1 shop, 2 garage or parking space, 3 house, 4 storage room, 0 an estate without a unit */
  type: number
  /** the unit's own number in its estate */
  zone: string
  /** the whole address */
  full: string
  /** the name that the resident gave when binding */
  name: string
  housing: { hid: number; name: string }
  area: UnitArea | null
  created_at: string | number
  updated_at: string | number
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
  /** The percent that is paid of a bill. */
  property_fee?: { data: { property_fee: number } | null }
  [fee: string]: unknown
}
