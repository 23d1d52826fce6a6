import { computed, ref, shallowRef, watch } from 'vue'
import { $ajax, $api } from '../../common'
import { sameId } from '../../common/ids'
import { listOf } from '../../common/lists'
import { roundNum } from '../../common/money'
import { latest } from '../../common/once'
import type { Coupon } from '../../types/coupons'
import type { HousekeepingService } from '../../types/housekeeping'
import { usePrice } from '../../composables/usePrice'
import { usePage } from '../../platform/pages'

/** Which of the user's coupons are for housekeeping. */
const tag = 5
/** The voucher that halves the second order. */
const isHalf = ({ extend }: Coupon) => Number(extend.type) === 2

/**
 * What a booking of a housekeeping service costs: `full`, less a coupon, less the balance. The coupons follow the price.
 */
export function useBookingPrice(id: string | undefined, full: () => number | undefined) {
  const coupons = shallowRef<Coupon[]>([])
  const chosenId = ref<number>()
  /** The first order was paid, and this one gets the second one's price. */
  const isSecond = ref(false)

  const ask = latest((price: number) =>
    Promise.all([
      $ajax<HousekeepingService | null>({ url: $api.getHousewiferyDetails, data: { id, price } }, false),
      listOf($ajax<Coupon[]>({ url: $api.getDiscount, data: { tag, price } }, false)),
    ]),
  )

  async function loadCoupons() {
    const price = full()
    if (price === undefined) return
    const [{ data }, found] = await ask(price)
    const usable = found.filter(({ is_can }) => Number(is_can) === 1)
    isSecond.value = Number(data?.first_price) > 0
    coupons.value = [...(isSecond.value ? usable.filter(isHalf) : []), ...usable.filter((coupon) => !isHalf(coupon))]
  }
  watch(full, loadCoupons, { immediate: true })
  // Whoever comes back may have got another one.
  usePage().onShow(loadCoupons)

  /** The half price goes before every other coupon. While a new price has no answer yet, its coupon has to fit all the same. */
  const coupon = computed(() => {
    const fitting = coupons.value.filter(({ extend }) => Number(extend.condition || 0) <= (full() ?? 0))
    return fitting.find(isHalf) ?? fitting.find((each) => sameId(each.id, chosenId.value)) ?? fitting[0]
  })

  const discount = computed(() => {
    const price = full() ?? 0
    if (!coupon.value) return 0
    const worth = Number(coupon.value.extend.price)
    return isHalf(coupon.value) ? roundNum((price * worth) / 100)! : Math.min(price, worth)
  })

  const { price, total, balance, useBalance, checkPrice } = usePrice({
    due: () => (full() === undefined ? null : roundNum(full()! - discount.value)),
  })

  return { coupons, coupon, chosenId, discount, isSecond, loadCoupons, price, total, balance, useBalance, checkPrice }
}
