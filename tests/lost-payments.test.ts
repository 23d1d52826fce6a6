/** The answer to a payment gets lost. Whatever the user does next, what they want is paid, and only that. */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { Backend } from '../backend'
import { roles } from '../backend/accounts'
import { $api } from '../src/common'
import { overlays } from '../src/platform/overlays'
import { back, relaunch, stack, topPage, type Query, type Route } from '../src/platform/pages'
import { wire } from '../src/platform/wire'
import { endSession, saveUser } from '../src/store/session'
import { launch } from './launch'
import { calm, hold, hush, pause, said, screenText, sees } from './person'
import { sent } from './rows'

/**
 * Centres the element and asks the browser what lies at its middle. A dialog or another page on
 * top makes the answer a foreign element, and a point outside the window gives null, so both count
 * as out of reach. The scroll has to be instant, because the rectangle is measured straight after
 * it. A label or icon inside the button still counts, since contains() accepts descendants.
 */
function isInReach(element: Element) {
  element.scrollIntoView({ block: 'center', behavior: 'instant' })
  const { x, y, width, height } = element.getBoundingClientRect()
  return !element.matches(':disabled') && element.contains(document.elementFromPoint(x + width / 2, y + height / 2))
}

/** Taps as soon as that is possible. */
async function tap(name: string | RegExp, role: 'button' | 'checkbox' = 'button') {
  // The throw inside makes waitFor try again, for up to four seconds. When several elements share
  // the name, the last one in the document that can be reached wins, so a button in a layer added
  // later comes before its namesake underneath.
  const found = await vi.waitFor(() => {
    const element = page.getByRole(role, { name, exact: true }).elements().findLast(isInReach)
    if (!element) throw new Error(`can't tap ${name}; the app has said: ${said.join(' | ')}`)
    return element as HTMLElement
  }, 4000)
  found.click()
}
/**
 * Joins what the app has said and searches the whole of it, so an older message can satisfy it
 * too. That is why the tests call hush() before a step whose message must be new.
 */
const hears = (text: RegExp) => vi.waitFor(() => expect(said.join()).toMatch(text), 4000)
const paid = /支付成功|兑换成功/

/** The payment ends without an answer; the cashier waits for the user to close it. */
async function hearOfNothing() {
  // Clicking the close button is part of each try and is optional: a payment from the balance may
  // end without a cashier to close, and then only the message is waited for.
  await vi.waitFor(() => {
    const close = page.getByRole('button', { name: '关闭' }).elements().findLast(isInReach) as HTMLElement | undefined
    close?.click()
    expect(said.join()).toContain('结果未确认')
  }, 4000)
  await calm()
}

/** Back to the page where it began, by the phone's key; that closes what is open over a page, too. */
async function goBack(depth: number) {
  // What is closing still covers the rest.
  await pause(400)
  // A layer over a page takes a step of the history without making the stack shorter, so the depth
  // alone can't end the loop; a dialog that can still be reached keeps it going.
  while (stack.length > depth || [...document.querySelectorAll('[role=dialog]')].some(isInReach)) {
    // The listener has to be there before history.back(), which returns at once and fires popstate
    // later. Without waiting for it, the loop would look at the old stack and go back too far.
    const stepped = new Promise((resolve) => addEventListener('popstate', resolve, { once: true }))
    history.back()
    await stepped
    await pause(50)
  }
}

async function open(path: Route, query?: Query) {
  relaunch(path, query)
  // The page before takes the taps until it has gone.
  await pause(600)
  await calm()
}

const resident = (backend: Backend) => backend.account.byPhone('13800000001')!
const rich = (backend: Backend) => void (resident(backend).balance = '9000.00')
/**
 * Money that leaves an account is a negative entry, so refunds and other credits don't count. The
 * amounts are strings and have to become numbers before the comparison.
 */
const payments = ({ payments: { ledger } }: Backend) => ledger.filter(({ money }) => Number(money) < 0).length

const cashier = '/cashier/'
/**
 * The test loop compares confirm with this very function to tell a payment at the cashier from one
 * that the page makes itself. A case that needs the cashier must therefore leave confirm out or
 * pass this function, not an equal copy.
 */
const byChannel = () => tap('确认支付')
/**
 * When the balance covers the whole price, the button shows ￥0.00 as what is left to pay. The
 * pattern therefore also checks that the balance has been taken into account before the tap.
 */
const byBalance = () => tap(/^￥0\.00.*立即缴费/)
/** Chooses to pay from the balance, once the price is there. */
async function useBalance(price: string) {
  await sees(price)
  await calm()
  await tap(/余额抵扣/, 'checkbox')
}

/**
 * What a case leaves out is filled in by the loop below: confirm becomes byChannel, lost the
 * cashier's address and count the number of payments in the ledger. With once set, shows is needed
 * as well, as the test waits for it.
 */
interface Case {
  what: string
  at: Route
  query?: Query
  given?: (backend: Backend) => void
  /** All taps but the last. */
  choose: () => Promise<unknown>
  /** The one that takes the money. */
  confirm?: () => Promise<unknown>
  /** the address whose answer gets lost */
  lost?: string
  /** what the first page says once it is paid */
  shows?: string | RegExp
  /** It is paid once and for all. */
  once?: boolean
  /** how often it has been done */
  count?: (backend: Backend) => number
}

/**
 * Builds a case that is paid wholly from the balance. The given 9000.00 exceeds each price used
 * here, for example ￥940.80 for the shop, so byBalance finds its ￥0.00 button and no cashier is
 * involved; the answer that gets lost is that of addPay.
 */
const unit = (what: string, at: Route, price: string, shows: string): Case => ({
  what,
  at,
  given: rich,
  async choose() {
    await tap(/^立即[缴续]费$/)
    await useBalance(price)
  },
  confirm: byBalance,
  lost: $api.addPay,
  shows,
})

/** A lease that ends in two days, a year later. */
function renewedUntil() {
  // The two days are added before year and month are read, so a change of month or year is carried
  // along. On 30 December 2025 the date becomes 1 January 2026 and the result 2027-01; getMonth()
  // counts from zero, hence the 1 added to it.
  const date = new Date(Date.now() + 2 * 86_400_000)
  return `${date.getFullYear() + 1}-${String(date.getMonth() + 1).padStart(2, '0')}`
}

const cases: Case[] = [
  unit('a storage room', '/pages/home/storageRoom', '￥72.00', '2026-03-31'),
  unit('a shop', '/pages/charge/store_charge2', '￥940.80', '2026-03-31'),
  {
    what: 'heating',
    at: '/pages/charge/heating_charge',
    // Like every choose, this stops right before the tap that takes the money, so that the test
    // can break the connection between the two.
    async choose() {
      await tap('立即缴费')
      await tap(/^￥364\.00/)
    },
  },
  unit('a parking space', '/pages/home/purchased_park', '￥198.00', '2026-04-30'),
  {
    what: 'monthly parking',
    at: '/pages/home/pay_car_list',
    given(backend) {
      rich(backend)
      backend.cars.cars.shift()
    },
    async choose() {
      await tap('立即缴费')
      await useBalance('￥150.00')
    },
    confirm: byBalance,
    lost: $api.getMemberCarOrderPay,
    shows: '立即续费',
  },
  {
    what: 'a leased space',
    at: '/pages/home/carRental',
    given: rich,
    async choose() {
      await tap('立即续费')
      await tap(/^￥2850\.00/)
    },
    shows: renewedUntil(),
    once: true,
  },
  {
    what: 'water',
    at: '/pages/home/payment_water',
    async choose() {
      await tap(/普通水费/)
      await tap(/^￥8\.50/)
    },
  },
  {
    what: 'water for a merchant',
    at: '/pages/home/payment_water',
    query: { shopWater: 'shop' },
    async choose() {
      await tap(/普通水费/)
      await sees('8.50元')
      await tap('立即缴费')
      await tap('确认')
    },
  },
  {
    what: 'water for a meter',
    at: '/pages/home/smart_water_list',
    async choose() {
      await tap('去充值')
      await tap(/^￥3\.50/)
    },
    shows: '37.54',
  },
  {
    what: 'a new meter',
    at: '/pages/home/smart_water_list',
    // Empties the list in place, before the app starts, so that the backend goes on using the same
    // array.
    given: (backend) => void backend.water.orders.splice(0),
    async choose() {
      await tap('购买智能水表')
      // [^]* also runs across line breaks, which a dot would not. Price and address may thus stand
      // in different lines, but the price has to come first.
      await sees(/268\.00[^]*海棠湾3栋/)
      await tap('立即购买')
      await tap('确认')
    },
    shows: '未安装水表',
  },
  {
    what: 'an order from a shop',
    at: '/pages/mypage/life_order_details',
    query: { id: 9014 },
    async choose() {
      await tap('立即支付')
      await tap('确认')
    },
    shows: '等待商家接单中',
    once: true,
  },
  {
    what: 'a repair',
    at: '/pages/mypage/rhService_order_fetail/rhService_order_fetail',
    query: { id: 6005 },
    async choose() {
      await tap('立即支付')
      await tap('确认')
    },
    shows: '已支付',
    once: true,
  },
  {
    what: 'a housekeeper',
    at: '/pages/mypage/home_service',
    async choose() {
      await tap('立即支付')
      await tap(/立即支付/)
      await tap('确认')
    },
    once: true,
    shows: /^(?![^]*立即支付)[^]*待接单/,
  },
  {
    what: 'goods for points',
    at: '/pages/home/integral_details',
    query: { sgid: 10 },
    async choose() {
      await sees('现烤吐司')
      await tap('提交订单')
      await sees(/海棠湾3栋[^]*积分：120/)
    },
    confirm: () => tap('立即兑换'),
    lost: $api.addScoreExchange,
    // An exchange is counted by its orders and not by negative amounts of money in the ledger.
    count: ({ points }) => points.orders.length,
  },
]

// Each case gives two tests that differ in one thing: whether the payment reached the backend
// before the answer was lost. The user sees the same in both, so only the next try can bring out
// the difference.
for (const { what, at, query, given, choose, confirm = byChannel, lost = cashier, shows, once, count = payments } of cases) {
  /** Pays, and hears that nobody knows the end; then the user leaves. */
  async function payInVain(arrives: boolean) {
    const { backend } = await launch({ as: 'resident', at, query, given })
    const before = count(backend)
    const depth = stack.length
    await choose()
    // With 'cut' the backend carries the payment out and only the answer is lost. The other two
    // branches keep it from being carried out: the cashier's by taking the network away, the rest
    // by an HTTP 500 for the one address.
    if (arrives) backend.fail(lost, 'cut')
    // The cashier asks for itself whether it was paid, if it can.
    else if (lost === cashier) {
      // The connection may go only when the cashier's button can be tapped. Any sooner, and the
      // steps that lead to the cashier would fail instead of the payment.
      await vi.waitFor(() => expect(page.getByRole('button', { name: '确认支付' }).elements().some(isInReach)).toBe(true), 4000)
      backend.disconnect()
    } else backend.fail(lost, { http: 500 })
    await confirm()
    await hearOfNothing()
    await goBack(depth)
    backend.reconnect()
    hush()
    // done() counts anew at each call and takes off what was there at the start, so the seeded
    // payments don't matter and the tests can compare with 1 and 2.
    return { done: () => count(backend) - before, depth }
  }

  test(`${what}: paid at the next try, if the first one never arrived`, async () => {
    const { done } = await payInVain(false)
    expect(done()).toBe(0)
    await choose()
    await confirm()
    await hears(paid)
    // The retry has to go through as if it were the first: one payment in all, and no word about a
    // last time (上次), as there was none that succeeded.
    expect([done(), said.join()]).toEqual([1, expect.not.stringContaining('上次')])
  })

  test(`${what}: paid once, if only the answer got lost; ${once ? 'then it is settled' : 'the user decides on another time'}`, async () => {
    const { done, depth } = await payInVain(true)
    expect(done()).toBe(1)
    if (once) {
      // A page that still offers it finds out.
      if (
        !(await sees(shows!, 500).then(
          () => true,
          () => false,
        ))
      )
        await choose().catch(() => undefined)
      // Either sign will do, as the page may already show the new state or may learn of it from
      // the second attempt, whose failing taps are ignored above. match() takes a plain text as
      // well as a pattern; the housekeeper's pattern also demands that 立即支付 is nowhere on the
      // screen.
      await vi.waitFor(() => expect(screenText().match(shows!) || said.join().includes('上次支付已成功')).toBeTruthy())
      await goBack(depth)
      await sees(shows!)
      return expect(done()).toBe(1)
    }
    await choose()
    // At the cashier the notice comes before there is anything to confirm, so choosing again is
    // enough. Where the page pays by itself, the last tap is what brings the notice.
    if (confirm !== byChannel) await confirm()
    await hears(/上次(支付|兑换)已成功/)
    expect(done()).toBe(1)
    await tap(/^再次/)
    // After the yes to another time, a payment by channel still needs its tap at the cashier,
    // while the others go on by themselves. For water the count thus goes from 1 at the notice to
    // 2 after 确认支付.
    if (confirm === byChannel) await confirm()
    await hears(paid)
    expect(done()).toBe(2)
  })
}

/**
 * Waits for the page and returns a counter over the fee records. It doesn't ask who paid, so
 * payments of two users on one phone add up in the same number.
 */
const openWater = async (backend: Backend) => {
  await sees('￥8.50')
  await calm()
  return () => backend.fees.records.filter(({ type, remark }) => type === 4 && remark.includes('水费')).length
}

/** Pays for water; then the network is gone for a while. */
async function payWithoutAnswer(backend: Backend) {
  backend.fail(cashier, 'cut')
  await tap(/^￥8\.50/)
  await byChannel()
  // Leaves only after the connection has really been cut. Going back sooner would leave open
  // whether the payment had reached the backend, and the callers rely on it.
  await vi.waitFor(() => expect(backend.isCut()).toBe(true))
  await goBack(2)
  await calm()
  backend.reconnect()
  hush()
}

test('a try without an answer outlasts the session, and concerns nobody else on the phone', async () => {
  const { backend } = await launch({ as: 'resident', at: '/pages/charge/water_charge2' })
  const count = await openWater(backend)
  const before = count()
  await payWithoutAnswer(backend)
  expect(count()).toBe(before + 1)

  endSession()
  // Whatever is kept about the open try must not leave the resident's address readable in the
  // storage once the session has ended.
  expect(JSON.stringify(localStorage)).not.toContain('海棠湾')
  saveUser(backend.account.signIn(roles.merchant))
  await open('/pages/charge/water_charge2')
  await sees('￥8.50')
  // Accepts any price except 0.00, because the lookahead rules that out right after the currency
  // sign.
  await tap(/^￥(?!0\.00).*立即缴费/)
  await byChannel()
  await hears(paid)
  // The merchant pays for himself without being told of the resident's try: one record from the
  // resident and one from him.
  expect(count()).toBe(before + 2)

  endSession()
  hush()
  saveUser(backend.account.signIn(roles.resident))
  await open('/pages/charge/water_charge2')
  await sees('￥8.50')
  await tap(/^￥8\.50/)
  // The resident has signed in again and still hears of the first try. The count stays at before +
  // 2, so the tap has charged nothing.
  await hears(/上次支付已成功/)
  expect(count()).toBe(before + 2)
})

test('where nothing tells which unit was paid for, the user is asked, once', async () => {
  const { backend } = await launch({ as: 'resident', at: '/pages/charge/water_charge2' })
  const count = await openWater(backend)
  const before = count()
  await payWithoutAnswer(backend)
  // Removes the address from the newest record, so that nothing in it says which unit was paid
  // for. The word 水费 has to stay, or the counter would no longer find the record.
  backend.fees.records.at(-1)!.remark = '水费'

  await tap(/^￥8\.50/)
  const question = page.getByRole('alertdialog')
  await expect.element(question).toHaveTextContent('“海棠湾3栋2单元1201室”（￥8.50）')
  await question.getByRole('button', { name: '查看记录' }).click()
  await vi.waitFor(() => expect(topPage()!.path).toBe('pages/home/pay_history'))
  back()
  // Looking at the records was no answer, so the same tap has to bring the question again.
  await tap(/^￥8\.50/)
  await question.getByRole('button', { name: '再次支付' }).click()
  // Closes the cashier without paying. The next tap must lead straight to the cashier, which shows
  // that the yes is remembered even though no payment followed it.
  await tap('关闭')
  await tap(/^￥8\.50/)
  await byChannel()
  await hears(paid)
  expect(count()).toBe(before + 2)
})

test('a booking that failed earlier doesn’t hide the newer one that was paid without an answer', async () => {
  const { backend } = await launch({ as: 'resident' })
  // Stops at the cashier, before its confirming tap. Callers can therefore let the booking itself
  // fail, or only the payment after it.
  async function book() {
    await open('/pages/home/order_now', { id: 602 })
    await sees(/￥\d+\.\d\d/)
    await calm()
    await tap(/立即支付/)
    await tap('确认')
  }
  backend.fail($api.addAppointmentPay, { http: 502 })
  await book()
  await hearOfNothing()
  hush()
  const before = payments(backend)
  await book()
  backend.fail(cashier, 'cut')
  await byChannel()
  await hearOfNothing()
  backend.reconnect()
  expect(payments(backend)).toBe(before + 1)
  // Two tries are now open: the first failed at the booking, the second was paid. The question has
  // to speak of the success, so the older failure must not be the one that is looked at.
  await book()
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent('已成功。是否再次支付')
})

test('what never arrived is sent again, whatever else has cost points meanwhile', async () => {
  const { backend } = await launch({ as: 'resident', at: '/pages/home/integral_buy_now', query: { sgid: 10 } })
  const before = backend.points.orders.length
  await sees(/海棠湾3栋[^]*积分：120/)
  // Takes points away after the page has loaded. A lower number of points is thus no sign that the
  // exchange arrived, and the second tap has to send it again.
  backend.points.change(resident(backend), -100, '别处')
  backend.fail($api.addScoreExchange, { http: 500 })
  await tap('立即兑换')
  await vi.waitFor(() => expect(said.join()).toContain('结果未确认'))
  await tap('立即兑换')
  await hears(paid)
  expect(backend.points.orders).toHaveLength(before + 1)
})

test('whoever leaves while the last look is under way spends nothing', async () => {
  const { backend } = await launch({ as: 'resident', at: '/pages/home/integral_buy_now', query: { sgid: 10 } })
  await sees(/海棠湾3栋[^]*积分：120/)
  // Holds back the look into the exchange log that precedes the spending. Each entry in looks lets
  // one held request go on, which fixes the order here: the user leaves first, the answer comes
  // after.
  const looks = hold($api.getScoreExchangeLog)
  await tap('立即兑换')
  await vi.waitFor(() => expect(looks).toHaveLength(1))
  back()
  looks[0]!()
  await calm()
  expect(sent(backend, $api.addScoreExchange)).toEqual([])
})

test('an order shows that it is paid, also when the estate hears of it a moment after the phone', async () => {
  await launch({ as: 'resident', at: '/pages/mypage/life_order_details', query: { id: 9014 }, given: ({ payments }) => void (payments.channel.late = true) })
  await tap('立即支付')
  await tap('确认')
  await byChannel()
  await sees('等待商家接单中')
})

test('whoever goes back during the payment finds the order paid once it is', async () => {
  const { backend } = await launch({ as: 'resident', at: '/pages/life/lifePay/lifePay', query: { soid: 9014, payMony: '68.00', sid: 1 }, given: rich })
  backend.shopOrders.orders.find(({ soid }) => soid === 9014)!.useBalance = true
  const { request } = wire
  let arrive: (() => void) | undefined
  // Holds only the request that pays; everything else passes through the original function. arrive
  // is set when that request is made, so waiting for it proves that the payment is under way
  // before the user goes back.
  wire.request = async (options) => {
    if (options.url.endsWith($api.addLifeOrderPay)) await new Promise<void>((resolve) => (arrive = resolve))
    return request(options)
  }
  await tap('确定')
  await vi.waitFor(() => expect(arrive).toBeTruthy())
  history.back()
  await sees('待支付')
  arrive!()
  await sees('等待商家接单中')
})

test('a lease that was paid in time isn’t told to have run out of it', async () => {
  // Only the date is faked. Timers stay real, or the waiting in this test and in the app would
  // stand still.
  vi.useFakeTimers({ toFake: ['Date'] })
  const { backend } = await launch({ as: 'resident', at: '/pages/home/carRental', given: rich })
  const before = payments(backend)
  await tap('立即续费')
  await tap(/^￥2850\.00/)
  backend.fail(cashier, 'cut')
  await byChannel()
  await hearOfNothing()
  backend.reconnect()
  // Moves the clock on by eleven minutes after the payment has arrived but before the app knows.
  // It must then report the success, with no dialog left open and no second payment.
  vi.setSystemTime(Date.now() + 660_000)
  await hears(/支付已成功/)
  expect([overlays.dialogs, payments(backend)]).toEqual([[], before + 1])
})

test('another amount is taken out without a question, if the first one never arrived', async () => {
  const { backend } = await launch({ as: 'merchant', at: '/pages/business_page/personal/wallet' })
  const withdraw = async (amount: string) => {
    await tap('提现申请')
    await page.getByPlaceholder('提现金额').fill(amount)
    await tap(/^确[认定]/)
  }
  await withdraw('30')
  await hears(/提现/)
  await calm()
  hush()
  backend.fail($api.postShopInfoCashApply, { http: 500 })
  await withdraw('20')
  await hears(/结果未确认/)
  await calm()
  await goBack(2)
  hush()
  // Asks for 30 again, the amount that went through at first. That earlier success must not be
  // taken for the lost 20, so no notice and no question may come, and a third request is sent.
  await withdraw('30')
  await hears(/提现/)
  expect([said.join(), overlays.dialogs]).toEqual([expect.not.stringContaining('上次'), []])
  expect(sent(backend, $api.postShopInfoCashApply)).toHaveLength(3)
})

test('what is left to pay after a visit is charged, though the answer to the booking’s payment got lost', async () => {
  const { backend } = await launch({ as: 'resident', at: '/pages/mypage/home_service' })
  const order = backend.housekeeping.orders.find(({ id }) => id === 8007)!
  await tap('立即支付')
  await tap(/立即支付/)
  await tap('确认')
  backend.fail(cashier, 'cut')
  await byChannel()
  await hearOfNothing()
  backend.reconnect()
  hush()

  // The same order now has a second amount to pay. What is remembered of the first payment, whose
  // answer was lost, must not pass for this one; restPaid shows that the rest was really charged.
  backend.housekeeping.moveOn(order)
  backend.housekeeping.moveOn(order, 36)
  order.confirmed = true
  await open('/pages/home/order_now', { id: 605, hoid: 8007 })
  await sees('待付全款')
  await tap(/立即支付/)
  await tap('确认')
  await byChannel()
  await hears(paid)
  expect(order.restPaid).toBe(true)
})

test('the next quarter’s fee is charged, though a try that never arrived was followed by the payment of the bill before it', async () => {
  const { backend } = await launch({ as: 'resident' })
  const home = backend.housing.ofUser(101, 3).find(({ hid }) => hid === 2)!
  const bill = backend.fees.orders.find(({ isBill, unit }) => isBill && unit.zone === home.zone)!
  const payFee = async () => {
    await open('/pages/charge/house_charge2_pay', { id: home.id, hid: 2 })
    await sees(/￥\d+\.\d\d/)
    await calm()
    await tap(/^￥.*立即缴费/)
  }
  backend.fail($api.addPay, { http: 500 })
  await payFee()
  await hearOfNothing()

  await open('/pages/charge/house_charge', { id: bill.id })
  await tap('立即缴费')
  await tap('确认')
  await byChannel()
  await hears(paid)
  // Read after the bill has been paid, so the last check proves that the next payment moved the
  // end on further, and not merely that the bill did.
  const paidUntil = home.area!.end_at
  hush()

  await payFee()
  // The bill's payment came after the failed try and can look like its success, so the app asks.
  // Only the yes leads on to the cashier.
  await tap('再次支付')
  await byChannel()
  await hears(paid)
  expect(home.area!.end_at > paidUntil).toBe(true)
})

test('whoever books the same housekeeper again is led to the order that was paid without an answer', async () => {
  const { backend } = await launch({ as: 'resident' })
  const before = payments(backend)
  const book = async () => {
    await open('/pages/home/order_now', { id: 602 })
    await sees(/￥\d+\.\d\d/)
    await tap(/立即支付/)
    await tap('确认')
  }
  await book()
  backend.fail(cashier, 'cut')
  await byChannel()
  await hearOfNothing()
  backend.reconnect()
  await book()
  await tap('查看记录')
  // The record shown is the page of the order itself and not a general list, and the payment count
  // shows that the repeated booking cost nothing.
  await vi.waitFor(() => expect(topPage()!.path).toBe('pages/mypage/order_details'))
  await sees('待接单')
  expect(payments(backend)).toBe(before + 1)
})
