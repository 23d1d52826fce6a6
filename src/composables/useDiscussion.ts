/*
 * Loads a post or an article, its comments and its praises, with the addresses that `itemKinds`
 * gives for the kind. Item and comments are also put into the store, where the thread page finds
 * them; this happens when either is replaced while the page is on top, and whenever the page
 * shows. `addRemark` works apart from that, changing the item and comments it is handed in place.
 */
import { ref, watch } from 'vue'
import { $ajax, $store } from '../common'
import { itemKinds, shareCounts, type ForumItem, type ItemKind } from '../common/forum'
import { recordOf } from '../common/lists'
import { latest } from '../common/once'
import { formatTime, withTime } from '../common/time'
import { usePage } from '../platform/pages'
import type { ForumArticle, ForumComment, ForumPost, ForumRemark, ForumReply, Praise } from '../types/forum'
import type { Paged, Rows } from '../types/lists'
import { useFollowedCounts } from './useFollowedCounts'
import { usePagedList } from './usePagedList'

/** Puts a new comment or reply where it belongs. */
export function addRemark(item: ForumItem, comments: ForumComment[], stored: ForumComment | ForumReply, answered: ForumRemark | null) {
  // Threads are one level deep: if comment 5 has the replies 8 and 9, an answer to 9 goes to the
  // front of 5's children. `includes` compares strictly, so ids must agree in type.
  const thread = answered && comments.find(({ id, children }) => [id, ...(children ?? []).map((reply) => reply.id)].includes(answered.id))
  if (thread) thread.children = [stored as ForumReply, ...(thread.children ?? [])]
  else if (!answered) comments.unshift(stored as ForumComment)
  // Counts also when the answered thread isn't among the loaded comments and nothing was inserted.
  // `Number` keeps '3' + 1 from becoming '31'.
  item.comment_num = Number(item.comment_num) + 1
  shareCounts(item)
}

/** A post or an article with what is said of it and who likes it. */
export function useDiscussion(kind: ItemKind, id: string) {
  const { isTop, onShow } = usePage()
  const urls = itemKinds[kind]

  const item = ref<ForumItem | null>(null)
  const failed = ref(false)
  const comments = usePagedList<ForumComment>((page) => $ajax<Paged<ForumComment>>({ url: urls.comments, data: { id, page } }), {
    read: (comment) => ({ ...withTime(comment), children: comment.children?.map(withTime) }),
  })
  const praises = ref<Praise[]>([])

  async function loadItem() {
    failed.value = false
    try {
      const found = await recordOf($ajax<ForumItem>({ url: urls.details, data: { id } }, false))
      item.value = found && withTime(found)
    } finally {
      // Judged by what is there to show: a reload that throws leaves the old item and no failure,
      // while an empty answer clears the item and sets it.
      failed.value = !item.value
    }
    if (item.value) shareCounts(item.value)
  }

  // Asks for the first page only; an answer without rows gives an empty list.
  const askPraises = latest(() => $ajax<(Rows<Praise> & { total?: number }) | null>({ url: urls.praises, data: { id, page: 1 } }, false))
  async function loadPraises() {
    const { data } = await askPraises()
    praises.value = (data?.data ?? []).map((praise) => ({ ...praise, praise_time: formatTime(praise.praise_time) }))
  }

  /** The thread page above this one works on the same records; a page that comes back puts its own in place. */
  function publish() {
    const { friend_store } = $store
    if (kind === 'bbs') $store.commit('set_details', item.value as ForumPost | null)
    else $store.commit('set_hot_details', item.value as ForumArticle | null)
    friend_store.allComments = comments.rows.value
  }
  // Fires when the item or the rows are replaced, not on changes inside them. Below another page
  // it stays silent, so as not to overwrite the records in use there; `onShow` catches up later.
  watch([item, comments.rows], () => isTop.value && publish())
  onShow(publish)
  // A function, since the item is still null during setup. An item without `fid` has nobody to
  // follow here and gives an empty list.
  useFollowedCounts(() => (item.value && 'fid' in item.value ? [item.value] : []))

  return { item, failed, comments, praises, loadItem, loadPraises }
}
