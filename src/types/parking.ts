/** A car of the user; ids come as numbers or as their text. */
export interface Car {
  id: number | string
  /** the plate */
  num: string
  /** the monthly parking that is paid, one for each estate; `expire_at` in Unix seconds */
  parking_times?: { hid: number | string; housing_name: string; expire_at: number }[] | null
}

/** The month prices of an estate, in yuan. */
export interface ParkingRule {
  hid: number | string
  parking_price: string
  outside_car_price: string
}

/** The car parks of an estate by their ids. */
export interface EstateParking {
  hid: number | string
  lot: Record<string, { name: string; max_count: number }> | null
}

export interface ParkingOrder {
  id: number
  car_no: string
  housing_name: string
  months: number
  /** 0 not paid, 1 paid, 2 cancelled */
  status: number | string
  /** Unix seconds */
  created_at: number
  amount: string
}

/** A parking space that can be leased; its first character names its group. */
export interface Space {
  id: number
  zone: string
}

export interface Lease {
  id: number | string
  /** the space's number */
  zone: string
  /** one or two plates, joined by "," */
  car_no: string
  /** Unix seconds */
  expire_at: number
  can_renew: boolean | number
}

/** What renting and renewing answer: an order that has to be paid by a time, in Unix seconds. */
export interface LeaseOrder {
  pay_id: number | string
  pay_expire_at: number
}

/** What a lease order is made of; amounts in yuan. */
export interface LeaseBill {
  amount: string | number
  months: number
  car_no: string
  extends: {
    parking_lot_zone: string
    expire_at: number
    parking_price: string | number
    parking_service_price: string | number
  }
}
