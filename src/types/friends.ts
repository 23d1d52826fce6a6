/**
 * Rows of the store's friend and request lists; undeclared fields need narrowing before use.
 */
export interface Friend {
  uid: number
  nickname: string
  face: string
  [field: string]: unknown
}

export interface FriendRequest extends Friend {
  pivot: { created_at: string | number; [field: string]: unknown }
}
