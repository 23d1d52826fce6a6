type Numeric = number | string

/** What can be repaired at home, by category. */
export interface RepairCategory {
  id: number
  name: string
  children: { id: number; name: string }[] | null
}

export interface RepairItem {
  id: number
  name: string
  /** the lowest price, in yuan, or "面议" */
  reference_price: Numeric
  items: { name: string; remark: string; spec: string; fee_plain: string }[] | null
}

/** A handled repair report that its resident hasn't evaluated yet. */
export interface RepairReport {
  id: number
  address: string
  explain: string
  updated_at: number
}
