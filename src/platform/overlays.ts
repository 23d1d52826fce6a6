import { reactive, shallowReactive } from 'vue'

/** The phone's own overlays: toast, loading indicator, dialog and action sheet. Overlays.vue draws them. */

export interface Dialog {
  title: string
  content: string
  left?: string
  right: string
  /** With null when the back key closed it. */
  answer: (button: 'left' | 'right' | null) => void
}

export interface ActionSheet {
  items: string[]
  answer: (index: number) => void
}

export interface Busy {
  text: string
  /** Whether taps are held off while this one shows. */
  mask: boolean
  hide: () => void
}

export const overlays = reactive({
  toast: '',
  busy: [] as Busy[],
  dialogs: shallowReactive<Dialog[]>([]),
  sheet: null as ActionSheet | null,
})

let toastTimer: ReturnType<typeof setTimeout> | undefined

/** Shows a short text without an icon; a new one replaces the one on screen. */
export function toast(text: string, duration = 1500) {
  clearTimeout(toastTimer)
  overlays.toast = text
  toastTimer = setTimeout(() => (overlays.toast = ''), duration)
}

/** Shows the loading indicator until this call's `hide`; it stays while any caller still needs it. */
export function showBusy(text: string, mask: boolean): Busy {
  const busy: Busy = reactive({
    text,
    mask,
    hide: () => {
      const index = overlays.busy.indexOf(busy)
      if (index >= 0) overlays.busy.splice(index, 1)
    },
  })
  overlays.busy.push(busy)
  return busy
}

/** Asks with one or two buttons; dialogs that come while one is open wait for it. */
export function askDialog(options: Omit<Dialog, 'answer'>): Promise<'left' | 'right' | null> {
  return new Promise((resolve) => {
    const dialog: Dialog = {
      ...options,
      answer: (button) => {
        overlays.dialogs.splice(overlays.dialogs.indexOf(dialog), 1)
        resolve(button)
      },
    }
    overlays.dialogs.push(dialog)
  })
}

/** Takes questions off the screen, as if the user had dismissed them. */
export function closeOverlays() {
  for (const dialog of [...overlays.dialogs]) dialog.answer(null)
  overlays.sheet?.answer(-1)
}

/** Offers a list at the bottom of the screen; answers the chosen index, or -1 when it was dismissed. */
export function actionSheet(items: string[]): Promise<number> {
  overlays.sheet?.answer(-1)
  return new Promise((resolve) => {
    overlays.sheet = {
      items,
      answer: (index) => {
        overlays.sheet = null
        resolve(index)
      },
    }
  })
}
