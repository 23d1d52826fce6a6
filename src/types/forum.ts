/** Flags are 1 or true when set; numbers may arrive as their text. */
type Flag = boolean | number | string
type Numeric = number | string

/** What people talk about: a post of the neighbourhood, or one of the estate's articles. */
export interface Discussed {
  /** in Unix seconds from the server, as a text once a page has it */
  created_at: Numeric
  comment_num: Numeric
  praise_num: Numeric
  /** whether the user has praised it */
  is_praise: Flag
}

export interface ForumPost extends Discussed {
  fid: number
  uid: Numeric
  nickname: string
  face: string
  /** 1 for an official post */
  is_main?: Numeric
  content: string
  /** its pictures, or the one file of a video post */
  imgs: string[] | null
  /** the poster of a video post; only such a post has one */
  mp4_img?: string | null
}

export type PostCounts = Pick<ForumPost, 'fid' | 'comment_num' | 'praise_num' | 'is_praise'>

export interface ForumArticle extends Discussed {
  aid: number
  title: string
  /** HTML */
  content: string
  img: string
  video?: string | null
  read_num: Numeric
  /** whether the user has it among the favourites */
  is_like: Flag
}

/** What comments and the replies to them have alike. */
export interface ForumRemark {
  id: number
  uid: Numeric
  nickname: string
  face: string
  comment: string
  created_at: Numeric
}

export interface ForumReply extends ForumRemark {
  /** whom it answers; 0 for nobody in particular */
  reply_uid: Numeric
  reply_user_name: string
}

export interface ForumComment extends ForumRemark {
  /** all replies of its thread, also those to replies */
  children?: ForumReply[] | null
}

export interface Praise {
  uid: number
  face: string
  nickname: string
  praise_time: Numeric
}

/** Somebody who lives near the user. */
export interface Neighbour {
  uid: number
  face: string
  nickname: string
  /** 1 male, 2 female */
  sex?: Numeric
  age: Numeric
  /** in kilometres */
  distance: Numeric
  is_friend?: Flag
}

/** What everybody can see of somebody. */
export interface Profile {
  uid: number
  face: string
  nickname: string
  sign: string
  /** 1 male, 2 female */
  sex?: Numeric
  age?: Numeric
  /** 1 for a friend of the user */
  is_friends?: Flag
}
