import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { $ajax, $alert, $api, $store, type Reply } from '../../../common'
import { modal } from '../../../common/ask'
import { certain } from '../../../common/certain'
import { recordOf } from '../../../common/lists'
import { once } from '../../../common/once'
import { openings } from '../../../common/socket'
import { formatTimeBase } from '../../../common/time'
import { useAnswer } from '../../../composables/useAnswer'
import { addressAt, distance } from '../../../estate/attendance'
import { levels, shifts } from '../../../estate/codes'
import { onEvent } from '../../../platform/events'
import { locateOnMap, type Position } from '../../../platform/location'
import { showBusy } from '../../../platform/overlays'
import type { Punch, PunchSetting } from '../../../types/staff'

interface Today {
  userSigns: Punch[]
  /** what is to be punched next; null when the day is complete */
  currentSignType: number | string | null
}

const readToday = () => recordOf($ajax<Today | null>({ url: $api.GetStaffUserSignToday }, false))

/** Punching in and out: the rule that holds for the user, where the phone is, and what today still asks for. */
export function usePunch() {
  const user = computed(() => $store.user_store.userInfo)
  /** Whoever stands above the heads makes rules and doesn't punch. */
  const punches = !(Number(user.value.job) < levels.head)

  // ---- the rule and its place

  /** null when there is none; absent while nobody knows */
  const setting = shallowRef<PunchSetting | null>()
  const punk_address = ref('')

  const tellMissing = () => $alert(`暂未设置打卡地址，请联系${Number(user.value.job) === levels.head ? '经理' : '部长'}设置。`)

  async function fnGetPunkSetting() {
    const { data } = await $ajax<PunchSetting | null>({ url: $api.GetStaffUserSignGetSetting }, false)
    setting.value = data
    if (!data) return tellMissing()
    const text = await addressAt(data)
    if (text && setting.value === data) punk_address.value = text
  }

  // ---- the phone

  const here = ref<Position>({ lng: 0, lat: 0 })
  const address = ref('')

  /** Without a new position the last one holds. */
  async function fnGetNowAddress() {
    const place = await locateOnMap().catch(() => null)
    if (!place) return
    here.value = place
    address.value = (await addressAt(place)) ?? address.value
  }

  function load() {
    void fnGetNowAddress()
    return fnGetPunkSetting()
  }
  void load()
  onEvent('changePunkSetting', load)

  // ---- the day

  const { answer: today, failed, load: fnOpenTodayPunk } = useAnswer(readToday, { idle: !punches })
  const retry = () => Promise.all([punches && fnOpenTodayPunk(), setting.value === undefined && load()])
  const sign_type = computed(() => (punches ? today.value?.currentSignType : null))

  const nowTime = ref('')
  const tick = () => (nowTime.value = formatTimeBase(Date.now(), 'Y-M-D h:m:s'))
  tick()
  const clock = setInterval(tick, 1000)
  onScopeDispose(() => clearInterval(clock))
  // The phone may have slept on this page. Yesterday says nothing of today, which may have to wait for the network.
  watch(
    () => nowTime.value.slice(0, 10),
    () => {
      today.value = null
      return retry()
    },
  )
  watch(openings, retry)

  // ---- punching

  const remark = ref('')

  const count = (day: Today | null) => day?.userSigns.length ?? 0
  /** How many punches the user knows of; one more has arrived without its answer. */
  let known = 0
  const send = certain(
    (url: string, data: Record<string, unknown>): Promise<Reply> => $ajax({ url, method: 'POST', data }),
    async () => count(await readToday()) > known,
    '打卡成功',
  )

  /** Where the user stands now, against which rule, and what is due: the page may have been open since the morning. */
  async function lookAround() {
    const busy = showBusy('加载中', true)
    // Read by itself, since a connection that comes back just now loads the page's day anew, too.
    const readDay = async () => (today.value = await readToday())
    try {
      await Promise.all([fnGetNowAddress(), fnGetPunkSetting(), readDay()])
    } finally {
      busy.hide()
    }
  }

  const fnPunchCardBtn = once(async () => {
    known = count(today.value)
    await lookAround()
    if (!setting.value) return
    if (count(today.value) > known) {
      // From an earlier try or another phone; whoever wants the next one, too, taps again.
      const time = formatTimeBase(today.value!.userSigns.at(-1)!.updated_at * 1000, 'h:m')
      return $alert(`您已于${time}打卡`)
    }
    if (!sign_type.value) return $alert('今日打卡已完成，无需再次打卡。')

    const data = { address: address.value, sign_type: sign_type.value, content: remark.value }
    const isThere = distance(here.value, { lng: Number(setting.value.lng), lat: Number(setting.value.lat) }) <= Number(setting.value.allow_area)
    if (!isThere && (await modal({ content: '当前为外勤打卡，请问是否继续？' })) === 'cancel') return
    try {
      const { message } = await send(isThere ? $api.GetStaffUserSignGetSign : $api.GetStaffUserSignGetOutside, data)
      remark.value = ''
      $alert(message)
    } finally {
      // After a refusal, too: another phone may have punched.
      void fnOpenTodayPunk()
    }
  })

  const punk_system = computed(() => shifts[Number(setting.value?.type)] ?? '')
  return { user, punk_system, punk_address, address, today, failed, sign_type, nowTime, remark, retry, fnPunchCardBtn }
}
