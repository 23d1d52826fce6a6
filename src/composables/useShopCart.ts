import { computed, ref, shallowRef } from 'vue'
import { $ajax, $alert, $api } from '../common'
import { once } from '../common/once'
import { RequestFailed } from '../common/request'
import { showBusy } from '../platform/overlays'
import type { Cart, Goods, SpecValue } from '../types/shops'

/** One kind of goods in the cart; with specs, one combination of them. */
type Line = Pick<Cart['data'][number], 'sgid' | 'attr_val_id' | 'specs_content'>

const keyOf = ({ sgid, attr_val_id }: Line) => `${sgid} ${attr_val_id}`
const plain = ({ sgid }: Goods): Line => ({ sgid, attr_val_id: '', specs_content: [] })

/**
 * The user's cart in one shop, which the server keeps. Everything on screen, the counters beside the goods too, follows
 * from its last answer. `components/shop/ShopCart` draws the bar, the sheet and the chooser of specs for it:
 *
 *   const cart = useShopCart(sid)
 *   <GoodsRow :goods="goods" :cart="cart" />
 *   <ShopCart :cart="cart" :shop="shop" />
 */
export function useShopCart(sid: string | number) {
  const cart = shallowRef<Cart>()
  const lines = computed(() => cart.value?.data ?? [])
  const goodsNum = computed(() => Number(cart.value?.cart_count ?? 0))
  const payMony = computed(() => cart.value?.price.price ?? 0)

  let newest: Promise<void>
  /** Reads the cart. Of several answers the newest question's counts, and everybody waits for that. */
  function initCar(): Promise<void> {
    const read: Promise<void> = $ajax<Cart>({ url: $api.getShopCar, data: { sid } }, false).then(({ data }) => {
      if (read !== newest) return newest
      cart.value = data
    })
    return (newest = read)
  }

  const counts = computed(() => {
    const sums = new Map<string, number>()
    for (const { sgid, num } of lines.value) sums.set(String(sgid), (sums.get(String(sgid)) ?? 0) + Number(num))
    return sums
  })
  /** How many of the goods are in the cart. Until that has come, the goods' own record says it. */
  const countOf = ({ sgid, cart_num }: Goods) => (cart.value ? (counts.value.get(String(sgid)) ?? 0) : Number(cart_num))

  // ---- changes: the server takes the new number of a line, not the step

  /** What the taps so far ask for, where the server hasn't agreed yet. */
  const wanted = new Map<string, Line & { num: number }>()

  let sending: Promise<void> | null = null
  /** One change at a time. Quick taps come together in the next one, so none is lost. */
  const send = () => (sending ??= sendWanted().finally(() => (sending = null)))

  async function sendWanted() {
    try {
      for (let [change] = wanted.values(); change; [change] = wanted.values()) {
        const { num, ...line } = change
        await $ajax({ url: $api.postChangeCar, method: 'POST', data: { sid, ...line, num } }, false)
        await initCar()
        if (wanted.get(keyOf(line))?.num === num) wanted.delete(keyOf(line))
      }
    } catch (failure) {
      wanted.clear()
      // What was refused shows an old state.
      if (failure instanceof RequestFailed && failure.reply) void initCar()
      throw failure
    }
  }

  /** Waits until the server has everything that was tapped. */
  async function settle() {
    if (!sending) return
    const busy = showBusy('加载中', true)
    await sending.finally(busy.hide)
  }

  async function step({ sgid, attr_val_id, specs_content }: Line, by: 1 | -1) {
    // A step from an unknown number could take out what is there.
    if (!cart.value) await initCar()
    const line = { sgid, attr_val_id, specs_content: specs_content ?? [] }
    const held = lines.value.find((each) => keyOf(each) === keyOf(line))
    const num = wanted.get(keyOf(line))?.num ?? Number(held?.num ?? 0)
    wanted.set(keyOf(line), { ...line, num: Math.max(0, num + by) })
    return send()
  }

  /** The plus of goods in a list; goods with specs have them chosen first. */
  function add(goods: Goods) {
    if (Number(goods.is_specs) === 1) choosing.value = goods
    else return step(plain(goods), 1)
  }

  function remove(goods: Goods) {
    if (Number(goods.is_specs) === 1) $alert('请到购物车中删减哦')
    else return step(plain(goods), -1)
  }

  /** Empties the cart. It looks empty at once; a refusal brings everything back. */
  const clear = once(async () => {
    const before = cart.value!
    wanted.clear()
    isOpen.value = false
    cart.value = { ...before, cart_count: 0, data: [], price: { ...before.price, price: 0 } }
    try {
      await $ajax({ url: $api.clearLifeCar, method: 'POST', data: { sid } })
    } catch (failure) {
      cart.value = before
      throw failure
    }
    await initCar()
  })

  // ---- the sheet with what is in the cart, and the chooser of specs

  const isOpen = ref(false)
  function open() {
    isOpen.value = true
    return initCar()
  }

  /** The goods whose specs are being chosen. */
  const choosing = shallowRef<Goods | null>(null)

  /** Puts one of the goods into the cart, with a value for each spec. */
  function addChosen(values: SpecValue[]) {
    const sorted = [...values].sort((one, other) => one.val_id - other.val_id)
    const { sgid } = choosing.value!
    choosing.value = null
    return step({ sgid, attr_val_id: sorted.map(({ val_id }) => val_id).join(','), specs_content: sorted.map(({ attr_value }) => attr_value) }, 1)
  }

  return { lines, goodsNum, payMony, countOf, initCar, step, settle, add, remove, clear, isOpen, open, choosing, addChosen }
}

export type ShopCart = ReturnType<typeof useShopCart>
