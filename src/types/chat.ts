/** A conversation in the list of the messages tab. */
export interface ChatListEntry {
  id?: number
  uid: number | string
  nickname: string
  face: string
  content: string
  content_type?: string
  created_time: string | number
  no_read: number | string
  is_greetings?: number
}

export interface ChatMessage {
  content_type: string
  content: string
  from_uid?: number | string
  nickname?: string
  face: string
  created_time: string | number
  /** 1 the user's own, 0 the other's */
  is_my: number
}

/** A chat message as the socket brings it. */
export interface IncomingChat {
  uid: number | string
  nickname: string
  face: string
  content: string
  content_type: string
  created_time: string | number
  is_greetings?: number
}

export interface SocketStatus {
  status?: boolean
  statusText?: string
  message?: string
}
