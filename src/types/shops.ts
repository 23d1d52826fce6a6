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
  keywords: string[] | null
  /** in minutes */
  delivery_time: Numeric
  /** the merchant's switch: 1 open, 0 resting */
  business: Numeric
  /** 0 when it is closed today */
  today_status: Numeric
}

/** What a shop takes off its goods: 1 an amount from a sum on, 2 a rate such as 8 for 八折. */
export interface Promotion {
  aid?: Numeric
  type: Numeric
  title?: string
  reduct_num?: Numeric
  reduct_val?: Numeric
  dicount_val?: Numeric
}

export interface SpecValue {
  attr_value: string
  val_id: number
  /** the group it belongs to */
  attr_key_id: number
  sgid: number
}

export interface SpecGroup {
  attr_name: string
  attrval: SpecValue[]
}

/** Goods as their shop lists them. */
export interface Goods {
  sgid: number
  sid: number
  gcid: number
  title: string
  goods_img: string
  price: Numeric
  /** of the month */
  sales: Numeric
  /** how many of it are in the user's cart */
  cart_num: Numeric
  /** 1 when one of each spec has to be chosen */
  is_specs: Numeric
  specs: SpecGroup[]
  activity: Promotion | null
}

export interface GoodsCategory {
  gcid: number
  gcname: string
  sort: Numeric
}

/** Goods as their merchant lists them. */
export interface ListedGoods extends Omit<Goods, 'cart_num' | 'activity' | 'is_specs' | 'specs'> {
  /** 0 when taken off the shelf */
  status: Numeric
  /** the promotion that they take part in, 0 for none */
  aid: Numeric
}

/** The same with all that the merchant can change. */
export interface GoodsDetails extends Omit<ListedGoods, 'goods_img'> {
  original_price: Numeric
  /** how many there are */
  num: Numeric
  packet_fee: Numeric
  /** up to four pictures; the first one stands in lists */
  goods_img: string[] | null
  /** the promotions that they can take part in */
  activity: Promotion[] | null
}

/** Goods found by a search, with the shop that sells them. */
export interface GoodsHit extends Goods {
  shop?: Pick<ListedShop, 'img' | 'title' | 'level' | 'delivery_time'>
}

/** A shop as its own page shows it. */
export interface Shop extends ListedShop {
  /** the estates that it delivers to */
  hid: string | (number | string)[]
  addr: string
  start_at: string
  end_at: string
  linkuser: { phone: string } | null
}

export interface CartLine {
  sid: number
  sgid: number
  num: Numeric
  /** the chosen value of each spec; empty for plain goods */
  specs_content: string[] | null
  /** the ids of these values in ascending order, joined with "," */
  attr_val_id: string
  price: Numeric
  /** what it costs with a promotion */
  dicount_price?: Numeric | null
  /** how many of the goods are in the cart, in all its lines */
  cart_num: Numeric
  get_goods: Pick<Goods, 'title' | 'goods_img' | 'price' | 'is_specs'> & {
    /** 0 when it isn't sold any more */
    status: Numeric
  }
}

export interface Cart {
  cart_count: Numeric
  data: CartLine[]
  price: {
    price: Numeric
    reduc_price: Numeric
    discount_price: Numeric
    packet_fee: Numeric
    all_discount: Numeric
    distribution_fee: Numeric
    /** what there is to pay */
    new_price: Numeric
  }
}

export interface Review {
  linkuser: { face: string; nickname: string } | null
  created_at: number
  shop_level: Numeric
  comment: string
  img: string[] | null
}
