import { onScopeDispose, ref } from 'vue'
import { $alert, $Uploader } from '../../common'
import { startRecording, type Recording } from '../../platform/recorder'

const longest = 60_000
/** So far above its start, in px, a release throws the recording away. */
const cancelHeight = 100

/** Recordings are measured in whole seconds. */
const clock = () => Math.floor(Date.now() / 1000) * 1000

/**
 * The button that records a voice message while it is held. `send` gets the message's content, which is the path of
 * the recording and its length: "/uploads/5.mp4@3000".
 */
export function useVoice(send: (content: string) => void) {
  /** True while the finger is down. */
  const hasClick = ref(false)
  let recording: Promise<Recording> | null = null
  let isRunning = false
  let startTime = 0
  let startY = 0
  let limit: ReturnType<typeof setTimeout> | undefined

  async function begin(event: PointerEvent) {
    if (recording || event.button) return // The release counts wherever the finger is by then.
    ;(event.currentTarget as HTMLElement).setPointerCapture(event.pointerId)
    hasClick.value = true
    startY = event.clientY
    startTime = clock()
    isRunning = false
    limit = setTimeout(() => finish(true), longest)
    const mine = (recording = startRecording())
    try {
      await mine
      isRunning = recording === mine
    } catch {
      if (recording === mine) void finish(false)
      $alert('无法录音，请允许使用麦克风')
    }
  }

  async function finish(wanted: boolean) {
    const ending = recording
    if (!ending) return
    recording = null
    hasClick.value = false
    clearTimeout(limit)
    const length = isRunning ? clock() - startTime : 0
    const started = await ending.catch(() => null)
    const path = await started?.stop().catch(() => null)
    // Of a start that failed the user has been told.
    if (!wanted || !started) return
    if (length < 1000) $alert('录入时间太短')
    else if (!path) $alert('录音失败，请重试')
    else send(`${await new $Uploader().upload_one(path)}@${length}`)
  }

  onScopeDispose(() => finish(false))

  return {
    hasClick,
    hold: {
      pointerdown: begin,
      pointerup: ({ clientY }: PointerEvent) => finish(clientY - startY >= -cancelHeight),
      pointercancel: () => finish(false),
      contextmenu: (event: Event) => event.preventDefault(),
    },
  }
}
