import { computed, shallowReactive, watch, type Ref } from 'vue'
import { $ajax, $store } from '../../common'
import { listOf } from '../../common/lists'
import { usePage } from '../../platform/pages'

/** The blocks of one tab. Each loads by itself, and one that has failed tries again when the network is back, the page shows again, or by `retry`. */
export function useBlocks() {
  /** The load of each block that counts: a block may be asked for another estate meanwhile. */
  const running = new Map<Ref, symbol>()
  const failed = shallowReactive(new Map<Ref, () => Promise<void>>())

  /** Puts the rows into their block; one without rows counts as loading until they come. */
  async function fill<Row>(block: Ref<Row[] | undefined>, load: () => Promise<Row[]>) {
    const mine = Symbol()
    running.set(block, mine)
    failed.delete(block)
    if (!block.value?.length) block.value = undefined
    try {
      const rows = await load()
      if (running.get(block) === mine) block.value = rows
    } catch (failure) {
      if (running.get(block) !== mine) return
      block.value ??= []
      failed.set(block, () => fill(block, load))
      throw failure
    }
  }

  function retry() {
    for (const again of [...failed.values()]) void again()
  }
  watch(
    () => $store.user_store.hasNetwork,
    (lost) => !lost && retry(),
  )
  usePage().onShow(retry)
  return { fill, hasFailed: computed(() => failed.size > 0), retry }
}

export const getRows = <Row>(url: string, data?: Record<string, unknown>) => listOf($ajax<Row[] | null>({ url, data }, false))
