/*
 * Keeps the chosen post, article and tab and the lists of friends and friend requests in the
 * shared state. Each action waits for the rows of its list and hands them to a mutation that
 * replaces the former list whole. If the request rejects, the mutation isn't reached and the
 * former list stays.
 */
import { $api } from '../../common/api'
import { rowsOf } from '../../common/lists'
import { latest } from '../../common/once'
import { $ajax } from '../../common/request'
import { withTime } from '../../common/time'
import type { ForumArticle, ForumPost } from '../../types/forum'
import type { Friend, FriendRequest } from '../../types/friends'
import type { Paged } from '../../types/lists'
import { state } from '../state'

export const friendMutations = {
  set_details(post: ForumPost | null) {
    state.friend_store.itemDetails = post
  },
  set_hot_details(article: ForumArticle | null) {
    state.friend_store.hotDetails = article
  },
  set_friends_Tab(tab: number) {
    state.friend_store.friendTab = tab
  },
  set_friends_apply_list(list: FriendRequest[]) {
    state.friend_store.friendApplyList = list.map((request) => ({ ...request, pivot: withTime(request.pivot) }))
  },
  set_friends_list(list: Friend[]) {
    state.friend_store.friendList = list
  },
}

/**
 * Made once for the module, so that all calls of the action go through the same `latest` wrapper;
 * one made inside the action would start anew with each call.
 */
const askRequests = latest(() => rowsOf($ajax<Paged<FriendRequest>>({ url: $api.getAddFriendsList }, false)))
const askFriends = latest(() => rowsOf($ajax<Paged<Friend>>({ url: $api.getFriendsList })))

export const friendActions = {
  async get_friends_apply_list() {
    friendMutations.set_friends_apply_list((await askRequests()).rows)
  },
  async get_friends_list() {
    friendMutations.set_friends_list((await askFriends()).rows)
  },
}
