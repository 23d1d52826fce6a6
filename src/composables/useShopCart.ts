import { computed, ref, shallowReactive, shallowRef } from 'vue'
import { $ajax, $alert, $api } from '../common'
import { sameId } from '../common/ids'
import { once } from '../common/once'
import { showBusy } from '../platform/overlays'
import { usePage } from '../platform/pages'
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
  usePage().onShow(initCar)

  const counts = computed(() => {
    const sums = new Map<string, number>()
    for (const { sgid, num } of lines.value) sums.set(String(sgid), (sums.get(String(sgid)) ?? 0) + Number(num))
    return sums
  })
  /** How many of the goods are in the cart. Until that has come, the goods' own record says it. */
  const countOf = ({ sgid, cart_num }: Goods) => (cart.value ? (counts.value.get(String(sgid)) ?? 0) : Number(cart_num) || 0)

  // ---- changes

  /** The steps of each line that the taps have asked for and the server hasn't agreed to yet. */
  const steps = shallowReactive(new Map<string, { line: Line; by: number }>())

  let sending: Promise<void> | null = null

  /** One line at a time. Quick taps on it come together in the next change, so none is lost. */
  async function send() {
    try {
      // The server takes the new number of a line, not the step: it has to start from the true one.
      await newest.catch(initCar)
      for (let [next] = steps; next; [next] = steps) {
        const [key, { line, by }] = next
        await $ajax({ url: $api.postChangeCar, method: 'POST', data: { sid, ...line, num: Math.max(0, numOf(key) + by) } }, false)
        await initCar()
        const left = (steps.get(key)?.by ?? by) - by
        if (left) steps.set(key, { line, by: left })
        else steps.delete(key)
      }
    } catch (failure) {
      steps.clear()
      // Nobody knows what has become of the change.
      void initCar()
      throw failure
    }
  }

  const numOf = (key: string) => Number(lines.value.find((line) => keyOf(line) === key)?.num ?? 0)

  /** Waits until the server has everything that was tapped. */
  async function settle() {
    if (!sending) return
    const busy = showBusy('加载中', true)
    await sending.finally(busy.hide)
  }

  function step({ sgid, attr_val_id, specs_content }: Line, by: 1 | -1) {
    const line = { sgid, attr_val_id, specs_content: specs_content ?? [] }
    const key = keyOf(line)
    steps.set(key, { line, by: (steps.get(key)?.by ?? 0) + by })
    return (sending ??= send().finally(() => (sending = null)))
  }

  /** Whether taps on these goods, or on this one line of them, still wait for the server. */
  const isWaiting = ({ sgid, attr_val_id }: Pick<Goods, 'sgid'> & Partial<Line>) =>
    [...steps.values()].some(({ line }) => sameId(line.sgid, sgid) && (attr_val_id === undefined || line.attr_val_id === attr_val_id))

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
    isOpen.value = false
    steps.clear()
    // A change that is already on its way mustn't arrive after this.
    await settle().catch(() => undefined)
    const before = cart.value!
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

  return { lines, goodsNum, payMony, initCar, countOf, isWaiting, step, settle, add, remove, clear, isOpen, open, choosing, addChosen }
}

export type ShopCart = ReturnType<typeof useShopCart>
