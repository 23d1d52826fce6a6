import { ref, shallowRef } from 'vue'
import { $alert } from '../common'
import { cartOf, type Line } from '../estate/carts'
import { usePage } from '../platform/pages'
import type { Goods, SpecValue } from '../types/shops'

const plain = ({ sgid }: Goods): Line => ({ sgid, attr_val_id: '', specs_content: [] })

/**
 * The user's cart in one shop, read whenever the page shows. `components/shop/ShopCart` draws the bar, the sheet and the
 * chooser of specs for it:
 *
 *   const cart = useShopCart(sid)
 *   <GoodsRow :goods="goods" :cart="cart" />
 *   <ShopCart :cart="cart" :shop="shop" />
 */
export function useShopCart(sid: string | number) {
  const cart = cartOf(sid)
  usePage().onShow(cart.initCar)

  /** The plus of goods in a list; goods with specs have them chosen first. */
  function add(goods: Goods) {
    if (Number(goods.is_specs) === 1) choosing.value = goods
    else return cart.step(plain(goods), 1)
  }

  function remove(goods: Goods) {
    if (Number(goods.is_specs) === 1) $alert('请到购物车中删减哦')
    else return cart.step(plain(goods), -1)
  }

  // ---- the sheet with what is in the cart, and the chooser of specs

  const isOpen = ref(false)
  function open() {
    isOpen.value = true
    return cart.initCar()
  }
  function clear() {
    isOpen.value = false
    return cart.clear()
  }

  /** The goods whose specs are being chosen. */
  const choosing = shallowRef<Goods | null>(null)

  /** Puts one of the goods into the cart, with a value for each spec. */
  function addChosen(values: SpecValue[]) {
    const sorted = [...values].sort((one, other) => one.val_id - other.val_id)
    const { sgid } = choosing.value!
    choosing.value = null
    return cart.step({ sgid, attr_val_id: sorted.map(({ val_id }) => val_id).join(','), specs_content: sorted.map(({ attr_value }) => attr_value) }, 1)
  }

  return { ...cart, add, remove, isOpen, open, clear, choosing, addChosen }
}

export type ShopCart = ReturnType<typeof useShopCart>
