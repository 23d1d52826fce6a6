import { ref, watch } from 'vue'
import { $ajax, $api, $store } from '../../common'
import { sameId } from '../../common/ids'
import { rowsOf } from '../../common/lists'
import { formatTime } from '../../common/time'
import type { Article, Banner, Notice, Vote } from '../../types/community'
import type { Paged } from '../../types/lists'
import { getRows, useBlocks } from './blocks'

/** What is new in the current estate, as the blocks of the home tab. A block without rows yet is still loading. */
export function useNews() {
  const { home_store, user_store } = $store
  const { fill, hasFailed, retry } = useBlocks()
  const swiperList = ref<Banner[]>()
  const noticeList = ref<Notice[]>()
  const voteList = ref<Vote[]>()
  const articleList = ref<Article[]>()

  async function getLatest<Row extends { created_at: number | string }>(url: string, count: number) {
    const { rows } = await rowsOf($ajax<Paged<Row>>({ url }, false))
    return rows.slice(0, count).map((row) => ({ ...row, created_at: formatTime(row.created_at) }))
  }

  function loadVotes() {
    home_store.is_refresh_vote_list = false
    void fill(voteList, () => getLatest<Vote>($api.getVoteList, 2))
  }

  function load() {
    void $store.dispatch('is_show_discount')
    void $store.dispatch('get_payment_discount')
    void fill(swiperList, () => getRows<Banner>($api.getBanner, { type: 1 }))
    void fill(noticeList, () => getRows<Notice>($api.getNotice))
    loadVotes()
    void fill(articleList, () => getLatest<Article>($api.getArticleList, 5))
  }
  load()
  watch([() => user_store.changeHouse, () => user_store.userInfo.housing?.hid], ([, hid], [, before]) => {
    if (hid === undefined) return
    // What another estate tells is no news here.
    if (!sameId(hid, before)) for (const block of [swiperList, noticeList, voteList, articleList]) block.value = undefined
    load()
  })
  watch(
    () => home_store.is_refresh_vote_list,
    (voted) => voted && loadVotes(),
  )

  return { swiperList, noticeList, voteList, articleList, hasFailed, retry }
}
