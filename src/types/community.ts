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
}

export interface Vote {
  vid: number
  title: string
  /** pictures of some who have taken part */
  user_faces: string[]
  favor_count: number | string
  oppose_count: number | string
  created_at: number | string
}

export interface Article {
  aid: number
  title: string
  img: string
  created_at: number | string
}

/** The user's entry pass, as the gate reads it from the code. */
export interface PassCheck {
  id: number
  time: number
  /** 0 under review, 1 approved, 2 refused */
  status: number | string
  remark: string
}
