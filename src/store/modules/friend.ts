import { $api } from '../../common/api'
import { rowsOf } from '../../common/lists'
import { latest } from '../../common/once'
import { withTime } from '../../common/time'
import { $ajax } from '../../common/request'
import type { ForumComment, ForumPost } from '../../types/forum'
import type { Friend, FriendRequest } from '../../types/friends'
import type { Paged } from '../../types/lists'
import { state } from '../state'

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

/** Comments of another post that come late don't belong to the one on screen. */
const askComments = latest((url: string, { id, page }: CommentQuery) => rowsOf($ajax<Paged<ForumComment>>({ url, data: { id, page } })))

async function getComments(url: string, query: CommentQuery) {
  const { rows, more } = await askComments(url, query)
  state.friend_store.hasMore = more
  friendMutations.set_all_comments({ data: rows, getMore: query.getMore })
}

const askPosts = latest((data: Record<string, unknown>) => rowsOf($ajax<Paged<ForumPost>>({ url: $api.getForumList, data })))
const askRequests = latest(() => rowsOf($ajax<Paged<FriendRequest>>({ url: $api.getAddFriendsList }, false)))
const askFriends = latest(() => rowsOf($ajax<Paged<Friend>>({ url: $api.getFriendsList })))

export const friendActions = {
  get_all_comments: (query: CommentQuery) => getComments($api.getForumComment, query),
  get_hot_comments_list: (query: CommentQuery) => getComments($api.getArticleComments, query),
  async get_invitation_list(parameters: Record<string, unknown>) {
    if (!state.friend_store.hasMoreInvitation) state.friend_store.invitationList = []
    const { rows, more } = await askPosts(parameters)
    state.friend_store.hasMoreInvitation = more
    friendMutations.set_invitation_list({ data: rows })
  },
  async get_friends_apply_list() {
    friendMutations.set_friends_apply_list((await askRequests()).rows)
  },
  async get_friends_list() {
    friendMutations.set_friends_list((await askFriends()).rows)
  },
}
