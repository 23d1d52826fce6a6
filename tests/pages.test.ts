/*
 * Checks how the app's page stack keeps in step with the browser's history. Tests start the whole
 * app through launch, as a role or at an address, or a few made-up pages through launchWith. They
 * then move with openPage, back, the browser's own back or a click, and read stack, location.hash
 * and history.state. What openPage, replacePage and relaunch change can be read from the stack at
 * once, while the back key and a new address take effect later and have to be waited for.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { h } from 'vue'
import type { Role } from '../backend/accounts'
import { back, canGoBack, closeOnBack, openPage, relaunch, replacePage, stack, usePage, type Query, type Route } from '../src/platform/pages'
import { pageLoaders } from '../src/morePages'
import { pages } from '../src/pages'
import { launch, launchWith } from './launch'
import { pause } from './person'

/**
 * Only the last part of each path, from the bottom page to the top one, so 'pages/home/vote_list'
 * reads as 'vote_list'.
 */
const paths = () => stack.map(({ path }) => path.split('/').at(-1))
const backKey = () => history.back()
const tapAnywhere = () => document.body.click()

test('values reach the next page whole, also through the address', async () => {
  await launch({ as: 'resident', at: '/pages/home/vote_list' })
  const title = '3#楼 & 商铺 100% a+b ?'
  openPage('/pages/home/payment', { id: 7, title, none: undefined })
  // Options arrive as text, so the number 7 becomes '7', and a key whose value is undefined is
  // left out altogether.
  expect(stack.at(-1)?.options).toEqual({ id: '7', title })
  const address = location.hash
  back()
  // The address has to change first: setting location.hash to the value it already has would do
  // nothing, and the next step would prove nothing.
  await vi.waitFor(() => expect(location.hash).not.toBe(address))
  location.hash = address
  await vi.waitFor(() => expect(stack.at(-1)?.options).toEqual({ id: '7', title }))
})

test('the back key closes the top page, and leaves the lower ones as they were', async () => {
  await launch({ as: 'resident', at: '/pages/home/payment' })
  openPage('/pages/home/pay_history')
  openPage('/pages/home/vote_list')
  backKey()
  await vi.waitFor(() => expect(paths()).toEqual(['splash', 'payment', 'pay_history']))
  replacePage('/pages/home/notice_list')
  expect(paths()).toEqual(['splash', 'payment', 'notice_list'])
  back()
  // Opening a page straight after back() is the hard case, as the browser reports the step back
  // only later. The pause leaves time for that report, which must not close the page just opened.
  openPage('/pages/home/vote_list')
  await pause(100)
  expect(paths()).toEqual(['splash', 'payment', 'vote_list'])
  backKey()
  await vi.waitFor(() => expect(paths()).toEqual(['splash', 'payment']))
  relaunch('/pages/home/payment')
  expect(paths()).toEqual(['payment'])
})

test('the back key returns to the page that the address had opened', async () => {
  await launch({ address: '#/pages/login/register' })
  const [opened] = stack
  expect(opened?.path).toBe('pages/login/register')
  openPage('/pages/mypage/protocol')
  backKey()
  await vi.waitFor(() => expect(stack).toHaveLength(1))
  // toBe compares identity: the page at the bottom is the same object as before, not a new one
  // made from the address.
  expect(stack[0]).toBe(opened)
})

test('the second of two quick taps doesn’t meet the page that the first has opened', async () => {
  const tapped = vi.fn()
  const screen = await launchWith({
    'pages/first': { setup: () => () => h('button', { onClick: () => openPage('/pages/second' as Route) }, 'first') },
    'pages/second': { setup: () => () => h('button', { onClick: tapped }, 'second') },
  })
  // detail is the browser's click count, 1 for a first click and 2 for the second of a quick pair.
  // It's set by hand here because the pair has to land on two different pages.
  const tap = (detail: number) => (button: Element) => button.dispatchEvent(new MouseEvent('click', { bubbles: true, detail }))
  tap(1)(await screen.getByText('first').findElement())
  const second = await screen.getByText('second').findElement()
  tap(2)(second)
  expect(tapped).not.toHaveBeenCalled()
  // Once a pair begins on this page, both of its clicks count, which makes two calls. Only a
  // second click whose first fell elsewhere is dropped.
  tap(1)(second)
  tap(2)(second)
  expect(tapped).toHaveBeenCalledTimes(2)
})

test('a page that takes the place of one opened by an address has a way back, too', async () => {
  await launch({ address: '#/pages/login/register' })
  replacePage('/pages/mypage/protocol')
  backKey()
  await vi.waitFor(() => expect(paths()).not.toContain('protocol'))
  expect(stack).toHaveLength(1)
})

test('the back key closes what lies open on the top page first, and not what lies below', async () => {
  await launch({ as: 'resident', at: '/pages/home/payment' })
  const closed = vi.fn()
  // The callback belongs to the page on top at this moment, payment. That's why the first key
  // below closes vote_list without calling it, and only the second one reaches it. The returned
  // function takes the callback back.
  const forget = closeOnBack(closed)
  tapAnywhere()
  openPage('/pages/home/vote_list')
  tapAnywhere()
  backKey()
  await vi.waitFor(() => expect(paths()).toEqual(['splash', 'payment']))
  expect(closed).not.toHaveBeenCalled()
  backKey()
  await vi.waitFor(() => expect(closed).toHaveBeenCalledOnce())
  expect(paths()).toEqual(['splash', 'payment'])
  forget()
})

test('no way back makes an entry in the browser’s history, since Safari passes over those that no tap has made', async () => {
  await launch({ as: 'resident', at: '/pages/home/payment' })
  tapAnywhere()
  openPage('/pages/home/vote_list')
  const asked = vi.fn()
  const forget = closeOnBack(asked)
  tapAnywhere()
  const push = vi.spyOn(history, 'pushState')
  // Restores pushState even when an expectation below fails, so that later tests don't run with
  // the spy.
  onTestFinished(() => push.mockRestore())
  // What asks again stays open for each key.
  for (const times of [1, 2, 3, 4]) {
    // The callback is not withdrawn, so each key calls it once more and the page stays. History
    // must be at 3 again before the next key, and it has to get there over entries that exist
    // already, since pushState may not be called.
    backKey()
    await vi.waitFor(() => expect(asked).toHaveBeenCalledTimes(times))
    await vi.waitFor(() => expect(history.state).toBe(3))
  }
  forget()
  backKey()
  await vi.waitFor(() => expect(paths()).toEqual(['splash', 'payment']))
  backKey()
  await vi.waitFor(() => expect(paths()).toEqual(['splash']))
  await vi.waitFor(() => expect(history.state).toBe(0))
  expect(push).not.toHaveBeenCalled()
})

test('a tap on a page that opened without one makes an entry that Safari’s key doesn’t pass over', async () => {
  await launch({ as: 'resident', at: '/pages/home/payment' })
  expect(history.state).toBe(1)
  // Some taps are kept from everything around them.
  document.querySelector('main')!.addEventListener('click', (tap) => tap.stopPropagation(), { once: true })
  // The click never bubbles beyond main, yet the entry must be made. Whatever listens for taps
  // can't rely on the click bubbling up to the document.
  document.querySelector('main')!.click()
  expect(history.state).toBe(2)
  // One entry is enough: a further tap leaves the state at 2.
  tapAnywhere()
  expect(history.state).toBe(2)
  backKey()
  await vi.waitFor(() => expect(paths()).toEqual(['splash']))
  await vi.waitFor(() => expect(history.state).toBe(0))
})

test('after an address typed above other pages, one key leads to the entry page, and the next leaves the app', async () => {
  await launch({ as: 'resident', at: '/pages/home/payment' })
  tapAnywhere()
  openPage('/pages/home/vote_list')
  location.hash = '#/pages/login/register'
  await vi.waitFor(() => expect(paths()).toEqual(['register']))
  backKey()
  // Both pages that lay below the typed address are passed over by a single key, and state 0 marks
  // the first entry, from which the next key leaves.
  await vi.waitFor(() => expect(paths()).not.toEqual(['register']))
  await vi.waitFor(() => expect(history.state).toBe(0))
})

test('the home page loaded anew has nothing to go back to, unlike a page that a link has opened', async () => {
  const home = '#/pages/index/index'
  await launch({ as: 'resident', address: home })
  expect(canGoBack()).toBe(true)
  // Address and role are the same as above; only the entry state differs, and it alone turns the
  // answer round.
  await launch({ as: 'resident', address: home, entryState: 0 })
  expect(canGoBack()).toBe(false)
})

test.each<[Route, Query, Role]>([
  ['/pages/life/life_search', {}, 'resident'],
  ['/pages/life/goodsSearch/goodsSearch', { sid: 1 }, 'resident'],
  ['/pages/friend/report', { type: 1, type_id: 1 }, 'resident'],
  ['/pages/staff_page/home/punch_card', {}, 'repairer'],
])('the text in the field of %s is large enough for an iPhone not to zoom in', async (at, query, as) => {
  await launch({ as, at, query })
  // Looks only in the frame that isn't under another one, and skips radio inputs. It searches anew
  // on each call because the field may be drawn late.
  const field = () => document.querySelector('.frame:not(.under) :is(input:not([type=radio]), textarea)')!
  await vi.waitFor(() => expect(field()).toBeTruthy())
  // Safari on the iPhone zooms in on a focused field whose text is smaller than 16 pixels.
  expect(parseFloat(getComputedStyle(field()).fontSize)).toBeGreaterThanOrEqual(16)
})

test('every page of the table is there', () => {
  // Comparing the missing paths with an empty list, rather than counting them, makes a failure
  // name the pages without a loader.
  expect(Object.keys(pages).filter((path) => !pageLoaders[path])).toEqual([])
})

test('an unknown address says so and leads back', async () => {
  const { screen } = await launch({ as: 'resident', at: '/pages/home/vote_list' })
  openPage('/pages/nowhere' as Route)
  await expect.element(screen.getByText('没有找到这个页面')).toBeVisible()
  // A page below can have a button of the same name, so the last one in the document is taken.
  await screen.getByRole('button', { name: '返回' }).last().click()
  expect(paths()).toEqual(['splash', 'vote_list'])
})

test('a page moves the user only while it is on top, and its timers end with it', async () => {
  const steps: string[] = []
  let page!: ReturnType<typeof usePage>
  const screen = await launchWith({
    home: () => () => h('p', 'home'),
    order: () => {
      page = usePage()
      page.onShow(() => steps.push('show'))
      page.onHide(() => steps.push('hide'))
      page.after(50, () => steps.push('late'))
      return () => h('p', 'order')
    },
  })
  openPage('/order' as Route)
  await expect.element(screen.getByText('order')).toBeVisible()
  // The first call covers the order page. The second call and back() then come from a page no
  // longer on top and are ignored, which leaves three pages instead of four or two.
  page.openPage('/home' as Route)
  page.openPage('/home' as Route)
  page.back()
  expect(paths()).toEqual(['home', 'order', 'home'])
  await vi.waitFor(() => expect(steps).toContain('hide'))
  back()
  // Sorted, because the 50 ms timer may fire before or after the page shows again. One show comes
  // from opening the page, the other from returning to it.
  await vi.waitFor(() => expect(steps.toSorted()).toEqual(['hide', 'late', 'show', 'show']))
  page.after(30, () => steps.push('too late'))
  // The first call closes the page and drops its 30 ms timer. The second comes from a page already
  // gone and must not close home as well.
  page.back()
  page.back()
  await pause(60)
  expect(paths()).toEqual(['home'])
  expect(steps).not.toContain('too late')
})

test('the end of a long page is reached once for each length', async () => {
  let reached = 0
  const screen = await launchWith(
    {
      long: () => {
        usePage().onReachBottom(() => reached++)
        return () => h('div', { style: 'height: 3000px' }, 'rows')
      },
    },
    { long: { bottom: 50 } },
  )
  await expect.element(screen.getByText('rows')).toBeVisible()
  const scroller = stack[0]!.scroller!
  const scrollTo = async (top: number) => {
    scroller.scrollTop = top
    // Scroll events come after the position is set, so each step waits for them.
    await pause(50)
  }
  const end = scroller.scrollHeight - scroller.clientHeight
  // The reach is 50 pixels. At 60 from the end nothing is reported, at 40 it is, and at the very
  // end not again, because the content has not grown since.
  await scrollTo(end - 60)
  expect(reached).toBe(0)
  await scrollTo(end - 40)
  await scrollTo(end)
  expect(reached).toBe(1)
})
