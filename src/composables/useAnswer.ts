import { ref, shallowRef } from 'vue'
import { latest } from '../common/once'

/**
 * What a page shows of one answer. It loads at once, and again with `load`; until the first answer is there, `failed`
 * asks for another try:
 *
 *   const { answer: item, failed, load } = useAnswer(() => recordOf($ajax<RepairItem>({ url, data: { id } })))
 *
 *   <div v-if="item">…</div>
 *   <LoadFailed v-else-if="failed" @retry="load" />
 */
export function useAnswer<T>(ask: () => Promise<T | null>) {
  const answer = shallowRef<T | null>(null)
  const failed = ref(false)
  const newest = latest(ask)

  async function load() {
    failed.value = false
    try {
      answer.value = await newest()
    } finally {
      failed.value = answer.value === null
    }
  }
  void load()
  return { answer, failed, load }
}
