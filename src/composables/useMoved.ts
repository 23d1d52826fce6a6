import { ref, watch } from 'vue'
import { usePage } from '../platform/pages'
import type { PagedRows } from './usePagedList'

/**
 * `moved` is true for a moment after the cards of a list have moved under the finger: a tap in it is meant for another
 * one, and the page lets it do nothing. `follow` watches the rows of a list; `move` tells of what else moves the cards.
 */
export function useMoved() {
  const { after } = usePage()
  const moved = ref(false)
  let settle = () => {}

  function move() {
    moved.value = true
    settle()
    settle = after(500, () => (moved.value = false))
  }

  function follow<Row>({ rows, keyOf }: Pick<PagedRows<Row>, 'rows' | 'keyOf'>) {
    watch(rows, (now, before) => {
      if (!before.every((row, index) => index in now && keyOf(now[index]!, index) === keyOf(row, index))) move()
    })
  }

  return { moved, move, follow }
}
