import { computed, ref, shallowRef } from 'vue'
import { $ajax, $alert, $api, $store } from '../common'
import { sameId } from '../common/ids'
import { listOf, recordOf } from '../common/lists'
import { isAmount, roundNum } from '../common/money'
import { latest } from '../common/once'
import { Quiet } from '../common/quiet'
import { usePage } from '../platform/pages'
import { mergeUser } from '../store/session'
import type { Coupon } from '../types/coupons'
import type { User } from '../types/user'

export interface PriceOptions {
  /** What is due before anything is taken off, in yuan; anything that is no amount means that it isn't known yet. */
  due: () => unknown
  coupons?: {
    /** which of the user's coupons fit */
    tag: number
    /** Whether what is paid now takes a coupon at all. */
    apply: () => boolean
    /** the share of the price that a coupon takes off */
    rate: (coupon: Coupon) => number
    /** the id of a coupon that the user comes with */
    wanted?: string
  }
}

/**
 * What every price has: a coupon, the balance, and the total that is left. `total` is undefined while the price isn't
 * known, and never below 0.
 *
 *   const { total, balance, useBalance, checkPrice } = usePrice({ due: () => quote.value?.money })
 *   <BalanceRow v-model="useBalance" :balance="balance" />
 *
 * `checkPrice` belongs before each order, see there. What the order then sends: `is_balance: useBalance.value ? 1 : 0`,
 * and with `hasCoupon` the id of `coupon`.
 */
export function usePrice({ due, coupons: rule }: PriceOptions) {
  const full = computed(() => (isAmount(due()) ? Number(due()) : undefined))
  /** Of the whole price that is known. */
  const share = (part: number) => (full.value === undefined ? undefined : roundNum(part * full.value)!)

  // ---- coupons

  const coupons = shallowRef<Coupon[]>([])
  const coupon = shallowRef<Coupon>()
  let couponsKnown = false
  const askCoupons = latest(() => listOf($ajax<Coupon[]>({ url: $api.getDiscount, data: { tag: rule!.tag, price: full.value } })))

  /** Loads the coupons that fit the price; a chosen one stays while it can be spent. */
  async function loadCoupons() {
    coupons.value = (await askCoupons()).filter(({ is_can }) => Number(is_can) === 1)
    couponsKnown = true
    const chosen = coupon.value?.id ?? rule!.wanted
    coupon.value = coupons.value.find(({ id }) => sameId(id, chosen)) ?? coupons.value[0]
  }
  /** The same, unless they have come already. */
  const needCoupons = async () => void (couponsKnown || (await loadCoupons()))
  // Whoever comes back may have got another one.
  usePage().onShow(() => couponsKnown && loadCoupons())

  const hasCoupon = computed(() => Boolean(coupon.value && rule?.apply()))
  const rate = computed(() => (hasCoupon.value ? rule!.rate(coupon.value!) : 0))
  const discount = computed(() => share(rate.value))
  /** what is due after the coupon */
  const price = computed(() => share(1 - rate.value))

  // ---- the balance: the page's own copy, since a payment changes the balance while the page still shows what was paid

  const balance = ref($store.user_store.userInfo.balance ?? '0')
  const useBalance = ref(false)
  async function loadBalance() {
    balance.value = await refreshBalance()
    if (!(Number(balance.value) > 0)) useBalance.value = false
  }
  void loadBalance().catch(() => undefined)

  const total = computed(() => {
    if (price.value === undefined) return undefined
    return Math.max(0, roundNum(price.value - (useBalance.value ? Number(balance.value) : 0))!)
  })

  /** the whole price, while something is taken off it */
  const before = computed(() => (hasCoupon.value || useBalance.value ? full.value : undefined))

  /**
   * Before a payment: asks again for everything that the price is made of, and goes on only when the screen shows the
   * same as before. It may have changed on another phone, or by a payment whose answer got lost. `reload` asks for the
   * page's part; `also` gives what else has to stay, such as the period that is paid.
   */
  async function checkPrice(reload: () => Promise<unknown>, also: () => unknown = () => null) {
    // A balance that covers everything leaves the total at 0, whatever an earlier payment took from it.
    const onScreen = () => JSON.stringify([price.value, useBalance.value && Number(balance.value), also()])
    const before = onScreen()
    await reload()
    await Promise.all([rule?.apply() && loadCoupons(), useBalance.value && needBalance()])
    if (total.value === undefined || onScreen() !== before) priceChanged()
  }

  async function needBalance() {
    try {
      await loadBalance()
    } catch (failure) {
      $alert('余额获取失败，请稍后重试')
      throw failure
    }
  }

  const couponChoice = { coupons, coupon, loadCoupons, needCoupons, hasCoupon, discount }
  return { ...couponChoice, price, balance, useBalance, total, before, checkPrice }
}

/** Stops a payment: what it would take isn't what the screen showed when the user tapped. */
export function priceChanged(): never {
  $alert('账单有变化，请核对后再支付')
  throw new Quiet('the price has changed')
}

/** Other phones, refunds and payments change the balance, too. */
export async function refreshBalance(): Promise<string> {
  const user = await recordOf($ajax<User | null>({ url: $api.getMyInfo }, false))
  if (!user || !isAmount(user.balance)) throw new Quiet('no balance')
  mergeUser({ balance: user.balance })
  return user.balance
}
