/** What the staff deal with at the gate, on patrol and at the service desk. Times are in Unix seconds. */

/** An accepted pass. */
export interface GateAnswer {
  id: number | string
  /** 1 purchase, anything else work */
  type: number | string
}

export interface Device {
  id: number
  title: string
  num: string
  hid: number | string
}

/** One patrol of a device. */
export interface PatrolLog extends Device {
  /** see `deviceStates` */
  status: number | string
  /** who has recorded it */
  user?: { nickname: string; phone: string } | null
  created_at: number | string
}

export interface BlackListEntry {
  id: number
  license_plate: string
  remark: string
  created_at: number | string
}

/** A car that was looked up by its plate, and whose it is. Old records lack parts. */
export interface PlateOwner {
  carInfo?: {
    /** see `carKinds` */
    type?: number | string
    expire_at?: number | null
  } | null
  user?: {
    nickname: string
    housing?: { name: string } | null
    phone?: string
    emergency?: { username: string; phone: string }[] | null
  } | null
}

/** A complaint or suggestion of a resident, as the service desk has it. */
export interface Feedback {
  id: number | string
  /** 0 pending, 1 handled */
  status: number | string
  user?: { uid: number | string; nickname: string; face: string } | null
  updated_at: number | string
  content: string
  imgs?: string[] | null
}
