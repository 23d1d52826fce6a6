import { computed, ref, shallowRef } from 'vue'
import { $ajax, $alert, $api, RequestFailed } from '../../common'
import { isAmount } from '../../common/money'
import { latest } from '../../common/once'
import { usePage } from '../../platform/pages'
import type { BoundUnit } from '../../types/units'
import type { FeeOrder } from '../../composables/useFeePayment'
import { payOrders, usePayOrder } from '../../composables/usePayOrder'
import { usePrice } from '../../composables/usePrice'

export const heatingMonths = ['一个月', '两个月', '三个月', '四个月', '五个月'].map((title, index) => ({ title, value: index + 1 }))

/**
 * Paying for heating. Here each price is an order of its own, made for the months and the balance that are chosen, and
 * the tap pays the order that is on screen.
 */
export function useHeatingFee({ hid, zone, full }: Pick<BoundUnit, 'hid' | 'zone' | 'full'>) {
  const { after } = usePage()
  const { pay: payOrder } = usePayOrder(payOrders.heating, () => {
    return { kind: 'unit', ids: [6, hid, zone], name: full, cost: price.value }
  })

  const monthIndex = ref(0)
  /** Absent while the one for the latest choice is awaited. */
  const order = shallowRef<FeeOrder>()
  /** stands in for the bill while there is none */
  const waiting = ref('')

  const makeOrder = latest(() => {
    const data = { hid, zone, month_num: heatingMonths[monthIndex.value]!.value, type: 6, is_balance: useBalance.value ? 1 : 0 }
    return $ajax<FeeOrder | null>({ url: $api.postGetPaymentInfo, method: 'POST', data }, false)
  })

  async function ask(retry = false) {
    order.value = undefined
    waiting.value = '获取数据中,请稍后...'
    try {
      const { data } = await makeOrder()
      if (data && isAmount(data.money)) order.value = data
      else waiting.value = '没有获取到账单，请稍后重试'
    } catch (failure) {
      if (!(failure instanceof RequestFailed)) throw failure
      waiting.value = '没有获取到账单，请稍后重试'
      if (failure.message === '缴费月份错误' && !retry) startOver()
    }
  }

  /** The season has fewer months left than were chosen. */
  function startOver() {
    monthIndex.value = 0
    waiting.value = '仅能缴纳剩下月份'
    $alert('所缴月份大于剩余可缴月份，请重新选择。')
    // A choice made meanwhile has asked by itself.
    after(1000, () => waiting.value === '仅能缴纳剩下月份' && ask(true))
  }

  const { balance, useBalance, price, total, checkPrice } = usePrice({ due: () => order.value?.money })

  function pickerChange(index: number) {
    monthIndex.value = index
    return ask()
  }
  /** The balance belongs to the order. */
  const ticked = computed({
    get: () => useBalance.value,
    set: (flag) => {
      useBalance.value = flag
      void ask()
    },
  })

  /** Without an order, a tap asks for one. */
  async function charge(method: string) {
    const shown = order.value
    if (!shown) return ask()
    try {
      await payOrder(method, async () => {
        await checkPrice(
          async () => undefined,
          () => order.value?.id,
        )
        return { id: shown.id }
      })
    } catch (failure) {
      // An order that the server refuses is of no more use; one that the user didn't pay is.
      if (failure instanceof RequestFailed && failure.reply) void ask()
      throw failure
    }
  }

  void ask()
  return { monthIndex, pickerChange, order, waiting, balance, ticked, total, charge }
}
