import { nextTick, ref, type Ref } from 'vue'
import { usePage } from '../../platform/pages'

/**
 * Tabs under a head that scrolls away, changed by a tap or a swipe over their pages. Each keeps its place while the head
 * is out of sight; the others follow the head. The strip above the pages sticks, as high as the pages' CSS says.
 */
export function useTabs(pages: Readonly<Ref<HTMLElement | null>>, count: number) {
  const { scrollTop, scrollTo } = usePage()
  const current = ref(0)
  const places: number[] = []

  /** How far the page scrolls until the strip sticks. */
  function stuckAt() {
    const strip = pages.value!.previousElementSibling as HTMLElement
    return pages.value!.offsetTop - strip.offsetHeight - parseFloat(getComputedStyle(strip).top)
  }

  async function select(index: number) {
    if (index === current.value) return
    const [top, stuck] = [scrollTop(), stuckAt()]
    places[current.value] = top
    current.value = index
    await nextTick()
    if (top >= stuck) scrollTo(Math.max(stuck, places[index] ?? 0))
  }

  let start: Touch | undefined
  const swipe = {
    touchstart: ({ touches }: TouchEvent) => void (start = touches.length === 1 ? touches[0] : undefined),
    touchend({ changedTouches: [end] }: TouchEvent) {
      if (!start || !end) return
      const [x, y] = [end.clientX - start.clientX, end.clientY - start.clientY]
      const next = current.value - Math.sign(x)
      if (Math.abs(x) > 60 && Math.abs(x) > 2 * Math.abs(y) && next >= 0 && next < count) void select(next)
    },
  }

  return { current, select, stuckAt, swipe }
}
