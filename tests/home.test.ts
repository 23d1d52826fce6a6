/*
 * Drives the app's shell and its home tab in a real page against an in-memory backend, and checks
 * both what the screen shows and which requests arrived. A test launches through `openHome`, acts
 * on the screen or on `$store`, then reads the page stack through `opened` and the recorded
 * requests through `callsOf`. What must fail or differ from the first load on is set up in the
 * `given` callback; later changes go straight to the backend object. The store, the page stack and
 * the wire are shared with the running app, so a test that replaces a part of them or of the
 * browser puts it back.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import type { Backend } from '../backend'
import { $api } from '../src/common/api'
import { overlays } from '../src/platform/overlays'
import { back, openPage, stack } from '../src/platform/pages'
import { wire } from '../src/platform/wire'
import { $store } from '../src/store'
import { signOut } from '../src/store/session'
import { storedUser } from '../src/store/state'
import type { Role } from '../backend/accounts'
import type { Banner } from '../src/types/community'
import { launch } from './launch'
import { hold, hush, pause, told } from './person'

/**
 * `given` comes before the role, so a test that changes only the role passes `undefined` first.
 */
const openHome = (given?: (backend: Backend) => void, as: Role = 'resident') => launch({ as, given, at: '/pages/index/index' })

/**
 * Resolving against `location.href` turns a relative or absolute address into a bare path. Host
 * and query play no part in the match, and the path must be equal as a whole.
 */
const callsOf = ({ calls }: Backend, url: string) => calls.filter(({ path }) => path === new URL(url, location.href).pathname)
/**
 * Path and options of the top page are laid into one flat object, so one `toEqual` covers both. It
 * needs at least one page on the stack.
 */
const opened = () => ({ path: stack.at(-1)!.path, ...stack.at(-1)!.options })
const shell = 'pages/index/index'

// ---- the shell

test('the title bar follows the tab', async () => {
  const { screen } = await openHome()
  await expect.element(screen.getByRole('button', { name: '海棠湾' })).toBeVisible()

  // Names match by substring unless `exact` is set, and a short tab name can also occur inside the
  // name of another button.
  await screen.getByRole('button', { name: '生活', exact: true }).click()
  await screen.getByRole('button', { name: '搜索店铺/名称' }).click()
  expect(opened().path).toBe('pages/life/life_search')
  // The tabs belong to the shell, so the page just opened has to go before the next tab can be
  // clicked.
  back()

  await screen.getByRole('button', { name: '我的', exact: true }).click()
  await screen.getByRole('button', { name: '设置' }).click()
  expect(opened().path).toBe('pages/mypage/set')
  back()

  await screen.getByRole('button', { name: '邻里' }).click()
  await expect.element(screen.getByRole('button', { name: '海棠湾', exact: true })).not.toBeInTheDocument()
  await screen.getByRole('button', { name: '首页', exact: true }).click()
  await expect.element(screen.getByRole('button', { name: '物业缴费' })).toBeVisible()
})

test('another estate brings its own news', async () => {
  const { screen, backend } = await openHome()
  await expect.element(screen.getByText('3栋、5栋电梯年度检修安排')).toBeVisible()
  await screen.getByRole('button', { name: '海棠湾' }).click()
  await screen.getByRole('menuitem', { name: '云栖里' }).click()
  await expect.element(screen.getByText('切换成功')).toBeVisible()
  await expect.element(screen.getByText('云栖里东门人行通道恢复通行')).toBeVisible()
  await expect.element(screen.getByText('3栋、5栋电梯年度检修安排')).not.toBeInTheDocument()
  await expect.element(screen.getByRole('button', { name: '云栖里', exact: true })).toBeVisible()
  // The new estate has to arrive on both sides: in the user kept by the app and in the backend's
  // account. Checking one alone would let the two drift apart.
  expect(storedUser().housing!.hid).toBe(2)
  expect(backend.account.byPhone('13800000001')!.housing.hid).toBe(2)
})

test('no news of the former estate stays when the answer to the change, or its own news, got lost', async () => {
  const { screen, backend } = await openHome()
  const old = screen.getByText('3栋、5栋电梯年度检修安排')
  await expect.element(old).toBeVisible()
  // The real function is kept for two uses: the replacement calls it, and it is put back before
  // the retry.
  const { request } = wire
  let changed = false
  wire.request = async (options) => {
    // The real request runs first and only its reply is thrown away. The backend has therefore
    // made the change while the app sees a failure.
    const reply = await request(options)
    const isChange = options.method === 'POST' && options.url.startsWith($api.addHouseChange)
    // Once true, `changed` stays true. News asked for before the change still arrives, which the
    // first check of the old headline depends on; news asked for afterwards is lost.
    changed ||= isChange
    if (isChange || (changed && options.url.startsWith($api.getNotice))) throw new Error('lost')
    return reply
  }
  await screen.getByRole('button', { name: '海棠湾' }).click()
  await screen.getByRole('menuitem', { name: '云栖里' }).click()
  await expect.element(screen.getByRole('button', { name: '云栖里', exact: true })).toBeVisible()
  await expect.element(old).not.toBeInTheDocument()
  // The app must find out about the change without posting it a second time.
  expect(callsOf(backend, $api.addHouseChange)).toHaveLength(1)
  await expect.element(screen.getByRole('button', { name: /点此重试/ })).toBeVisible()
  wire.request = request
  await screen.getByRole('button', { name: /点此重试/ }).click()
  await expect.element(screen.getByText('云栖里东门人行通道恢复通行')).toBeVisible()
})

test('a house that leaves the current estate as it is switches nothing', async () => {
  const { backend } = await openHome()
  await vi.waitFor(() => expect(callsOf(backend, $api.getNotice)).toHaveLength(1))
  // The number of loads so far is the baseline: a higher count later proves that the raised flag
  // was acted on, and only then does the empty list of changes mean something.
  const loads = callsOf(backend, $api.houseBindList).length
  $store.home_store.change_bind_house = true
  await vi.waitFor(() => expect(callsOf(backend, $api.houseBindList).length).toBeGreaterThan(loads))
  expect(callsOf(backend, $api.addHouseChange)).toEqual([])
})

test('with one estate there is nothing to choose', async () => {
  const { screen, backend } = await openHome(undefined, 'staff')
  await screen.getByRole('button', { name: '海棠湾' }).click()
  // Before the list of estates has been asked for, a menu would be absent in any case, so the
  // request is awaited first.
  await vi.waitFor(() => expect(callsOf(backend, $api.getHouseChangeList)).toHaveLength(1))
  await expect.element(screen.getByRole('menu')).not.toBeInTheDocument()
})

test('a change of the bound houses moves to the first estate, each time it happens on the home tab', async () => {
  // Raised before the launch, the flag covers a change of houses that happened before the shell
  // existed. The current estate is still the first one here, so this round posts no change.
  $store.home_store.change_bind_house = true
  const { screen, backend } = await openHome()
  const { home_store } = $store
  const changes = () => callsOf(backend, $api.addHouseChange).length
  const removeCurrent = () => {
    // The current estate is read at each call, so the second call removes the one that the first
    // call led to.
    const { housing } = backend.account.byPhone('13800000001')!
    const { units } = backend.housing
    // The array is refilled in place, because the backend goes on using the same `units` object.
    units.splice(0, Infinity, ...units.filter(({ uid, hid }) => uid !== 101 || hid !== housing.hid))
    home_store.change_bind_house = true
  }
  await expect.element(screen.getByRole('button', { name: '海棠湾' })).toBeVisible()
  expect(home_store.change_bind_house).toBe(false)

  removeCurrent()
  await expect.element(screen.getByRole('button', { name: '云栖里', exact: true })).toBeVisible()
  // The count runs from the launch on, so 1 also proves that the flag raised before the launch
  // posted nothing.
  expect(changes()).toBe(1)

  $store.commit('change_page', 4)
  await expect.element(screen.getByRole('button', { name: '设置' })).toBeVisible()
  // On another tab the flag is lowered as well, but no move follows, not even after the return to
  // the home tab: the count stays at 1.
  home_store.change_bind_house = true
  await vi.waitFor(() => expect(home_store.change_bind_house).toBe(false))
  $store.commit('change_page', 0)
  await expect.element(screen.getByRole('button', { name: '云栖里', exact: true })).toBeVisible()
  expect(changes()).toBe(1)

  removeCurrent()
  await expect.element(screen.getByRole('button', { name: '松间府' })).toBeVisible()
  expect(changes()).toBe(2)
})

/** Takes the phone's position into the test's hands. */
function holdPosition() {
  const asked: PositionCallback[] = []
  // The mock only collects the success callbacks. Nothing is answered until the test calls `find`.
  const locate = vi.spyOn(navigator.geolocation, 'getCurrentPosition').mockImplementation((found) => void asked.push(found))
  onTestFinished(() => locate.mockRestore())
  // `splice(0)` empties the list before answering, so a question asked from within an answer lands
  // in a fresh list and a length of 1 means a new question.
  const find = () => asked.splice(0).forEach((found) => found({ coords: { longitude: 121.47, latitude: 31.23 } } as GeolocationPosition))
  return { asked, find }
}

test('the position is sent, and dropped once its user has signed out', async () => {
  const phone = holdPosition()
  const { backend } = await openHome()
  const nextQuestion = () => vi.waitFor(() => expect(phone.asked).toHaveLength(1))
  // The first question is for the permission.
  await nextQuestion()
  phone.find()
  await nextQuestion()
  phone.find()
  // The coordinates go in as numbers and are sent as strings.
  await vi.waitFor(() => expect(callsOf(backend, $api.updateUserInfo)[0]?.params).toMatchObject({ lng: '121.47', lat: '31.23' }))

  // Coming back asks again; this time the answer is still on its way when the user leaves.
  const held = hold($api.updateUserInfo)
  // Opening a page and coming back makes the shell ask again, with the same two questions as at
  // the start.
  openPage('/pages/home/notice_list')
  await vi.waitFor(() => expect(stack.at(-1)?.path).toBe('pages/home/notice_list'))
  back()
  await nextQuestion()
  phone.find()
  await nextQuestion()
  phone.find()
  await vi.waitFor(() => expect(held).toHaveLength(1))
  // The order matters: the upload is under way and held, the user signs out, and only then is the
  // answer let through.
  signOut()
  held[0]!()
  // The released answer gets a turn to be handled. Without it the checks would run before a late
  // write could happen.
  await pause(0)
  expect(storedUser()).toEqual({})
  expect($store.user_store.userInfo).toEqual({})
})

test('a refused position is told once', async () => {
  // The refusal comes at once, within the call. The error carries both `code` and
  // `PERMISSION_DENIED`, so that a comparison of the two holds.
  const refused = vi.spyOn(navigator.geolocation, 'getCurrentPosition').mockImplementation((_, failed) => {
    failed!({ code: 1, PERMISSION_DENIED: 1 } as GeolocationPositionError)
  })
  onTestFinished(() => refused.mockRestore())
  const { screen, backend } = await openHome()
  await expect.element(screen.getByText('未获得地址授权')).toBeVisible()
  hush()
  // The toast is cleared and the calls are counted before the second visit. A toast found at the
  // end could then only come from the second refusal.
  const before = refused.mock.calls.length
  openPage('/pages/home/notice_list')
  await vi.waitFor(() => expect(stack.at(-1)?.path).toBe('pages/home/notice_list'))
  back()
  await vi.waitFor(() => expect(refused.mock.calls.length).toBeGreaterThan(before))
  await pause(0)
  expect(overlays.toast).toBe('')
  expect(callsOf(backend, $api.updateUserInfo)).toEqual([])
})

test('a second shell leaves the work to the first', async () => {
  const { screen, backend } = await openHome()
  await expect.element(screen.getByText('热点资讯')).toBeVisible()
  $store.chat_store.chatList = [{ uid: 902, nickname: '赵叔叔', face: '', content: '', created_time: '', no_read: 0 }]
  openPage('/pages/index/index', { ss: 1 })
  // These two waits show that the second shell has done its own loading; after them, the single
  // load of the houses and the untouched chat list are meaningful.
  await vi.waitFor(() => expect(callsOf(backend, $api.getNotice)).toHaveLength(2))
  await vi.waitFor(() => expect(callsOf(backend, $api.updateUserInfo)).toHaveLength(2))
  expect(callsOf(backend, $api.houseBindList)).toHaveLength(1)
  expect($store.chat_store.chatList).toHaveLength(1)
})

const banner = (fields: Partial<Banner>) => ({
  id: 50,
  title: '春日花园',
  image: '/static/seed/banner/garden.jpg',
  is_goods: 0,
  is_jump: 0,
  content: '',
  ...fields,
})
/**
 * Returns a function that fits `given`. It swaps all banners for a single one of the given type: 4
 * is used for the pop-up, 1 for the banner on the home tab. `void` drops the removed rows that
 * `splice` returns.
 */
const withBanner = (type: number, fields: Partial<Banner>) => (backend: Backend) =>
  void backend.community.banners.splice(0, Infinity, { type, ...banner(fields) })

test('the activity pop-up opens its page and stays closed once closed', async () => {
  const { screen } = await openHome(withBanner(4, { is_jump: 2, content: '/pages/activity/year_activity' }))
  const popUp = screen.getByRole('dialog', { name: '春日花园' })
  await popUp.getByRole('button', { name: '查看活动' }).click()
  expect(opened().path).toBe('pages/activity/year_activity')
  back()
  // The pop-up outlives the visit to its page and is still there after `back()`; closing it is a
  // step of its own.
  await popUp.getByRole('button', { name: '关闭' }).click()
  await expect.element(popUp).not.toBeInTheDocument()
  $store.home_store.change_bind_house = true
  await expect.element(screen.getByRole('button', { name: '物业缴费' })).toBeVisible()
})

// ---- the home tab

test.each<[string, Partial<Banner>, Record<string, string>]>([
  ['its own page', { title: '3#楼 & 商铺 50%' }, { path: 'pages/home/carousel_details', id: '50', title: '3#楼 & 商铺 50%' }],
  [
    'a page of the app',
    { is_jump: '2', content: '/pages/life/classify/food?scid=1&title=生鲜%26果蔬' },
    { path: 'pages/life/classify/food', scid: '1', title: '生鲜&果蔬' },
  ],
  ['the water meter', { is_goods: '1', is_jump: 2, content: '/pages/home/payment' }, { path: 'pages/charge/smart_charge' }],
  ['nothing', { is_jump: 1 }, { path: shell }],
  ['nothing without a page to open', { is_jump: 2, content: null }, { path: shell }],
])('a banner opens %s', async (_, fields, target) => {
  const { screen } = await openHome(withBanner(1, fields))
  await screen.getByRole('button', { name: fields.title ?? '春日花园' }).click()
  // The whole object is compared, so an additional option would fail too. `%26` in an address has
  // to come out as `&` inside the title and must not split the query, and `is_jump` and `is_goods`
  // count the same as number or string.
  expect(opened()).toEqual(target)
})

const pass = { id: 7, time: 1577203200, remark: '材料齐全 & 通过', status: 1 }
test.each<[string, Partial<typeof pass> | null, string]>([
  ['no pass', null, 'pages/home/passCard/pass_card'],
  ['one under review', { status: 0 }, 'pages/home/passCard/pass_card_result'],
  ['an approved one', {}, 'pages/home/pass_prove'],
])('the pass card with %s', async (_, record, path) => {
  // With `null` nothing is stored, which is the case without a pass. Otherwise the record is kept
  // under the resident's id 101, with the fields of the case laid over `pass`.
  const { screen } = await openHome(({ passes }) => record && passes.checks.set(101, { ...pass, ...record }))
  await screen.getByRole('button', { name: '电子出入证' }).click()
  await vi.waitFor(() => expect(opened().path).toBe(path))
  // The approved record travels as JSON in one option. The `&` and the spaces in its remark show
  // whether the address was encoded properly.
  if (path.endsWith('prove')) expect(JSON.parse(stack.at(-1)!.options.params!)).toEqual(pass)
})

test('fees and the pass need a verified name; other services do not', async () => {
  const { screen } = await openHome(undefined, 'staff')
  for (const name of ['物业缴费', '电子出入证']) {
    await screen.getByRole('button', { name }).click()
    await expect.element(screen.getByText('请先实名认证!')).toBeVisible()
    expect(opened().path).toBe('pages/mypage/real_name_auth')
    back()
  }
  await screen.getByRole('button', { name: '便民电话' }).click()
  expect(opened().path).toBe('pages/home/contact_property')
  back()
  await screen.getByRole('button', { name: '物业评价' }).click()
  expect(opened().path).toBe('pages/home/serviceCommentList/serviceCommentList')
})

test('a block that fails leaves the others standing', async () => {
  const { screen } = await openHome((backend) => {
    backend.fail($api.getNotice, { http: 500 })
    backend.fail($api.discountHome, { refuse: '系统繁忙' }, 2)
  })
  // The other blocks are awaited first, so the absence of the notices at the end isn't just a
  // matter of checking too early.
  await expect.element(screen.getByText('热门投票')).toBeVisible()
  await expect.element(screen.getByText('热点资讯')).toBeVisible()
  await expect.element(screen.getByRole('button', { name: '物业费年付享98折' })).toBeVisible()
  await expect.element(screen.getByText('小区公告')).not.toBeInTheDocument()
})

test('what failed without the network comes when it is back', async () => {
  const { screen } = await openHome((backend) => backend.fail($api.getNotice, { http: 500 }))
  // Despite its name, `true` goes with the outage here: the network message follows it, and
  // setting it to `false` brings the notices that had failed.
  $store.user_store.hasNetwork = true
  // The store outlives the test, so the flag is also reset when an expectation fails halfway.
  onTestFinished(() => void ($store.user_store.hasNetwork = false))
  await told(/网络/)
  await expect.element(screen.getByText('热门投票')).toBeVisible()
  await expect.element(screen.getByText('小区公告')).not.toBeInTheDocument()
  $store.user_store.hasNetwork = false
  await expect.element(screen.getByText('小区公告')).toBeVisible()
})

test('the blocks hold the newest rows, and a link only where there are more', async () => {
  const { screen, backend } = await openHome(({ community, votes }) => {
    // Three articles are kept, which all fit into the block, so it has no link to more.
    community.articles.splice(3)
    // A count may come as a string and must still be added: 186 and the 23 other votes give 209,
    // where joining text would give 18623. Later 187 gives 210.
    votes.votes[0]!.favor_count = '186'
  })
  await expect.element(screen.getByText('已有209人参与')).toBeVisible()
  await expect.element(screen.getByRole('button', { name: '立即参与' })).toHaveLength(2)
  await expect.element(screen.getByText('热点资讯')).toBeVisible()
  await expect.element(screen.getByRole('button', { name: '查看更多热点资讯' })).not.toBeInTheDocument()

  // A refresh that fails doesn't keep the next one from happening.
  backend.fail($api.getVoteList, { http: 500 })
  $store.home_store.is_refresh_vote_list = true
  await vi.waitFor(() => expect(callsOf(backend, $api.getVoteList)).toHaveLength(2))
  backend.votes.votes[0]!.favor_count = 187
  // If the failed refresh had left the flag raised, this assignment would change nothing and the
  // new count would never appear.
  $store.home_store.is_refresh_vote_list = true
  await expect.element(screen.getByText('已有210人参与')).toBeVisible()
  await vi.waitFor(() => expect($store.home_store.is_refresh_vote_list).toBe(false))
})

/**
 * Both bounds in milliseconds. The floating buttons include them, the offer doesn't: at `start`
 * exactly there are floats but no offer, and 1 ms later both.
 */
const [start, end] = [1579276800000, 1580486399000]
test.each([
  [start - 1, false, false],
  [start, true, false],
  [start + 1, true, true],
  [end - 1, true, true],
  [end, true, false],
  [end + 1, false, false],
])('the spring festival at %i', async (now, floats, offers) => {
  // Without fake timers this replaces only the date, so the waits still run in real time. It
  // precedes the launch, so the app starts with this clock.
  vi.setSystemTime(now)
  const { screen } = await openHome()
  await expect.element(screen.getByRole('button', { name: '家政' })).toBeVisible()
  // Counts rather than yes or no, so an entry shown twice fails as well.
  const shown = () => [
    screen.getByRole('button', { name: '新年红包' }).elements().length,
    screen.getByRole('button', { name: '邀请好友' }).elements().length,
    screen.getByText('第2件半价').elements().length,
  ]
  await vi.waitFor(() => expect(shown()).toEqual([floats ? 1 : 0, floats ? 1 : 0, offers ? 1 : 0]))
})
