import { usePage } from '../platform/pages'

/**
 * The end of a page that shows its success for a while. Another page may lie above when the time has come; this one
 * then ends as soon as it is seen again.
 */
export function useLeave() {
  const { after, isTop, onShow } = usePage()
  let due: (() => unknown) | undefined

  function go() {
    if (!isTop.value) return
    const step = due
    due = undefined
    return step?.()
  }
  onShow(go)

  return (delay: number, step: () => unknown) =>
    after(delay, () => {
      due = step
      void go()
    })
}
