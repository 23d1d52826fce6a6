import { computed, nextTick, onScopeDispose, ref, type Ref } from 'vue'
import type { Reply } from '../common'
import { usePage } from '../platform/pages'
import type { Rows } from '../types/lists'

/**
 * A list that the server hands out by pages: pulling down starts again from page 1, reaching the bottom appends
 * the next page.
 *
 *   const { rows, empty, reload } = usePagedList<Notice>((page) => $ajax({ url: $api.getNotice, data: { page } }))
 */
export function usePagedList<Row>(load: (page: number) => Promise<Reply<Rows<Row> | null>>) {
  const rows = ref([]) as Ref<Row[]>
  const answered = ref(false)
  const more = ref(false)
  let page = 0
  /** The load under way that counts; the reply of an older one is dropped. */
  let running: symbol | null = null

  async function fetchPage(next: number) {
    const mine = (running = Symbol())
    try {
      const { data } = await load(next)
      if (running !== mine) return
      const found = data?.data ?? []
      rows.value = next === 1 ? found : [...rows.value, ...found]
      more.value = Boolean(data?.next_page_url)
      page = next
      answered.value = true
    } finally {
      if (running === mine) running = null
    }
    // Rows that don't fill the screen leave no bottom to reach.
    await nextTick()
    if (isAtEnd()) void loadMore()
  }

  /** Loads page 1 anew; after a change of tab, `clear` takes the old rows off the screen at once. */
  async function reload({ clear = false } = {}) {
    if (clear) {
      rows.value = []
      answered.value = more.value = false
    }
    await fetchPage(1)
  }

  async function loadMore() {
    if (more.value && !running) await fetchPage(page + 1)
  }

  const { onPullDown, onReachBottom, isAtEnd } = usePage()
  onPullDown(() => reload())
  onReachBottom(loadMore)
  // The reply that a closed tab still waits for is dropped, and nothing more is loaded for it.
  onScopeDispose(() => (running = Symbol()))

  /** True for an empty answer, and not while the first one is awaited. */
  const empty = computed(() => answered.value && rows.value.length === 0)
  return { rows, empty, more, reload, loadMore }
}
