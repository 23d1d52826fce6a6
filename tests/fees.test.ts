/*
 * Drives the payment page of houses, shops and parking spaces in a browser, against a back end
 * that runs in the same page. Most tests begin with open, which puts one unit into the back end,
 * taps its card in the list and waits until price and coupons have settled. A test then chooses a
 * period, coupon or balance, taps the bar and compares what the screen shows, which requests were
 * sent and what the back end has booked. Tests that use open set their faults after it, so the
 * first load succeeds and the fault meets a later request.
 */
import { expect, test, vi } from 'vitest'
import type { Backend } from '../backend'
import { $ajax, $api, $store } from '../src/common'
import { overlays } from '../src/platform/overlays'
import { back, stack } from '../src/platform/pages'
import { wire } from '../src/platform/wire'
import { storedUser } from '../src/store/state'
import { launch } from './launch'
import { calm, hold, told } from './person'
import { pickOption, row, sent, valueOf } from './rows'

const lists = {
  house: '/pages/charge/house_charge2',
  shop: '/pages/charge/store_charge2',
  carport: '/pages/home/purchased_park',
} as const
/**
 * The number under which the back end files a unit. It is also the type in an order, as the 3 for
 * a house in the direct requests further down.
 */
const kinds = { shop: 1, carport: 2, house: 3 }

interface Given {
  kind: keyof typeof lists
  /**
   * The estate, on which the preselected period and the coupon depend: a house in estate 1 starts
   * with 12 months, one in estate 2 with 3.
   */
  hid: number
  zone?: string
  /** the floor area, which makes the price */
  area?: number
  /**
   * An amount as text with two decimals, because it is later compared with the account's balance
   * as a string.
   */
  balance?: string
  /**
   * Runs once the balance and the unit are in place, so it can still change either of them.
   */
  given?: (backend: Backend) => void
}

/** The resident opens the payment of a unit that is paid up to the end of 2026. */
async function open({ kind, hid, zone = '9-1-901', area = 100, balance = '0.00', given }: Given) {
  const place = { end_at: '2026-12-31', area }
  const app = await launch({
    as: 'resident',
    at: lists[kind],
    given(backend) {
      backend.account.byPhone('13800000001')!.balance = balance
      // 101 is the uid of the resident whose balance is set above, so the unit turns up in that
      // resident's list.
      backend.housing.add(101, kinds[kind], hid, zone, '', place)
      given?.(backend)
    },
  })
  const { screen, backend } = app
  // A house card spells its zone out, the other kinds show it as it is. The spelled-out text fits
  // the default zone alone, so a house with another zone would not be found.
  const number = kind === 'house' ? '9栋1单元901室' : zone
  const card = screen.getByRole('article').filter({ hasText: number })
  await card.getByRole('button').click()
  // A locator searches anew at each use, so bar stays valid while the price in its name changes.
  // The name has to begin with ￥, so nothing matches before a price is there.
  const bar = screen.getByRole('button', { name: /^￥.*立即缴费/ })
  await expect.element(bar).toBeVisible()
  // The coupons come after the first price.
  await calm()

  // unit and user are the back end's own records. The tests read the effect of a payment from
  // them, and change them to imitate what happened elsewhere.
  return {
    ...app,
    card,
    bar,
    unit: backend.housing.at(kinds[kind], hid, zone)[0]!,
    user: backend.account.byPhone('13800000001')!,
    // Confirms in whichever channel's dialog is open. The cancel below looks for the WeChat Pay
    // dialog by name, so it can't close the Alipay one.
    pay: () => screen.getByRole('button', { name: '确认支付' }).click(),
    cancel: () => screen.getByRole('dialog', { name: '微信支付' }).getByRole('button', { name: '关闭' }).click(),
  }
}

/**
 * The row is titled in months or in years, so the title is looked up at the moment of choosing.
 */
const choosePeriod = (text: string) => pickOption(row('缴费月数') ? '缴费月数' : '缴费年数', text)

/**
 * Empties the array in place, so the back end's own list is the one that changes.
 */
const noCoupons = ({ coupons }: Backend) => void coupons.coupons.splice(0)

type Case = Given & {
  /**
   * Left out when the preselected period is to be paid; months then states which one that must be.
   */
  period?: string
  months: number
  /** the coupon's row, when one applies */
  coupon?: string
  off?: string
  /**
   * What is left to pay after coupon and balance, without the currency sign, which differs between
   * the bar and the payment dialog.
   */
  shown: string
  paidUntil: string
  useBalance?: true
}

/**
 * Writes the deduction as the page does: 62.4 becomes ￥-62.40.
 */
const at98 = (off: number) => ({ coupon: '9.8折优惠券', off: `￥-${off.toFixed(2)}` })
const at95 = (off: number) => ({ coupon: '95折优惠券', off: `￥-${off.toFixed(2)}` })

const yearEnd = '2027-12-31'

/**
 * A house of area 100 costs 260.00 a month, so 12 months are 3120.00, less 2% (62.40) is 3057.60,
 * less a balance of 57.60 is 3000.00. In the half-cent row 13.20166667 × 60 gives 792.10. Its 5%
 * is 39.605 and the rest 752.495, and each is rounded up by itself to 39.61 and 752.50, so the two
 * add up to a cent more than the price.
 */
const cases: Case[] = [
  { kind: 'house', hid: 1, months: 12, ...at98(62.4), shown: '3057.60', paidUntil: yearEnd },
  { kind: 'house', hid: 1, period: '三年', months: 36, ...at98(187.2), shown: '9172.80', paidUntil: '2029-12-31' },
  { kind: 'house', hid: 2, months: 3, shown: '780.00', paidUntil: '2027-03-31' },
  { kind: 'house', hid: 2, period: '一年', months: 12, ...at98(62.4), shown: '3057.60', paidUntil: yearEnd },
  { kind: 'house', hid: 3, months: 12, given: noCoupons, shown: '3120.00', paidUntil: yearEnd },
  { kind: 'house', hid: 3, months: 12, balance: '57.60', useBalance: true, ...at98(62.4), shown: '3000.00', paidUntil: yearEnd },
  { kind: 'house', hid: 4, period: '一个月', months: 1, balance: '9.05', useBalance: true, shown: '250.95', paidUntil: '2027-01-31' },
  { kind: 'shop', hid: 1, months: 6, shown: '3360.00', paidUntil: '2027-06-30' },
  { kind: 'shop', hid: 1, period: '一年', months: 12, ...at98(134.4), shown: '6585.60', paidUntil: yearEnd },
  { kind: 'shop', hid: 4, months: 3, balance: '80.00', useBalance: true, shown: '1600.00', paidUntil: '2027-03-31' },
  { kind: 'carport', hid: 1, area: 20.576, months: 12, ...at98(24.69), shown: '1209.87', paidUntil: yearEnd },
  { kind: 'carport', hid: 2, area: 20.576, period: '一年', months: 12, ...at95(61.73), shown: '1172.83', paidUntil: yearEnd },
  // A price that ends in half a cent.
  { kind: 'carport', hid: 2, area: 13.20166667, period: '一年', months: 12, ...at95(39.61), shown: '752.50', paidUntil: yearEnd },
  { kind: 'carport', hid: 3, months: 3, area: 10, shown: '150.00', paidUntil: '2027-03-31' },
]

test.each(cases)('$kind in estate $hid, $months months: ￥$shown is shown and taken', async (each) => {
  const { kind, hid, period, months, coupon, off, shown, paidUntil, balance = '0.00', useBalance } = each
  const { screen, backend, bar, card, unit, user, pay } = await open(each)
  // Counted beforehand, so that coupons already used don't matter; after the payment there must be
  // one more, or the same number if no coupon applied.
  const spent = backend.coupons.coupons.filter(({ used }) => used).length
  if (period) await choosePeriod(period)
  if (useBalance) await screen.getByRole('checkbox', { name: '余额抵扣' }).click()
  // A new period or the balance brings a new quote, hence the wait. Cases without a coupon expect
  // undefined for both rows.
  await vi.waitFor(() => expect([valueOf('优惠券'), valueOf('优惠打折')]).toEqual([coupon, off]))
  await expect.element(bar.getByText(`￥${shown}`, { exact: true })).toBeVisible()
  // The new period begins the day after the old one ended, so three months run from 2027-01-01 to
  // 2027-03-31.
  expect(valueOf('账单备注')).toBe(`2027-01-01至${paidUntil}`)

  await bar.click()
  // The payment dialog writes the half-width ¥ and the bar the full-width ￥, so this can't be
  // satisfied by the bar.
  await expect.element(screen.getByText(`¥${shown}`, { exact: true })).toBeVisible()
  // Matching against an array also checks its length: exactly one order was sent, and one payment
  // below.
  expect(sent(backend, $api.postGetPaymentInfo)).toMatchObject([{ month_num: months, is_balance: useBalance ? 1 : 0 }])
  // The channel's name is spelled differently for parking spaces, and the spelling is part of the
  // request.
  expect(sent(backend, $api.addPay)).toMatchObject([{ type: kind === 'carport' ? 'wxchat' : 'wechat' }])
  // Making the order and opening the channel take nothing yet; the balance goes down once the
  // payment is confirmed.
  expect(user.balance).toBe(balance)
  await pay()
  await told('支付成功!')
  expect(unit).toMatchObject({ hid, area: { end_at: paidUntil } })
  // In each case that uses the balance the price is higher, so nothing of it remains.
  expect(user.balance).toBe(useBalance ? '0.00' : balance)
  expect(backend.coupons.coupons.filter(({ used }) => used)).toHaveLength(spent + (coupon ? 1 : 0))

  await screen.getByRole('button', { name: '返回' }).last().click()
  await expect.element(card).toHaveTextContent(paidUntil)
})

test('taps in a row make one order, and none once it is paid', async () => {
  const { backend, bar, pay } = await open({ kind: 'house', hid: 2 })
  // A native click is dispatched at once, without the locator's waiting, so both taps land before
  // the page can draw a busy state.
  const tapAtOnce = () => (bar.element() as HTMLElement).click()
  tapAtOnce()
  tapAtOnce()
  await pay()
  await told('支付成功!')
  tapAtOnce()
  // Two pages on the stack mean that the payment page has closed and the list is on top again.
  await vi.waitFor(() => expect(stack).toHaveLength(2), 3000)
  expect(sent(backend, $api.postGetPaymentInfo)).toHaveLength(1)
  expect(sent(backend, $api.addPay)).toHaveLength(1)
})

test('only the latest quote counts, and nothing is paid before it is there', async () => {
  const { backend, screen, bar } = await open({ kind: 'house', hid: 2 })
  // Kept because hold intercepts the requests; putting it back later ends the holding.
  const { request } = wire
  const held = hold($api.getSubmit)
  await choosePeriod('半年')
  await choosePeriod('一个月')
  await vi.waitFor(() => expect(held).toHaveLength(2))
  const tapAtOnce = () => (bar.element() as HTMLElement).click()
  tapAtOnce()
  // The answers are released in reverse. One month (260.00) comes first, then the older one for
  // half a year, which would show 1560.00 if the page took whatever came last.
  held[1]!()
  await expect.element(bar).toHaveTextContent('￥260.00')
  held[0]!()
  await calm()
  await expect.element(bar).toHaveTextContent('￥260.00')
  expect(sent(backend, $api.postGetPaymentInfo)).toEqual([])
  // The tap asks for a fresh quote before it orders, and that request has to get through now.
  wire.request = request
  tapAtOnce()
  await expect.element(screen.getByText('¥260.00')).toBeVisible()
  expect(sent(backend, $api.postGetPaymentInfo)).toMatchObject([{ month_num: 1 }])
})

test('after a refused quote the screen shows the last one with its period', async () => {
  const { backend, screen, bar } = await open({ kind: 'house', hid: 2 })
  backend.fail($api.getSubmit, { refuse: '暂不支持该周期' })
  await choosePeriod('半年')
  await told('暂不支持该周期')
  // The page returns to the quarter it last had a quote for. Otherwise the bar would show 780.00
  // for three months while the order asked for six.
  await vi.waitFor(() => expect(valueOf('缴费月数')).toBe('一季度'))
  await bar.click()
  await expect.element(screen.getByText('¥780.00')).toBeVisible()
  expect(sent(backend, $api.postGetPaymentInfo)).toMatchObject([{ month_num: 3 }])
})

test('a refused order and a cancelled payment leave the page ready for another try', async () => {
  const { backend, screen, bar, unit, pay, cancel } = await open({ kind: 'house', hid: 2 })
  // The fault meets one request, so the second tap gets its order without any reset.
  backend.fail($api.postGetPaymentInfo, { refuse: '系统繁忙' })
  await bar.click()
  await told('系统繁忙')
  expect(sent(backend, $api.addPay)).toEqual([])
  await bar.click()
  await expect.element(screen.getByText('¥780.00')).toBeVisible()
  await cancel()
  await screen.getByRole('radio', { name: '支付宝支付' }).click()
  await bar.click()
  await expect.element(screen.getByRole('dialog', { name: '支付宝' })).toBeVisible()
  // The cancelled attempt has left the date alone, although its payment had already been
  // requested.
  expect(unit.area!.end_at).toBe('2026-12-31')
  await pay()
  await vi.waitFor(() => expect(stack).toHaveLength(2), 3000)
  expect(unit.area!.end_at).toBe('2027-03-31')
  expect(sent(backend, $api.addPay).map(({ type }) => type)).toEqual(['wechat', 'alipay'])
})

test('a balance that covers all opens no channel and is up to date afterwards', async () => {
  const { screen, bar, unit } = await open({ kind: 'house', hid: 2, balance: '1000.00' })
  await screen.getByRole('checkbox', { name: '余额抵扣' }).click()
  // The bar shows what is left to pay, followed by the price before deductions. The balance covers
  // it, so 1000.00 − 780.00 leaves 220.00.
  await expect.element(bar).toHaveTextContent('￥0.00￥780.00')
  await bar.click()
  await told('支付成功!')
  expect(unit.area!.end_at).toBe('2027-03-31')
  // The new balance must reach both the stored user and the store, since either may be read by
  // other pages.
  await vi.waitFor(() => expect([storedUser().balance, $store.user_store.yue]).toEqual(['220.00', '220.00']))
})

test('a payment that arrives late, while the next try makes its order, is the only one', async () => {
  const { screen, bar, user } = await open({ kind: 'house', hid: 2, balance: '5000.00' })
  await screen.getByRole('checkbox', { name: '余额抵扣' }).click()
  const { request } = wire
  // Holds the first payment request and doubles as the mark that it has been held back.
  let stuck: Parameters<typeof request>[0] | undefined
  wire.request = async (options) => {
    if (options.url === $api.addPay && !stuck) {
      stuck = options
      throw new Error('timeout')
    }
    // The delayed payment arrives just before the second order is made. That order is therefore
    // for the following quarter, which the user hasn't seen, and the page has to stop.
    if (options.url === $api.postGetPaymentInfo && stuck) await request(stuck)
    return request(options)
  }
  await bar.click()
  await told(/结果未确认/)
  await bar.click()
  await vi.waitFor(() => expect(valueOf('账单备注')).toBe('2027-04-01至2027-06-30'))
  // 5000.00 − 780.00 is 4220.00: one quarter was taken, not two.
  expect([overlays.toast, user.balance]).toEqual(['账单有变化，请核对后再支付', '4220.00'])
})

/**
 * A reply that counts as a success but carries an empty list instead of the expected record.
 */
const empty = { http: 200, body: '{"status":200,"message":"","data":[]}' }

test.each([
  ['the balance', $api.getMyInfo, { http: 500 }, '余额获取失败，请稍后重试'],
  ['the quote', $api.getSubmit, empty, '没有获取到账单，请稍后重试'],
  ['the coupons', $api.getDiscount, { refuse: '优惠券暂不可用' }, '优惠券暂不可用'],
  ['the order', $api.postGetPaymentInfo, empty, '账单有变化，请核对后再支付'],
  ['the payment', $api.addPay, empty, '错误的支付信息'],
] as const)('without an answer about %s nothing is paid, and the user hears why', async (_, url, fault, words) => {
  const { backend, screen, bar, user } = await open({ kind: 'house', hid: 1, balance: '5000.00' })
  // The balance covers the price, so a tap that went on in spite of the fault would take money
  // with no dialog in between.
  await screen.getByRole('checkbox', { name: '余额抵扣' }).click()
  backend.fail(url, fault)
  await bar.click()
  await told(words)
  await calm()
  expect(user.balance).toBe('5000.00')
  // 3120.00 is the price before the coupon's 62.40, so the bar reads as it did before the tap.
  await expect.element(bar).toHaveTextContent('￥0.00￥3120.00')
})

test('what was paid or spent on another phone meanwhile is shown before anything is paid', async () => {
  const { backend, screen, bar, unit, user, pay } = await open({ kind: 'house', hid: 2, balance: '100.00' })
  await screen.getByRole('checkbox', { name: '余额抵扣' }).click()
  await expect.element(bar).toHaveTextContent('￥680.00')
  // Another phone has paid a quarter and spent 70.00. The first tap finds the bill changed and
  // makes no order; the second accepts 780.00 − 30.00 = 750.00.
  unit.area!.end_at = '2027-03-31'
  user.balance = '30.00'
  await bar.click()
  await told('账单有变化，请核对后再支付')
  expect(sent(backend, $api.postGetPaymentInfo)).toEqual([])
  expect([valueOf('账单备注'), valueOf('总计'), valueOf('余额抵扣')]).toEqual(['2027-04-01至2027-06-30', '￥750.00', '￥30.00'])
  await bar.click()
  await expect.element(screen.getByText('¥750.00')).toBeVisible()
  await pay()
  await vi.waitFor(() => expect([unit.area!.end_at, user.balance]).toEqual(['2027-06-30', '0.00']))
})

test('whoever leaves the page before the order is made pays nothing', async () => {
  const { backend, screen, bar, user } = await open({ kind: 'house', hid: 2, balance: '1000.00' })
  await screen.getByRole('checkbox', { name: '余额抵扣' }).click()
  const { request } = wire
  wire.request = async (options) => {
    const reply = await request(options)
    // The back end has made the order, but the page is left before it gets the reply. It must not
    // go on to the payment, which the balance would cover at once.
    if (options.url === $api.postGetPaymentInfo) back()
    return reply
  }
  await bar.click()
  // The busy overlay has to go too, though the page that opened it is closed.
  await vi.waitFor(() => expect([stack.length, overlays.busy.length]).toEqual([2, 0]))
  expect(sent(backend, $api.postGetPaymentInfo)).toHaveLength(1)
  expect(sent(backend, $api.addPay)).toEqual([])
  expect(user.balance).toBe('1000.00')
})

test('the page of a unit that is not there has a way back', async () => {
  const { screen } = await launch({ as: 'resident', at: '/pages/charge/house_charge2_pay', query: { id: 9999 } })
  await expect.element(screen.getByText('很抱歉，暂时没有相关数据哦~')).toBeVisible()
  await screen.getByRole('button', { name: '返回' }).click()
  expect(stack).toHaveLength(1)
})

test('a chosen coupon goes with the order', async () => {
  const given = ({ coupons }: Backend) => void coupons.give(101, { type: 2, price: 98, condition: 0, tag: 1 })
  const { backend, screen, bar } = await open({ kind: 'house', hid: 1, given })
  await screen.getByRole('button', { name: '9.8折优惠券' }).click()
  // The coupon given above is the second discount coupon. The row's text tells them apart: 9.8折优惠券
  // for the first, 9.8折 for this one.
  await screen.getByRole('radio', { name: '折扣券' }).nth(1).click()
  await vi.waitFor(() => expect(valueOf('优惠券')).toBe('9.8折'))
  await bar.click()
  // The request goes out when the channel opens, so nothing needs to be confirmed here.
  await vi.waitFor(() => expect(sent(backend, $api.addPay)).toHaveLength(1))
  const uvid = backend.coupons.coupons.at(-1)!.id
  expect(sent(backend, $api.postGetPaymentInfo)).toMatchObject([{ uvid, discount_name: 'housing_property_fee' }])
})

// Talks to the back end directly, since the page wouldn't leave two open orders for the same
// period.
test('a period is paid once, by whichever of its orders', async () => {
  const { backend, unit, user } = await open({ kind: 'house', hid: 2, balance: '5000.00' })
  const request = { hid: 2, zone: '9-1-901', type: 3, month_num: 3, is_balance: 1 }
  const order = async () => {
    const { data } = await $ajax<{ id: number }>({ url: $api.postGetPaymentInfo, method: 'POST', data: request })
    return data.id
  }
  const payFor = (id: number) => $ajax({ url: $api.addPay, method: 'POST', data: { id, type: 'wechat' } })
  const [one, other] = [await order(), await order()]
  expect(await payFor(one)).toMatchObject({ data: 'balance' })
  // The paid order is refused a second time as well as the other one, so repeating a payment
  // request takes no more money.
  for (const id of [one, other]) await expect(payFor(id)).rejects.toMatchObject({ reply: { message: '该账单已缴清' } })
  expect([unit.area!.end_at, user.balance]).toEqual(['2027-03-31', '4220.00'])
  const paid = backend.fees.records.filter(({ time_end }) => time_end === '2027-03-31')
  expect(paid).toMatchObject([{ uid: 101, type: 3, money: '780.00' }])
})

test('a unit without a date shows none, and a parking space without a record is left out', async () => {
  const given = (backend: Backend) => {
    // Covers each kind of unit in the estate, so the same preparation serves the houses and the
    // parking spaces.
    for (const unit of backend.housing.units) if (unit.hid === 2) unit.area = null
  }
  const { screen } = await launch({ as: 'resident', at: lists.house, given })
  const cards = screen.getByRole('article')
  await expect.element(cards.filter({ hasText: '海棠湾' })).toHaveTextContent('到期日期')
  await expect.element(cards.filter({ hasText: '云栖里' })).not.toHaveTextContent('到期日期')
  const parking = await launch({ as: 'resident', at: lists.carport, given })
  await expect.element(parking.screen.getByText('车库编号：海棠湾 B1-086')).toBeVisible()
  // elements() looks once and doesn't wait. The visible space above shows that the list has
  // loaded; before that an empty result would prove nothing.
  expect(parking.screen.getByText('A-215').elements()).toEqual([])
})

test.each([
  ['the list of houses', '/pages/charge/house_charge2', {}, $api.houseBindList],
  ['the list of parking spaces', '/pages/home/purchased_park', {}, $api.carportList],
  ['the payment that an address opened', '/pages/charge/house_charge2_pay', { id: 1 }, $api.houseBindList],
] as const)('%s that did not come can be asked for again', async (_, at, query, url) => {
  const { screen } = await launch({ as: 'resident', at, query, given: (backend) => backend.fail(url, { http: 500 }) })
  // The fault is used up by the first request, so the reload succeeds.
  await screen.getByRole('button', { name: '重新加载' }).click()
  await expect.element(screen.getByText(/海棠湾/).first()).toBeVisible()
})

test.each([
  ['a house to pay for', '/pages/charge/house_charge2_pay', { id: 1 }, $api.houseBindList],
  ['a repair', '/pages/mypage/rhService_order_fetail/rhService_order_fetail', { id: 6005 }, $api.detailRhService],
  ['the requests of new friends', '/pages/message/apply_list', {}, $api.getAddFriendsList],
  ['the bound addresses', '/pages/mypage/my_address', {}, $api.houseBindList],
  ['the estates that a shop serves', '/pages/login/bind_shop', {}, $api.getHouseList],
] as const)('whoever waits for %s sees that it is on its way', async (_, at, query, url) => {
  // No answer comes, so the loading state stays long enough to be seen.
  const { screen } = await launch({ as: 'resident', at, query, given: (backend) => backend.fail(url, 'silence', 9) })
  await expect.element(screen.getByRole('status').filter({ hasText: '加载中' }).first()).toBeVisible()
})
