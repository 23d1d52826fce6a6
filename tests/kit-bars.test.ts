/*
 * Drives the parts that frame a page in a real browser: the notice banner, the footer bar, the
 * title bar, the tab strip, a settings row and the tab pager. A test hands launchWith a map of
 * page functions and gets back a screen, then acts by tapping, by writing to $store or by changing
 * a reactive props object. Results are read from the DOM, from $store, or from a local array that
 * the component's callbacks fill. Rendering happens after the state changes, so checks either poll
 * for the new state or await nextTick before they read the DOM directly.
 */
import { expect, test, vi } from 'vitest'
import { h, nextTick, reactive } from 'vue'
import { $changePushStatus, $store } from '../src/common'
import FooterNav from '../src/components/footer/footer_nav.vue'
import HeaderNav from '../src/components/header/header-nav.vue'
import BaseList from '../src/components/list/base-list.vue'
import BaseNav from '../src/components/nav/base-nav.vue'
import TabPager from '../src/components/nav/TabPager.vue'
import { back, openPage, type Route } from '../src/platform/pages'
import type { ShellType } from '../src/store/menus'
import { launchWith } from './launch'

const notice = (content: string) => $changePushStatus({ status: true, content: { time: '2025-06-01 09:30:00', content } })
const empty = () => () => h('p', 'page')

/**
 * Gives an empty string both when no alert element exists and when it has no text, so a check for
 * '' covers either case.
 */
const bannerText = () => document.querySelector('[role=alert]')?.textContent ?? ''

/** Waits without moving the clock, as the runner's own waiting would. */
async function untilBanner(says: string) {
  // Animation frames go on because the banner test fakes just setTimeout and clearTimeout. The
  // loop has no limit of its own; a banner that stays away ends in the runner's timeout.
  while (!bannerText().includes(says)) await new Promise(requestAnimationFrame)
}

test('a notice shows for four seconds from the first page that can show it', async () => {
  // Faking these two alone lets the test decide when the four seconds pass, while frames and
  // promises keep running for rendering.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await launchWith({ quiet: empty, plain: empty, shell: empty }, { quiet: { banner: 'none' }, shell: { banner: 'push-two' } })
  notice('第一条')
  // More than twice the four seconds go by on a page whose banner is 'none'. The notice must still
  // be waiting afterwards, so its time can't start when it is sent.
  await vi.advanceTimersByTimeAsync(9000)
  expect(bannerText()).toBe('')

  openPage('/plain' as Route)
  await untilBanner('第一条')
  // Half of the first notice's time is used up before the second replaces it. The second must then
  // get four full seconds, not the remaining two.
  await vi.advanceTimersByTimeAsync(2000)
  notice('第二条')
  await untilBanner('第二条')
  expect(bannerText()).not.toContain('系统消息')
  // Changing the page in the middle of a notice must not restart its time. No fake time passes
  // during the change, so 1999 + 1 ms below are measured after the 2000 ms mark of the first
  // notice.
  openPage('/shell' as Route)
  await untilBanner('系统消息')
  // If the new page had restarted the first notice's clock, or the second had started its own
  // late, the banner would not end exactly at 2000 ms here.
  await vi.advanceTimersByTimeAsync(1999)
  expect(bannerText()).toContain('第二条')
  await vi.advanceTimersByTimeAsync(1)
  expect(bannerText()).toBe('')

  // The next notice has its own four seconds, and they pass while no page can show it.
  notice('第三条')
  await untilBanner('第三条')
  await vi.advanceTimersByTimeAsync(3999)
  expect(bannerText()).toContain('第三条')
  // Two steps back lead from shell over plain to quiet, where the banner can't show. It goes at
  // once, but the store still counts the notice until the last of its 4000 ms (3999 + 1) has
  // passed.
  back(2)
  await nextTick()
  expect(bannerText()).toBe('')
  await vi.advanceTimersByTimeAsync(1)
  expect($store.push_status).toBe(false)
})

/**
 * Launches a page with just the footer bar and waits until one of two labels is visible, since
 * which of them appears depends on the type. Without an oid the user record holds undefined there.
 */
async function openShell(type: ShellType, oid?: number) {
  const screen = await launchWith({ shell: () => () => h(FooterNav, { type }) })
  // The department is set after the launch, so the bar has to work from what the store holds at
  // the time of a tap rather than from a copy taken at mount.
  $store.user_store.userInfo = { oid }
  await expect.element(screen.getByText('我的').or(screen.getByText('商家中心'))).toBeVisible()
  return screen
}

test.each([
  [6, '入户检修', 'home'],
  [10, '生活订单', 'life'],
])('staff of department %i choose a kind of tasks before the tab opens', async (oid, kind, type) => {
  const screen = await openShell('staff', oid)
  const task = screen.getByRole('button', { name: '任务' })
  await task.click()
  await expect.element(screen.getByText(kind)).toBeVisible()
  // The first tap merely opens the choice; the index stays 0 until a kind is picked.
  expect($store.footer_store.now_page_index).toBe(0)
  // A second tap on the same button closes the choice again without picking, which is why a third
  // one is needed to reach it.
  await task.click()
  await expect.element(screen.getByText(kind)).not.toBeInTheDocument()
  await task.click()
  await screen.getByText(kind).click()
  // Picking a kind has to set both fields: for department 6 that is order_type 'home' together
  // with index 1.
  expect($store.footer_store).toMatchObject({ order_type: type, now_page_index: 1 })
  await expect.element(task).toHaveAttribute('aria-current', 'page')
})

// Two ways of having no choice: department 11 is refused with a message and stays at index 0,
// while department 7 goes straight to index 1. An empty toast in the table means no message is
// looked for.
test.each([
  [11, 0, '该部门没有任务栏'],
  [7, 1, ''],
])('staff of department %i have no choice of tasks', async (oid, index, toast) => {
  const screen = await openShell('staff', oid)
  await screen.getByRole('button', { name: '任务' }).click()
  if (toast) await expect.element(screen.getByText(toast)).toBeVisible()
  expect($store.footer_store).toMatchObject({ order_type: '', now_page_index: index })
})

test('the bar brings its menu and shows the dot while any marker is set', async () => {
  // A menu is committed before the bar exists, so the five names below have to come from mounting
  // the bar with type 'user'.
  $store.commit('menu_6')
  const screen = await openShell('user')
  expect($store.footer_store.footer_nav.map(({ name }) => name)).toEqual(['首页', '邻里', '消息', '生活', '我的'])
  const dot = screen.getByRole('button', { name: '消息' }).getByLabelText('有新消息')
  expect(dot.query()).toBeNull()
  // The markers may be numbers or booleans; any truthy value lights the dot, here 2 and true.
  $store.footer_store.new_system = 2
  $store.footer_store.new_friends = true
  await expect.element(dot).toBeVisible()
  $store.footer_store.new_system = false
  // The dot is expected to stay, so the render must be let through first. Without this wait the
  // old DOM would satisfy the check even if the dot were about to vanish.
  await nextTick()
  expect(dot.query()).not.toBeNull()
  $store.footer_store.new_friends = false
  await expect.element(dot).not.toBeInTheDocument()

  // Starts from a tab other than the first so that the tap on 邻里 has something to reset.
  $store.friend_store.friendTab = 1
  await screen.getByRole('button', { name: '邻里' }).click()
  expect($store.friend_store.friendTab).toBe(0)
})

test('the tab strip follows its taps and each change of the page', async () => {
  const navs = ['全部', '待付款', '配送中', '已完成', '已取消', '退款'].map((name, code) => ({ name, code }))
  const props = reactive({ navs, tabCur: 1 })
  const taps: unknown[] = []
  // Spreading props inside the render function reads its keys there, so a later write to
  // props.tabCur renders the strip again.
  const screen = await launchWith({ list: () => () => h(BaseNav<(typeof navs)[0]>, { ...props, onNavAction: (nav) => taps.push(nav.code) }) })
  const tab = (name: string) => screen.getByRole('button', { name })
  const selected = () => document.querySelector('[aria-current]')?.textContent?.trim()

  await expect.element(tab('待付款')).toHaveAttribute('aria-current')
  await tab('已取消').click()
  await tab('已取消').click()
  // A tap on the tab that is already selected is reported too, hence code 4 twice.
  expect(taps).toEqual([4, 4])
  // The fifth of six tabs lies far enough along that selecting it has to scroll the strip.
  await vi.waitFor(() => expect(document.querySelector('nav')!.scrollLeft).toBeGreaterThan(0))
  // The page's tabCur was 1 all along, as the taps didn't write to it. Assigning 1 again is no
  // change for Vue, so the tapped tab keeps the mark.
  props.tabCur = 1
  await nextTick()
  expect(selected()).toBe('已取消')
  // A position beyond the six tabs leaves none marked instead of falling back to one.
  props.tabCur = 9
  await vi.waitFor(() => expect(selected()).toBeUndefined())
})

test('the title bar tells when the socket is down, from the next report on', async () => {
  // This failure is reported before the title bar is mounted and must leave the title plain; the
  // same report repeated after the launch adds the status text.
  await $store.dispatch('send_websoket_failure')
  const taps: string[] = []
  const option = reactive({ title: '消息', searchHeader: false, leftText: '', leftTextStyle: '' })
  const screen = await launchWith(
    {
      shell: () => () =>
        h(HeaderNav, {
          headerOption: option,
          onLeftAction: () => taps.push('left'),
          onFnOpenSearchPage: () => taps.push('search'),
        }),
    },
    { shell: { bar: 'hidden' } },
  )
  const title = screen.getByRole('heading').first()
  await expect.element(title).toHaveTextContent(/^消息$/)
  await $store.dispatch('send_websoket_failure')
  await expect.element(title).toHaveTextContent('消息连接中...')
  // Neither a long title nor a long text at the left hides the status.
  const status = () => screen.getByText('连接中...').element().getBoundingClientRect()
  option.title = '关于小区电梯年度检修期间临时停运的通知'
  await nextTick()
  expect(status().right).toBeLessThanOrEqual(title.element().getBoundingClientRect().right)
  // With the title gone, the long left text competes for the room. The status must begin to the
  // right of it and still end inside the window.
  Object.assign(option, { title: '', leftText: '海棠湾花园二期东区国际社区北苑', leftTextStyle: 'houseName' })
  await nextTick()
  expect(status().left).toBeGreaterThanOrEqual(document.querySelector('.area')!.getBoundingClientRect().right)
  expect(status().right).toBeLessThanOrEqual(innerWidth)
  Object.assign(option, { title: '消息', leftText: '' })
  await $store.dispatch('send_websoket_success')
  await expect.element(title).toHaveTextContent(/^消息$/)

  document.querySelector<HTMLElement>('.area')!.click()
  option.searchHeader = true
  await screen.getByText('搜索店铺/名称').click()
  expect(taps).toEqual(['left', 'search'])
})

test('the switch of a settings row reports its state and is no tap on the row', async () => {
  const said: unknown[] = []
  const screen = await launchWith({
    settings: () => () => h(BaseList, { title: '提示音', showRightSwitch: true, onItemAction: () => said.push('row'), onChangeAction: (on) => said.push(on) }),
  })
  // No state is passed in, and the first report is false, so the switch starts turned on. Neither
  // tap on it may add 'row' to the list.
  await screen.getByRole('switch', { name: '提示音' }).click()
  await screen.getByRole('switch').click()
  await screen.getByRole('button', { name: '提示音' }).click()
  expect(said).toEqual([false, true, 'row'])
})

test('five tabs stand within a small phone, and each keeps its place', async () => {
  const navs = ['待接单', '待配送', '配送中', '已送达', '已取消'].map((name) => ({ name }))
  // Content of 3000px makes a section scrollable, which the check of kept positions depends on.
  const Rows = ({ index }: { index: number }) => h('div', { style: 'height: 3000px' }, `page ${index}`)
  const screen = await launchWith({
    orders: () => () => h(TabPager, { navs }, { default: (tab: { index: number; seen: boolean }) => tab.seen && h(Rows, tab) }),
  })
  const tab = (name: string) => screen.getByRole('button', { name })
  await expect.element(tab('待接单')).toBeVisible()
  const strip = tab('待接单').element().parentElement!
  // Narrowing the strip itself stands for a small phone. If the five tabs needed more room,
  // scrollWidth would exceed 320.
  strip.style.width = '320px'
  expect(strip.scrollWidth).toBeLessThanOrEqual(320)

  // The sections are looked up once and reused after the tabs change, so the pager has to keep the
  // same elements. The second is empty until its tab has been seen.
  const [first, second] = document.querySelectorAll('section[aria-label]')
  expect(second!.textContent).toBe('')
  first!.scrollTo(0, 500)
  await tab('待配送').click()
  await expect.element(screen.getByText('page 1')).toBeInViewport()
  expect(second!.scrollTop).toBe(0)
  await tab('待接单').click()
  await expect.element(screen.getByText('page 0')).toBeInViewport()
  // The first section kept its 500px while the second, opened in between, began at 0; scrolling is
  // held per section.
  expect(first!.scrollTop).toBe(500)
})
