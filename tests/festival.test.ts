/*
 * Tests the New Year pages in a browser: the pop-up and entries on the home, the red envelope with
 * its sign-in calendar, invitations and sharing, the hub of goods, and the prize draw. Each test
 * launches the app with its own back end, prepares stock, received amounts or faults there, and
 * compares the screen with the back end's records. Where the hour matters, the clock is set before
 * the launch, because the page reads it as it opens. The draw runs in an iframe with its own
 * globals, so openDraw first connects the frame's requests to the back end.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { nextTick } from 'vue'
import type { Backend } from '../backend'
import { $api, $store } from '../src/common'
import { back, openPage, stack } from '../src/platform/pages'
import { shareService } from '../src/platform/share'
import { launch } from './launch'
import { pause, told } from './person'

const top = () => stack.at(-1)!
/**
 * The recorded path can lack the leading part of the address, so the address is tested for ending
 * in the path and not the other way round.
 */
const calls = (backend: Backend, address: string) => backend.calls.filter(({ path }) => address.endsWith(path)).length
const user = (backend: Backend) => backend.account.byPhone('13800000001')!

/** 20:00 of 24 January 2020 in China. */
const opening = 1579867200000
/**
 * 23:59:59 of the same evening, 14,399 seconds after the opening. This last second still belongs
 * to the event.
 */
const midnight = 1579881599000
/** It stands still, however slow the machine is. */
function setClock(now: number) {
  // Replaces Date.now alone; new Date() and timers run on. It has to be called inside a running
  // test, which restores the clock when it finishes.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(now)
  onTestFinished(() => clock.mockRestore())
}

/**
 * Adds the banner that the pop-up shows. Tests of other parts of the home launch without it, so
 * that no dialog covers what they tap.
 */
const withPoster = ({ community }: Backend) =>
  void community.banners.push({ type: 4, id: 90, title: '礼动新春', image: '/static/seed/banner/new-year.jpg', is_goods: 0, is_jump: 0, content: '' })

// ---- the pop-up

test.each([
  ['a second before the evening', opening - 1000, null, 1, '查看活动'],
  ['as it begins', opening, null, 1, '打开红包'],
  ['as it ends', midnight, null, 1, '打开红包'],
  ['a second later', midnight + 1000, null, 1, '查看活动'],
  ['for whoever has had one', opening, 5, 10, '查看活动'],
  ['with none left', opening, null, 0, '查看活动'],
])('the pop-up offers the envelope on its evening alone: %s', async (_, now, received, stock, offer) => {
  // The evening includes both its ends: at midnight the envelope is still offered, and 1000 ms
  // later the poster is back to 查看活动.
  setClock(now)
  const { screen, backend } = await launch({
    as: 'resident',
    at: '/pages/index/index',
    given(backend) {
      withPoster(backend)
      // null leaves no record at all, which is how the back end knows somebody who hasn't had an
      // envelope.
      if (received) backend.festival.received.set(101, received)
      backend.festival.setStock(stock)
    },
  })
  await vi.waitFor(() => expect(calls(backend, $api.getMemberRedpackReceiveStatus)).toBe(1))
  // The poster is there before the answer, which may still change it.
  await pause(50)
  // In the rows that expect 查看活动 the button is there from the start, so without the pause a wrong
  // change after the answer would go unnoticed.
  await expect.element(screen.getByRole('button', { name: offer })).toBeVisible()
})

test('the envelope of the pop-up brings money once; without any it closes and says why', async () => {
  setClock(opening)
  const { screen, backend } = await launch({ as: 'resident', at: '/pages/index/index', given: withPoster })
  const closed = screen.getByRole('button', { name: '打开红包' })
  await closed.click()
  await expect.element(screen.getByText('恭喜你获得')).toBeVisible()
  // The amount is drawn by the back end, so the expected text is built from its record.
  const amount = backend.festival.received.get(101)!
  await expect.element(screen.getByText(`${amount}元`)).toBeVisible()
  // The resident starts with 268.50; an envelope of 6.66, for example, makes the text 275.16.
  await vi.waitFor(() => expect($store.user_store.userInfo.balance).toBe((268.5 + amount).toFixed(2)))

  // The stock is emptied after the status has been asked for. The pop-up therefore still offers an
  // envelope, and the tap is what finds none left.
  await launch({ as: 'resident', at: '/pages/index/index', given: withPoster }).then(({ backend }) =>
    vi.waitFor(() => expect(calls(backend, $api.getMemberRedpackReceiveStatus)).toBe(1)).then(() => backend.festival.setStock(0)),
  )
  // The locator of the first launch still works, because it searches the present page at each use.
  await closed.click()
  await told('对不起,红包已抢光啦。')
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument()
})

test('the pop-up asks again for the envelope when the home shows, after the first answer got lost', async () => {
  setClock(opening)
  const { screen, backend } = await launch({
    as: 'resident',
    at: '/pages/index/index',
    given(backend) {
      withPoster(backend)
      backend.fail($api.getMemberRedpackReceiveStatus, 'lost')
    },
  })
  // The back end has received the request although its answer never arrives, so the count tells
  // when the page is left without one.
  await vi.waitFor(() => expect(calls(backend, $api.getMemberRedpackReceiveStatus)).toBe(1))
  await expect.element(screen.getByRole('button', { name: '查看活动' })).toBeVisible()
  // Going to another page and back makes the home show again, which sends the second request. The
  // lost answer was the one fault, so this one arrives.
  openPage('/pages/activity/invitation_friends')
  await expect.element(screen.getByText('邀请攻略')).toBeVisible()
  back()
  await expect.element(screen.getByRole('button', { name: '打开红包' })).toBeVisible()
})

test('in the season two entries float over the home', async () => {
  setClock(opening)
  const { screen } = await launch({ as: 'resident', at: '/pages/index/index' })
  await screen.getByRole('button', { name: '邀请好友' }).click()
  expect(top().path).toBe('pages/activity/invitation_friends')
  // The second entry is on the home, so the page that the first one opened has to go before it can
  // be tapped.
  back()
  await screen.getByRole('button', { name: '新年红包' }).click()
  expect(top().path).toBe('pages/activity/new_years_red_envelope')
})

// ---- the red envelope

const openEnvelopes = (given?: (backend: Backend) => void) => launch({ as: 'resident', at: '/pages/activity/new_years_red_envelope', given })

// Parts of a second are dropped: 7900 ms over two days and three hours read as 7秒. At 0 the timer
// is still there and shows zeros.
test.each([
  [90_000, '0天0时1分30秒'],
  [2 * 86_400_000 + 3 * 3_600_000 + 7900, '2天3时0分7秒'],
  [0, '0天0时0分0秒'],
])('%i ms before the evening the page counts down', async (left, words) => {
  setClock(opening - left)
  const { screen } = await openEnvelopes()
  await expect.element(screen.getByRole('timer')).toHaveTextContent(words)
})

test.each([
  [6.66, 3, '您已领取6.66元红包'],
  [6.66, 0, '对不起,红包已抢光啦。'],
  [null, 0, '对不起,红包已抢光啦。'],
])('received %s, left %s: %s', async (received, stock, words) => {
  // An empty stock outweighs an envelope already received: with 6.66 on record and none left, the
  // page says that they are gone.
  const { screen } = await openEnvelopes(({ festival }) => {
    if (received) festival.received.set(101, received)
    festival.setStock(stock)
  })
  await expect.element(screen.getByText(words)).toBeVisible()
})

test('an envelope whose answer got lost is shown all the same, and one that gives nothing can be tried again', async () => {
  const { screen, backend } = await openEnvelopes()
  const open = screen.getByRole('button', { name: '开红包' })
  // The refusal carries an empty list where an amount would be. The page must show the message and
  // leave the button usable.
  backend.fail($api.getMemberRedpackReceive, { refuse: '人太多了', data: [] })
  await open.click()
  await told('人太多了')
  backend.fail($api.getMemberRedpackReceive, { http: 502 })
  // A 502 answers before the back end does its work, so the record is written by hand. Together
  // they look like an envelope that was given while its answer got lost.
  backend.festival.received.set(101, 8.88)
  await open.click()
  await screen.getByRole('button', { name: '关闭' }).click()
  await expect.element(screen.getByText('恭喜您获得')).toHaveTextContent('恭喜您获得8.88元')
})

test('an envelope that opened as the network went away shows its amount at the next tap', async () => {
  const { screen, backend } = await openEnvelopes()
  const open = screen.getByRole('button', { name: '开红包' })
  await expect.element(open).toBeVisible()
  // The envelope is given, but the answer and later requests fail until reconnect. The page can't
  // look the result up by itself and reports a timeout.
  backend.fail($api.getMemberRedpackReceive, 'cut')
  await open.click()
  await told(/网络请求超时/)
  backend.reconnect()
  await open.click()
  // The amount on record comes from the first tap; the second one fetches it and doesn't draw
  // another.
  await expect.element(screen.getByText('恭喜您获得')).toHaveTextContent(`恭喜您获得${backend.festival.received.get(101)}元`)
})

test('without a first answer the page counts down all the same, and asks again when it shows', async () => {
  setClock(opening - 90_000)
  const { screen } = await openEnvelopes(({ fail, festival }) => {
    fail($api.getMemberRedpackReceiveStatus, 'lost')
    // With no stock the second answer is visible: it replaces the countdown, which ran on the
    // clock alone.
    festival.setStock(0)
  })
  await expect.element(screen.getByRole('timer')).toHaveTextContent('0天0时1分30秒')
  openPage('/pages/activity/invitation_friends')
  await expect.element(screen.getByText('邀请攻略')).toBeVisible()
  back()
  await expect.element(screen.getByText('对不起,红包已抢光啦。')).toBeVisible()
})

test('the calendar counts the days in a row; a post signs in for today', async () => {
  const { screen, backend } = await openEnvelopes()
  await expect.element(screen.getByText('已连续签到 2 天')).toBeVisible()
  // Date and points are joined without a gap, and a star marks a signed day: *1.1810积分 is 1.18,
  // signed, 10 points; 1.190积分 is 1.19 with none.
  const days = [...document.querySelectorAll('.day')].map((day) => `${day.querySelector('.badge') ? '*' : ''}${day.textContent}`)
  // The gap on 1.19 breaks the series, so 1.20 and 1.21 make two days. Points grow by 10 a day:
  // 10, 20, then 30 for today, 40 for tomorrow.
  expect(days.slice(0, 7)).toEqual(['*1.1810积分', '1.190积分', '*1.2010积分', '*1.2120积分', '今天30积分', '明天可领40积分', '1.2450积分'])
  // Cell 13 is 1.31, and one empty cell follows, so there are 15 in all.
  expect(days.slice(13)).toEqual(['1.31120积分', ''])

  await screen.getByRole('button', { name: /今天/ }).click()
  await screen.getByRole('button', { name: '发视频' }).click()
  expect([top().path, top().options]).toEqual(['pages/friend/publish', { type: '1' }])
  // Signs in on the back end directly, as a post would. The 30 points must agree with what the
  // calendar promised for today.
  expect(backend.signIns.add(user(backend))).toBe(30)
  back()
  await expect.element(screen.getByText('已连续签到 3 天')).toBeVisible()

  // The flag is kept in the back end, the store and localStorage. Setting all three makes it
  // irrelevant which one the page consults.
  user(backend).is_audited = 0
  $store.user_store.userInfo.is_audited = 0
  localStorage.setItem('userInfo', JSON.stringify({ ...JSON.parse(localStorage.getItem('userInfo')!), is_audited: 0 }))
  await screen.getByRole('button', { name: '立即签到' }).click()
  await screen.getByRole('button', { name: '发图片' }).click()
  await told('请先实名认证!')
  expect(top().path).toBe('pages/mypage/real_name_auth')
})

test('the second of two quick taps doesn’t close what the first has opened', async () => {
  const { screen } = await openEnvelopes()
  const sign = screen.getByRole('button', { name: '立即签到' })
  await expect.element(sign).toBeVisible()
  ;(sign.element() as HTMLElement).click()
  // Lets Vue draw the dialog and no more, so the check below meets it in the state in which a
  // quick second tap would.
  await nextTick()
  const close = screen.getByRole('button', { name: '关闭' }).element()
  const { x, y, width, height } = close.getBoundingClientRect()
  // The point in the middle of the close button still belongs to the dialog itself, so a second
  // tap there has no effect. The ordinary click afterwards waits until the button can be hit.
  expect(document.elementFromPoint(x + width / 2, y + height / 2)).toHaveAttribute('role', 'dialog')
  await screen.getByRole('button', { name: '关闭' }).click()
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument()
})

// ---- invitations and sharing

const post = (backend: Backend, path: string, body: object) =>
  Promise.resolve(backend.app.request(path, { method: 'POST', body: JSON.stringify(body) })).then((answer) => answer.json())

test('whoever registers through the link is the inviter’s, whose points come with the first year that is paid', async () => {
  const { screen, backend } = await launch({ as: 'newcomer', at: '/pages/activity/invitation_friends' })
  const { uid } = backend.account.byPhone('13800000004')!
  await expect.element(screen.getByText('我已邀请0人获得0积分')).toBeVisible()
  await expect.element(screen.getByText('邀请记录')).not.toBeInTheDocument()

  const phone = '13911112222'
  // No code has been requested yet, so the registration is refused and mustn't count as an
  // invitation.
  expect(await post(backend, '/regist/submit', { uid, phone, code: '0000', password: 'halvora1' })).toMatchObject({ status: 400 })
  await post(backend, '/regist/code', { phone })
  // The code is read from the back end's own record, as no message can be received here.
  const { code } = backend.account.codes.get(`reg ${phone}`)!
  expect(await post(backend, '/regist/submit', { uid, phone, code, password: 'halvora1' })).toMatchObject({ status: 200 })

  const friend = backend.account.byPhone(phone)!
  const pay = (amount: number, rewardsInviter: boolean) => {
    // Refilled before each order, so the balance covers it and it is paid at once without a
    // channel.
    friend.balance = '1000'
    backend.payments.createOrder({ user: friend, amount, useBalance: true, subject: '', channel: 'alipay', onPaid: () => undefined, rewardsInviter })
  }
  // Of the three payments one counts: 50 isn't marked for a reward, 120 is the first that is, and
  // 300 comes after it. The inviter gets 120 points, not 420.
  pay(50, false)
  pay(120, true)
  pay(300, true)
  // Leaving and opening the page again loads the new numbers.
  back()
  openPage('/pages/activity/invitation_friends')
  await expect.element(screen.getByText('我已邀请1人获得120积分')).toBeVisible()
  await expect.element(screen.getByRole('row', { name: '139****2222 已缴费 +120' })).toBeVisible()
  expect(backend.account.byPhone('13800000004')!.score).toBe(120)
})

test.each([
  ['/pages/activity/invitation_friends', $api.getShareScore, '我已邀请3人获得859积分'],
  ['/pages/activity/new_years_red_envelope', $api.getSystemForumRecords, '已连续签到 2 天'],
] as const)('%s tells no number that it doesn’t know, and asks again', async (at, address, words) => {
  const { screen } = await launch({ as: 'resident', at, given: ({ fail }) => fail(address, 'lost') })
  const again = screen.getByRole('button', { name: /点此重试/ })
  await expect.element(again).toBeVisible()
  // Looked up once, after the retry button has appeared. A zero in place of the unknown number
  // would already be a wrong statement.
  expect(document.querySelector('.series, .summary p')).toBeNull()
  await again.click()
  await expect.element(screen.getByText(words)).toBeVisible()
})

test('the share sheet hands the link to each target, and says what a browser can’t reach', async () => {
  const { screen } = await launch({ as: 'resident', at: '/pages/activity/invitation_friends' })
  const href = `${location.origin}/regist/regist.html?uid=101`
  const copy = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue()
  const system = vi.fn().mockResolvedValue(undefined)
  // In a browser share normally sits on the prototype, so there is usually no descriptor of its
  // own. Deleting the replacement afterwards then uncovers the built-in one.
  const original = Object.getOwnPropertyDescriptor(navigator, 'share')
  // Without configurable the property could be neither deleted nor defined again at the end.
  Object.defineProperty(navigator, 'share', { value: system, configurable: true })
  // Rejects as if the user had come back without sending. The sheet must remain usable for the
  // next target.
  const send = vi.fn().mockRejectedValue(new Error('the user has gone back'))
  onTestFinished(() => {
    copy.mockRestore()
    delete shareService.send
    if (original) Object.defineProperty(navigator, 'share', original)
    else Reflect.deleteProperty(navigator, 'share')
  })
  const share = async (target: string) => {
    // A choice closes the sheet, so it is opened anew for each target.
    await screen.getByRole('button', { name: '立即邀请' }).click()
    await screen.getByRole('button', { name: target }).click()
  }

  await share('复制')
  await told('已复制到剪贴板')
  expect(copy).toHaveBeenLastCalledWith(href)
  // No send is set yet, so WeChat can't be opened; the page copies the link and says so.
  await share('朋友圈')
  await told(/打不开微信.*链接已复制/)
  await share('更多')
  expect(system).toHaveBeenCalledWith({ title: '岁末年初，积分换豪礼', text: expect.stringContaining('四重钜惠'), url: href })

  // From here the app can hand the link over itself, so the same two targets go through send.
  shareService.send = send
  await share('微信好友')
  await share('QQ')
  // QQ gets the link as text and without a scene, WeChat as a web page for a chat.
  expect(send.mock.calls.map(([{ provider, scene, kind, href }]) => [provider, scene, kind, href])).toEqual([
    ['weixin', 'chat', 'web', href],
    ['qq', undefined, 'text', href],
  ])

  // A copy that failed isn't told as one.
  copy.mockRejectedValue(new Error('not allowed'))
  // The older way of copying has to fail too, or the page could still succeed and rightly say so.
  const selection = vi.spyOn(document, 'execCommand').mockReturnValue(false)
  await share('复制')
  await told('复制失败，请重试')
  selection.mockRestore()

  await screen.getByRole('button', { name: '立即邀请' }).click()
  await expect.element(screen.getByRole('dialog', { name: '分享给好友' })).toBeVisible()
  // The browser's back button closes the sheet alone; the page underneath stays.
  history.back()
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument()
  expect(top().path).toBe('pages/activity/invitation_friends')
})

// ---- the hub

test('the hub shows six goods and opens them, also one that is gone', async () => {
  const { screen } = await launch({ as: 'resident', at: '/pages/activity/year_activity' })
  await expect.element(screen.getByText('20元满减券')).toBeVisible()
  await expect.element(screen.getByText('9.8折折扣券')).toBeVisible()
  expect(document.querySelectorAll('.grid button')).toHaveLength(6)
  await screen.getByRole('button', { name: '鲜牛奶' }).click()
  expect([top().path, top().options]).toEqual(['pages/home/integral_details', { sgid: '5' }])
  back()
  const bar = () => getComputedStyle(document.querySelector('.header-nav .bar')!).backgroundColor
  // 61 comes first, so the transparent bar at 60 shows that the colour is taken away again and not
  // merely never set. The limit itself still counts as the top.
  for (const [offset, colour] of [
    [61, 'rgb(157, 4, 5)'],
    [60, 'rgba(0, 0, 0, 0)'],
  ] as const) {
    top().scroller!.scrollTo({ top: offset })
    await vi.waitFor(() => expect(bar()).toBe(colour))
  }
  await screen.getByRole('button', { name: '擦窗服务' }).click()
  expect([top().path, top().options]).toEqual(['pages/home/house_task', { current: '7' }])
})

// ---- the draw

async function openDraw() {
  const { backend } = await launch({ as: 'resident', at: '/pages/activity/activity' })
  // The frame loads on its own. Its .blin elements are the sign that its script has built the
  // page; until then the callback throws and is tried again.
  const frame = await vi.waitFor(() => {
    const { contentWindow } = document.querySelector('iframe')!
    expect(contentWindow!.document.querySelectorAll('.blin').length).toBeGreaterThan(0)
    return contentWindow as Window & typeof globalThis
  })
  // The frame's requests go to the back end in this page.
  frame.fetch = (address, init) => Promise.resolve(backend.app.request(String(address), { headers: init!.headers }))
  // Searches the frame at each call, so a result is never an element that has since been replaced.
  const find = (selector: string) => frame.document.querySelector<HTMLElement>(selector)!
  return { backend, frame, find }
}
/**
 * Written out in full because the frame calls it by itself, without going through $api.
 */
const reward = '/api/system/lottery/get_reward'

test('the draw tells the prize that the server gave, and none when it gave none', async () => {
  const { backend, frame, find } = await openDraw()
  const chances = () => find('.chances').textContent
  // A resident starts with one chance, so this makes two.
  backend.lottery.change(user(backend), 1)

  backend.fail(reward, { refuse: '人太多了', data: [] })
  // Two taps in a row must spend one chance: the number drops to 1 at once, and the call count
  // below stays at 1.
  find('.go').click()
  find('.go').click()
  await vi.waitFor(() => expect(chances()).toBe('您有 1 次机会'))
  // The chance that wasn't spent comes back.
  await vi.waitFor(() => expect(chances()).toBe('您有 2 次机会'))
  expect(find('.pop').hidden).toBe(true)
  expect(find('.told').innerText).toBe('人太多了')
  expect(calls(backend, reward)).toBe(1)

  // Affects this page, where the back end draws the prize. The frame has its own Math, so its
  // wheel isn't influenced.
  vi.spyOn(Math, 'random').mockReturnValue(0)
  onTestFinished(() => void vi.restoreAllMocks())
  find('.go').click()
  await vi.waitFor(() => expect(find('.pop').hidden).toBe(false))
  expect(find('.card').innerText).toMatch(/获得8.8元缴费红包\s+已返回您的账户/)
  // The prize is booked on the balance: 268.50 + 8.80.
  expect(user(backend).balance).toBe('277.30')
  // The list gives the cells in the order of the light's way round the ring, so indexOf turns a
  // place in the document into a step: cell 6 is step 5, which is accepted, cell 7 is step 4,
  // which isn't. The light has to stop on a step that stands for this prize.
  expect([0, 2, 5, 7]).toContain([0, 1, 2, 4, 7, 6, 5, 3].indexOf([...frame.document.querySelectorAll('.cell')].indexOf(find('.select'))))
  find('.close').click()
  expect(find('.pop').hidden).toBe(true)
})

// With lost and cut the back end has made the draw, so no chance is left; a 502 comes before it,
// and the chance remains. The page may claim no more than it can find out afterwards.
test.each([
  ['after it was made', 'lost', 0, '抽奖机会已使用，但未收到抽奖结果'],
  ['with the network', 'cut', 0, '网络异常，暂未收到抽奖结果'],
  ['before it was made', { http: 502 }, 1, '您的抽奖机会没有减少'],
] as const)('of a draw whose answer got lost %s, the page tells what can be known', async (_, fault, left, words) => {
  const { backend, find } = await openDraw()
  const pageTells = (text: string) => vi.waitFor(() => expect(find('.told').innerText).toContain(text))
  backend.fail(reward, fault)
  find('.go').click()
  await pageTells(words)
  expect(find('.pop').hidden).toBe(true)
  expect(backend.lottery.left(user(backend))).toBe(left)
  // The other two rows end here. After a cut the page couldn't ask what became of the chance; once
  // reconnected, the next tap finds out that it was used.
  if (fault !== 'cut') return
  backend.reconnect()
  find('.go').click()
  await pageTells('抽奖机会已使用')
})
