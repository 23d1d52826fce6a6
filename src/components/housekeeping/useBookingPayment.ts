import type { Ref } from 'vue'
import { $ajax, $api } from '../../common'
import { certain } from '../../common/certain'
import { sameId } from '../../common/ids'
import { recordOf, rowsOf } from '../../common/lists'
import { Quiet } from '../../common/quiet'
import { usePayOrder } from '../../composables/usePayOrder'
import type { HomeDetails } from '../../types/orders'
import type { Paged } from '../../types/lists'
import type { useBooking } from './useBooking'

interface Ends {
  /** Runs as soon as nothing is left to pay. */
  onPaid: () => void
  /** The success has been shown. */
  paid: (id: number) => void
}

/**
 * Makes an order of a booking and pays it, in one go for the user. From then on, and with the id of an earlier order, the
 * next try sends the booking for the same order.
 */
export function useBookingPayment(booking: ReturnType<typeof useBooking>, remark: Ref<string>, { onPaid, paid }: Ends, booked = 0) {
  let orderId = booked

  const { pay: payOrder } = usePayOrder(
    { url: $api.addAppointmentPay, wechat: 'wechat', orders: 'refreshJZhengOrder', onPaid, stay: 1000, end: () => paid(orderId) },
    () => ({
      kind: 'homeOrder',
      ids: [orderId || undefined, booking.order().id],
      name: booking.service.value?.title ?? '家政订单',
      cost: booking.price.price.value,
    }),
  )

  /** An order that was paid or cancelled meanwhile, such as on another phone, is shown and not paid. */
  async function checkOpen() {
    if (!orderId) return
    const order = await recordOf($ajax<HomeDetails>({ url: $api.getAppointmentOrderDetails, data: { id: orderId } }))
    if (Number(order?.status) === 0) return
    if (order) {
      onPaid()
      paid(orderId)
    }
    throw new Quiet('nothing is left to pay')
  }

  type Booking = ReturnType<typeof booking.order> & { remark: string; uvid?: number; hoid?: number }
  const send = certain((data: Booking) => $ajax<{ id: number } | null>({ url: $api.addAppointment, method: 'POST', data }), {
    async like({ id, appointment, hoid }) {
      const { rows } = await rowsOf($ajax<Paged<HomeDetails>>({ url: $api.getAppointmentOrderList, data: { status: 0, page: 1 } }))
      return rows.filter((row) => sameId(row.hwid, id) && row.appointment === appointment && (!hoid || sameId(row.id, hoid)))
    },
    change: ({ id }, data) => ({ ...data, hoid: Number(id) }),
  })

  async function book() {
    await checkOpen()
    await booking.check()
    const { coupon } = booking.price
    const uvid = coupon.value && { uvid: coupon.value.id }
    const { data } = await send({ ...booking.order(), remark: remark.value, ...uvid, ...(orderId && { hoid: orderId }) })
    orderId = data?.id ?? 0
    if (!orderId) throw new Quiet('no order was made')
    return { id: orderId, ...uvid }
  }

  return { pay: (method: string) => payOrder(method, book) }
}
