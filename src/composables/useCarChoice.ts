import { computed, ref, shallowRef } from 'vue'
import { $ajax, $alert, $api } from '../common'
import { listOf } from '../common/lists'
import { latest } from '../common/once'
import { usePage } from '../platform/pages'
import type { Car } from '../types/parking'

const most = 2

/**
 * The user's own cars, to tick one or two of them for a parking space. `components/parking/CarChooser` draws the choice.
 * Whoever has no car is led to where cars are bound.
 */
export function useCarChoice() {
  const { after, openPage } = usePage()
  const cars = shallowRef<Car[]>([])
  const marked = ref<Car['id'][]>([])
  const chosen = computed(() => cars.value.filter(({ id }) => marked.value.includes(id)))
  const ask = latest(() => listOf($ajax<Car[]>({ url: $api.carList })))

  /** Loads the cars but for those that have these plates already. */
  async function load(taken: string[] = []) {
    const all = await ask()
    cars.value = all.filter(({ num }) => !taken.includes(num))
    if (all.length) return
    $alert('你还未绑定车辆!')
    after(1500, () => openPage('/pages/mypage/car_index'))
  }

  function clear() {
    cars.value = []
    marked.value = []
  }

  /** Whether as many are ticked as may be added; tells the user when not. */
  function isRight(limit = most) {
    if (chosen.value.length > limit) $alert('最多可以绑定2辆车')
    else if (!chosen.value.length) $alert('请选择需要绑定车辆')
    else return true
    return false
  }

  return { cars, marked, chosen, load, clear, isRight }
}
