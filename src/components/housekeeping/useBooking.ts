import { computed, nextTick, ref, watch } from 'vue'
import { $ajax, $alert, $api, $store } from '../../common'
import { sameId } from '../../common/ids'
import { recordOf } from '../../common/lists'
import { roundNum } from '../../common/money'
import { Quiet } from '../../common/quiet'
import { formatTimeBase } from '../../common/time'
import type { HousekeepingService } from '../../types/housekeeping'
import type { HomeDetails } from '../../types/orders'
import { useAnswer } from '../../composables/useAnswer'
import { useBookingPrice } from './useBookingPrice'
import { useBoundUnits } from '../../composables/useBoundUnits'

/** What a housekeeper's visit is for, where and when. `title` preselects an option; an order that was made of it before gives the rest. */
export function useVisit(options: { id?: string; title?: string }, booked?: HomeDetails | null) {
  // ---- what

  const {
    answer: service,
    failed,
    load: loadService,
  } = useAnswer(() => recordOf($ajax<HousekeepingService>({ url: $api.getHousewiferyDetails, data: { id: options.id } })))
  const attr = computed(() => service.value?.attr ?? [])
  const optionIndex = ref(0)
  const option = computed(() => attr.value[optionIndex.value])
  const byArea = computed(() => Number(service.value?.is_area) > 0)
  const count = ref(Number(booked?.extra?.is_area) > 0 ? 1 : Number(booked?.number ?? 1))

  watch(
    service,
    () =>
      (optionIndex.value = Math.max(
        0,
        attr.value.findLastIndex(({ title }) => title === (booked?.extra?.attr_title ?? options.title)),
      )),
    { once: true },
  )

  // ---- where: the home of the order, or the last one in the current estate, until the user chooses another

  const { units, known, load: loadHomes } = useBoundUnits('house')
  const homes = computed(() => units.value.filter(({ area }) => area))
  const defaultIndex = computed(() => {
    const before = homes.value.findIndex(({ full }) => full === booked?.extra?.full)
    return before < 0 ? homes.value.findLastIndex(({ hid }) => sameId(hid, $store.user_store.userInfo.housing?.hid)) : before
  })
  const chosenHome = ref<number>()
  const home = computed(() => homes.value.find(({ id }) => id === chosenHome.value) ?? homes.value[defaultIndex.value])

  // ---- when: half an hour ahead at least

  const ahead = 30 * 60_000
  let resets = 0
  const soon = () => formatTimeBase(Date.now() + ahead + ++resets * 60_000, 'Y/M/D h:m')
  const appointment = ref(booked?.appointment || soon())

  function setTime(time: string) {
    const isLate = Date.parse(time) < Date.now() + ahead
    appointment.value = isLate ? soon() : time
    if (isLate) $alert('预约时间必须在30分钟后!')
  }

  // ---- how much

  const full = computed(() => {
    const pieces = byArea.value ? home.value?.area?.area : count.value
    return option.value && pieces ? Number(roundNum(Number(option.value.original_price) * Number(pieces))) : undefined
  })

  const order = () => ({
    id: Number(options.id),
    number: byArea.value ? (home.value?.area?.id ?? 0) : count.value,
    uhid: home.value?.id ?? 0,
    appointment: appointment.value,
    attr_id: optionIndex.value,
  })

  const what = { service, failed, loadService, attr, optionIndex, option, byArea, count }
  const where = { homes, known, loadHomes, home, defaultIndex, chosenHome }
  return { ...what, ...where, appointment, setTime, full, order }
}

/** The booking of such a visit, with what it costs. */
export function useBooking(options: { id?: string; title?: string }, booked?: HomeDetails | null) {
  const visit = useVisit(options, booked)
  const { loadService, option, home, appointment, setTime, full } = visit
  const price = useBookingPrice(options.id, () => full.value)
  price.useBalance.value = Number(booked?.balance) > 0

  // ---- before the order

  /** Stops the payment when the visit's time has passed, or when the price or what it is for isn't the one on screen any more. */
  async function check() {
    if (Date.parse(appointment.value) < Date.now()) {
      setTime(appointment.value)
      throw new Quiet('the time of the visit has passed')
    }
    await price.checkPrice(
      async () => {
        await loadService()
        // A new price asks for its coupons by itself, and would overtake this question.
        await nextTick()
        await price.loadCoupons()
      },
      () => [option.value?.title, home.value?.id],
    )
  }

  const order = () => ({ ...visit.order(), is_balance: price.useBalance.value ? 1 : 0 })
  return { ...visit, price, check, order }
}
