import type { Ref } from 'vue'
import { $ajax, $api } from '../../common'
import { recordOf } from '../../common/lists'
import { Quiet } from '../../common/quiet'
import { usePage } from '../../platform/pages'
import type { useBooking } from './useBooking'
import { usePayOrder } from '../../composables/usePayOrder'

interface Ends {
  /** Runs as soon as the payment is through. */
  onPaid: () => void
  /** The success has been shown. */
  paid: (id: number) => void
  /** The order was made but not paid: from now on it is what the user pays. */
  booked: (id: number) => void
}

/** Makes an order of a booking and pays it, in one go for the user. */
export function useBookingPayment(booking: ReturnType<typeof useBooking>, remark: Ref<string>, { onPaid, paid, booked }: Ends) {
  const { isTop } = usePage()
  let orderId = 0
  let isPaid = false

  const { pay: payOrder } = usePayOrder(
    {
      url: $api.addAppointmentPay,
      wechat: 'wechat',
      orders: 'refreshJZhengOrder',
      onPaid() {
        isPaid = true
        onPaid()
      },
      stay: 1000,
      end: () => paid(orderId),
    },
    () => ({ kind: 'homeOrder', ids: [orderId], name: '家政订单', cost: booking.price.total.value }),
  )

  async function book() {
    await booking.check()
    const { coupon } = booking.price
    const uvid = coupon.value && { uvid: coupon.value.id }
    const data = { ...booking.order(), remark: remark.value, ...uvid }
    orderId = (await recordOf($ajax<{ id: number }>({ url: $api.addAppointment, method: 'POST', data })))?.id ?? 0
    if (!orderId) throw new Quiet('no order was made')
    return { id: orderId, ...uvid }
  }

  async function pay(method: string) {
    try {
      await payOrder(method, book)
    } catch (failure) {
      if (orderId) booked(orderId)
      throw failure
    }
    // Whoever left before the payment began finds the order, not the form.
    if (orderId && !isPaid && !isTop.value) booked(orderId)
  }

  return { pay }
}
