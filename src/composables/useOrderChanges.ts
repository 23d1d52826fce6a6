import { nextTick, watch } from 'vue'
import { $store } from '../common'
import type { OrderFlag } from '../estate/notices'

export type { OrderFlag }

/**
 * Runs whenever a page or a live notice says that orders of a kind have changed, by setting `$store.life_store[flag]` to true. The flag
 * goes down as soon as all pages have seen it, so that the next change counts again.
 */
export function useOrderChanges(flag: OrderFlag, changed: () => unknown) {
  const { life_store } = $store
  watch(
    () => life_store[flag],
    (raised, before) => {
      if (!raised) return
      void nextTick(() => (life_store[flag] = false))
      // What was raised before this page opened is in what it loads anyway.
      if (before !== undefined) void changed()
    },
    { immediate: true },
  )
}
