/** Orders as the app's lists show them. Codes, ids and amounts arrive as numbers or as their text. */
type Numeric = number | string

/** Whoever can be called about an order; there may be nobody yet, or nobody with a number. */
type Contact = { nickname?: string; phone?: string } | null

/** Goods delivered by a local shop. */
export interface LifeOrder {
  soid: number
  sid: number
  shop: { sid: number; title: string; linkuser: Contact }
  /** -1 to 4 */
  status: Numeric
  /** 1 once it was evaluated */
  is_evaluate: Numeric
  orderinfo: OrderLine[]
  total_price: Numeric
  distribution_fee: Numeric
  packet_fee: Numeric
  discount_price: Numeric
  /** the part that the account's balance paid */
  balance: Numeric
  /** what was left to pay in the end */
  real_price: Numeric
  order_no: string
  created_at: number
  remarks: string
  /** as the server words it */
  expect_time: string
  /** the delivery address */
  full: string
  delivery: Contact
}

export interface OrderLine {
  infoid: number
  num: Numeric
  total_price: Numeric
  /** the chosen value of each spec */
  specs_content: string[] | null
  goodsinfo: { title: string; goods_img: string; is_specs: Numeric }
}

/** The same as the shop and the courier see it. */
export interface ShopOrder extends Omit<LifeOrder, 'orderinfo' | 'shop'> {
  shop: LifeOrder['shop'] & { addr: string }
  updated_at: number
  /** 1 once the shop has prepared the goods */
  is_ready: Numeric
  /** what the shop earns with it */
  expects_price: Numeric
  user: Contact
  /** the customer managers */
  link: { phone: string }[] | null
  orderinfo: (OrderLine & {
    price: Numeric
    goodsinfo: {
      /** what the goods cost now */
      price: Numeric
    }
  })[]
}

/** A housekeeper's visit. */
export interface HomeOrder {
  id: number
  /** the service that was booked, and its category */
  hwid: number
  hcid: Numeric
  /** 0 to 5 */
  status: Numeric
  /** 1 once the resident has agreed to the final amount, and once that is paid */
  is_confirm: Numeric
  is_realpay: Numeric
  is_evaluate: Numeric
  number: Numeric
  total: Numeric
  /** the fee of the booking */
  price: Numeric
  /** the final amount */
  real_price: Numeric
  worker: Contact
  /** `is_area` is above 0 when priced by area */
  extra: { img: string; title: string; attr_title: string; is_area: Numeric | null } | null
}

/** The same on its own page. */
export interface HomeDetails extends Omit<HomeOrder, 'extra'> {
  order_no: string
  updated_at: number
  appointment: string
  remark: string
  /** the part that the account's balance pays */
  balance: Numeric
  extra: (NonNullable<HomeOrder['extra']> & { nickname: string; phone: string; full: string }) | null
}

/** A repair at home. */
export interface RepairOrder {
  id: number
  /** 0 to 6 */
  status: Numeric
  /** set by the worker, from status 3 on */
  price: Numeric
  /** "面议" when the price is agreed on the spot */
  reference_price: Numeric
  extra: { repair_category_name: string; repair_name: string; reference_price: Numeric } | null
}

/** The same on its own page. */
export interface RepairDetails extends RepairOrder {
  order_no: string
  created_at: number
  /** what the resident wrote, and what the worker says */
  remark: string
  remarks: string
  imgs_arr: string[] | null
  username: string
  phone: string
  address: string
  worker: Contact
}

/** Something got for points. */
export interface ExchangeOrder {
  id: number
  /** 1 to 3 */
  status: Numeric
  is_evaluate: Numeric
  /** 1 for what somebody delivers */
  stype: Numeric
  number: Numeric
  /** in points */
  price: Numeric
  /** who delivers it, once somebody does */
  worker: Contact
  /** `type` 1 is a voucher for money off, 2 one for a rate, anything else goods; `full` is the delivery address */
  extend: { title: string; type?: Numeric; price?: Numeric; img: string[]; full: string } | null
}
