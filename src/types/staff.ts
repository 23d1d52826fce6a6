/** Somebody of the property's staff, as colleagues see them. */
export interface StaffMember {
  uid: number
  nickname: string
  face: string
  phone: string
  /** the title, such as "维修员" */
  jobtxt: string
}

/** What a member of staff asks the head for: leave, a business trip or the money for an expense. */
export interface Approval {
  id: number
  /** 1 leave, 2 business trip, 3 expense */
  type: number | string
  /** 0 waiting, 1 agreed, 2 rejected */
  status: number
  status_text: string
  /** Unix seconds; its list makes texts of these three, which the details page then shows. */
  created_at: number | string
  start_at?: number | string
  end_at?: number | string
  user: StaffMember | null
  reason: string
  leave_text?: string
  vehicle_text?: string
  drive_type_text?: string
  start_city?: string
  end_city?: string
  fee_type?: string
  amount?: string
  imgs?: string[] | null
  /** what the head said to it */
  remark: string | null
}
