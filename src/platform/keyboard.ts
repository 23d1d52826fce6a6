import { isIos } from './device'

/**
 * The keyboard takes its room from the end of the page. Android makes the page smaller by itself; iOS lays the
 * keyboard over the page and pushes the whole page up.
 */
export function fitToKeyboard(): () => void {
  const view = window.visualViewport
  if (!isIos || !view) return () => undefined
  const fit = () => {
    // A page that was zoomed in with two fingers is smaller too.
    if (view.scale !== 1) return
    document.documentElement.style.height = view.height < innerHeight ? `${view.height}px` : ''
    scrollTo(0, 0)
  }
  view.addEventListener('resize', fit)
  return () => view.removeEventListener('resize', fit)
}
