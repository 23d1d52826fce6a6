import { computed, onScopeDispose, ref, type Ref } from 'vue'
import type { Reply } from '../common'
import { rowsOf, type Paging } from '../common/lists'
import { usePage } from '../platform/pages'
import type { Paged } from '../types/lists'

interface Options<Row> {
  /** The field that tells one row from another, when it isn't `id`. */
  id?: keyof Row & string
  /** For one of several lists on a page: whether it is the one on screen, which pulling down means. */
  active?: () => boolean
  /** What each row becomes before it is shown, such as `withTime`. */
  read?: (row: Row) => Row
  /** How the list tells its end; with `offset`, `load` gets the number of rows before the page. */
  paging?: Paging
}

/**
 * A list that the server hands out by pages: pulling down starts again from page 1. `components/PagedList` draws it,
 * and brings the next page when its end comes into view, whether the page scrolls or something in it:
 *
 *   const list = usePagedList<Notice>((page) => $ajax({ url: $api.getNotice, data: { page } }))
 *   void list.reload()
 *
 *   <PagedList v-slot="{ row }" :list="list"><NoticeCard :notice="row" /></PagedList>
 */
export function usePagedList<Row>(load: (page: number) => Promise<Reply<Paged<Row>>>, options: Options<Row> = {}) {
  const { id = 'id', active = () => true, read = (row) => row, paging = 'named' } = options
  const rows = ref([]) as Ref<Row[]>
  const answered = ref(false)
  const more = ref(false)
  /** The page that is wanted next didn't come. */
  const failed = ref(false)
  const loading = ref(false)
  const page = ref(0)
  /** How many rows the server puts on a page. */
  let size = 1
  /** How many rows have been taken out; and how many had been when the last page was asked for. */
  let removed = 0
  let settled = 0
  /** The rows taken out since the last load began, whose answer may be older and still have them. */
  const gone = new Set<PropertyKey>()
  /** The load under way that counts; the reply of an older one is dropped. */
  let running: symbol | null = null

  const keyOf = (row: Row, index: number) => ((row as Record<string, unknown> | null)?.[id] ?? index) as PropertyKey

  /** Others come and go meanwhile, which moves a row to another page, where it comes again. */
  function merged(before: Row[], found: Row[]) {
    const all = [...before, ...found].map((row, index) => [keyOf(row, index), row] as const)
    return [...new Map(all.filter(([key]) => !gone.has(key))).values()]
  }

  /** Reads pages and then shows them all at once. The rows of page 1 take the place of all that were there. */
  async function fetchPages(first: number, last = first) {
    const mine = (running = Symbol())
    const before = removed
    const start = first === 1 ? 0 : rows.value.length
    const found: Row[] = []
    let reached = page.value
    let others: boolean
    let next = first
    gone.clear()
    failed.value = false
    loading.value = true
    try {
      do {
        const answer = await rowsOf(load(paging === 'offset' ? start + found.length : next), paging)
        if (running !== mine) return
        found.push(...answer.rows.map((row) => read(row)))
        if (next === 1) size = Math.max(1, found.length)
        // An empty page at the end only tells that the one before it was the last.
        if (next === 1 || answer.rows.length || answer.more) reached = next
        others = answer.more
      } while (others && next++ < last)
      rows.value = merged(first === 1 ? [] : rows.value, found)
      answered.value = true
      more.value = others
      page.value = reached
      settled = before
    } catch (failure) {
      // After a refresh that failed, the old rows stay; it may have overtaken the page that is to follow them.
      if (running === mine) failed.value = more.value || !rows.value.length
      throw failure
    } finally {
      if (running === mine) {
        running = null
        loading.value = false
      }
    }
  }

  /**
   * Reads all pages on screen anew, so that a reader who has scrolled on stays there. After a change of tab, `clear` takes
   * the old rows off the screen at once and starts again from page 1.
   */
  async function reload({ clear = false } = {}) {
    if (clear) {
      rows.value = []
      answered.value = more.value = false
      page.value = 0
    }
    await fetchPages(1, page.value)
  }

  /** Starts again from page 1, for a reader who is at the top or goes there. */
  const restart = () => fetchPages(1)

  /** The server has moved others up into the place of the rows that were taken out, so the next unseen one stands earlier. */
  const nextPage = () => (removed > settled ? Math.min(page.value, Math.floor(rows.value.length / size)) : page.value) + 1

  async function loadMore() {
    if (more.value && !running) await fetchPages(nextPage())
  }

  /** Takes a row out that the server's list has no more. */
  function remove(row: Row) {
    gone.add(keyOf(row, -1))
    const others = rows.value.filter((other) => keyOf(other, -1) !== keyOf(row, -1))
    removed += rows.value.length - others.length
    rows.value = others
  }

  /** Asks again for the page that failed. */
  const retry = () => (rows.value.length ? loadMore() : reload())

  usePage().onPullDown(() => active() && restart())
  // The reply that a closed tab still waits for is dropped, and nothing more is loaded for it.
  onScopeDispose(() => (running = Symbol()))

  /** True for a list without rows, and not while some are awaited. */
  const empty = computed(() => answered.value && rows.value.length === 0 && !more.value)
  /** True while the first rows are on their way. */
  const awaited = computed(() => loading.value && !answered.value)
  /** True after the last of several pages. */
  const ended = computed(() => page.value > 1 && !more.value && rows.value.length > 0)
  return { rows, empty, awaited, more, failed, ended, keyOf, reload, restart, loadMore, retry, remove }
}

export type PagedRows<Row> = ReturnType<typeof usePagedList<Row>>
