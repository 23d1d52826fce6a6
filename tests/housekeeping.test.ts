/*
 * Walks through the booking of home services, from finding a service to paying, settling what is
 * left and evaluating, against an in-memory backend. `open` launches a page as the resident,
 * `plain` clears what would alter a price, and `payBy` leads from the pay bar through both dialogs
 * to a payment or a cancellation. The amount on the bar, the orders held by the backend and the
 * requests returned by `sent` are checked against each other. Several tests change the backend
 * while the page is open, as another device or a lost answer would, and expect the app to neither
 * book twice nor charge an amount that wasn't shown.
 */
import { expect, test, vi } from 'vitest'
import type { Backend } from '../backend'
import { $api } from '../src/common/api'
import { bindHome } from '../src/estate/homes'
import { $store } from '../src/store'
import { back, openPage, stack, type Query, type Route } from '../src/platform/pages'
import { launch } from './launch'
import { calm } from './person'
import { sent } from './rows'
import { secondPhone } from './secondPhone'

const path = () => stack.at(-1)!.path
const person = (backend: Backend) => backend.account.byPhone('13800000001')!

const open = (at: Route, query?: Query, given?: (backend: Backend) => void) => launch({ as: 'resident', at, query, given })
/** Without older orders and coupons a booking costs what its option says. */
const plain = (backend: Backend) => {
  // Emptied in place, so the backend keeps its own arrays. A paid earlier order would bring the
  // half price for the second one. Whatever a test wants to add has to come after this call, or it
  // is removed again.
  backend.housekeeping.orders.splice(0)
  backend.coupons.coupons.splice(0)
}

/**
 * Taken from what `launch` returns, so the helpers follow its type without naming it.
 */
type Screen = Awaited<ReturnType<typeof launch>>['screen']
/**
 * The button's text also contains the amounts, hence a pattern for its name. The locator is looked
 * up anew at each use, so it can be made before the bar exists.
 */
const bar = (screen: Screen) => screen.getByRole('button', { name: /立即支付/ })
/**
 * `name` picks the button in the last dialog and with it the outcome: the confirming one pays, the
 * closing one cancels. After a cancellation the dialog with the methods is still open.
 */
const payBy = async (screen: Screen, name: RegExp) => {
  await bar(screen).click()
  await screen.getByRole('dialog', { name: '选择支付方式' }).getByRole('button', { name: '确认' }).click()
  await screen.getByRole('dialog', { name: '微信支付' }).getByRole('button', { name }).click()
}

test('a resident finds a service, books it and pays', async () => {
  const { screen, backend } = await open('/pages/home/house_task', { current: 8 }, plain)
  await screen.getByRole('article').filter({ hasText: '空调清洗' }).getByRole('button', { name: '空调清洗' }).click()
  await expect.element(screen.getByRole('cell', { name: '129.00' })).toBeVisible()
  await screen.getByRole('button', { name: '立即预约' }).last().click()

  await screen.getByRole('button', { name: '添加数量' }).click()
  // The second unit isn't charged at the full price: one costs 129.00, two cost 178.00 and not
  // 258.00.
  await expect.element(bar(screen)).toHaveTextContent('￥178.00')
  await screen.getByLabelText('备注').fill('有两只猫')
  // Above the keyboard there is no room for the bar.
  expect(bar(screen).query()).toBeNull()
  await screen.getByText('备注').click()
  await payBy(screen, /确认支付/)
  // After the payment the app moves on to the order by itself, which may take longer than the one
  // second `vi.waitFor` allows by default.
  await vi.waitFor(() => expect(path()).toBe('pages/mypage/order_details'), 3000)
  await expect.element(screen.getByText('待接单')).toBeVisible()
  expect(backend.housekeeping.orders).toMatchObject([{ status: 1, total: 178, number: 2, remark: '有两只猫' }])
})

test('a booking whose payment was cancelled is paid as it is by then, and not booked twice', async () => {
  const { screen, backend } = await open('/pages/home/order_now', { id: 601, title: '日常保洁' }, (b) => {
    plain(b)
    b.coupons.give(101, { type: 1, price: '5.00', condition: 0, tag: 5 })
    person(b).balance = '10.00'
  })
  await screen.getByRole('checkbox', { name: '余额抵扣' }).click()
  // 45 less the coupon of 5 and the balance of 10 leaves 30. With two units it is 90 - 5 - 10 =
  // 75, so both deductions still count once.
  await expect.element(bar(screen)).toHaveTextContent('￥30.00')
  await payBy(screen, /关闭/)
  const dialog = screen.getByRole('dialog', { name: '选择支付方式' })
  await dialog.getByRole('button', { name: '关闭' }).click()
  await screen.getByRole('button', { name: '添加数量' }).click()
  await expect.element(bar(screen)).toHaveTextContent('￥75.00')
  await payBy(screen, /确认支付/)
  // An array in `toMatchObject` must match in length too, so this also proves that there is just
  // one order.
  await vi.waitFor(() => expect(backend.housekeeping.orders).toMatchObject([{ status: 1, number: 2, off: 5, fromBalance: 10 }]))
  // The second request names the order made by the first through `hoid` and is otherwise the same,
  // apart from the number and the time of sending.
  const [first, second] = sent(backend, $api.addAppointment)
  expect(second).toEqual({ ...first, number: 2, hoid: 8001, timestamp: expect.anything() as unknown })
})

const unpaid = ({ housekeeping }: Backend) => housekeeping.orders.find(({ id }) => id === 8007)!

test('an order of another day is paid for a visit to come', async () => {
  // The stored time is put in the past before the page opens. The page first shows it as it is and
  // deals with it only when the bar is clicked.
  const { screen, backend } = await open('/pages/home/order_now', { id: 605, hoid: 8007 }, (b) => (unpaid(b).appointment = '2025/01/01 09:00'))
  await expect.element(screen.getByRole('button', { name: '2025/01/01 09:00' })).toBeVisible()
  await expect.element(bar(screen)).toHaveTextContent('￥64.00')
  await bar(screen).click()
  await expect.element(screen.getByText('预约时间必须在30分钟后!')).toBeVisible()
  // The steps of `payBy` are written out here, because the message has to be seen between the bar
  // and the dialog.
  await screen.getByRole('dialog', { name: '选择支付方式' }).getByRole('button', { name: '确认' }).click()
  await screen
    .getByRole('dialog', { name: '微信支付' })
    .getByRole('button', { name: /确认支付/ })
    .click()
  // This is the backend's own object, not a copy, so the wait below sees its status change.
  const order = unpaid(backend)
  await vi.waitFor(() => expect(order.status).toBe(1))
  expect(Date.parse(order.appointment)).toBeGreaterThan(Date.now())
})

test('a booking whose answer got lost is found, not made again', async () => {
  const { screen, backend } = await open('/pages/home/order_now', { id: 601 }, plain)
  await expect.element(bar(screen)).toHaveTextContent('￥45.00')
  // The booking is made but its answer never arrives. One paid order at the end means that the app
  // found it and went on to pay; a second booking would make the list too long.
  backend.fail($api.addAppointment, 'lost')
  await payBy(screen, /确认支付/)
  await vi.waitFor(() => expect(backend.housekeeping.orders).toMatchObject([{ status: 1 }]))
})

test('option, coupon and balance are each taken off once', async () => {
  const { screen, backend } = await open('/pages/home/order_now', { id: 604 }, (b) => {
    plain(b)
    b.coupons.give(101, { type: 1, price: '20.00', condition: 150, tag: 5 })
    b.coupons.give(101, { type: 1, price: '30.00', condition: 200, tag: 5 })
    b.coupons.give(101, { type: 2, price: 50, condition: 0, tag: 5 })
    person(b).balance = '100.00'
  })
  const shows = (amount: string) => expect.element(bar(screen)).toHaveTextContent(amount)
  // The bar shows the amount to pay and the full price: 168 less the coupon of 20 is 148. The
  // coupon from 200 on doesn't apply yet.
  await shows('￥148.00￥168.00')
  await screen.getByRole('checkbox', { name: '余额抵扣' }).click()
  await shows('￥48.00')
  await screen.getByRole('button', { name: '添加数量' }).click()
  // 2 × 168 = 336, less 20 and 100, is 216. The larger coupon would be allowed by now, but the one
  // already in use stays until the user picks another.
  await shows('￥216.00')
  await screen.getByRole('button', { name: '￥-20.00' }).click()
  // The half price is for second orders alone.
  await vi.waitFor(() => expect(screen.getByRole('radio', { name: /到期时间/ }).elements()).toHaveLength(2))
  await screen.getByRole('radio', { name: /满200/ }).click()
  // 336 - 30 - 100 = 206.
  await shows('￥206.00')
  await screen.getByRole('button', { name: '减少数量' }).click()
  // One unit costs 168, below the 200 that the chosen coupon asks for, so the coupon of 20 takes
  // its place: 168 - 20 - 100 = 48.
  await shows('￥48.00')
  await payBy(screen, /确认支付/)
  await vi.waitFor(() => expect(backend.housekeeping.orders).toMatchObject([{ status: 1, off: 20, fromBalance: 100 }]))
  expect(person(backend).balance).toBe('0.00')
})

test('the second order costs half, whichever coupon was chosen', async () => {
  // Opened without `plain`, since the resident's existing orders are what makes this the second
  // one: 45 / 2 = 22.50.
  const { screen } = await open('/pages/home/order_now', { id: 601 })
  await expect.element(screen.getByText('已付首单，本单享受第二单半价！')).toBeVisible()
  await expect.element(bar(screen)).toHaveTextContent('￥22.50')
})

test('a price by area follows the home, and the choice of home stays', async () => {
  const { screen, backend } = await open('/pages/home/order_now', { id: 701 }, (b) => {
    plain(b)
    // The two homes differ only in room and area, so the price tells which one is taken: 6 per
    // unit of area gives 60 for 10 and 120 for 20.
    b.housing.add(101, 3, 1, '8-1-101', '', { area: 10 })
    b.housing.add(101, 3, 2, '8-1-102', '', { area: 20 })
  })
  await expect.element(bar(screen)).toHaveTextContent('￥60.00')
  await screen.getByRole('button', { name: '上门地址' }).click()
  await screen.getByRole('radio', { name: '云栖里8栋1单元102室' }).click()
  await screen.getByRole('button', { name: '确定' }).click()
  await expect.element(bar(screen)).toHaveTextContent('￥120.00')
  // Reading the homes again must not fall back to the first one, which would bring the price back
  // to 60.
  await $store.dispatch('get_bind_house_list')
  await expect.element(bar(screen)).toHaveTextContent('￥120.00')
  await payBy(screen, /确认支付/)
  // For a price by area, `number` holds the area of the home and not a count of visits.
  await vi.waitFor(() => expect(backend.housekeeping.orders).toMatchObject([{ status: 1, total: 120, number: 20 }]))
})

test('a price that changed meanwhile is shown, not charged', async () => {
  const { screen, backend } = await open('/pages/home/order_now', { id: 601 }, plain)
  await expect.element(bar(screen)).toHaveTextContent('￥45.00')
  // The price rises behind the open page. The app has to notice it between the confirmation and
  // the booking, and show 60.00 without sending anything.
  backend.housekeeping.services.find(({ hwid }) => hwid === 601)!.attr[0]!.original_price = '60.00'
  await bar(screen).click()
  await screen.getByRole('dialog', { name: '选择支付方式' }).getByRole('button', { name: '确认' }).click()
  await expect.element(screen.getByText('账单有变化，请核对后再支付')).toBeVisible()
  await expect.element(bar(screen)).toHaveTextContent('￥60.00')
  expect(sent(backend, $api.addAppointment)).toEqual([])
})

test('a visit is half an hour away at least', async () => {
  // Only `Date` is faked, so waits and timers go on as usual. Months count from 0, so 11 is
  // December, and half an hour later both the day and the year have changed.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2025, 11, 31, 23, 40) })
  const { screen } = await open('/pages/home/order_now', { id: 601 }, plain)
  await expect.element(screen.getByRole('button', { name: '2026/01/01 00:11' })).toBeVisible()
  await expect.element(bar(screen)).toHaveTextContent('￥45.00')
  // Ten minutes later the time on offer, 00:11, is only 21 minutes away. The click is answered
  // with the message and a new time, 00:22.
  vi.setSystemTime(new Date(2025, 11, 31, 23, 50))
  await bar(screen).click()
  await expect.element(screen.getByText('预约时间必须在30分钟后!')).toBeVisible()
  await expect.element(screen.getByRole('button', { name: '2026/01/01 00:22' })).toBeInTheDocument()
})

test('what is left after the visit is agreed to, paid and evaluated', async () => {
  const { screen, backend } = await open('/pages/mypage/home_service', {}, (b) => b.housekeeping.orders.splice(0, 3))
  // Looked up once and kept: the later checks of `restPaid` and `evaluation` read the same object
  // that the backend changes.
  const order = backend.housekeeping.orders.find(({ status }) => status === 5)!
  const card = screen.getByRole('article').filter({ hasText: '深度保洁' })
  await card.getByRole('button', { name: '确认金额' }).click()
  const amount = screen.getByRole('dialog', { name: '待付全款' })
  await expect.element(amount).toHaveTextContent('￥68.00')
  await amount.getByRole('button', { name: '确认金额' }).click()
  const methods = screen.getByRole('dialog', { name: '选择支付方式' })
  await methods.getByRole('button', { name: '确认' }).click()
  await screen.getByRole('dialog', { name: '微信支付' }).getByRole('button', { name: /关闭/ }).click()
  // The order has been read again by then, and another method can be tried.
  await vi.waitFor(() => expect(sent(backend, $api.getAppointmentOrderList)).toHaveLength(2))
  await calm()
  // The cancelled payment leaves this dialog open, and it has to go before the card beneath can be
  // used. The rest is then paid by way of the order's own page.
  await methods.getByRole('button', { name: '关闭' }).click()
  await card.getByRole('button', { name: '查看订单' }).click()
  await screen.getByRole('button', { name: '支付服务费' }).click()
  await expect.element(bar(screen)).toHaveTextContent('￥68.00')
  await payBy(screen, /确认支付/)
  await vi.waitFor(() => expect(order.restPaid).toBe(true))

  backend.housekeeping.moveOn(order)
  // The backend has moved the order on without telling the app; the flag makes the app read it
  // again, and the evaluation is offered.
  $store.life_store.refreshJZhengOrder = true
  await vi.waitFor(() => expect(path()).toBe('pages/mypage/order_details'), 3000)
  await screen.getByRole('button', { name: '去评价' }).click()
  // The first attempt is refused. Text and stars have to survive that, since the second click
  // publishes them without entering anything again.
  backend.fail($api.homemakComment, { refuse: '内容包含敏感词', data: [] })
  await screen.getByRole('radio', { name: '4星' }).click()
  await screen.getByLabelText('评价').fill('很仔细')
  await screen.getByRole('button', { name: '发布' }).click()
  await expect.element(screen.getByText('内容包含敏感词')).toBeVisible()
  await expect.element(screen.getByLabelText('评价')).toHaveValue('很仔细')
  await screen.getByRole('button', { name: '发布' }).click()
  await vi.waitFor(() => expect(order.evaluation).toMatchObject({ level: 4, comment: '很仔细' }))
  await expect.element(screen.getByText('感谢您的支持，期待下次与您相见')).toBeVisible()
  await expect.element(screen.getByRole('button', { name: '去评价' })).not.toBeInTheDocument()
})

test('a visit that the housekeeper finishes without a further price can be evaluated on its page', async () => {
  const { screen, backend } = await open('/pages/mypage/order_details', { id: 8006 })
  await expect.element(screen.getByText('待接单')).toBeVisible()
  // The housekeeper works on the same backend with a separate session. Nothing on the resident's
  // screen is touched in between, so the page has to pick up the new state by itself.
  const housekeeper = secondPhone(backend, 'cleaner')
  await housekeeper($api.addHomeApply, { id: 8006 })
  await housekeeper($api.addHomeOrderFinish, { id: 8006 })
  await expect.element(screen.getByRole('button', { name: '去评价' })).toBeVisible()
})

test('whoever has no home yet is led from the booking to binding one, which it then takes', async () => {
  const { screen } = await launch({ as: 'newcomer', at: '/pages/home/order_now', query: { id: 601 } })
  await screen.getByRole('button', { name: '上门地址' }).click()
  await vi.waitFor(() => expect(path()).toBe('pages/login/bind_house'))
  // The home is bound by a direct call and not through the form. The list is read again before
  // going back, so the booking page finds the home and takes it without being asked.
  await bindHome({ hid: 1, name: '海棠湾' }, true, { zone: '5-1-301' })
  await $store.dispatch('get_bind_house_list')
  back()
  await expect.element(screen.getByRole('button', { name: '上门地址 海棠湾5栋1单元301室' })).toBeVisible()
})

test('another resident’s order is neither shown nor paid', async () => {
  const { backend, screen } = await open('/pages/mypage/order_details', { id: 8007 }, (b) => (b.housekeeping.orders[6]!.uid = 102))
  await expect.element(screen.getByText('没有找到该订单')).toBeVisible()
  openPage('/pages/home/order_now', { id: 605, hoid: 8007 })
  // The order page asked for the details once, the payment page makes it two. Before that second
  // request the bar would be absent for any order.
  await vi.waitFor(() => expect(sent(backend, $api.getAppointmentOrderDetails)).toHaveLength(2))
  expect(bar(screen).query()).toBeNull()
})

test('an order that was paid elsewhere leads to its page', async () => {
  const { screen } = await open('/pages/home/order_now', { id: 804, hoid: 8006 })
  // The order 8006 is already paid, so the payment page gives way to the page of the order.
  await vi.waitFor(() => expect(path()).toBe('pages/mypage/order_details'))
  await expect.element(screen.getByText('待接单')).toBeVisible()
})

test('whoever leaves right after the payment finds the new state in the list', async () => {
  const { screen } = await open('/pages/mypage/home_service')
  const card = screen.getByRole('article').filter({ hasText: '卫生间清洁' })
  await card.getByRole('button', { name: '立即支付' }).click()
  await expect.element(bar(screen)).toHaveTextContent('￥64.00')
  await payBy(screen, /确认支付/)
  await expect.element(screen.getByText('支付成功!')).toBeVisible()
  // Going back as soon as the message shows comes before the app's own move to the order page. The
  // list beneath has to show the new state all the same.
  back()
  await expect.element(card.getByText('待接单')).toBeVisible()
})

test('a booking without an order in its answer pays nothing', async () => {
  const { screen, backend } = await open('/pages/home/order_now', { id: 601 }, plain)
  await expect.element(bar(screen)).toHaveTextContent('￥45.00')
  // The refusal has an empty list where the order would be. Without an order there is nothing to
  // pay for, so no payment request may follow.
  backend.fail($api.addAppointment, { refuse: '该时段已约满', data: [] })
  await bar(screen).click()
  await screen.getByRole('dialog', { name: '选择支付方式' }).getByRole('button', { name: '确认' }).click()
  await expect.element(screen.getByText('该时段已约满')).toBeVisible()
  expect(sent(backend, $api.addAppointmentPay)).toEqual([])
})

test('the title bar refreshes the category on screen', async () => {
  const { screen, backend } = await open('/pages/home/house_task', { current: 8 })
  // The id is turned into a number, so it doesn't matter whether it was sent as text. The full
  // list is compared: one refresh adds one request, for the same category 8.
  const asked = () => sent(backend, $api.getHousewifery).map(({ hcid }) => Number(hcid))
  await vi.waitFor(() => expect(asked()).toEqual([8]))
  await screen.getByRole('button', { name: '刷新' }).click()
  await vi.waitFor(() => expect(asked()).toEqual([8, 8]))
})
