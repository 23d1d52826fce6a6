type Numeric = number | string

/** A service of the housekeepers, as their catalogue lists it. */
export interface ListedService {
  hwid: number
  title: string
  img: string
  /** the lowest price, in yuan */
  price: Numeric
  make_price: Numeric
  /** what the price is for, such as "小时" */
  unit: string
}

/** The same with everything that its own page tells. */
export interface HousekeepingService extends ListedService {
  /** above 0 when the price is for each m² of the home */
  is_area: Numeric
  /** HTML */
  content: string
  /** in minutes */
  duration: Numeric
  /** the steps, in order */
  process: string[] | null
  tool: string[] | null
  /** empty when there is none */
  video: string
  attr: ServiceOption[] | null
  /** what the first order cost, when the price that was asked for gets half off as a second one; else 0 */
  first_price?: Numeric
}

export interface ServiceOption {
  title: string
  original_price: Numeric
}

/** A promise to whoever books. */
export interface Guarantee {
  title: string
  content: string
}
