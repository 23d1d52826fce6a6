import { computed } from 'vue'
import { $ajax, $api } from '../common'
import { listOf } from '../common/lists'
import type { Estate } from '../types/units'
import { useAnswer } from './useAnswer'

/** All estates, for a form that asks for some; `components/form/EstateRow` takes one of them. `load` asks again. */
export function useEstateList({ showLoading = true } = {}) {
  const { answer, failed, load } = useAnswer(() => listOf($ajax<Estate[]>({ url: $api.getHouseList }, showLoading)))
  const estates = computed(() => answer.value ?? [])
  const awaited = computed(() => !answer.value && !failed.value)
  return { estates, awaited, load }
}
