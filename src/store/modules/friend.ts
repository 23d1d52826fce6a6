import { $api } from '../../common/api'
import { formatTime } from '../../common/time'
import { $ajax } from '../../common/request'
import type { ForumComment, ForumPost } from '../../types/forum'
import type { Friend, FriendRequest } from '../../types/friends'
import type { Rows } from '../../types/lists'
import { state } from '../state'

const withTime = <T extends { created_at: string | number }>(record: T): T => ({ ...record, created_at: formatTime(record.created_at) })

export const friendMutations = {
  set_details(post: ForumPost) {
    state.friend_store.itemDetails = post
  },
  set_hot_details(article: ForumPost) {
    state.friend_store.hotDetails = article
  },
  set_friends_Tab(tab: number) {
    state.friend_store.friendTab = tab
  },
  set_all_comments({ data, getMore }: { data: ForumComment[]; getMore?: boolean }) {
    const comments = data.map((comment) => withTime({ ...comment, children: comment.children?.map(withTime) }))
    state.friend_store.allComments = getMore ? [...state.friend_store.allComments, ...comments] : comments
  },
  set_invitation_list({ data }: { data: ForumPost[] }) {
    state.friend_store.invitationList.push(...data.map(withTime))
  },
  set_friends_apply_list(list: FriendRequest[]) {
    state.friend_store.friendApplyList = list.map((request) => ({ ...request, pivot: withTime(request.pivot) }))
  },
  set_friends_list(list: Friend[]) {
    state.friend_store.friendList = list
  },
}

interface CommentQuery {
  id: number | string
  page: number
  getMore?: boolean
}

async function getComments(url: string, { id, page, getMore }: CommentQuery) {
  const { data } = await $ajax<Rows<ForumComment> | null>({ url, data: { id, page } })
  if (!data) return
  state.friend_store.hasMore = Boolean(data.next_page_url)
  friendMutations.set_all_comments({ data: data.data, getMore })
}

export const friendActions = {
  get_all_comments: (query: CommentQuery) => getComments($api.getForumComment, query),
  get_hot_comments_list: (query: CommentQuery) => getComments($api.getArticleComments, query),
  async get_invitation_list(parameters: Record<string, unknown>) {
    if (!state.friend_store.hasMoreInvitation) state.friend_store.invitationList = []
    const { data } = await $ajax<Rows<ForumPost> | null>({ url: $api.getForumList, data: parameters })
    if (!data) return
    state.friend_store.hasMoreInvitation = Boolean(data.next_page_url)
    friendMutations.set_invitation_list(data)
  },
  async get_friends_apply_list() {
    const { data } = await $ajax<Rows<FriendRequest> | null>({ url: $api.getAddFriendsList }, false)
    if (data) friendMutations.set_friends_apply_list(data.data)
  },
  async get_friends_list() {
    const { data } = await $ajax<Rows<Friend> | null>({ url: $api.getFriendsList })
    if (data) friendMutations.set_friends_list(data.data)
  },
}
