import { computed, ref, watch } from 'vue'
import { $ajax, $store, RequestFailed } from '../../common'
import { itemKinds, shareCounts, type ForumItem, type ItemKind } from '../../estate/forum'
import { recordOf, rowsOf } from '../../common/lists'
import { formatTime, withTime } from '../../common/time'
import { usePage } from '../../platform/pages'
import type { ForumComment, Praise } from '../../types/forum'
import type { Paged } from '../../types/lists'
import { useAnswer } from '../../composables/useAnswer'
import { useFollowedCounts } from '../../composables/useFollowedCounts'
import { usePagedList } from '../../composables/usePagedList'

/** A post or an article with what is said of it and who likes it. */
export function useDiscussion(kind: ItemKind, id: string) {
  const { isTop, onShow } = usePage()
  const urls = itemKinds[kind]

  const item = ref<ForumItem | null>(null)
  const post = computed(() => (item.value && 'fid' in item.value ? item.value : null))
  const article = computed(() => (item.value && 'aid' in item.value ? item.value : null))
  /** Why there is none: it didn't come, or the server has it no more. */
  const missing = ref<'failed' | 'gone'>()
  const comments = usePagedList<ForumComment>((page) => $ajax<Paged<ForumComment>>({ url: urls.comments, data: { id, page } }), {
    read: (comment) => ({ ...withTime(comment), children: comment.children?.map(withTime) }),
  })
  const praises = useAnswer(
    async () => {
      const { rows } = await rowsOf($ajax<Paged<Praise>>({ url: urls.praises, data: { id, page: 1 } }, false))
      return rows.map((praise) => ({ ...praise, praise_time: formatTime(praise.praise_time) }))
    },
    { idle: true },
  )

  async function loadItem() {
    missing.value = undefined
    try {
      const found = await recordOf($ajax<ForumItem>({ url: urls.details, data: { id } }, false))
      item.value = found && withTime(found)
      if (item.value) shareCounts(item.value)
      else missing.value = 'gone'
    } catch (failure) {
      if (!item.value) missing.value = failure instanceof RequestFailed && failure.reply ? 'gone' : 'failed'
      throw failure
    }
  }

  /** The thread page above this one works on the same records; a page that comes back puts its own in place. */
  function publish() {
    const { friend_store } = $store
    if (kind === 'bbs') $store.commit('set_details', post.value)
    else $store.commit('set_hot_details', article.value)
    friend_store.allComments = comments.rows.value
  }
  watch([item, comments.rows], () => isTop.value && publish())
  onShow(publish)
  useFollowedCounts(() => (post.value ? [post.value] : []))

  return { item, post, article, missing, comments, praises, loadItem }
}
