/*
 * Tests punching in and out: distances, the punches of a day, the rule that a head sets, and the
 * monthly records. The clock is set before the app starts and moved while a page stays open,
 * because the time decides which of the four punches is due and whether it is late. A punch goes
 * from the page, which first checks the rule and the position, to the backend, where the day's
 * slots are compared. Slots count from 0 while the `sign_type` of a request counts from 1. Several
 * tests break the connection in between, to show that a punch is neither lost nor made twice.
 */
import { expect, test, vi } from 'vitest'
import type { Backend } from '../backend'
import { $ajax, $api } from '../src/common'
import { initConnectWebSoket } from '../src/common/socket'
import { distance } from '../src/estate/attendance'
import { openPage, stack } from '../src/platform/pages'
import type { PunchMonth, PunchSetting } from '../src/types/staff'
import { launch } from './launch'
import { hold, hush, pause, told } from './person'
import { pickOption, row, sent, valueOf } from './rows'
import { secondPhone } from './secondPhone'

const card = '/pages/staff_page/home/punch_card'
const settings = '/pages/staff_page/home/punk_setting'

/** A working day in China. */
const at = (time: string, day = '2026-12-23') => vi.useFakeTimers({ now: Date.parse(`${day}T${time}+08:00`), toFake: ['Date'] })
/** Puts the place to punch at where the phone isn't. */
const moveAway = ({ attendance }: Backend) => attendance.settings.forEach((setting) => (setting.lat = 30))

// A thousandth of a degree is about 111.3 m northwards. Eastwards it shrinks with the cosine of
// the latitude: at 30° that is 111.3 × 0.866, or 96.4 m.
test.each([
  [{ lat: 30.001, lng: 120 }, 111.3],
  [{ lat: 30, lng: 120.001 }, 96.4],
  [{ lat: 30, lng: 120 }, 0],
])('%o is %d m away', (place, metres) => {
  expect(distance(place, { lat: 30, lng: 120 })).toBeCloseTo(metres, 1)
})

test('a punch at the place counts at once, and brings the next', async () => {
  // Set before the launch, so that the page and the backend agree on the time from the start.
  at('08:31:00')
  const { screen, backend } = await launch({ as: 'repairer', at: card })
  await expect.element(screen.getByText('维修员 - 四班打卡制')).toBeVisible()
  await screen.getByPlaceholder('打卡备注').fill('地铁晚点')
  await screen.getByRole('button', { name: '打卡', exact: false }).last().click()
  await told('打卡成功')
  await expect.element(screen.getByText('2026-12-23 08:31:00').first()).toBeVisible()
  await expect.element(screen.getByText('迟到')).toBeVisible()
  // The remark belonged to the punch just made and must not slip into the next.
  await expect.element(screen.getByPlaceholder('打卡备注')).toHaveValue('')
  expect(sent(backend, $api.GetStaffUserSignGetSign)).toMatchObject([
    { sign_type: 1, content: '地铁晚点', address: expect.stringContaining('海棠路') as string },
  ])

  // One tap too many doesn't end the morning.
  const again = $ajax({ url: $api.GetStaffUserSignGetSign, method: 'POST', data: { address: '', content: '', sign_type: 2 } })
  await expect(again).rejects.toThrow('您已经打过卡了')

  at('12:01:00')
  await screen.getByRole('button', { name: '打卡', exact: false }).last().click()
  const made = () => backend.attendance.punches.filter(({ uid, day }) => uid === 265 && day === '2026-12-23').map(({ slot }) => slot)
  // The page that made the first punch makes the second without being opened again: slot 1, the
  // end of the morning.
  await vi.waitFor(() => expect(made()).toEqual([0, 1]))
})

test('elsewhere the app asks before it punches', async () => {
  const { screen, backend } = await launch({ as: 'courier', at: card, given: moveAway })
  const punch = screen.getByRole('button', { name: '打卡', exact: false }).last()
  await screen.getByPlaceholder('打卡备注').fill('送件')
  await punch.click()
  await screen.getByRole('button', { name: '取消' }).click()
  // Cancelling costs nothing: the remark is still there for the next attempt and no request has
  // gone out.
  await expect.element(screen.getByPlaceholder('打卡备注')).toHaveValue('送件')
  expect(sent(backend, $api.GetStaffUserSignGetOutside)).toEqual([])
  await punch.click()
  await screen.getByRole('button', { name: '确认' }).click()
  await expect.element(screen.getByText('外勤')).toBeVisible()
  // A punch elsewhere has an address of its own at the server, so the usual one must stay unused.
  expect(sent(backend, $api.GetStaffUserSignGetSign)).toEqual([])
})

test('a punch whose answer got lost is made once', async () => {
  at('08:50:00')
  const { screen, backend } = await launch({ as: 'courier', at: card })
  // The backend makes the punch and the answer vanishes. The page still has to report success, and
  // the day may hold no second punch.
  backend.fail($api.GetStaffUserSignGetSign, 'lost')
  await screen.getByRole('button', { name: '打卡', exact: false }).last().click()
  await told('打卡成功')
  await expect.element(screen.getByText('今天')).toBeVisible()
  expect(backend.attendance.punches.filter(({ uid, day }) => uid === 305 && day === '2026-12-23')).toHaveLength(1)
})

test.each([
  { as: 'staff', text: '暂未设置打卡地址，请联系经理设置。' },
  { as: 'repairer', text: '暂未设置打卡地址，请联系部长设置。' },
] as const)('without a rule $as is told whom to ask', async ({ as, text }) => {
  const { screen, backend } = await launch({ as, at: card, given: ({ attendance }) => attendance.settings.clear() })
  await told(text)
  // The same words come once on opening and once on the tap, so the first message is cleared
  // before the second is awaited.
  hush()
  await screen.getByRole('button', { name: '打卡', exact: false }).last().click()
  await told(text)
  expect(sent(backend, $api.GetStaffUserSignGetSign)).toEqual([])
})

test('whoever came after the break owes the afternoon, and nothing more after the evening', async () => {
  at('13:40:00')
  const { backend } = await launch({ as: 'repairer' })
  // Asks the backend which punch is due now; null means that the day is finished.
  const next = async () => (await $ajax<{ currentSignType: number | null }>({ url: $api.GetStaffUserSignToday })).data.currentSignType
  const punch = async () => $ajax({ url: $api.GetStaffUserSignGetSign, method: 'POST', data: { address: '', content: '', sign_type: await next() } })
  // Both punches of the morning are past at 13:40, so the third is due, without the missed ones
  // being made up first.
  expect(await next()).toBe(3)
  await punch()
  at('17:20:00')
  await punch()
  expect(await next()).toBe(null)
  // The afternoon begins at 13:30, so 13:40 is late (1), and 17:20 is before the end of the day
  // (2).
  expect(backend.attendance.punches.slice(-2).map(({ status }) => status)).toEqual([1, 2])
})

test('a page that was open all day punches what is due by then', async () => {
  at('08:20:00')
  const { screen, backend } = await launch({ as: 'repairer', at: card })
  const punch = screen.getByRole('button', { name: '打卡', exact: false }).last()
  const slots = () => backend.attendance.punches.filter(({ uid, day }) => uid === 265 && day === '2026-12-23').map(({ slot }) => slot)
  await punch.click()
  await vi.waitFor(() => expect(slots()).toEqual([0]))
  // The next tap has to wait until the page has taken in the first punch.
  await expect.element(screen.getByText('今天')).toBeVisible()
  // Forgotten at noon.
  at('13:35:00')
  await punch.click()
  // Slot 1 stays empty. The page must work out anew what is due at the tap, and not send what was
  // next when it last loaded.
  await vi.waitFor(() => expect(slots()).toEqual([0, 2]))
})

test("a punch of the morning whose answer got lost isn't taken for the one of the evening", async () => {
  at('08:20:00')
  const { screen, backend } = await launch({ as: 'repairer', at: card })
  // The year in the pattern tells this button from the one for the records, whose name begins with
  // the same two characters.
  const punch = screen.getByRole('button', { name: /^打卡 2026/ })
  const slots = () => backend.attendance.punches.filter(({ uid, day }) => uid === 265 && day === '2026-12-23').map(({ slot }) => slot)
  // The punch of 08:20 is made, but neither its answer nor anything else gets through until the
  // connection is restored.
  backend.fail($api.GetStaffUserSignGetSign, 'cut')
  await punch.click()
  await told('网络请求超时:请重新打开该页面')
  backend.reconnect()
  at('18:05:00')
  // This tap first settles the open question of the morning. It reports the time of that punch and
  // makes none, or else the morning's request would count as going home.
  await punch.click()
  await told('您已于08:20打卡')
  expect(slots()).toEqual([0])
  // With the old punch settled, the next tap counts for the evening: slot 3.
  await punch.click()
  await told('打卡成功')
  expect(slots()).toEqual([0, 3])
})

test('a connection that comes back in the middle of a punch lets it through', async () => {
  at('08:20:00')
  const { screen, backend, line } = await launch({ as: 'repairer' })
  // The page opens without a rule, so the tap further down has to fetch it before it can punch.
  backend.fail($api.GetStaffUserSignGetSetting, { http: 500 })
  openPage(card)
  const punch = screen.getByRole('button', { name: /^打卡 2026/ })
  await expect.element(punch).toBeVisible()
  const held = hold($api.GetStaffUserSignGetSetting)
  await punch.click()
  // The punch is now in the middle of its work, waiting for the rule.
  await vi.waitFor(() => expect(held).toHaveLength(1))
  line.drop()
  initConnectWebSoket()
  // The new connection makes the page load the rule once more. This second request must not cancel
  // or replace the one that the punch is waiting for.
  await vi.waitFor(() => expect(held).toHaveLength(2))
  for (const go of held) go()
  await told('打卡成功')
})

test('a new day waits for the network', async () => {
  at('17:31:00')
  const { screen, backend, line } = await launch({ as: 'repairer', at: card })
  const punch = screen.getByRole('button', { name: /^打卡 2026/ })
  await punch.click()
  // After the last punch of the day nothing is due, so the button goes away.
  await expect.element(punch).not.toBeInTheDocument()
  backend.fail($api.GetStaffUserSignToday, { http: 500 })
  // Nobody touches the page: it notices the new day by itself, and its request for that day fails.
  at('08:20:00', '2026-12-24')
  await expect.element(screen.getByText('加载失败')).toBeVisible()
  line.drop()
  initConnectWebSoket()
  // The restored connection is what makes the page try again; no tap is needed.
  await expect.element(punch).toBeVisible()
})

test('a rule counts as soon as the head has made it', async () => {
  at('08:20:00')
  const { screen, backend } = await launch({ as: 'repairer', at: card, given: ({ attendance }) => attendance.settings.clear() })
  await told('暂未设置打卡地址，请联系部长设置。')
  // The place is where the phone is, so the punch below needs no question about being elsewhere.
  const rule = {
    type: 0,
    lng: 121.4745,
    lat: 31.2281,
    start_at: '09:00:00',
    morning_end_at: '12:00:00',
    afternoon_start_at: '13:00:00',
    end_at: '18:00:00',
    allow_area: '500',
  }
  // The head saves the rule on another phone while this page stays open. The tap that follows has
  // to look for the rule again instead of repeating that there is none.
  await secondPhone(backend, 'staff')($api.PostUserSignSetting, rule)
  await screen.getByRole('button', { name: '打卡', exact: false }).last().click()
  await told('打卡成功')
})

// ---- the rule

test('a change of hours keeps the place, and reaches the page below', async () => {
  const { screen, backend } = await launch({ as: 'staff', at: card })
  // A copy, because the backend could change the same object in place and the comparison would
  // then always hold.
  const before = { ...backend.attendance.settings.get(102)! }
  openPage(settings)
  // The form has to be filled from the saved rule before anything is changed, or loading could
  // undo the choice.
  await vi.waitFor(() => expect(valueOf('下午上班时间')).toBe('13:30'))
  await pickOption('打卡类型选择', '两班打卡制')
  // With two punches a day the hours around noon don't apply, so their rows disappear.
  await vi.waitFor(() => expect(row('下午上班时间')).toBeUndefined())
  await screen.getByLabelText('打卡范围').fill('')
  await screen.getByRole('button', { name: '保存' }).click()
  await told('请输入正确的打卡范围')
  // Zero is a valid range; an empty field isn't. A check for mere truth would mix up the two if it
  // read the number.
  await screen.getByLabelText('打卡范围').fill('0')
  await screen.getByRole('button', { name: '保存' }).click()
  await vi.waitFor(() => expect(stack).toHaveLength(2))
  // Place and hours are as before, including those of noon whose rows were hidden on saving.
  expect(backend.attendance.settings.get(102)).toEqual({ ...before, type: 0, allow_area: '0' })
  expect(sent(backend, $api.GetStaffUserSignGetSetting)).toHaveLength(2)
})

test('a first rule needs a place, which the map gives', async () => {
  const { screen, backend } = await launch({ as: 'courierHead', at: settings })
  await screen.getByRole('button', { name: '保存' }).click()
  await told('请先选择打卡类型')
  // The messages come one by one: with the kind chosen, the place is the next thing missing.
  await pickOption('打卡类型选择', '四班打卡制')
  await screen.getByRole('button', { name: '保存' }).click()
  await told('请移动地图进行选择所需打卡地址。')

  const map = document.querySelector<HTMLElement>('.leaflet-container')!
  map.focus()
  // An arrow key moves the map eastwards without a drag. Leaflet goes by `keyCode`, which the type
  // of the event's options doesn't list, hence the cast.
  map.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowRight', keyCode: 39, bubbles: true } as KeyboardEventInit))
  await expect.element(screen.getByLabelText('设置地址')).toHaveValue(expect.stringContaining('海棠路'))
  await screen.getByRole('button', { name: '保存' }).click()
  // Hours that the head didn't touch are saved with the values that the form offers.
  await vi.waitFor(() => expect(backend.attendance.settings.get(304)).toMatchObject({ type: 1, start_at: '09:00:00', afternoon_start_at: '13:00:00' }))
  expect(backend.attendance.settings.get(304)!.lng).toBeGreaterThan(121.4745)
})

test('an address that the head types stays when the map answers late', async () => {
  const { screen } = await launch({ as: 'staff', at: settings })
  const address = screen.getByLabelText('设置地址')
  // The first look-up has to be finished before the next is held back, so that just the one caused
  // by the key is in `held`.
  await expect.element(address).toHaveValue(expect.stringContaining('海棠路'))
  const held = hold($api.GetStaffUserSignGetLatToAddress)
  const map = document.querySelector<HTMLElement>('.leaflet-container')!
  map.focus()
  map.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowRight', keyCode: 39, bubbles: true } as KeyboardEventInit))
  await vi.waitFor(() => expect(held).toHaveLength(1))
  // Typed while the look-up is under way, so what the head wrote is newer than the answer that
  // follows.
  await address.fill('物业中心一楼前台')
  held[0]!()
  // That something doesn't happen can't be waited for, so the late answer gets a moment to do its
  // harm.
  await pause(100)
  await expect.element(address).toHaveValue('物业中心一楼前台')
})

// ---- the records

test("a head reads a member's month, with what was remarked", async () => {
  at('20:00:00')
  const { screen, backend } = await launch({ as: 'courierHead', at: card })
  // "&" and "?" have a meaning in a query, so the name arrives whole on the next page only if it
  // is escaped on the way.
  backend.account.byPhone('13800000305')!.nickname = '赵&飞?'
  await screen.getByRole('button', { name: '打卡记录' }).click()
  await screen.getByRole('button', { name: '赵&飞?' }).click()
  await expect.element(screen.getByText('12-23 周三')).toBeVisible()
  await expect.element(screen.getByText('赵&飞?').last()).toBeVisible()
  await screen.getByText('缺勤/未打卡').first().click()
  await expect.element(screen.getByText('本次打卡暂无备注')).toBeVisible()
  // The uid has gone through the page's options and is text by now. The month comes from the faked
  // clock.
  expect(sent(backend, $api.getStaffuserSignRecords)).toMatchObject([{ uid: '305', month: '2026-12' }])
})

test('new hours make nobody miss a time of the days before, nor one of today that is still to come', async () => {
  at('12:30:00')
  await launch({ as: 'courierHead' })
  const month = async () => (await $ajax<PunchMonth>({ url: $api.getStaffuserSignRecords, data: { uid: 305, month: '2026-12' } })).data
  // Taken before the rule changes, as the measure for the days gone by.
  const before = await month()
  const { data } = await $ajax<PunchSetting>({ url: $api.GetStaffUserSignGetSetting })
  // The rest of the rule is sent back as it was read, so nothing but the kind of day can make a
  // difference.
  await $ajax({ url: $api.PostUserSignSetting, method: 'POST', data: { ...data, type: 1 } })
  const { records, setting } = await month()
  expect(setting!.type).toBe(1)
  expect(records['12-22 周二']).toEqual(before.records['12-22 周二'])
  // The morning is lost; its end can be punched until the afternoon begins.
  expect(records['12-23 周三']!.map((punch) => punch?.status)).toEqual([-1, undefined, undefined, undefined])
})

test('members read their own punches only', async () => {
  const { screen, backend } = await launch({ as: 'repairer', at: card })
  await screen.getByRole('button', { name: '打卡记录' }).click()
  // No list of members comes in between: the button leads straight to the user's own month.
  await vi.waitFor(() => expect(sent(backend, $api.getStaffuserSignRecords)).toMatchObject([{ uid: '265' }]))
  // Asked without the pages, the backend itself must refuse the month of a colleague and the list
  // of the staff.
  await expect($ajax({ url: $api.getStaffuserSignRecords, data: { uid: 266, month: '2026/12' } })).rejects.toThrow('您没有权限')
  await expect($ajax({ url: $api.getStaffList })).rejects.toThrow('您没有权限')
})
