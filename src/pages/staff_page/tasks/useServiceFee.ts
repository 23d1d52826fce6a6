import { computed, ref } from 'vue'
import { $ajax, $alert, $api, $store } from '../../../common'
import { certain } from '../../../common/certain'
import { sameId } from '../../../common/ids'
import { findRow } from '../../../common/lists'
import { roundNum } from '../../../common/money'
import { once } from '../../../common/once'
import type { Paged } from '../../../types/lists'
import type { VisitTask } from '../../../types/tasks'

/** What the resident pays after a visit. The housekeeper names it once; the server refuses a second time, and to finish before the payment. */
export function useServiceFee(task: () => VisitTask) {
  const fee = computed(() => Number(task().real_price) || 0)
  /** Some servers name the order's total as the fee from the start, so only a payment tells that it is settled. */
  const canName = computed(() => Number(task().status) === 2 && Number(task().is_realpay) !== 1)

  const asking = ref(false)
  const money = ref('')

  const askMine = (page: number) => $ajax<Paged<VisitTask>>({ url: $api.getHomeList, data: { page } }, false)
  const send = certain(
    (id: number, real_price: number) => $ajax({ url: $api.postPayMoney, method: 'POST', data: { id, real_price } }, false),
    async (id, real_price) => Number((await findRow(askMine, (row) => sameId(row.id, id)))?.real_price) === real_price,
    '服务费已确认',
  )
  const save = once(async () => {
    const price = Number(roundNum(money.value.trim()))
    if (!(price > 0)) return $alert('请输入服务费')
    try {
      $alert((await send(task().id, price)).message)
      asking.value = false
    } finally {
      $store.refreshTaskList = true
    }
  })

  return { fee, canName, asking, money, save }
}
