import { reactive, ref, shallowRef } from 'vue'
import { $ajax, $api } from '../../../common'
import { recordOf } from '../../../common/lists'
import { latest } from '../../../common/once'
import { useAnswer } from '../../../composables/useAnswer'
import { useFormSend } from '../../../composables/useFormSend'
import { addressAt } from '../../../estate/attendance'
import { raise } from '../../../platform/events'
import { locateOnMap, type Position } from '../../../platform/location'
import type { PunchSetting } from '../../../types/staff'

/** Where and when the staff of a head punch: the saved rule, until the head changes it. */
export function usePunchSetting() {
  const form = reactive({
    type: -1,
    start_at: '09:00',
    morning_end_at: '12:00',
    afternoon_start_at: '13:00',
    end_at: '18:00',
    allow_area: '200',
    address: '',
  })
  /** The place to punch at; none until the head has chosen one. */
  const place = shallowRef<Position | null>(null)

  // ---- the phone

  const own = shallowRef<Position | null>(null)
  const address2 = ref('')
  async function locate() {
    own.value = await locateOnMap().catch(() => null)
    const text = own.value && (await addressAt(own.value))
    address2.value ||= text ?? ''
  }
  const located = locate()

  // ---- the saved rule

  const { answer, failed, load } = useAnswer(async () => {
    const data = await recordOf($ajax<{ self: PunchSetting | null } | null>({ url: $api.GetStaffUserSignGetSettingv2 }, false))
    const saved = data?.self
    if (saved && [0, 1].includes(Number(saved.type))) take(saved)
    return data ?? { self: null }
  })

  function take(saved: PunchSetting) {
    form.type = Number(saved.type)
    // The times of noon belong to four punches a day.
    const times = form.type === 1 ? (['start_at', 'morning_end_at', 'afternoon_start_at', 'end_at'] as const) : (['start_at', 'end_at'] as const)
    for (const time of times) form[time] = saved[time].slice(0, -3)
    form.allow_area = String(saved.allow_area)
    if (!saved.lng || !saved.lat) return
    place.value = { lng: Number(saved.lng), lat: Number(saved.lat) }
    form.address = saved.address
  }

  // ---- the map

  const look = latest(addressAt)
  let looking: Promise<unknown> = Promise.resolve()

  /** The head has moved the map. The address of the place before doesn't fit any more; what is typed meanwhile does. */
  function regionchange(centre: Position) {
    place.value = centre
    const before = form.address
    looking = look(centre).then((text) => {
      if (form.address === before) form.address = text ?? ''
    })
  }

  const fnSavePunkSetting = useFormSend({
    checks: () => [
      [form.type < 0, '请先选择打卡类型'],
      [!form.allow_area, '请输入正确的打卡范围'],
      [!place.value, '请移动地图进行选择所需打卡地址。'],
    ],
    async request() {
      await looking
      const { type, allow_area, address, ...times } = form
      const seconds = Object.fromEntries(Object.entries(times).map(([name, time]) => [name, `${time}:00`]))
      return $ajax({ url: $api.PostUserSignSetting, method: 'POST', data: { ...place.value, ...seconds, allow_area, type, address } })
    },
    done({ message }) {
      raise('changePunkSetting', {})
      return message
    },
    stay: 1000,
  })

  return { form, place, own, address2, located, answer, failed, load, regionchange, fnSavePunkSetting }
}
