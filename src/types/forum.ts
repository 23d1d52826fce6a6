export interface ForumComment {
  id: number
  created_at: string | number
  children?: ForumComment[]
  [field: string]: unknown
}

export interface ForumPost {
  id: number
  created_at: string | number
  [field: string]: unknown
}
