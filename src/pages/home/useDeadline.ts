import { ref } from 'vue'
import { formatNumber } from '../../common/time'
import { usePage } from '../../platform/pages'

/**
 * Counts down to a time (Unix seconds) as "09:59". It follows the clock, since the page sleeps with the phone.
 *
 *   const { endTime, start } = useDeadline(options.pay_expire_at, () => tipsModal('订单已超时'))
 */
export function useDeadline(seconds: number | string | undefined, onEnd: () => unknown) {
  const { after } = usePage()
  const left = () => Math.max(0, Math.ceil((Number(seconds) * 1000 - Date.now()) / 1000) || 0)
  const textOf = (rest: number) => `${formatNumber(Math.floor(rest / 60))}:${formatNumber(rest % 60)}`
  const endTime = ref(textOf(left()))
  let running = false

  function tick() {
    const rest = left()
    endTime.value = textOf(rest)
    if (rest) after(1000, tick)
    else void onEnd()
  }

  function start() {
    if (running) return
    running = true
    tick()
  }
  return { endTime, start }
}
