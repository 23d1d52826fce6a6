/** The residents' orders and reports as the staff who carry them out see them. */
type Numeric = number | string

interface Resident {
  nickname: string
  phone: string
}

interface Task {
  id: number
  /** Unix seconds */
  created_at: number
  status: Numeric
}

/** A report of something broken. */
export interface ReportTask extends Task {
  /** 1 in a common area, 2 in a home */
  type: Numeric
  user: Resident | null
  address: string
  explain: string
  /** the paths of its pictures, joined with "," */
  img: string
  remark: string
}

/** A repair at home that was ordered. */
export interface RepairTask extends Task {
  extra: { repair_category_name: string; repair_name: string } | null
  user: Resident | null
  address: string
  /** what the resident wrote, with pictures as above */
  remark: string
  imgs: string
  /** what the worker says in the end, with pictures */
  explain: string
  repair_imgs: string
}

/** The same on its own page. */
export interface RepairTaskDetails extends RepairTask {
  updated_at: number
  price: Numeric
}

/** Goods to carry from a shop. */
export interface ShopTask extends Omit<Task, 'id'> {
  soid: number
  order_no: string
  /** as the server words it */
  expect_time: string
  is_ready: Numeric
  total_price: Numeric
  full: string
  remark?: string
  user: Resident | null
  shop: { title: string; addr: string; linkuser: { phone?: string } | null } | null
  orderinfo: { goodsinfo?: { title: string; goods_img: string }; extend?: { title: string } }[]
}

/** Something got for points, to carry to the resident. */
export interface PointsTask extends Task {
  price: Numeric
  number: Numeric
  extend: { title: string; img: string[]; full: string } | null
  user: Resident | null
}

/** A housekeeper's visit. */
export interface VisitTask extends Task {
  /** the category of the service, which is the level of those who do it */
  hcid: Numeric
  order_no: string
  total: Numeric
  /** the service fee that the housekeeper has named after the visit; 0 before */
  real_price?: Numeric
  is_realpay?: Numeric
  number: Numeric
  appointment: string
  remark: string
  /** `is_area` is above 0 when priced by area */
  extra: { title: string; is_area: Numeric | null; nickname: string; phone: string; full: string } | null
}

/** Water to top up on the spot. */
export interface WaterTask extends Omit<Task, 'status'> {
  /** 2 taken, 3 done */
  tag: Numeric
  /** The address stands before the last "充". */
  remark: string | null
  /** in cubic metres */
  num: Numeric
  user: Resident | null
}

/** Somebody whom a head can give a task. */
export interface TaskWorker extends Resident {
  uid: number
  face: string
}
