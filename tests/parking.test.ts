/*
 * Checks number plates, cars and garages, monthly parking and leased spaces. Most tests start the
 * app against a simulated backend, change its data or make a request fail, and then use the pages
 * as a resident would. They compare what the screen shows with the requests that sent() finds and
 * with the records the backend keeps. A price on the screen and the order made from it have to
 * agree, so many tests also check that no order went out too early or twice.
 */
import { h, nextTick, ref } from 'vue'
import { expect, test, vi } from 'vitest'
import { $ajax, $api } from '../src/common'
import { isPlate } from '../src/estate/plate'
import PlateKeyboard from '../src/components/cars/PlateKeyboard.vue'
import { useDeadline } from '../src/pages/home/useDeadline'
import { openPage, topPage } from '../src/platform/pages'
import { launch, launchWith } from './launch'
import { calm, told } from './person'
import { pickOption, row, sent, valueOf } from './rows'

/**
 * The user id under which the backend keeps the homes and coupons of the 'resident' role.
 */
const resident = 101
/**
 * In seconds, like the backend's times.
 */
const day = 86_400
/**
 * Takes the last match in the document, and prefers an aria label to the text. A name that isn't
 * there gives undefined, so the click on it throws and the test fails.
 */
const button = (name: string) =>
  [...document.querySelectorAll<HTMLElement>('button')].findLast((each) => (each.ariaLabel ?? each.textContent?.trim()) === name)!
/**
 * The keys offered can change after each character, so the next one is looked up only when Vue has
 * redrawn.
 */
async function type(keys: string) {
  for (const key of keys) {
    button(key).click()
    await nextTick()
  }
}

// ---- cars and garages

test.each([
  ['京A82K36', true],
  ['京AD06218', true],
  ['京A82K3', false],
  ['京AD062188', false],
  ['京182K36', false],
  ['港A82K36', false],
  ['x京A82K36', false],
])('the plate %s: %s', (plate, valid) => expect(isPlate(plate)).toBe(valid))

test('the plate keyboard offers provinces first, and closes with the key after the last character', async () => {
  const num = ref('')
  const open = ref(true)
  // The test holds both the text and the open state, as a parent component would. The keyboard
  // only asks for changes, and reading the refs while rendering passes them back to it.
  const keyboard = () =>
    h(PlateKeyboard, {
      limit: 3,
      modelValue: num.value,
      'onUpdate:modelValue': (text: string) => (num.value = text),
      open: open.value,
      'onUpdate:open': (to: boolean) => (open.value = to),
    })
  const screen = await launchWith({ 'pages/one': () => keyboard })
  await screen.getByRole('button', { name: '京' }).click()
  await expect.element(screen.getByRole('button', { name: '京' })).not.toBeInTheDocument()
  // Deleting the only character empties the plate, so the provinces must be on offer again for the
  // next click.
  await screen.getByRole('button', { name: '删除' }).click()
  await screen.getByRole('button', { name: '沪' }).click()
  await expect.element(screen.getByRole('button', { name: 'A' })).toBeVisible()
  // With a limit of 3, the third character fills the plate but leaves the keyboard open, so a slip
  // can still be corrected. The next key, 8, is not added and only closes it.
  await type('A7')
  expect([num.value, open.value]).toEqual(['沪A7', true])
  await type('8')
  expect([num.value, open.value]).toEqual(['沪A7', false])
})

test('a car is bound, changed and deleted', async () => {
  const { screen, backend } = await launch({ as: 'resident', at: '/pages/mypage/car_index' })
  await screen.getByRole('button', { name: '添加绑定' }).first().click()
  await screen.getByRole('button', { name: '沪' }).click()
  await screen.getByRole('button', { name: 'B', exact: true }).click()
  await screen.getByRole('button', { name: '确定' }).click()
  // Only two characters, 沪B, have been entered, so the form refuses them before any request goes
  // out.
  await expect.element(screen.getByRole('dialog', { name: '请填写正确的车牌号' })).toBeVisible()
  expect(sent(backend, $api.carBind)).toEqual([])
  await type('12345')
  await screen.getByRole('button', { name: '确定' }).click()
  await screen.getByRole('button', { name: '修改 沪B12345' }).click()
  // Without exact, the name would also match the delete buttons that carry a plate, such as 删除
  // 沪B12345.
  await screen.getByRole('button', { name: '删除', exact: true }).click()
  await type('6')
  await screen.getByRole('button', { name: '确定' }).click()
  const remove = screen.getByRole('button', { name: '删除 沪B12346' })
  await remove.click()
  await screen.getByRole('button', { name: '确认' }).click()
  await expect.element(remove).not.toBeInTheDocument()
  // Adding sends no id, while a change sends the id of the car. The plate went from 沪B12345 over
  // one deletion to 沪B12346.
  expect(sent(backend, $api.carBind)).toEqual([expect.not.objectContaining({ id: expect.anything() }), expect.objectContaining({ num: '沪B12346', id: 4 })])
})

test('cars that did not come can be asked for again', async () => {
  const { screen } = await launch({ as: 'resident', at: '/pages/mypage/car_index', given: ({ fail }) => fail($api.carList, { http: 500 }) })
  await screen.getByRole('button', { name: '重新加载' }).click()
  await expect.element(screen.getByRole('button', { name: '修改 京A82K36' })).toBeVisible()
  await expect.element(screen.getByRole('button', { name: '重新加载' })).not.toBeInTheDocument()
})

test('a garage in an estate that is no longer listed shows none', async () => {
  const { screen } = await launch({
    as: 'resident',
    at: '/pages/mypage/car_index',
    query: { current: 1 },
    // Estate 99 isn't among the estates that the app can list.
    given: ({ housing }) => housing.add(resident, 2, 99, 'Z-1'),
  })
  await screen.getByRole('button', { name: '修改 A-215' }).click()
  await expect.element(screen.getByRole('dialog', { name: '修改车位编号' })).toBeVisible()
  // The form is first opened for a garage whose estate is known, so that the next one would show
  // 云栖里 if the earlier choice were carried over.
  await vi.waitFor(() => expect(valueOf('所在小区')).toBe('云栖里'))
  await screen.getByRole('button', { name: '取消' }).click()
  await screen.getByRole('button', { name: '修改 Z-1' }).click()
  await vi.waitFor(() => expect(valueOf('所在小区')).toBe('请选择小区'))
  await expect.element(screen.getByRole('dialog', { name: '修改车库编号' })).toBeVisible()
})

// ---- monthly parking

interface Case {
  hid: number
  months: number
  /**
   * Type 1 takes price off the sum as an amount; type 2 leaves price percent of it to pay.
   */
  coupon?: { type: number; price: number }
  /**
   * The coupon text expected on the page. Left out where no coupon may be applied, even if the
   * account has one.
   */
  label?: string
  balance?: string
  /**
   * What remains to be paid after coupon and balance.
   */
  shown: string
}

/**
 * Estate 1 costs 150 a month. Eleven months come to 1650 and get no coupon; twelve come to 1800,
 * which 95 percent turns into 1710 and 30 off into 1770. At 90 percent 1620 remain, and a balance
 * of 2000 covers them, so 0 is shown. Three months cost 3 × 240 = 720 in estate 3 and 3 × 99.90 =
 * 299.70 in estate 4.
 */
const cases: Case[] = [
  { hid: 1, months: 1, coupon: { type: 2, price: 95 }, shown: '￥150.00' },
  { hid: 1, months: 11, coupon: { type: 2, price: 95 }, shown: '￥1650.00' },
  { hid: 1, months: 12, shown: '￥1800.00' },
  { hid: 1, months: 12, coupon: { type: 2, price: 95 }, label: '95折优惠券', shown: '￥1710.00' },
  { hid: 1, months: 12, coupon: { type: 1, price: 30 }, label: '30元优惠券', shown: '￥1770.00' },
  { hid: 1, months: 12, coupon: { type: 2, price: 90 }, label: '90折优惠券', balance: '2000.00', shown: '￥0.00' },
  // Nobody with a home there: the price for outside cars.
  { hid: 3, months: 3, shown: '￥720.00' },
  // A shop in the estate counts as well.
  { hid: 4, months: 3, shown: '￥299.70' },
]

test.each(cases)('monthly parking in estate $hid for $months months with coupon $label: $shown is shown and taken', async (each) => {
  const { hid, months, coupon, label, balance = '0.00', shown } = each
  const { screen, backend } = await launch({
    as: 'resident',
    at: '/pages/home/pay_car_list_details',
    query: { id: 2, num: '京AD06218', hid, hname: '小区' },
    given({ account, coupons }) {
      account.byPhone('13800000001')!.balance = balance
      // Empties the list so that the coupon of the case is the only one that could be applied.
      coupons.coupons.splice(0)
      if (coupon) coupons.give(resident, { ...coupon, condition: 0, tag: 2 })
    },
  })
  const bar = screen.getByRole('button', { name: /立即缴费/ })
  await expect.element(bar).toHaveTextContent('￥')
  // The page starts with one month, so only longer periods have to be picked.
  if (months > 1) await pickOption('缴费月数', `${months}个月`)
  await vi.waitFor(() => expect(valueOf('优惠券')).toBe(label))
  if (balance !== '0.00') await screen.getByRole('checkbox', { name: '余额抵扣' }).click()
  await expect.element(bar).toHaveTextContent(shown)
  await bar.click()
  // When the balance covers everything, the payment dialog is left out and the order succeeds
  // directly. Otherwise the dialog must show the same sum, written with the narrow yen sign.
  if (shown !== '￥0.00') {
    await expect.element(screen.getByRole('dialog', { name: '微信支付' })).toHaveTextContent(shown.replace('￥', '¥'))
    await screen.getByRole('button', { name: '确认支付' }).click()
  }
  await told('支付成功!')
  const [order, ...others] = sent(backend, $api.getMemberCarOrderPay)
  expect(others).toEqual([])
  expect(order).toMatchObject({ car_id: '2', months, type: 'wechat', is_balance: balance === '0.00' ? 0 : 1 })
  // The order names a coupon exactly when the page showed one.
  expect(Boolean(order!.uvid)).toBe(Boolean(label))
  const paid = backend.cars.cars[1]!.parking_times.find((time) => time.hid === hid)!
  // 30.4 is about the average length of a month in days. Rounding evens out the different months:
  // 365 / 30.4 is 12.007 and counts as 12, and 28 / 30.4 is 0.92 and counts as 1.
  expect(Math.round((paid.expire_at - backend.seconds()) / day / 30.4)).toBe(months)
})

test('after a change of estate nothing is paid before its own price is there', async () => {
  const { screen, backend } = await launch({ as: 'resident', at: '/pages/home/pay_car_list_details', query: { id: 2, num: '京AD06218' } })
  const bar = screen.getByRole('button', { name: /立即缴费/ })
  await expect.element(bar).toHaveTextContent('￥150.00')
  expect(row('选择停车场')).toBeUndefined()
  await pickOption('选择小区', '海棠湾')
  await pickOption('选择停车场', '地面停车场')
  // Makes the price request for the next estate fail, so the page has a new estate but no price
  // for it.
  backend.fail($api.getMemberHouseRule, { http: 500 })
  await pickOption('选择小区', '青禾苑')
  // The total is emptied; the sum of the former estate must not stay beside the new name.
  await vi.waitFor(() => expect(valueOf('总计')).toBe(''))
  // The position of the former choice is beyond this estate's car parks.
  expect(valueOf('选择停车场')).toBe('东区停车场')
  // Without a price, a tap fetches it instead of ordering, so 240.00 appears and no order has been
  // sent.
  await bar.click()
  await expect.element(bar).toHaveTextContent('￥240.00')
  expect(sent(backend, $api.getMemberCarOrderPay)).toEqual([])
  // Clicking the element itself sends two clicks with no wait between them, before the page can
  // redraw. Those two, and one more after the payment, must add up to a single order.
  const element = bar.element() as HTMLElement
  element.click()
  element.click()
  await screen.getByRole('button', { name: '确认支付' }).click()
  await told('支付成功!')
  element.click()
  // Both ids belong to the estate chosen last, 青禾苑.
  expect(sent(backend, $api.getMemberCarOrderPay)).toMatchObject([{ hid: 3, housing_parking_id: '31' }])
})

test('the parked cars lead to the payment, and show what was paid', async () => {
  const { screen, backend } = await launch({ as: 'resident', at: '/pages/home/pay_car_list' })
  const card = screen.getByRole('article').filter({ hasText: '京AD06218' })
  await expect.element(card).toHaveTextContent('车辆未包月')
  await card.getByRole('button', { name: '立即缴费' }).click()
  expect(topPage()!.options).toEqual({ id: '2', num: '京AD06218' })
  // The first date falls in March 2030, the second in January 2031. The card shows only the later
  // one, with its estate. That date is made in local time, where month 0 is January, so the
  // expected day holds in every time zone.
  backend.cars.cars[1]!.parking_times.push(
    { hid: 2, housing_name: '云栖里', expire_at: 1_900_000_000 },
    { hid: 3, housing_name: '青禾苑', expire_at: new Date(2031, 0, 5).getTime() / 1000 },
  )
  // The payment page has to be loaded before the step back; otherwise the test would leave a page
  // that was never there.
  await vi.waitFor(() => expect(topPage()!.component).toBeTruthy())
  history.back()
  // The payments were added while the list was covered, so it must have asked for its cars again
  // on return.
  await expect.element(card).toHaveTextContent('2031-01-05')
  await expect.element(card).not.toHaveTextContent('云栖里')
  await card.getByRole('button', { name: '立即续费 青禾苑' }).click()
  // Renewing also hands over the estate, which the first payment above left open.
  expect(topPage()!.options).toEqual({ id: '2', num: '京AD06218', hid: '3', hname: '青禾苑' })
})

test('whoever has moved out meanwhile sees the price for outside cars before paying it', async () => {
  const { screen, backend } = await launch({ as: 'resident', at: '/pages/home/pay_car_list_details', query: { id: 2, hid: 4 } })
  const bar = screen.getByRole('button', { name: /立即缴费/ })
  await expect.element(bar).toHaveTextContent('￥99.90')
  const { units } = backend.housing
  // Changes the array in place, because the backend holds this same array; a new one would not
  // reach it. Only the resident's units in estate 4 go.
  units.splice(0, units.length, ...units.filter(({ uid, hid }) => uid !== resident || hid !== 4))
  await bar.click()
  // The tap finds 200.00 in place of the 99.90 on screen. It shows the new price and stops there,
  // so the user has to tap again to agree to it.
  await told('账单有变化，请核对后再支付')
  await expect.element(bar).toHaveTextContent('￥200.00')
  expect(sent(backend, $api.getMemberCarOrderPay)).toEqual([])
})

// ---- leased spaces

test('a space is chosen, rented for own cars and paid before the deadline', async () => {
  const { screen, backend } = await launch({ as: 'resident', at: '/pages/home/carRental' })
  await screen.getByRole('button', { name: '新增车位' }).click()
  await screen.getByRole('button', { name: 'A108' }).click()
  const next = screen.getByRole('button', { name: '下一步' })
  // A space alone isn't enough: without a car the step is refused with a message.
  await next.click()
  await told('请选择需要绑定车辆')
  await screen.getByRole('checkbox', { name: '京A82K36' }).click()
  await next.click()
  // The ten minutes may already have run for some seconds, so anything from 10:00 down to 09:50
  // passes.
  await expect.element(screen.getByRole('timer')).toHaveTextContent(/^(10:00|09:5\d)/)
  await vi.waitFor(() => expect(valueOf('打折优惠')).toBe('￥-150.00'))
  expect(sent(backend, $api.postRentCar)).toMatchObject([{ id: 2, car_id: [1] }])
  const bar = screen.getByRole('button', { name: /立即缴费/ })
  // The discount is already taken off: 2850.00 and the 150.00 above make 3000.00.
  await expect.element(bar).toHaveTextContent('￥2850.00')
  await bar.click()
  await screen.getByRole('button', { name: '确认支付' }).click()
  await expect.element(screen.getByRole('article').filter({ hasText: 'A108' })).toBeVisible()
  expect(topPage()!.path).toBe('pages/home/carRental')
  expect(JSON.parse(localStorage.getItem('carHistory')!)).toEqual([{ id: 2, zone: 'A108' }])
})

test('the cars to add to a lease are those of this lease', async () => {
  const { screen, backend } = await launch({
    as: 'resident',
    at: '/pages/home/carRental',
    // Space 12 in the list is B122. The void keeps the assigned array from becoming the function's
    // result.
    given: ({ parking }) => void (parking.spaces[12]!.lease!.plates = ['京AD06218']),
  })
  const add = (zone: string) => screen.getByRole('article').filter({ hasText: zone }).getByRole('button', { name: '新增车辆' })
  await add('A122').click()
  // This choice is made for A122 and then dropped by closing. It must not turn up again when B122
  // is opened.
  await screen.getByRole('checkbox', { name: '京AD06218' }).click()
  await screen.getByRole('button', { name: '关闭' }).click()
  backend.fail($api.carList, { http: 500 })
  await add('B122').click()
  await calm()
  // With the car list failing, no boxes may be left from the dialog opened before, as they would
  // be offered for the wrong lease.
  expect(screen.getByRole('checkbox').elements()).toEqual([])
  await screen.getByRole('button', { name: '关闭' }).click()
  await add('B122').click()
  await screen.getByRole('checkbox', { name: '京A82K36' }).click()
  await screen.getByRole('button', { name: '确认修改' }).click()
  // The car already on the lease stays, and the new one is added behind it.
  await vi.waitFor(() => expect(backend.parking.spaces[12]!.lease!.plates).toEqual(['京AD06218', '京A82K36']))
})

test('an order past its deadline frees the space and takes no payment; ids of others are refused', async () => {
  const { backend } = await launch({ as: 'resident' })
  const ask = async <T>(url: string, data: Record<string, unknown>, method: 'GET' | 'POST' = 'POST') => (await $ajax<T>({ url, method, data }, false)).data
  // The free spaces come in groups, which are flattened here into one list of ids.
  const free = async () =>
    Object.values(await ask<Record<string, { id: number }[]>>($api.canCarRentalList, {}, 'GET'))
      .flat()
      .map(({ id }) => id)
  const { pay_id } = await ask<{ pay_id: number }>($api.postRentCar, { id: 2, car_id: [1] })
  expect(await free()).not.toContain(2)
  // 601 seconds, one more than the ten minutes allowed. The unpaid order no longer holds space 2,
  // and paying for it is refused.
  backend.advance(601_000)
  expect(await free()).toContain(2)
  await expect(ask($api.payRentCar, { id: pay_id, trade_type: 'wxchat', is_balance: 0 })).rejects.toThrow('订单已超时')

  // Gives one lease to user 102, so that the resident's requests about it concern somebody else's.
  backend.parking.spaces[3]!.lease!.uid = 102
  // Each entry is an address, its data and a method, POST if none is given. Space 2 is free again
  // by now, so renting it can only fail because of car 3.
  const refused: [string, object, ('GET' | 'POST')?][] = [
    [$api.carBind, { id: 3, num: '京A00001' }],
    [$api.carDel, { id: 3 }],
    [$api.getMemberCarOrderPay, { car_id: 3, hid: 1, months: 1, type: 'wechat' }],
    [$api.postRentCar, { id: 2, car_id: [3] }],
    [$api.editRentCar, { id: 4, car_id: 2 }],
    [$api.reNewRentCar, { id: 4 }, 'GET'],
  ]
  for (const [url, data, method] of refused) await expect(ask(url, { ...data }, method)).rejects.toThrow('没有找到')
})

test('the countdown follows the clock, also after the phone slept, and ends with its page', async () => {
  // Only the clock and the timeouts are faked; the rest of the browser runs as usual.
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'], now: 0 })
  const ended = vi.fn()
  let deadline!: ReturnType<typeof useDeadline>
  await launchWith({
    'pages/one': () => () => 'one',
    'pages/pay': () => {
      deadline = useDeadline(4500, ended)
      return () => 'pay'
    },
  })
  openPage('/pages/pay' as never)
  // With fake timers, waitFor moves the clock on by its interval at each try. An interval of 0
  // keeps the time still.
  await vi.waitFor(() => expect(deadline).toBeTruthy(), { interval: 0 })
  vi.setSystemTime(0)
  deadline.start()
  // 4500 seconds are 75 minutes, and minutes above 59 are not turned into hours.
  expect(deadline.endTime.value).toBe('75:00')
  vi.advanceTimersByTime(1000)
  expect(deadline.endTime.value).toBe('74:59')
  // Moves the clock to one second before the end without running a timer, as when a phone sleeps.
  // One more second must give 00:00; a countdown that counted its ticks would show 74:58.
  vi.setSystemTime(4_499_000)
  vi.advanceTimersByTime(1000)
  expect(deadline.endTime.value).toBe('00:00')
  vi.advanceTimersByTime(5000)
  // Time goes on for five more seconds, but the end is reported once only.
  expect(ended).toHaveBeenCalledOnce()
})
