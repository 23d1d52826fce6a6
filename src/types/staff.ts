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

/** Where and when the staff punch in and out. The position is in GCJ-02, the times are such as "09:00:00". */
export interface PunchSetting {
  /** the place in `shifts` */
  type: number
  lng: number
  lat: number
  address: string
  start_at: string
  morning_end_at: string
  afternoon_start_at: string
  end_at: string
  /** how far from the place counts as there, in metres */
  allow_area: string
}

export interface Punch {
  /** 1 at the place, 2 elsewhere */
  type: number
  /** 0 on time, 1 late, 2 left early, -1 never made */
  status: number
  /** Unix seconds; "-1" for one that was never made */
  created_at: number | string
  updated_at: number
  address: string
  /** what was remarked */
  content: string
}

/** A month of punches by day. The four places of a day are those of the rule's times, in their order. */
export interface PunchMonth {
  records: Record<string, (Punch | null)[]>
  setting: PunchSetting | null
}
