import { shallowRef } from 'vue'
import { $ajax, $api } from '../common'
import { listOf } from '../common/lists'
import type { Estate } from '../types/units'

/** All estates, for a form that asks for some; `components/form/EstateRow` takes one of them. `load` asks again. */
export function useEstateList({ showLoading = true } = {}) {
  const estates = shallowRef<Estate[]>([])
  async function load() {
    estates.value = await listOf($ajax<Estate[]>({ url: $api.getHouseList }, showLoading))
  }
  void load()
  return { estates, load }
}
