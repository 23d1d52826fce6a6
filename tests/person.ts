import { expect, vi } from 'vitest'
import { page } from 'vitest/browser'
import { watch } from 'vue'
import { overlays } from '../src/platform/overlays'
import { wire } from '../src/platform/wire'

/** What every person with a phone does and notices. */

/** Taps the button of exactly this name; where there are several, the one of the page in front. */
export const tap = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).last().click()
/** Answers the question that the app asks in a dialog. */
export const answer = (name: string) => page.getByRole('alertdialog').getByRole('button', { name, exact: true }).click()
export const fill = (label: string, text: string) => page.getByLabelText(label, { exact: true }).last().fill(text)
/** Fills a form; its fields by their labels. */
export async function fillAll(fields: Record<string, string>) {
  for (const [label, text] of Object.entries(fields)) await fill(label, text)
}

/** Everything that the app has said since `hush`: a toast may be gone before a busy machine sees it. */
export const said: string[] = []
watch(
  () => overlays.toast,
  (text) => void (text && said.push(text)),
  { flush: 'sync' },
)
export function hush() {
  overlays.toast = ''
  said.splice(0)
}
/** Waits for a toast: exactly this text, or one that matches. */
export const told = (text: string | RegExp) =>
  vi.waitFor(() => (typeof text === 'string' ? expect(overlays.toast).toBe(text) : expect(overlays.toast).toMatch(text)))

/** What is on screen, without the pages below. */
export const screenText = () =>
  [...document.querySelectorAll<HTMLElement>('main > :not([inert])')].map((part) => (part.checkVisibility() ? part.innerText : '')).join('\n')
export const sees = (text: string | RegExp, timeout = 8000) => vi.waitFor(() => expect(screenText()).toMatch(text), timeout)

/** No loading indicator holds taps off. */
export const calm = () => vi.waitFor(() => expect(overlays.busy).toEqual([]))
export const pause = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds))

/** From now on the server has nothing to give at an address. */
export function answerWithNothing(url: string) {
  const { request } = wire
  wire.request = async (options) => {
    const answer = await request(options)
    return `${options.url}?`.startsWith(url.includes('?') ? url : `${url}?`) ? { status: 200, text: '{"status":200,"message":"","data":null}' } : answer
  }
}

/** Holds back the answers to an address; each function of the result lets one go, in any order. */
export function hold(url: string) {
  const { request } = wire
  const held: (() => void)[] = []
  wire.request = async (options) => {
    const reply = await request(options)
    if (options.url.split('?')[0] === url) await new Promise<void>((go) => held.push(go))
    return reply
  }
  return held
}
