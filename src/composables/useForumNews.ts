import { watch } from 'vue'
import { $store } from '../store'

/** Calls when another page asks the lists of posts to load anew, after a new post, say. The caller's own list has just loaded. */
export function useForumNews(reload: () => unknown) {
  const { friend_store } = $store
  friend_store.refreshFriendsList = false
  watch(
    () => friend_store.refreshFriendsList,
    (wanted) => {
      if (!wanted) return
      friend_store.refreshFriendsList = false
      void reload()
    },
  )
}
