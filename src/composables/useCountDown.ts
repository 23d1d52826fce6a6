import { ref } from 'vue'
import { usePage } from '../platform/pages'

/** The button that sends a code: while `title` counts the seconds down, `ready` is false and no other code is sent. */
export function useCountDown() {
  const { after } = usePage()
  const ready = ref(true)
  const title = ref<string | number>('验证码')

  /** Follows the clock, since the page sleeps while the user reads the message. A clock set back doesn't add to it. */
  function countDown(end: number, shown: number) {
    const left = Math.min(shown, Math.round((end - Date.now()) / 1000))
    end = Math.min(end, Date.now() + left * 1000)
    ready.value = left < 1
    title.value = left < 1 ? '重新获取' : left
    if (left > 0) after(1000, () => countDown(end, left))
  }

  return { ready, title, start: (seconds: number) => countDown(Date.now() + seconds * 1000, seconds) }
}
