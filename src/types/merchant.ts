/** What a shop has earned on some days. Amounts are in yuan. */
export interface Revenue {
  today_order_price: string | number
  today_order_num: number
  /** what was paid out to the shop on these days */
  refunds?: Refund[] | null
}

interface Refund {
  price: string | number
  /** in Unix seconds */
  created_at: number
}

/** Money on its way from the shop's wallet to one of its accounts. */
export interface Withdrawal {
  price: string | number
  /** 1 paid out; anything else under review */
  status: number | string
  remark: string
  updated_at: number
}

/** An account that the shop's money is paid to; the first of a shop is its default one. */
export interface PayoutAccount {
  id: string
  sid: number | string
  /** its holder */
  realname: string
  /** the Alipay account, the open id of a WeChat user, or the number of a card */
  account: string
  /** 1 Alipay, 2 WeChat, 3 bank card */
  type: number | string
  /** of a card */
  bank?: string
  /** of a WeChat user: the whole address of the face */
  img?: string
  nickname?: string
  /** one entry: what the shop has been paid so far */
  withdraw: { total_price: string | number }[]
}
