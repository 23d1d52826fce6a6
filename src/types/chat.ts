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
  id?: number
  content_type: string
  content: string
  from_uid?: number | string
  nickname?: string
  face: string
  created_time: string | number
  /** 1 the user's own, 0 the other's */
  is_my: number | string
  /** `created_time` as the server sent it; a message that was written on this phone has none. */
  seconds?: number
  /** What was sent, where `content` is a file on this phone. */
  sent?: string
  /** It never arrived. */
  failed?: boolean
}

/** What the user has written to somebody and the server's history hasn't shown yet. */
export interface Outbox {
  peer: Pick<ChatListEntry, 'uid' | 'nickname' | 'face'>
  /** The newest message of the history that was read last; null for an empty one. */
  last?: ChatMessage | null
  /** Those that have left, in their order. */
  sent: ChatMessage[]
  /** Those that wait for the connection, or have failed. */
  unsent: ChatMessage[]
}

/** A chat message as the socket brings it. */
export interface IncomingChat {
  uid: number | string
  nickname: string
  face: string
  content: string
  content_type: string
  created_time: string | number
  seconds?: number
  is_greetings?: number
}

export interface SocketStatus {
  status?: boolean
  statusText?: string
  message?: string
}

/** A notice that the server keeps to be read again; `content_type` is the kind that its live message had. */
export interface SystemMessage {
  id: number
  content: string
  created_at: number | string
  content_type: string
  /** `pk` is the id of what it is about; `sid` the reader's shop, if the shop is told */
  extra?: { pk?: number | string; sid?: number | string } | null
}
