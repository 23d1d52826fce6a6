import { inject, nextTick, onScopeDispose, watch, type Ref } from 'vue'
import { pageKey } from '../../platform/pages'

/**
 * A list whose newest rows stand at its end, such as a chat. While the reader is at the end, the page stays there,
 * whatever changes the room: a new row, a picture that has come, the keyboard. A reader who has scrolled up keeps
 * what is on screen, also when older rows come in above it.
 *
 *   const list = useTemplateRef<HTMLElement>('list')   // its children are the rows, or blocks of rows (data-block)
 *   const { toEnd } = useEndList(list)                 // toEnd() after the user has sent something
 */
export function useEndList(list: Ref<HTMLElement | null>) {
  const page = inject(pageKey)!
  let atEnd = true
  /** Where the page stood last. Only a reader moves it up; rows that come at the same time only make it longer. */
  let lastTop = 0
  /** The first row on screen, and its place in the list, which only changes with what stands above it. */
  let held: { row: Element; place: number } | null = null

  const topOf = (row: Element) => row.getBoundingClientRect().top - page.scroller!.getBoundingClientRect().top
  const placeOf = (row: Element) => topOf(row) - topOf(list.value!)

  function firstOnScreen(rows: HTMLCollection): Element | undefined {
    let [from, to] = [0, rows.length]
    while (from < to) {
      const middle = (from + to) >> 1
      const row = rows[middle]!
      if (topOf(row) + row.clientHeight > 0) to = middle
      else from = middle + 1
    }
    const found = rows[from]
    return found?.matches('[data-block]') ? firstOnScreen(found.children) : found
  }

  /** Moves the page, which the reader has left at `top`, as far as the held row has moved in the list. */
  function followRow(top: number) {
    if (!held?.row.isConnected) return
    const place = placeOf(held.row)
    if (place !== held.place) page.scroller!.scrollTop = top + place - held.place
    held.place = place
  }

  function onScroll() {
    // The reader may scroll on before the observer has told of new rows.
    followRow(page.scroller!.scrollTop)
    const { scrollHeight, scrollTop, clientHeight } = page.scroller!
    atEnd = scrollHeight - scrollTop - clientHeight < 30 || (atEnd && scrollTop >= lastTop)
    lastTop = scrollTop
    const row = atEnd || !list.value ? undefined : firstOnScreen(list.value.children)
    held = row ? { row, place: placeOf(row) } : null
  }

  function keepPlace() {
    const scroller = page.scroller
    if (!scroller) return
    if (atEnd) scroller.scrollTop = scroller.scrollHeight
    // Where the list has become shorter, the browser may have moved the page by itself.
    else followRow(lastTop)
    lastTop = scroller.scrollTop
  }

  // Both report before the new sizes are painted, so nothing is seen to jump.
  const sizes = new ResizeObserver(keepPlace)
  watch([() => page.scroller, list], ([scroller, element], _, cleanUp) => {
    if (!scroller || !element) return
    // Not every browser holds the place by itself, and two of them would move it twice.
    scroller.style.overflowAnchor = 'none'
    sizes.observe(scroller)
    // What stands under the list, such as an open panel, takes room too.
    sizes.observe(element.parentElement!)
    scroller.addEventListener('scroll', onScroll, { passive: true })
    cleanUp(() => {
      sizes.disconnect()
      scroller.removeEventListener('scroll', onScroll)
    })
  })
  onScopeDispose(() => sizes.disconnect())

  async function toEnd() {
    atEnd = true
    held = null
    await nextTick()
    keepPlace()
  }

  return { toEnd }
}
