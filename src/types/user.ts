/** A merchant's shop, as the merchant pages know it. */
export interface BoundShop {
  sid: number
  title: string
  addr: string
  img: string
  /** 0 waiting for review, 1 approved, 2 disabled */
  status: number
  /** 1 open; anything else resting. Here and below the server sends texts, and the merchant's changes are numbers and lists. */
  business: string | number
  start_at: string
  end_at: string
  /** the estates that it serves, as a list or joined with "," */
  hid: string | (string | number)[]
  /** joined with "，" */
  keywords: string
  /** in minutes */
  delivery_time: number | string
  /** in yuan */
  start_price?: number | string
  phone?: string
}

/** The signed-in user, as the server sends it and the phone keeps it. */
export interface User {
  uid: number
  api_token: string
  /** 1 member (a merchant when a shop is bound), 3 staff, 4 a user without binding checks */
  type: number
  bind: { bind_shop: BoundShop | null; bind_housing: 0 | 1 }
  housing: { hid: number; name: string }
  /** 1 after real-name verification */
  is_audited: number
  extend: {
    real_name?: string
    id_card?: string
    /** the face by which the doors of the estate know the user */
    photo?: string
  } | null
  nickname: string
  face: string
  sign: string
  sex: number
  /** in years */
  age: number
  /** a date such as 1988-05-20; empty while unknown */
  birthday: string
  phone: string
  email: string
  balance: string
  score: number
  /** Staff only: department, level, title and company. */
  oid?: number
  job?: number
  jobtxt?: string
  company?: string
}
