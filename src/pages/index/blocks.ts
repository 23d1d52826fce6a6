import { computed, shallowReactive, watch, type Ref } from 'vue'
import { $ajax, $store } from '../../common'

/** The blocks of one tab. Each loads by itself, and one that has failed tries again when the network is back. */
export function useBlocks() {
  const failed = shallowReactive(new Map<Ref, () => Promise<void>>())

  /** Puts the rows into their block; one without rows counts as loading until they come. */
  async function fill<Row>(block: Ref<Row[] | undefined>, load: () => Promise<Row[]>) {
    failed.delete(block)
    if (!block.value?.length) block.value = undefined
    try {
      block.value = await load()
    } catch (failure) {
      block.value ??= []
      failed.set(block, () => fill(block, load))
      throw failure
    }
  }

  watch(
    () => $store.user_store.hasNetwork,
    (lost) => {
      if (!lost) for (const again of [...failed.values()]) void again()
    },
  )
  return { fill, hasFailed: computed(() => failed.size > 0) }
}

export async function getRows<Row>(url: string, data?: Record<string, unknown>) {
  return (await $ajax<Row[] | null>({ url, data }, false)).data ?? []
}
