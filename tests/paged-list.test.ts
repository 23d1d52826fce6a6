/*
 * Puts `usePagedList` and `PagedList` through scrolling, refreshes, failures, late replies and
 * removed rows. The tests mount small pages with a `load` of their own in place of a server.
 * `openList` holds requests back until they are answered, so replies can come in any order, while
 * `openDrawn` hands out a prepared sequence by itself. Which pages were asked for, and in what
 * order, is the main evidence beside the rows and flags of the list. Loading depends on what is in
 * view, so a step has to settle before the next one is judged.
 */
import { expect, test, vi } from 'vitest'
import { computed, h, ref, type Component, type VNode } from 'vue'
import PagedList from '../src/components/frame/PagedList.vue'
import { usePagedList, type PagedRows } from '../src/composables/usePagedList'
import { Quiet } from '../src/common/quiet'
import { RequestFailed, type Reply } from '../src/common'
import { run, topPage } from '../src/platform/pages'
import type { Rows } from '../src/types/lists'
import { launchWith } from './launch'

/**
 * The data may be null, since a server can answer with success and send no list.
 */
type Answer = Reply<Rows<string> | null>
const drawn = <Row>(list: PagedRows<Row>, row: (props: { row: Row }) => VNode) => h(PagedList as unknown as Component, { list }, { default: row })
// Pages keep their code once it has loaded, so each has its own name.
let pages = 0

/** A page with a paged list, whose requests wait until the test answers them. Its rows are `height` px high. */
async function openList(height = 300) {
  // Requests stay in here after their answer, so a test can still reach an older one and let its
  // reply come last.
  const asked: { page: number; answer: (rows: string[] | null, more?: boolean) => void; fail: () => void }[] = []
  const load = (page: number) =>
    new Promise<Answer>((resolve, reject) => {
      // `rows &&` turns only null into missing data; an empty array is truthy and is sent as a
      // page without rows. `more` decides whether a next page is named.
      const answer = (rows: string[] | null, more = false) =>
        resolve({ status: 200, message: '', data: rows && { data: rows, next_page_url: more ? '/next' : null } })
      asked.push({ page, answer, fail: () => reject(new Quiet('no network')) })
    })

  // Set when the component is set up. The wait for the first request below guarantees that this
  // has happened before `list` is handed out.
  let list!: ReturnType<typeof usePagedList<string>>
  const shown = ref(true)
  const List = {
    setup() {
      list = usePagedList<string>(load)
      void list.reload()
      return (): VNode => drawn(list, ({ row }) => h('p', { style: { height: `${height}px` } }, row))
    },
  }
  // Setting `shown` to false unmounts the list while its page stays open, as closing a tab does.
  await launchWith({ [`list${++pages}`]: () => () => shown.value && h(List) })
  await vi.waitFor(() => expect(asked).toHaveLength(1))

  /** The page has drawn its rows, and every observer knows what is in view: they are told in the order in which they came. */
  const settle = async () => {
    // A frame's callback runs before that frame is laid out, so the second one makes sure that a
    // whole frame has passed.
    for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame)
    await new Promise<void>((resolve) => {
      const observer = new IntersectionObserver(() => {
        observer.disconnect()
        resolve()
      })
      observer.observe(document.body)
    })
  }
  const scroll = async (top: number) => {
    topPage()!.scroller!.scrollTop = top
    await settle()
  }
  return {
    asked,
    list,
    shown,
    settle,
    scroll,
    /** Waits until these pages have been asked for, and no others. */
    asks: (pages: number[]) => vi.waitFor(() => expect(asked.map(({ page }) => page)).toEqual(pages)),
    /** Answers the newest request. */
    answer: async (rows: string[] | null, more = false) => {
      asked.at(-1)!.answer(rows, more)
      await settle()
    },
    fail: async () => {
      asked.at(-1)!.fail()
      await settle()
    },
    pullDown: () => void run(topPage()!, 'pullDown'),
  }
}

const ten = (name: string) => Array.from({ length: 10 }, (_, index) => `${name}${index}`)
/**
 * Beyond the end of these lists; the browser stops at the real bottom.
 */
const bottom = 1e6

test('reaching the bottom asks for one page at a time, and a page that failed is asked for again', async () => {
  const { answer, fail, list, asks, scroll } = await openList()
  // Ten rows of 300 px put the end far out of view, so page 2 waits for a scroll.
  await answer(ten('a'), true)
  await asks([1])

  // Leaving the bottom and coming back while page 2 is on its way must not ask for it twice.
  await scroll(bottom)
  await scroll(0)
  await scroll(bottom)
  await asks([1, 2])
  await fail()
  expect(list.rows.value).toEqual(ten('a'))

  // The end has to leave the view and return to trigger another request, which names page 2 again
  // and not page 3.
  await scroll(0)
  await scroll(bottom)
  await asks([1, 2, 2])
  await answer(ten('b'), true)
  expect(list.rows.value).toEqual([...ten('a'), ...ten('b')])

  await scroll(bottom)
  // No next page is named here, so the last scroll asks for nothing and 10 + 10 + 1 rows remain.
  await answer(['c'])
  await scroll(0)
  await scroll(bottom)
  await asks([1, 2, 2, 3])
  expect(list.rows.value).toHaveLength(21)
})

test('a list has the placeholder unless its page wants none', async () => {
  const list = () => usePagedList<string>(async () => ({ status: 200, message: '', data: null }))
  const draw = (slots: object) => () => {
    const rows = list()
    void rows.reload()
    // The `b` appears when the list counts as empty. Waiting for both shows that the second has no
    // placeholder by choice of its slot, not because it is still loading.
    return () =>
      h('div', { class: 'list' }, [rows.empty.value && h('b'), h(PagedList as unknown as Component, { list: rows }, { default: () => h('p'), ...slots })])
  }
  await launchWith({ bare: () => () => [h({ setup: draw({}) }), h({ setup: draw({ empty: () => [] }) })] })
  await vi.waitFor(() => expect(document.querySelectorAll('.list b')).toHaveLength(2))
  expect([...document.querySelectorAll('.list')].map((each) => each.querySelectorAll('.no-data').length)).toEqual([1, 0])
})

test('a refresh that fails keeps the rows and goes on after them; one that succeeds starts again from page 1', async () => {
  const { answer, fail, list, asks, pullDown, scroll } = await openList()
  await answer(ten('a'), true)
  await scroll(bottom)
  await answer(ten('b'), true)
  pullDown()
  await fail()
  expect(list.rows.value).toHaveLength(20)
  await scroll(bottom)
  // After the failed refresh the list goes on with page 3, as its 20 rows are still those of pages
  // 1 and 2.
  await asks([1, 2, 1, 3])

  // The refresh overtakes page 3, whose late reply must not land among the new rows.
  pullDown()
  await answer(ten('new'), true)
  expect(list.rows.value).toEqual(ten('new'))
  await scroll(0)
  await scroll(bottom)
  // Page 3 was never answered, yet the count starts afresh: after the new page 1 comes page 2.
  await asks([1, 2, 1, 3, 1, 2])
})

test('a refresh that fails while the next page is missing still offers to ask for it', async () => {
  // One row of 20 px leaves the end in view, so page 2 is asked for without a scroll.
  const { answer, fail, list, asks, settle, pullDown } = await openList(20)
  await answer(['a'], true)
  await asks([1, 2])
  // It overtakes page 2, for which nothing would ask again: the end of the list stays in view.
  pullDown()
  await fail()
  expect([list.rows.value, list.failed.value]).toEqual([['a'], true])
  // The retry asks for the missing page 2, not for the refresh that failed.
  void list.retry()
  await settle()
  await asks([1, 2, 1, 2])
})

test('only the newest load counts, whichever reply comes first', async () => {
  const { asked, answer, fail, list, settle, pullDown } = await openList()
  // The opening load is still waiting as `asked[0]`. Its reply comes after this one and must
  // change neither the rows nor `more`.
  void list.reload({ clear: true })
  await answer(ten('second tab'))
  asked[0]!.answer(ten('first tab'), true)
  await settle()
  expect([list.rows.value, list.more.value]).toEqual([ten('second tab'), false])

  // Two refreshes are under way as `asked[2]` and `asked[3]`. The newer one fails, and the empty
  // reply to the older must not clear the rows even so.
  pullDown()
  pullDown()
  await fail()
  asked[2]!.answer([])
  await settle()
  expect(list.rows.value).toEqual(ten('second tab'))
})

test.each([
  ['no rows', []],
  ['no data', null],
])('the list counts as empty after an answer with %s, and at no other time', async (_, rows) => {
  const { answer, fail, list, pullDown } = await openList()
  expect(list.empty.value).toBe(false)
  await fail()
  // A failure leaves no rows either, but it doesn't say that there are none.
  expect(list.empty.value).toBe(false)
  pullDown()
  await answer(ten('a'))
  expect(list.empty.value).toBe(false)
  pullDown()
  await answer(rows)
  expect([list.empty.value, list.rows.value]).toEqual([true, []])
  // Clearing takes the rows away at once. Until an answer confirms it, the list is loading and not
  // empty.
  void list.reload({ clear: true })
  expect(list.empty.value).toBe(false)
  await fail()
  expect(list.empty.value).toBe(false)
})

test('rows that leave the screen half empty bring the next page with them, until their tab closes', async () => {
  const { answer, list, asks, shown } = await openList(20)
  await answer(['a'], true)
  await asks([1, 2])
  await answer(['b'], true)
  await asks([1, 2, 3])
  // Page 3 is still on its way. Its reply names a further page, but a closed list must neither
  // take the row `c` nor ask for page 4.
  shown.value = false
  await answer(['c'], true)
  await asks([1, 2, 3])
  expect(list.rows.value).toEqual(['a', 'b'])
})

/** The same list with records that the server hands out as `answers` says, one after another. */
async function openDrawn(answers: unknown[]) {
  const asked: number[] = []
  const load = async (page: number) => {
    asked.push(page)
    // Takes the answers off the caller's array one by one, whatever page is asked for, so their
    // order has to match the order of the requests.
    const data = answers.shift()
    // A failure has no reply and can be tried again; a refusal carries the server's reply, which
    // here marks the end of the list.
    if (data === 'failure') throw new RequestFailed()
    if (data === 'refusal') throw new RequestFailed({ status: 400, message: '没有数据', data: [] })
    return { status: 200, message: '', data: data as Record<'id', number>[] }
  }
  const List = {
    setup() {
      const list = usePagedList(load)
      void list.reload()
      return () => drawn(list, ({ row }) => h('article', `第${row.id}条`))
    },
  }
  const screen = await launchWith({ [`list${++pages}`]: () => () => h(List) })
  const articles = () =>
    screen
      .getByRole('article')
      .elements()
      .map((element) => element.textContent)
  return { asked, screen, articles }
}

// Four ways to learn that a list has ended. Only the first saves a request; the others need page 3
// to find out. In the last one, row 1 comes twice and must be drawn once, so the same two articles
// are expected throughout.
test.each<[string, unknown[], number[]]>([
  [
    'names the next page',
    [
      { data: [{ id: 1 }], next_page_url: '/2' },
      { data: [{ id: 2 }], next_page_url: null },
    ],
    [1, 2],
  ],
  ['sends plain rows until a page is empty', [[{ id: 1 }], [{ id: 2 }], []], [1, 2, 3]],
  ['refuses the page after the last one', [[{ id: 1 }], [{ id: 2 }], 'refusal'], [1, 2, 3]],
  ['repeats a row that was pushed into the next page', [[{ id: 1 }], [{ id: 1 }, { id: 2 }], []], [1, 2, 3]],
])('a list ends where the server %s', async (_, answers, pagesAsked) => {
  const { asked, articles, screen } = await openDrawn(answers)
  await expect.element(screen.getByText('没有更多了')).toBeVisible()
  expect(articles()).toEqual(['第1条', '第2条'])
  expect(asked).toEqual(pagesAsked)
})

test('a list that fails offers another try, for its first page and for a later one', async () => {
  // Page 1 fails and is tried again, then page 2 does the same, and the empty page 3 ends the
  // list. So few rows leave the end in view, and no scroll is needed.
  const { asked, articles, screen } = await openDrawn(['failure', [{ id: 1 }], 'failure', [{ id: 2 }], []])
  await screen.getByRole('button', { name: '重新加载' }).click()
  await expect.element(screen.getByRole('article')).toHaveTextContent('第1条')
  await screen.getByRole('button', { name: '点此重试' }).click()
  await expect.element(screen.getByText('没有更多了')).toBeVisible()
  expect(articles()).toEqual(['第1条', '第2条'])
  expect(asked).toEqual([1, 1, 2, 2, 3])
})

test('an empty list says one thing: that there is nothing, or that it did not come', async () => {
  let list!: PagedRows<{ id: number }>
  const answers = [[{ id: 1 }], [{ id: 2 }], []]
  const load = async () => {
    const data = answers.shift()
    // An empty array is truthy and still answers. Only when the prepared answers have run out does
    // this fail, which the reload below relies on.
    if (!data) throw new RequestFailed()
    return { status: 200, message: '', data }
  }
  const List = {
    setup() {
      list = usePagedList(load)
      void list.reload()
      // A tab that shows none of the rows.
      const tab = { ...list, rows: computed(() => []), empty: computed(() => true) }
      // The tab shares the state of the real list and replaces only its rows and `empty`, so the
      // end of the list and the placeholder would apply together.
      return () => drawn(tab, () => h('i'))
    },
  }
  const screen = await launchWith({ [`list${++pages}`]: () => () => h(List) })
  await vi.waitFor(() => expect(list.rows.value).not.toEqual([]))
  while (list.more.value) await list.loadMore()
  await expect.element(screen.getByText('暂时没有相关数据')).toBeVisible()
  await expect.element(screen.getByText('没有更多了')).not.toBeInTheDocument()
  list.rows.value = []
  // `reload` passes the failure on to its caller; it is caught here so that the test can look at
  // the screen.
  await list.reload().catch(() => undefined)
  await expect.element(screen.getByRole('button', { name: '重新加载' })).toBeVisible()
  await expect.element(screen.getByText('暂时没有相关数据')).not.toBeInTheDocument()
})

test('no row is lost when some are deleted, and a refresh can leave the reader where they are', async () => {
  const stored = [1, 2, 3, 4, 5, 6, 7, 8, 9].map((id) => ({ id }))
  // Three to a page, cut from what is stored at that moment, so a deletion moves later rows
  // forward.
  const load = async (page: number) => ({ status: 200, message: '', data: stored.slice(page * 3 - 3, page * 3) })
  let list!: PagedRows<{ id: number }>
  const List = {
    setup() {
      list = usePagedList(load)
      void list.reload()
      return () => drawn(list, ({ row }) => h('p', { style: { height: '400px' } }, row.id))
    },
  }
  await launchWith({ [`list${++pages}`]: () => () => h(List) })
  const ids = () => list.rows.value.map(({ id }) => id)
  await vi.waitFor(() => expect(ids()).toEqual([1, 2, 3]))
  await list.loadMore()
  // Takes out ids 2 and 3. The server's page 3 now holds only 9, and asking for it would skip 7
  // and 8. Page 2 has to be asked for again; it gives 6, 7 and 8, of which 6 is already there.
  for (const _ of [1, 2]) list.remove(stored.splice(1, 1)[0]!)
  expect(ids()).toEqual([1, 4, 5, 6])
  await list.loadMore()
  expect(ids()).toEqual([1, 4, 5, 6, 7, 8])

  stored.unshift({ id: 0 })
  // A plain refresh brings back as many rows as the reader had: six, from two pages, now with 0 at
  // the top.
  await list.reload()
  expect(ids()).toEqual([0, 1, 4, 5, 6, 7])
  await list.loadMore()
  expect(ids()).toEqual([0, 1, 4, 5, 6, 7, 8, 9])

  // Somebody else takes one out further down, and one comes up to the top.
  stored.splice(5, 1)
  stored.unshift(...stored.splice(5, 1))
  // Not awaited yet, so that the removal of 4 falls between the request and its answer.
  const refreshed = list.reload()
  // What goes while the answer is on its way isn't brought back by it.
  list.remove({ id: 4 })
  await refreshed
  // Row 7 was deleted on the server and 8 moved to the front, while 4 is kept out although the
  // answer still holds it.
  expect(ids()).toEqual([8, 0, 1, 5, 6, 9])
})

test.each(['named', 'untilEmpty', 'offset'] as const)('whoever takes rows out of a list (%s) misses none of the others', async (paging) => {
  const waiting = Array.from({ length: 65 }, (_, index) => ({ id: index }))
  const seen = new Set<number>()
  let list!: PagedRows<{ id: number }>
  const load = async (page: number) => {
    // With `offset` the argument is the number of the first row wanted; otherwise it counts pages
    // of 20.
    const start = paging === 'offset' ? page : (page - 1) * 20
    const data = waiting.slice(start, start + 20)
    return { status: 200, message: '', data: paging === 'named' ? { data, next_page_url: waiting.length > start + 20 ? '/next' : null } : data }
  }
  const List = {
    setup() {
      list = usePagedList(load, { paging })
      // Draws nothing, so no end comes into view and the calls of `loadMore` below are the only
      // ones.
      return () => null
    },
  }
  await launchWith({ [`list${++pages}`]: List })
  await vi.waitFor(() => expect(list).toBeDefined())
  await list.reload()
  await list.loadMore()
  // Noted before the removal as well, since rows that are taken out must count as seen.
  const note = () => list.rows.value.forEach(({ id }) => seen.add(id))
  note()
  // `slice` copies the 25 rows, so removing them doesn't disturb the loop. Of the 40 loaded, 15
  // remain, and the server has moved up by 25.
  for (const row of list.rows.value.slice(5, 30)) {
    waiting.splice(waiting.indexOf(waiting.find(({ id }) => id === row.id)!), 1)
    list.remove(row)
  }
  // Only 25 rows are left to load, so six calls reach past the end, and those beyond it must add
  // nothing.
  for (let pages = 0; pages < 6; pages++) await list.loadMore()
  note()
  expect(seen.size).toBe(65)
  // The same ids in the server's order: nothing is missing, doubled or out of place.
  expect(list.rows.value.map(({ id }) => id)).toEqual(waiting.map(({ id }) => id))
})
