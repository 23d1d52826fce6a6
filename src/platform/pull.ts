/*
 * Turns touches on a scrolling element into a pull distance and a refresh state that the caller
 * can draw. A touch at the very top sets a starting point, moves turn the way down into a damped
 * distance, and the release lets it fall back to 0 or runs the refresh. The starting point also
 * marks that a gesture is being followed: without it, moves and releases do nothing.
 */
import { ref, watch, type Ref } from 'vue'

const threshold = 60

/** The pull-down gesture of a scrolling element: how far it is pulled, and whether a refresh runs. */
export function usePull(scroller: Ref<HTMLElement | null>, enabled: boolean, refresh: () => Promise<unknown>) {
  const distance = ref(0)
  const refreshing = ref(false)
  let start: { x: number; y: number } | null = null

  function begin({ touches: [touch] }: TouchEvent) {
    const ready = !refreshing.value && touch && scroller.value!.scrollTop <= 0
    start = ready ? { x: touch.clientX, y: touch.clientY } : null
  }

  function move(event: TouchEvent) {
    const touch = event.touches[0]
    if (!start || !touch) return
    const down = touch.clientY - start.y
    const sideways = Math.abs(touch.clientX - start.x)
    // Until the pull has begun, the move must go 4 px down and no further sideways than down; 9 px
    // sideways with 5 px down gives the gesture up until the next touch.
    if (!distance.value && (down < 4 || sideways > down)) {
      if (down < -4 || sideways > 8) start = null
      return
    }
    if (event.cancelable) event.preventDefault()
    // 100 px of finger give 45, which falls back on release; from about 134 px the 60 is reached,
    // and 96 is the most.
    distance.value = Math.max(0, Math.min(down * 0.45, threshold * 1.6))
  }

  async function end() {
    if (!start) return
    start = null
    if (distance.value < threshold) {
      distance.value = 0
      return
    }
    distance.value = threshold
    refreshing.value = true
    try {
      await refresh()
    } finally {
      refreshing.value = false
      distance.value = 0
    }
  }

  watch(scroller, (element, _, cleanUp) => {
    // Listening for moves makes a page scroll less smoothly.
    if (!element || !enabled) return
    const events = { touchstart: begin, touchmove: move, touchend: end, touchcancel: end } as Record<string, (event: never) => void>
    for (const [name, handler] of Object.entries(events)) {
      // Only the move handler calls preventDefault, which a passive listener can't do.
      element.addEventListener(name, handler as EventListener, { passive: name !== 'touchmove' })
    }
    cleanUp(() => {
      for (const [name, handler] of Object.entries(events)) element.removeEventListener(name, handler as EventListener)
    })
  })

  return { distance, refreshing }
}
