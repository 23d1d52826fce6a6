import { afterEach, vi } from 'vitest'
import { page, type Locator } from 'vitest/browser'
import { Quiet } from '../src/common/quiet'
import { closeApp } from './launch'

// As patient as the limits in vite.config.ts.
const { waitFor } = vi
vi.waitFor = (callback, options = 8000) => waitFor(callback, { interval: 10, ...(typeof options === 'number' ? { timeout: options } : options) })

/** Whether a tap in the middle of an element would meet it. */
function isInReach(element: Element) {
  const middle = () => {
    const { x, y, width, height } = element.getBoundingClientRect()
    return [x + width / 2, y + height / 2] as const
  }
  if (!document.elementFromPoint(...middle())) element.scrollIntoView({ block: 'center', behavior: 'instant' })
  return !element.matches(':disabled') && element.contains(document.elementFromPoint(...middle()))
}

/*
 * Playwright tries a tap that something covers again after up to half a second, and looks at each element for two
 * frames first. Here the tap follows as soon as the element is in reach. What isn't is left to Playwright's own checks.
 */
const locators = Object.getPrototypeOf(Object.getPrototypeOf(page.getByText(''))) as Locator
const { click } = locators
const realSetTimeout = setTimeout
const pause = () => new Promise((resolve) => realSetTimeout(resolve, 10))
locators.click = async function (this: Locator, options) {
  const ready = () => {
    const [element, another] = this.elements()
    return element && !another && isInReach(element) ? element : null
  }
  for (let tries = 0; tries < 100 && !ready(); tries++) await pause()
  const element = ready()
  let arrived = false
  // The element may have been drawn anew meanwhile, or say another text, such as the time.
  const isSame = (node: EventTarget) => node === element || (node instanceof Element && node.tagName === element!.tagName && node.textContent === text)
  const text = element?.textContent
  const note = (event: Event) => (arrived ||= event.composedPath().some(isSame))
  if (element) addEventListener('click', note, true)
  // On a busy machine something may come in between; then nothing has been tapped, or something else.
  if (element) await click.call(this, { force: true, ...options }).catch(() => undefined)
  removeEventListener('click', note, true)
  if (!arrived) await click.call(this, options)
}

/** The browser's own answer can take many seconds while several test pages run. */
const coords = { longitude: 121.47, latitude: 31.23 } as GeolocationCoordinates
navigator.geolocation.getCurrentPosition = (found) => queueMicrotask(() => found({ coords } as GeolocationPosition))

/** What nobody caught, in the app or the test itself. Deliberate ends (Quiet) are no faults. */
const uncaught: unknown[] = []
const note = (error: unknown) => {
  if (!(error instanceof Quiet)) uncaught.push(error)
}
// Events without an error are the browser's remarks, such as a layout that took a second round.
addEventListener('error', ({ error }) => error && note(error))
addEventListener('unhandledrejection', ({ reason }) => note(reason))

/** The browser tells of rejections later, in their order: once it has told of this one, none is missing. */
const allRejectionsTold = () =>
  new Promise<void>((resolve) => {
    const last = new Quiet('the test has ended')
    addEventListener('unhandledrejection', function told({ reason }) {
      if (reason !== last) return
      removeEventListener('unhandledrejection', told)
      resolve()
    })
    void Promise.reject(last)
  })

afterEach(async () => {
  await closeApp()
  vi.useRealTimers()
  await allRejectionsTold()
  const errors = uncaught.splice(0)
  if (errors.length > 1) throw new AggregateError(errors, errors.join('\n'))
  if (errors.length) throw errors[0] ?? new Error('an empty rejection that nobody caught')
})
