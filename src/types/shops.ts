/** Numbers of a shop arrive as numbers or as their text. */
type Numeric = number | string

export interface ShopCategory {
  scid: number
  name: string
  icon: string
}

/** A shop as the lists of shops show it. */
export interface ListedShop {
  sid: number
  title: string
  img: string
  /** its rating from 0 to 5, such as "4.5" */
  level: Numeric
  /** orders of the month */
  orderinfo_count: Numeric
  keywords: string[]
  /** in minutes */
  delivery_time: Numeric
  /** the merchant's switch: 1 open, 0 resting */
  business: Numeric
  /** 0 when it is closed today */
  today_status: Numeric
}
