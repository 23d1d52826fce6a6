/** A banner of the home or life tab, or the picture of the activity pop-up. */
export interface Banner {
  id: number
  title: string
  image: string
  /** 1 advertises the smart water meter */
  is_goods: number | string
  /** 0 opens the banner's own page, 2 the page of the app that `content` names */
  is_jump: number | string
  content: string | null
}

export interface Notice {
  id: number
  title: string
  image: string
  created_at: number | string
  /** 0 when `content` is the JSON text of the composer's blocks; else it is HTML */
  is_pc: number | string
  /** not in lists */
  content: string
}

export interface Vote {
  vid: number
  title: string
  /** pictures of some who have taken part */
  user_faces: string[]
  favor_count: number | string
  oppose_count: number | string
  created_at: number | string
  /** HTML; not in lists */
  content: string
  /** whether the user has voted */
  is_vote: boolean | number | string
}

export interface Article {
  aid: number
  title: string
  img: string
  created_at: number | string
  /** HTML; not in lists */
  content: string
}

/** The user's entry pass, as the gate reads it from the code. */
export interface PassCheck {
  id: number
  time: number
  /** 0 under review, 1 approved, 2 refused */
  status: number | string
  remark: string
}

/** A department of the property's staff. */
export interface Department {
  oid: number
  oname: string
}

/** Praise (1) or criticism (2) of a member of staff. */
export type Judgement = 1 | 2

export interface StaffComment {
  id: number
  type: Judgement
  /** the chosen tags and what was typed, joined with "," */
  content: string
  user: { nickname: string; face: string }
  created_at: number | string
}

/** A member of staff, for the residents to evaluate. */
export interface EvaluatedStaff {
  uid: number
  nickname: string
  face: string
  praise_count: number
  criticism_count: number
  /** the latest few */
  property_comments: StaffComment[]
}

export interface ComplaintType {
  ftid: number
  tname: string
}

export interface Complaint {
  id: number
  type: ComplaintType
  /** 0 waiting, anything else handled */
  status: number | string
  status_text: string
  content: string
  imgs: string[]
  /** what came of it; empty while it waits */
  remark: string
  created_at: number | string
}

/** Somebody to call; the platform's people can be written to as well. */
export interface Contact {
  name: string
  phone: string
}

export interface PlatformContact extends Contact {
  uid: number
  nickname: string
  face: string
}
