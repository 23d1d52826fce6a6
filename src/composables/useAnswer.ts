import { ref, shallowRef } from 'vue'
import { RequestFailed } from '../common'
import { latest } from '../common/once'
import { usePage } from '../platform/pages'

/**
 * What a page shows of one answer: a record, or a list that comes whole. It loads at once, and again with `load`; with
 * `fresh` it loads whenever the page shows, with `idle` only by `load`. When there is nothing to show, `failed` asks for
 * another try; after a later failure the old answer stays.
 *
 *   const { answer: item, failed, load } = useAnswer(() => recordOf($ajax<RepairItem>({ url, data: { id } })))
 *
 *   <div v-if="item">…</div>
 *   <LoadFailed v-else-if="failed" @retry="load" />
 */
export function useAnswer<T>(ask: () => Promise<T | null>, { fresh = false, idle = false } = {}) {
  const answer = shallowRef<T | null>(null)
  const failed = ref(false)
  const newest = latest(ask)

  async function load() {
    failed.value = false
    try {
      answer.value = await newest()
      failed.value = answer.value === null
    } catch (failure) {
      // An answer that a newer load has overtaken decides nothing.
      if (failure instanceof RequestFailed) failed.value = answer.value === null
      throw failure
    }
  }
  if (fresh) usePage().onShow(load)
  else if (!idle) void load()
  return { answer, failed, load }
}
