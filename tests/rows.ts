import { expect, vi } from 'vitest'
import type { Backend } from '../backend'

/** What the rows of a form or a bill say, on the page in front. */
export const row = (title: string) => [...document.querySelectorAll('.form-row')].findLast((each) => each.querySelector('.title')?.textContent === title)
export const valueOf = (title: string) => row(title)?.querySelector('.value')?.textContent?.trim()

/** What the app sent to an endpoint, the newest last. */
export const sent = (backend: Backend, url: string) => backend.calls.filter(({ path }) => url.endsWith(path)).map(({ params }) => params)

/** Picks from the wheel of a row. Taps go straight to the elements, so that the loading indicator doesn't hold them off. */
export async function pickOption(title: string, text: string) {
  const opener = await vi.waitFor(() => row(title)!.querySelector<HTMLElement>('button.value')!)
  opener.click()
  // Each opening brings fresh wheels, which don't take a tap at once.
  const option = await vi.waitFor(() => {
    const found = [...document.querySelectorAll<HTMLElement>('.van-picker-column li')].findLast((each) => each.textContent === text)
    found?.click()
    expect(found?.className).toContain('selected')
    return found!
  })
  option.closest('.sheet')!.querySelector<HTMLElement>('footer button')!.click()
}
