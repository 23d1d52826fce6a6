/** What water costs at a unit; amounts in yuan. */
export interface WaterPrice {
  /** a cubic metre, in a house and in a shop */
  water_price: string | number
  shop_water_price: string | number
  /** for each time that the staff top up an ordinary meter */
  water_server_price: string | number
  /** when they do so */
  water_server_time: string
}

/** A smart water meter of the user; volumes in cubic metres. */
export interface SmartMeter {
  number: string
  /** bought in all */
  all_num: number | string
  use_num: number | string
  /** the binding of the unit that it belongs to */
  housing: { id: number; full: string }
}

/** The smart meter as it is sold. */
export interface MeterGoods {
  id: number
  title: string
  price: string | number
  /** the paths of its pictures, joined with "," */
  img: string
  /** HTML */
  content: string
}

/** A smart meter that is paid and not installed yet. */
export interface MeterOrder {
  id: number
  full: string
  order_no: string
}
