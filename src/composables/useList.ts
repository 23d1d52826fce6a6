import { ref, shallowRef } from 'vue'
import { latest } from '../common/once'
import { RequestFailed } from '../common'

/**
 * A list that comes whole, and loads at once. `rows` is undefined until it has come; `failed` says that it didn't, so
 * that the page offers another try (`LoadFailed`). After a later failure the rows stay.
 *
 *   const { rows, failed, load } = useList(() => listOf($ajax<BoundUnit[]>({ url: $api.carportList }, false)))
 */
export function useList<Row>(ask: () => Promise<Row[]>) {
  const rows = shallowRef<Row[]>()
  const failed = ref(false)
  const newest = latest(ask)

  async function load() {
    failed.value = false
    try {
      rows.value = await newest()
    } catch (failure) {
      // An answer that a newer load has overtaken decides nothing.
      if (failure instanceof RequestFailed) failed.value = !rows.value
      throw failure
    }
  }
  void load()
  return { rows, failed, load }
}
