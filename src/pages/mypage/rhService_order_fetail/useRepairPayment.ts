import { ref, type Ref } from 'vue'
import { $api } from '../../../common'
import type { RepairDetails } from '../../../types/orders'
import { usePayOrder } from '../../../composables/usePayOrder'
import { usePrice } from '../../../composables/usePrice'

/** Paying a repair at home, whose price stands only after the visit. `paying` opens the choice of methods. */
export function useRepairPayment(order: Readonly<Ref<RepairDetails | null>>, load: () => Promise<void>) {
  const due = () => (Number(order.value?.status) >= 3 ? order.value?.price : null)
  const { balance, useBalance, total, checkPrice } = usePrice({ due })

  const paying = ref(false)
  const end = () => void (paying.value = false)
  const options = { url: $api.payRhService, wechat: 'wxpay', field: 'pay_type', orders: 'refreshLifeOrder', stay: 0, end, again: true } as const
  const { pay: payOrder } = usePayOrder(options, () => {
    const { id, extra } = order.value!
    return { kind: 'repair', ids: [id], name: extra?.repair_name ?? '检修订单', cost: due() }
  })
  const pay = (method: string) =>
    payOrder(method, async () => {
      await checkPrice(load)
      return { id: order.value!.id, is_balance: useBalance.value ? 1 : 0 }
    })

  return { balance, useBalance, total, paying, pay }
}
