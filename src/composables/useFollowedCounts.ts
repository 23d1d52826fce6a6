import { watch } from 'vue'
import { $store } from '../common'
import { sameId } from '../common/ids'
import type { ForumPost } from '../types/forum'

/** Posts take over the counts that another page has changed: a comment, or a praise. */
export function useFollowedCounts(posts: () => readonly ForumPost[]) {
  watch(
    () => $store.friend_store.invitationObj,
    (counts) => {
      const post = counts && posts().find(({ fid }) => sameId(fid, counts.fid))
      if (post) Object.assign(post, counts)
    },
  )
}
