import { computed, ref, type Ref } from 'vue'
import { $ajax, $alert, $api, RequestFailed } from '../../../common'
import { recordOf } from '../../../common/lists'
import { once } from '../../../common/once'
import { Quiet } from '../../../common/quiet'
import { useAnswer } from '../../../composables/useAnswer'
import { usePrice } from '../../../composables/usePrice'
import { cartOf } from '../../../estate/carts'
import { usePage } from '../../../platform/pages'
import type { LifeOrder } from '../../../types/orders'
import type { Cart } from '../../../types/shops'
import type { BoundUnit } from '../../../types/units'

/** What is in the cart and what it costs, and the order that is made of it for the address. */
export function useCheckout(address: Readonly<Ref<BoundUnit | undefined>>) {
  const { options, isTop, replacePage } = usePage()
  const { answer: cart, failed, load: initShoplist } = useAnswer(() => recordOf($ajax<Cart>({ url: $api.getShopCar, data: { sid: options.sid } })))

  const lines = computed(() =>
    (cart.value?.data ?? [])
      .filter(({ get_goods }) => Number(get_goods.status) !== 0)
      .map(({ sgid, attr_val_id, num, price, specs_content, get_goods }) => ({
        ...get_goods,
        id: `${sgid} ${attr_val_id}`,
        num,
        price,
        specs: specs_content,
      })),
  )
  const price = computed(() => cart.value?.price)
  const { total, balance, useBalance, checkPrice } = usePrice({ due: () => price.value?.new_price })

  // ---- the order

  const remarks = ref('')

  async function needGoods() {
    await initShoplist()
    if (!cart.value?.data.length) showOrders()
  }
  /** An order empties the cart, also one whose answer got lost or came without the order. */
  function showOrders(words = '购物车已清空，请查看您的订单'): never {
    $alert(words)
    replacePage('/pages/mypage/life_order')
    throw new Quiet('the orders show what has become of the cart')
  }

  /** The price has to be the one on screen, and so has the address. Whoever has left meanwhile orders nothing. */
  async function check() {
    const shown = address.value
    await checkPrice(needGoods)
    if (!isTop.value) throw new Quiet('the checkout was left')
    if (address.value === shown) return
    $alert('请核对收货地址')
    throw new Quiet('the address has changed')
  }

  async function submit(order: Record<string, unknown>) {
    try {
      return (await recordOf($ajax<{ data: LifeOrder } | null>({ url: $api.subOrder, method: 'POST', data: order })))?.data
    } catch (failure) {
      if (failure instanceof RequestFailed && failure.isUnknown && isTop.value) await needGoods()
      throw failure
    }
  }

  const createOder = once(async () => {
    await check()
    const { sid = '' } = options
    const order = { sid, full: address.value?.full ?? '', hid: address.value?.hid, remarks: remarks.value, is_balance: useBalance.value ? 1 : 0 }
    const data = await submit(order).finally(() => {
      // Whoever left meanwhile was back in the shop before the order had emptied the cart.
      void cartOf(sid).initCar()
    })
    if (!data) showOrders('订单已提交，请查看您的订单')
    if (!isTop.value) return $alert('订单已提交，请在我的订单中支付')
    replacePage('/pages/life/lifePay/lifePay', { soid: data.soid, payMony: total.value, addr: data.full, sid })
  })

  return { failed, initShoplist, lines, price, total, balance, useBalance, remarks, createOder }
}
