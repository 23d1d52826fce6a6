/** The server takes the money or the points, and its answer gets lost. Whatever the user does next, it counts once. */
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { watch } from 'vue'
import type { Backend } from '../backend'
import { roles } from '../backend/accounts'
import { $api } from '../src/common'
import { overlays } from '../src/platform/overlays'
import { back, relaunch, stack, topPage, type Query, type Route } from '../src/platform/pages'
import { wire } from '../src/platform/wire'
import { endSession, saveUser } from '../src/store/session'
import { launch } from './launch'
import { pause } from './person'
import { sent } from './rows'

// ---- a person with a phone

/** What is on screen, without the pages below. */
const screenText = () =>
  [...document.querySelectorAll<HTMLElement>('main > :not([inert])')].map((part) => (part.checkVisibility() ? part.innerText : '')).join('\n')
const sees = (text: string | RegExp, timeout = 4000) => vi.waitFor(() => expect(screenText()).toMatch(text), timeout)

function isInReach(element: Element) {
  element.scrollIntoView({ block: 'center', behavior: 'instant' })
  const { x, y, width, height } = element.getBoundingClientRect()
  return !element.matches(':disabled') && element.contains(document.elementFromPoint(x + width / 2, y + height / 2))
}

/** What the app has said since the last look; a toast is gone before a busy machine sees it. */
const said: string[] = []
watch(() => overlays.toast, (text) => void said.push(text), { flush: 'sync' })
function hush() {
  overlays.toast = ''
  said.splice(0)
}
beforeEach(hush)
const isPaid = () => said.some((text) => /支付成功|支付已成功|兑换成功|兑换已成功|已兑换/.test(text))

/** Taps as soon as that is possible; whoever hears before that it is paid stops there. */
async function tap(name: string | RegExp, role: 'button' | 'checkbox' = 'button') {
  const found = await vi.waitFor(() => {
    if (isPaid()) return null
    const element = page.getByRole(role, { name, exact: true }).elements().findLast(isInReach)
    if (!element) throw new Error(`can't tap ${name}`)
    return element as HTMLElement
  }, 4000)
  if (!found) throw new Error(`paid before ${name}`)
  found.click()
}

/** Back to the page where it began, by the phone's key; that closes what is open over a page, too. */
async function goBack(depth: number) {
  while (stack.length > depth || [...document.querySelectorAll('[role=dialog]:not([class*=-leave-] *, [class*=-leave-])')].some(isInReach)) {
    const stepped = new Promise((resolve) => addEventListener('popstate', resolve, { once: true }))
    history.back()
    await stepped
    await pause(50)
  }
}

/** The next answer to the address gets lost. With `all` the network is then gone until `restore`. */
function loseAnswer(address: string, all = false) {
  const { request } = wire
  let lost = false
  wire.request = async (options) => {
    if (lost && all) throw new Error('no network')
    const answer = await request(options)
    if (lost || options.method !== 'POST' || !options.url.startsWith(address)) return answer
    lost = true
    throw new Error('lost')
  }
  return { happened: () => vi.waitFor(() => expect(lost).toBe(true), 4000), restore: () => void (wire.request = request) }
}

const resident = (backend: Backend) => backend.account.byPhone('13800000001')!
const rich = (backend: Backend) => void (resident(backend).balance = '9000.00')
const payments = ({ payments: { ledger } }: Backend) => ledger.filter(({ money }) => Number(money) < 0).length

const cashier = '/cashier/'
const byChannel = () => tap('确认支付')
/** Pays from the balance, once the price is there. */
async function byBalance(price: string) {
  await sees(price)
  await vi.waitFor(() => expect(overlays.busy).toEqual([]))
  await tap(/余额抵扣/, 'checkbox')
  await tap(/^￥0\.00.*立即缴费/)
}

interface Case {
  what: string
  at: Route
  query?: Query
  given?: (backend: Backend) => void
  pay: () => Promise<unknown>
  /** the address whose answer gets lost */
  lost: string
  /** what the first page says once it is paid */
  shows?: string | RegExp
  /** how often it has been done */
  count?: (backend: Backend) => number
}

const unit = (what: string, at: Route, price: string, shows: string): Case => ({
  what,
  at,
  given: rich,
  async pay() {
    await tap(/^立即[缴续]费$/)
    await byBalance(price)
  },
  lost: $api.addPay,
  shows,
})

/** A lease that ends in two days, a year later. */
function renewedUntil() {
  const date = new Date(Date.now() + 2 * 86_400_000)
  return `${date.getFullYear() + 1}-${String(date.getMonth() + 1).padStart(2, '0')}`
}

const cases: Case[] = [
  unit('a storage room', '/pages/home/storageRoom', '￥72.00', '2026-03-31'),
  unit('a shop', '/pages/charge/store_charge2', '￥940.80', '2026-03-31'),
  {
    what: 'heating',
    at: '/pages/charge/heating_charge',
    async pay() {
      await tap('立即缴费')
      await tap(/^￥364\.00/)
      await byChannel()
    },
    lost: cashier,
  },
  unit('a parking space', '/pages/home/purchased_park', '￥198.00', '2026-04-30'),
  {
    what: 'monthly parking',
    at: '/pages/home/pay_car_list',
    given(backend) {
      rich(backend)
      backend.cars.cars.shift()
    },
    async pay() {
      await tap('立即缴费')
      await byBalance('￥150.00')
    },
    lost: $api.getMemberCarOrderPay,
    shows: '立即续费',
  },
  {
    what: 'a leased space',
    at: '/pages/home/carRental',
    given: rich,
    async pay() {
      await tap('立即续费')
      await byBalance('￥2850.00')
    },
    lost: $api.payRentCar,
    shows: renewedUntil(),
  },
  {
    what: 'water',
    at: '/pages/home/payment_water',
    async pay() {
      await tap(/普通水费/)
      await tap(/^￥8\.50/)
      await byChannel()
    },
    lost: cashier,
  },
  {
    what: 'water for a merchant',
    at: '/pages/home/payment_water',
    query: { shopWater: 'shop' },
    async pay() {
      await tap(/普通水费/)
      await sees('8.50元')
      await tap('立即缴费')
      await tap('确认')
      await byChannel()
    },
    lost: cashier,
  },
  {
    what: 'water for a meter',
    at: '/pages/home/smart_water_list',
    async pay() {
      await tap('去充值')
      await tap(/^￥3\.50/)
      await byChannel()
    },
    lost: cashier,
    shows: '37.54',
  },
  {
    what: 'a new meter',
    at: '/pages/home/smart_water_list',
    given: (backend) => void backend.water.orders.splice(0),
    async pay() {
      await tap('购买智能水表')
      await sees(/268\.00[^]*海棠湾3栋/)
      await tap('立即购买')
      await tap('确认')
      await byChannel()
    },
    lost: cashier,
    shows: '未安装水表',
  },
  {
    what: 'an order from a shop',
    at: '/pages/mypage/life_order_details',
    query: { id: 9014 },
    async pay() {
      await tap('立即支付')
      await tap('确认')
      await byChannel()
    },
    lost: cashier,
    shows: '等待商家接单中',
  },
  {
    what: 'a repair',
    at: '/pages/mypage/rhService_order_fetail/rhService_order_fetail',
    query: { id: 6005 },
    async pay() {
      await tap('立即支付')
      await tap('确认')
      await byChannel()
    },
    lost: cashier,
    shows: '已支付',
  },
  {
    what: 'a housekeeper',
    at: '/pages/mypage/home_service',
    async pay() {
      await tap('立即支付')
      await tap(/立即支付/)
      await tap('确认')
      await byChannel()
    },
    lost: cashier,
    shows: /^(?![^]*立即支付)[^]*待接单/,
  },
  {
    what: 'goods for points',
    at: '/pages/home/integral_details',
    query: { sgid: 10 },
    async pay() {
      await sees('现烤吐司')
      await tap('提交订单')
      await sees(/海棠湾3栋[^]*积分：120/)
      await tap('立即兑换')
    },
    lost: $api.addScoreExchange,
    count: ({ points }) => points.orders.length,
  },
]

test.each(cases)('$what: paid once, though the answer got lost and the user left the page', async ({ at, query, given, pay, lost, shows, count = payments }) => {
  const { backend } = await launch({ as: 'resident', at, query, given })
  const before = count(backend)
  const depth = stack.length
  const network = loseAnswer(lost, true)
  await pay()
  await network.happened()
  await goBack(depth)
  network.restore()
  hush()
  // Whoever sees that it is paid doesn't pay any more.
  const isShown = shows && (await sees(shows, 500).then(() => true, () => false))
  if (!isShown) {
    await pay().catch(() => undefined)
    await vi.waitFor(() => expect(isPaid() || (shows && screenText().match(shows))).toBeTruthy(), 4000)
  }
  expect(count(backend) - before).toBe(1)
  await goBack(depth)
  if (shows) await sees(shows)
})

const openWater = async (backend: Backend) => {
  await sees('￥8.50')
  await vi.waitFor(() => expect(overlays.busy).toEqual([]))
  return () => backend.fees.records.filter(({ type, remark }) => type === 4 && remark.includes('水费')).length
}

/** Pays for water; the answer gets lost, and with it every other until the result is called. */
async function payWithoutAnswer() {
  const network = loseAnswer(cashier, true)
  await tap(/^￥8\.50/)
  await byChannel()
  await network.happened()
  await goBack(2)
  await vi.waitFor(() => expect(overlays.busy).toEqual([]))
  network.restore()
  hush()
}

async function openAgain() {
  relaunch('/pages/charge/water_charge2')
  await sees('￥8.50')
  // The page before takes the taps until it has gone.
  await new Promise((resolve) => setTimeout(resolve, 500))
}

test('a try without an answer outlasts the session, and concerns nobody else on the phone', async () => {
  const { backend } = await launch({ as: 'resident', at: '/pages/charge/water_charge2' })
  const count = await openWater(backend)
  const before = count()
  await payWithoutAnswer()
  expect(count()).toBe(before + 1)

  endSession()
  expect(JSON.stringify(localStorage)).not.toContain('海棠湾')
  saveUser(backend.account.signIn(roles.merchant))
  await openAgain()
  await tap(/^￥(?!0\.00).*立即缴费/)
  await byChannel()
  await vi.waitFor(() => expect(isPaid()).toBe(true))
  expect(count()).toBe(before + 2)

  endSession()
  hush()
  saveUser(backend.account.signIn(roles.resident))
  await openAgain()
  await tap(/^￥8\.50/)
  await vi.waitFor(() => expect(isPaid()).toBe(true))
  expect(count()).toBe(before + 2)
})

test('where nothing tells which unit was paid for, the user is asked, once', async () => {
  const { backend } = await launch({ as: 'resident', at: '/pages/charge/water_charge2' })
  const count = await openWater(backend)
  const before = count()
  await payWithoutAnswer()
  backend.fees.records.at(-1)!.remark = '水费'

  await tap(/^￥8\.50/)
  const question = page.getByRole('alertdialog')
  await expect.element(question).toHaveTextContent('“海棠湾3栋2单元1201室”（￥8.50）')
  await question.getByRole('button', { name: '查看记录' }).click()
  await vi.waitFor(() => expect(topPage()!.path).toBe('pages/home/pay_history'))
  back()
  await tap(/^￥8\.50/)
  await question.getByRole('button', { name: '再次支付' }).click()
  await tap('关闭')
  await tap(/^￥8\.50/)
  await byChannel()
  await vi.waitFor(() => expect(isPaid()).toBe(true))
  expect(count()).toBe(before + 2)
})

test('what never arrived is sent again, whatever else has cost points meanwhile', async () => {
  const { backend } = await launch({ as: 'resident', at: '/pages/home/integral_buy_now', query: { sgid: 10 } })
  const before = backend.points.orders.length
  await sees(/海棠湾3栋[^]*积分：120/)
  backend.points.change(resident(backend), -100, '别处')
  backend.fail($api.addScoreExchange, { http: 500 })
  await tap('立即兑换')
  await vi.waitFor(() => expect(said.join()).toContain('结果未确认'))
  await tap('立即兑换')
  await vi.waitFor(() => expect(isPaid()).toBe(true))
  expect(backend.points.orders).toHaveLength(before + 1)
})

test('whoever leaves while the last look is under way spends nothing', async () => {
  const { backend } = await launch({ as: 'resident', at: '/pages/home/integral_buy_now', query: { sgid: 10 } })
  await sees(/海棠湾3栋[^]*积分：120/)
  const { request } = wire
  let go: (() => void) | undefined
  wire.request = async (options) => {
    const reply = await request(options)
    if (options.url.includes($api.getScoreExchangeLog)) await new Promise<void>((resolve) => (go = resolve))
    return reply
  }
  await tap('立即兑换')
  await vi.waitFor(() => expect(go).toBeTruthy())
  back()
  go!()
  await vi.waitFor(() => expect(overlays.busy).toEqual([]))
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
  vi.useFakeTimers({ toFake: ['Date'] })
  const { backend } = await launch({ as: 'resident', at: '/pages/home/carRental', given: rich })
  const before = payments(backend)
  const network = loseAnswer($api.payRentCar, true)
  await tap('立即续费')
  await byBalance('￥2850.00')
  await network.happened()
  await vi.waitFor(() => expect(overlays.busy).toEqual([]))
  network.restore()
  vi.setSystemTime(Date.now() + 660_000)
  await vi.waitFor(() => expect(isPaid()).toBe(true), 4000)
  expect([overlays.dialogs, payments(backend)]).toEqual([[], before + 1])
})
