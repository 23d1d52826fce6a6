import { onScopeDispose, ref } from 'vue'
import { once } from '../../common/once'
import { envelopesOpen, readEnvelope, receiveEnvelope } from '../../estate/festival'
import { usePage } from '../../platform/pages'

/** What is left until then, in whole days, hours, minutes and seconds. */
export function get_time_diff(target: number): [number, number, number, number] {
  const seconds = Math.max(0, Math.floor((target - Date.now()) / 1000))
  return [Math.floor(seconds / 86_400), Math.floor(seconds / 3600) % 24, Math.floor(seconds / 60) % 60, seconds % 60]
}

/** The red envelope of the page: counted down to, opened, or no longer to be had. */
export function useEnvelope() {
  /** 1 counts down, 2 can be opened, 3 has been, 4 has only a remark */
  const type = ref<1 | 2 | 3 | 4>(1)
  const nowdata = ref<number[]>([0, 0, 0, 0])
  const redamount = ref<number | string>(0)
  const noRedBagRemark = ref('')
  const show = ref(false)

  let countdown: ReturnType<typeof setInterval> | undefined
  let closed = false
  let isAnswered = false
  onScopeDispose(() => {
    closed = true
    clearInterval(countdown)
  })

  function tick() {
    if (Math.floor(Date.now() / 1000) * 1000 > envelopesOpen) {
      clearInterval(countdown)
      type.value = 2
    } else nowdata.value = get_time_diff(envelopesOpen)
  }

  function remark(text: string) {
    clearInterval(countdown)
    noRedBagRemark.value = text
    type.value = 4
  }

  async function newYearCountdown() {
    if (isAnswered) return
    let envelope
    try {
      envelope = await readEnvelope()
    } finally {
      // Without an answer the time is known all the same, and the server decides whether there is an envelope.
      if (!closed) countdown ??= setInterval(tick, 1000)
    }
    isAnswered = Boolean(envelope)
    if (!envelope || type.value === 3) return
    if (envelope.isEmpty) remark('对不起,红包已抢光啦。')
    else if (envelope.received !== null) remark(`您已领取${envelope.received}元红包`)
  }
  usePage().onShow(newYearCountdown)

  const fnOpenRedBag = once(async () => {
    const amount = await receiveEnvelope()
    if (amount === null) return
    redamount.value = amount
    show.value = true
    type.value = 3
  })

  return { type, nowdata, redamount, noRedBagRemark, show, fnOpenRedBag }
}
