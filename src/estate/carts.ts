import { computed, ref, shallowReactive, shallowRef } from 'vue'
import { $ajax, $api } from '../common'
import { certain } from '../common/certain'
import { sameId } from '../common/ids'
import { once } from '../common/once'
import { showBusy } from '../platform/overlays'
import { perSession } from '../store/session'
import type { Cart, Goods } from '../types/shops'

/** One kind of goods in the cart; with specs, one combination of them. */
export type Line = Pick<Cart['data'][number], 'sgid' | 'attr_val_id' | 'specs_content'>

const keyOf = ({ sgid, attr_val_id }: Line) => `${sgid} ${attr_val_id}`

const carts = perSession(() => new Map<string, ReturnType<typeof makeCart>>())

/** The user's cart in one shop: the same one for every page that shows or changes it. `useShopCart` is for these pages. */
export function cartOf(sid: string | number) {
  const key = String(sid)
  const cart = carts().get(key) ?? makeCart(sid)
  carts().set(key, cart)
  return cart
}

/** The server keeps the cart. All that is known of it, the counters beside the goods too, follows from its last answer. */
function makeCart(sid: string | number) {
  const cart = shallowRef<Cart>()
  const isKnown = computed(() => cart.value !== undefined)
  /** Nobody knows what is in it. */
  const failed = ref(false)
  const lines = computed(() => cart.value?.data ?? [])
  const goodsNum = computed(() => Number(cart.value?.cart_count ?? 0))
  const payMony = computed(() => cart.value?.price.price ?? 0)

  let newest: Promise<void> | undefined
  /** Reads the cart. Of several answers the newest question's counts, and everybody waits for that. */
  function initCar(): Promise<void> {
    failed.value = false
    const read: Promise<void> = $ajax<Cart>({ url: $api.getShopCar, data: { sid } }, false).then(
      ({ data }) => {
        if (read !== newest) return newest
        cart.value = data
      },
      (failure: unknown) => {
        if (read !== newest) return newest
        failed.value = !isKnown.value
        throw failure
      },
    )
    return (newest = read)
  }

  const counts = computed(() => {
    const sums = new Map<string, number>()
    for (const { sgid, num } of lines.value) sums.set(String(sgid), (sums.get(String(sgid)) ?? 0) + Number(num))
    return sums
  })
  /** How many of the goods are in the cart. Until that has come, the goods' own record says it. */
  const countOf = ({ sgid, cart_num }: Goods) => (isKnown.value ? (counts.value.get(String(sgid)) ?? 0) : Number(cart_num) || 0)
  const numOf = (key: string) => Number(lines.value.find((line) => keyOf(line) === key)?.num ?? 0)

  // ---- changes

  /** The steps of each line that the taps have asked for and the server hasn't agreed to yet. */
  const steps = shallowReactive(new Map<string, { line: Line; by: number }>())

  let sending: Promise<void> | null = null

  /** One line at a time. Quick taps on it come together in the next change, so none is lost. */
  async function send() {
    let failure: unknown
    try {
      // The server takes the new number of a line, not the step: it has to start from the true one.
      await (newest ?? initCar()).catch(initCar)
      for (let [next] = steps; next; [next] = steps) failure = (await change(...next)) ?? failure
    } catch (lost) {
      // Without the cart no other step can be taken, either.
      steps.clear()
      throw lost
    }
    if (failure) throw failure
  }

  /** Takes the steps of one line. What came of them shows in the cart, also when they were refused or the answer got lost. */
  async function change(key: string, { line, by }: { line: Line; by: number }) {
    const num = Math.max(0, numOf(key) + by)
    const failure: unknown = await $ajax({ url: $api.postChangeCar, method: 'POST', data: { sid, ...line, num } }, false).then(
      () => undefined,
      (reason: unknown) => reason,
    )
    await initCar().catch(initCar)
    const isDone = !failure || numOf(key) === num
    const left = isDone ? (steps.get(key)?.by ?? by) - by : 0
    if (left) steps.set(key, { line, by: left })
    else steps.delete(key)
    return isDone ? undefined : failure
  }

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

  const empty = certain(
    () => $ajax({ url: $api.clearLifeCar, method: 'POST', data: { sid } }),
    async () => {
      await initCar()
      return !lines.value.length
    },
    '购物车已清空',
  )

  /** Empties the cart. It looks empty at once; a refusal brings everything back. */
  const clear = once(async () => {
    steps.clear()
    // A change that is already on its way mustn't arrive after this.
    await settle().catch(() => undefined)
    const before = cart.value!
    cart.value = { ...before, cart_count: 0, data: [], price: { ...before.price, price: 0 } }
    try {
      await empty()
    } catch (failure) {
      cart.value = before
      // It may have arrived all the same.
      void initCar()
      throw failure
    }
    await initCar()
  })

  return { isKnown, failed, lines, goodsNum, payMony, initCar, countOf, isWaiting, step, settle, clear }
}
