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
  /** The load under way that counts; the reply of an older one is dropped. */
  let running: symbol | null = null

  const keyOf = (row: Row, index: number) => ((row as Record<string, unknown> | null)?.[id] ?? index) as PropertyKey

  /** A record that was added meanwhile pushes the last row into the next page, where it comes again. */
  function appended(found: Row[]) {
    const known = new Set(rows.value.map(keyOf))
    return [...rows.value, ...found.filter((row, index) => !known.has(keyOf(row, rows.value.length + index)))]
  }

  /** What stands behind a first page that has come anew. */
  function behind(found: Row[]) {
    const last = rows.value.findLastIndex((row, index) => found.length && keyOf(row, index) === keyOf(found.at(-1)!, -1))
    return last < 0 ? [] : rows.value.slice(last + 1)
  }

  async function fetchPage(next: number, keep = false) {
    const mine = (running = Symbol())
    const before = removed
    failed.value = false
    loading.value = true
    try {
      const found = await rowsOf(load(paging === 'offset' ? (next === 1 ? 0 : rows.value.length) : next), paging)
      if (running !== mine) return
      const added = found.rows.map((row) => read(row))
      const kept = keep ? behind(added) : []
      rows.value = next === 1 ? [...added, ...kept] : appended(added)
      answered.value = true
      if (kept.length) return
      more.value = found.more
      // An empty page at the end only tells that the one before it was the last.
      if (next === 1 || found.rows.length || found.more) page.value = next
      if (next === 1) size = Math.max(1, found.rows.length)
      settled = before
    } catch (failure) {
      // After a refresh that failed, the old rows go on as before.
      if (running === mine) failed.value = next > 1 || !rows.value.length
      throw failure
    } finally {
      if (running === mine) {
        running = null
        loading.value = false
      }
    }
  }

  /**
   * Loads page 1 anew. After a change of tab, `clear` takes the old rows off the screen at once; under a reader who has
   * scrolled on, `keep` leaves the rows behind page 1.
   */
  async function reload({ clear = false, keep = false } = {}) {
    if (clear) {
      rows.value = []
      answered.value = more.value = false
    }
    await fetchPage(1, keep)
  }

  /** The server has moved others up into the place of the rows that were taken out, so the next unseen one stands earlier. */
  const nextPage = () => (removed > settled ? Math.min(page.value, Math.floor(rows.value.length / size)) : page.value) + 1

  async function loadMore() {
    if (more.value && !running) await fetchPage(nextPage())
  }

  /** Takes a row out that the server's list has no more. */
  function remove(row: Row) {
    const others = rows.value.filter((other) => keyOf(other, -1) !== keyOf(row, -1))
    removed += rows.value.length - others.length
    rows.value = others
  }

  /** Asks again for the page that failed. */
  const retry = () => (rows.value.length ? loadMore() : reload())

  usePage().onPullDown(() => active() && reload())
  // The reply that a closed tab still waits for is dropped, and nothing more is loaded for it.
  onScopeDispose(() => (running = Symbol()))

  /** True for a list without rows, and not while some are awaited. */
  const empty = computed(() => answered.value && rows.value.length === 0 && !more.value)
  /** True while the first rows are on their way. */
  const awaited = computed(() => loading.value && !answered.value)
  /** True after the last of several pages. */
  const ended = computed(() => page.value > 1 && !more.value && rows.value.length > 0)
  return { rows, empty, awaited, more, failed, ended, keyOf, reload, loadMore, retry, remove }
}

export type PagedRows<Row> = ReturnType<typeof usePagedList<Row>>
