import { onScopeDispose, ref } from 'vue'
import { actionSheet } from '../platform/overlays'

const needed = 1000

/** Until the next touch or key every tap is that of the finger that still lies there, wherever it lifts. */
function ignoreFinger() {
  const ignore = (event: Event) => event.stopPropagation()
  const next = new AbortController()
  addEventListener('click', ignore, { capture: true, signal: next.signal })
  for (const type of ['pointerdown', 'keydown']) addEventListener(type, () => next.abort(), { capture: true, signal: next.signal })
}

/**
 * The menu of a row that is held down for a second.
 *
 *   const { pressed, press } = useLongPress(() => [['回复', reply], ['举报', report]])
 *   <article v-on="press" class="pressable" :class="{ pressed }">…</article>
 *
 * An empty menu means that this row has none. A touch that turns into a scroll ends the press, and the release after
 * the menu has opened taps nothing. `pressed` stays true until the menu has been answered.
 */
export function useLongPress(menu: () => [name: string, act: () => void][]) {
  const pressed = ref(false)
  let timer: ReturnType<typeof setTimeout> | undefined
  let opened = false

  function end() {
    clearTimeout(timer)
    if (!opened) pressed.value = false
  }

  function begin({ button }: PointerEvent) {
    end()
    opened = false
    const items = menu()
    if (button || !items.length) return
    pressed.value = true
    timer = setTimeout(async () => {
      opened = true
      ignoreFinger()
      const chosen = await actionSheet(items.map(([name]) => name))
      pressed.value = false
      items[chosen]?.[1]()
    }, needed)
  }

  onScopeDispose(() => clearTimeout(timer))

  return {
    pressed,
    press: {
      pointerdown: begin,
      pointerup: end,
      pointercancel: end,
      pointerleave: end,
      // The browser's own menu would end the touch halfway.
      contextmenu: (event: Event) => event.preventDefault(),
    },
  }
}
