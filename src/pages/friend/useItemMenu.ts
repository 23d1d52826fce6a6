/*
 * Picks the icon at the right of the title bar and runs what a tap on it does. An article takes
 * precedence over a post: its tap toggles the favourite mark, while a post opens a one-entry menu
 * to delete or report it. An empty icon also disables the tap.
 */
import { computed, type Ref } from 'vue'
import { $ajax, $alert, $api, $store } from '../../common'
import { deletePost, isSet, toggle } from '../../estate/forum'
import { sameId } from '../../common/ids'
import { once } from '../../common/once'
import { raise } from '../../platform/events'
import { actionSheet } from '../../platform/overlays'
import { usePage } from '../../platform/pages'
import type { ForumArticle, ForumPost } from '../../types/forum'

/** What the title bar offers: the user's own post can be deleted, another one reported, an article kept among the favourites. */
export function useItemMenu(post: Ref<ForumPost | null>, article: Ref<ForumArticle | null>) {
  const { back, openPage } = usePage()
  const isOwn = computed(() => sameId(post.value?.uid, $store.user_store.userInfo.uid))

  // Another user's post with is_main 1 gets no menu; the user's own keeps it.
  const rightIcon = computed(() => {
    if (article.value) return isSet(article.value.is_like) ? 'icon-collection-active' : 'icon-collection'
    const isOfficial = Number(post.value?.is_main) === 1
    return post.value && (isOwn.value || !isOfficial) ? 'icon-more' : ''
  })

  const toggleFavourite = toggle<ForumArticle>(
    'hot',
    ({ is_like }) => isSet(is_like),
    (id) => $ajax({ url: $api.addCollect, method: 'POST', data: { id } }),
  )
  async function collect(shown: ForumArticle) {
    // Awaited before is_like changes, so a failed request leaves the icon as it was.
    const { message, marked } = await toggleFavourite(shown)
    $alert(message)
    shown.is_like = marked
  }

  async function openMenu(shown: ForumPost) {
    // A negative index ends it here; with a single entry, any other index means that entry.
    if ((await actionSheet([isOwn.value ? '删除' : '举报'])) < 0) return
    if (!isOwn.value) return openPage('/pages/friend/report', { type: 1, type_id: shown.fid })
    await deletePost(shown.fid)
    // Runs only after the deletion went through; a failure keeps the page open and raises no
    // event.
    raise('forumPostGone', shown)
    $store.friend_store.refreshFriendsList = true
    back()
  }

  const rightAction = once(async () => {
    if (!rightIcon.value) return
    if (article.value) await collect(article.value)
    else if (post.value) await openMenu(post.value)
  })

  return { rightIcon, rightAction }
}
