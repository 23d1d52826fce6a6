/*
 * Runs the payment hub, its record lists, the coupon tabs and the outstanding bills in a launched
 * app against a test backend. A test seeds the backend or `$store`, opens a page, taps buttons by
 * their accessible names, then checks the page in front, the toast or the requests that `sent`
 * finds. `openHub`, `openCoupons` and `withBills` do the shared seeding, and each waits for some
 * sign of readiness before handing over. Seeds belong in the `given` callback when the first load
 * must already see them; changes made later test how the open page reacts.
 */
import { expect, test, vi } from 'vitest'
import type { Backend } from '../backend'
import { kinds } from '../backend/areas/housing'
import { $api, $store } from '../src/common'
import TipsScrollList from '../src/components/tips-scroll-list/tips-scroll-list.vue'
import { overlays } from '../src/platform/overlays'
import { back, openPage, topPage, type Query, type Route } from '../src/platform/pages'
import type { Coupon } from '../src/types/coupons'
import { launch } from './launch'
import { hush, pause, tap, told } from './person'
import { sent } from './rows'

/**
 * The user id under which units, fee records and coupons are seeded here. It has to be the account
 * that `launch` signs in as 'resident', otherwise the seeded data would belong to somebody else.
 */
const resident = 101
/**
 * Runs of whitespace become one space, so the expected texts don't depend on how the templates
 * break their lines.
 */
const texts = (selector: string) => [...document.querySelectorAll(selector)].map((element) => element.textContent!.replace(/\s+/g, ' ').trim())
/**
 * Polls for up to three seconds, because pages open some time after the tap. The options are
 * compared as a whole, so a surplus option fails as well as a missing one, and a page without
 * options counts as `{}`. Values are strings: a query of 3001 is expected as '3001'.
 */
const expectPage = (path: string, options: Record<string, string> = {}) =>
  vi.waitFor(() => expect([topPage()?.path, { ...topPage()?.options }]).toEqual([path, options]), 3000)

interface Hub {
  /**
   * Becomes the `hid` of the resident's housing and so decides which tiles and records the hub
   * shows.
   */
  estate?: number
  query?: Query
  /**
   * Runs after the estate has been set, so it may change anything in the backend, that setting
   * included.
   */
  given?: (backend: Backend) => void
}

/** Opens the hub and waits until it knows what it asks the server for. */
async function openHub({ estate = 1, query, given }: Hub = {}) {
  const app = await launch({
    as: 'resident',
    at: '/pages/home/payment',
    query,
    given(backend) {
      backend.account.byPhone('13800000001')!.housing = { hid: estate, name: '' }
      given?.(backend)
    },
  })
  const { ofUser } = app.backend.housing
  // Tests tap right after this, so both lists of bindings must have arrived and no loading
  // indicator may be left. The house list is measured against two kinds of unit together, the shop
  // list against one. An exact length of 1 for `getlastTime` also catches a hub that asks twice.
  await vi.waitFor(() => {
    const { all_bind_house_list, all_shop_addr_list } = $store.user_store
    expect(all_bind_house_list).toHaveLength(ofUser(resident, kinds.house, kinds.estate).length)
    expect(all_shop_addr_list).toHaveLength(ofUser(resident, kinds.shop).length)
    expect(sent(app.backend, $api.getlastTime)).toHaveLength(1)
    expect(overlays.busy).toHaveLength(0)
  })
  return app
}

// Each row holds the estate, its tiles in order and the labels expected in the third and the last
// record. A row that names no last label gets 停车租赁 and five records; the others have six, as their
// extra fee also has a record.
test.each([
  [2, ['住宅物业', '商铺物业', '车位服务费 打折', '水费', '车位租赁 打折', '储藏间'], ['车位服务费', '储藏间']],
  [3, ['住宅物业 打折', '商铺物业', '车库物业费', '水费', '停车租赁 打折'], ['车库物业费']],
  [4, ['住宅物业', '商铺物业', '车库物业费', '水费', '停车租赁', '采暖费'], ['车库物业费', '采暖费']],
])('estate %i has its own fees, discounts and records', async (estate, tiles, [carport, last = '停车租赁']) => {
  const entry = (hid: number, data: unknown = {}) => ({ hid, data })
  await openHub({
    estate,
    // An entry counts by its `hid` and its data. Estate 3 has one housing entry with data, so 住宅物业
    // shows 打折. Estate 2 has two, and the later one with null data leaves its tile plain. In the
    // same way the null entry gives estate 4 no discount on 车库物业费.
    given: () =>
      ($store.home_store.discount = {
        housing_property_fee: [entry(2), entry(3), entry(2, null)],
        parking_property_fee: [entry(2), entry(4, null)],
        parking_fee: [entry(3)],
      }),
  })
  expect(texts('.tiles button')).toEqual(tiles)
  const records = texts('.records button')
  expect(records).toHaveLength(last === '停车租赁' ? 5 : 6)
  expect(records[2]).toContain(carport)
  expect(records.at(-1)).toContain(last)
})

test('each record tells when its fee was last paid, and the receipt row follows the user’s address', async () => {
  const { screen } = await openHub({
    given({ fees, parking, seconds }) {
      // Emptying the records first leaves 水费 as the only fee with a payment, so the three property
      // fees must say 暂无缴费记录. Parking takes its time from the latest parking order instead: 1200
      // seconds ago reads as 20 minutes, the 600 of the water record as 10.
      fees.records.splice(0)
      parking.orders.at(-1)!.created_at = seconds() - 1200
      fees.addRecord({ uid: resident, type: 4, remark: '水费', money: '50', updated_at: seconds() - 600, time_begin: '', time_end: '' })
    },
  })
  await vi.waitFor(() => expect(texts('.records small')).toEqual([...Array(3).fill('暂无缴费记录'), '最近缴费10分钟前', '最近缴费20分钟前']))
  await expect.element(screen.getByRole('button', { name: '绑定邮箱，获取电子收据 立即绑定' })).toBeVisible()
  // Changed in the store while the hub is open, so the row has to follow without a reload.
  $store.user_store.userInfo.email = 'lin@example.com'
  await expect.element(screen.getByRole('button', { name: '缴费后将自动发送电子收据至您的邮箱 修改绑定' })).toBeVisible()
})

/**
 * Empties the array in place, as the backend keeps using the same one; `void` drops the removed
 * units so that the callback returns nothing.
 */
const noUnits = ({ housing }: Backend) => void housing.units.splice(0)
const noCars = ({ cars }: Backend) => void cars.cars.splice(0)
/**
 * The server may also report having no cars as a refusal with an empty list. That must lead to the
 * same page as a successful empty answer.
 */
const noCarsRefused = (backend: Backend) => backend.fail($api.carList, { refuse: '暂无车辆', data: [] })
const asShop = { method: 'shop' }

// The anchors matter: /^水费$/ hits the tile, while the record rows, whose names go on after the
// fee, are matched through 查看. With `asShop` the water tile depends on the units: with a shop
// bound it opens the water page, without one the page to bind a shop. Without that query, water
// opens even for somebody with no units.
test.each<[name: RegExp, path: string, options?: Record<string, string>, hub?: Hub]>([
  [/^住宅物业$/, 'charge/house_charge2'],
  [/^住宅物业$/, 'charge/house_charge2', { disCountVid: '3001' }, { query: { disCountVid: 3001 } }],
  [/^商铺物业$/, 'charge/store_charge2'],
  [/^车库物业费$/, 'home/purchased_park'],
  [/^车位租赁$/, 'home/carRental', {}, { estate: 2 }],
  [/^储藏间$/, 'home/storageRoom', {}, { estate: 2 }],
  [/^采暖费$/, 'charge/heating_charge', {}, { estate: 4 }],
  [/^水费$/, 'home/payment_water', {}, { given: noUnits }],
  [/^水费$/, 'home/payment_water', { shopWater: 'shop' }, { query: asShop }],
  [/^水费$/, 'mypage/bind_shop_addr', { shop: 'shop' }, { query: asShop, given: noUnits }],
  [/^停车租赁$/, 'home/pay_car_list'],
  [/^停车租赁$/, 'mypage/car_index', {}, { given: noCars }],
  [/^停车租赁$/, 'mypage/car_index', {}, { given: noCarsRefused }],
  [/邮箱/, 'mypage/bind_email'],
  [/^住宅物业费.*查看/, 'home/pay_history', { type: '3' }],
  [/^商铺物业费.*查看/, 'home/pay_history', { type: '1' }],
  [/^停车租赁.*查看/, 'home/pay_car_list_order'],
])('the hub leads from %s to %s with %o', async (name, path, options, hub) => {
  await openHub(hub)
  await tap(name)
  await expectPage(`pages/${path}`, options)
})

test('whoever has bound no unit is told so and sent to bind one; a tap rests both tiles for a second', async () => {
  const { screen } = await openHub({ given: noUnits })
  // Faked only once the hub is ready, so that launching runs on the real clock. Just the two
  // timeout functions are replaced; everything else keeps its normal time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  // `exact` keeps the tiles apart from the record rows, whose names begin with the same words.
  const [house, shop] = [screen.getByRole('button', { name: '住宅物业', exact: true }), screen.getByRole('button', { name: '商铺物业', exact: true })]
  await house.click()
  const message = '对不起,您暂未绑定住宅,请绑定住宅后进行缴纳住宅物业费。'
  expect(overlays.toast).toBe(message)
  await shop.click()
  // The shop tile is still resting after the tap on the house tile, so the message about the house
  // stays. Had the tap counted, the toast would speak of the shop.
  expect(overlays.toast).toBe(message)
  // The message gets half a second to be read before the page opens. The other half, after `back`,
  // completes the second for which both tiles rest, and only then does the shop tile react again.
  await vi.advanceTimersByTimeAsync(500)
  await expectPage('pages/mypage/my_address')
  back()
  await vi.advanceTimersByTimeAsync(500)
  // Straight to the element: with the clock held, the closed page may never finish sliding away.
  ;(shop.element() as HTMLElement).click()
  await told(/缴纳商铺物业费/)
  await vi.advanceTimersByTimeAsync(500)
  // Both tiles lead to the same page; `current` is what selects the shops there, and the house
  // tile sends no option at all.
  await expectPage('pages/mypage/my_address', { current: '1' })
})

test('who has just bound the shop gets on to its water, and no list that failed to come sends anybody to bind', async () => {
  const { backend } = await openHub({ query: asShop, given: noUnits })
  // Three taps follow, and each needs a failed list: the water and the shop tile ask for the
  // shops, which makes two, and the house tile asks for the houses once. After that the lists come
  // through again.
  backend.fail($api.getShopAddrLisr, { http: 500 }, 2)
  backend.fail($api.houseBindList, { http: 500 })
  for (const name of [/^水费$/, /^商铺物业$/, /^住宅物业$/]) {
    // Without this, `told` would be content with the network message of the previous tap.
    hush()
    await tap(name)
    await told(/网络/)
    // Long enough for a mistaken page change to show, and for the tiles to finish resting before
    // the next tap.
    await pause(1000)
    expect(topPage()!.path).toBe('pages/home/payment')
  }
  // On another phone, say.
  backend.housing.add(resident, kinds.shop, 1, '1-1-105')
  // The hub loaded its list before this shop existed, so the tap succeeds only if it asks the
  // server again instead of relying on the empty list.
  await tap(/^水费$/)
  await expectPage('pages/home/payment_water', { shopWater: 'shop' })
})

// ---- records

test('the records of a fee come page by page, with who carries out a top-up', async () => {
  const { backend, screen } = await launch({
    as: 'resident',
    at: '/pages/home/pay_history',
    query: { type: 4 },
    given({ fees, seconds }) {
      // The first two records are top-ups, one without a caretaker (待处理) and one with a phone to
      // call (处理中). The very first has no remark and so shows `msg` as its title.
      for (let i = 0; i < 23; i++) {
        const staff = i < 2 ? { tag: 2, caretaker: i ? { phone: '13800000002' } : null } : {}
        // The extra 30 seconds keep each age in the middle of a minute: record 1 is 90 seconds old
        // and reads 1分钟前 even if the test runs a little slowly, and record 0 reads 刚刚.
        const updated_at = seconds() - i * 60 - 30
        fees.addRecord({ uid: resident, type: 4, remark: i ? `水费${i}` : '', msg: '代充值', money: '5', updated_at, time_begin: '', time_end: '', ...staff })
      }
    },
  })
  await expect.element(screen.getByText('水费9')).toBeInTheDocument()
  const rows = texts('article')
  expect(rows[0]).toBe('代充值刚刚5.00 代充值人员 待处理')
  // The title 水费1 is followed directly by 1分钟前, hence the two ones.
  expect(rows[1]).toBe('水费11分钟前5.00 代充值人员 处理中呼叫')
  expect(rows[2]).toBe('水费22分钟前5.00')
  // Scrolling is repeated inside the wait, since each page that arrives moves the end of the list
  // further down.
  await vi.waitFor(() => {
    topPage()!.scroller!.scrollTo(0, 99_999)
    expect(texts('article')).toHaveLength(23)
  })
  // The whole list of requests is compared, so a page fetched twice or a needless fourth one would
  // fail.
  expect(sent(backend, $api.getPayHistory).map(({ page, type }) => [page, type])).toEqual([
    ['1', '4'],
    ['2', '4'],
    ['3', '4'],
  ])
})

test.each([
  ['3', '住宅物业费', '3'],
  [undefined, '缴费记录', '0'],
])('the plain list of records with the type %s is titled %s', async (type, title, asked) => {
  // Without a type the request must carry '0', and the title falls back to the general 缴费记录.
  const { backend } = await launch({ as: 'resident', at: '/pages/home/payment_list', query: { type } })
  await vi.waitFor(() => expect(sent(backend, $api.getPayHistory)[0]).toMatchObject({ page: '1', page_size: '10', type: asked }))
  await vi.waitFor(() => expect(texts('article')[0]).toMatch(/费 ?￥[\d.]+ ?\d{4}-\d\d-\d\d至\d{4}-\d\d-\d\d$/))
  expect(topPage()!.title).toBe(title)
})

// ---- coupons

const coupon = (type: number, price: number | string, tag: number | string) => ({ type, price, tag, condition: 100 }) as Coupon['extend']

/** What each coupon says on the tabs of the unused, used and expired ones, and where the first leads. */
const couponTable: [Coupon['extend'], unused: string, used: string, expired: string, path: string][] = [
  [coupon(1, '10.00', 5), '10元 满100元使用 家政满减券', '10元 满100元使用 家政满减券', '10元 满100元使用 家政满减券', 'house_task'],
  [coupon(1, 8, '1,2'), '8元 满100元使用 家政满减券', '8元 满100元使用 家政满减券', '8元 满100元使用 家政满减券', 'house_task'],
  [coupon(2, 50, '5'), '5折 家政订单5折优惠券', '5折 折扣券 家政预约5折券', '5折 折扣券 折扣券', 'house_task'],
  [coupon(2, 98, '1,2'), '9.8折 98折优惠券 98折优惠券', '9.8折 折扣券 折扣券', '9.8折 折扣券 折扣券', 'payment'],
  [coupon(2, 95, '2,3'), '9.5折 95折优惠券 95折优惠券', '9.5折 折扣券 折扣券', '9.5折 折扣券 折扣券', 'payment'],
  [coupon(2, 90, 1), '9折', '9折 折扣券 折扣券', '9折 折扣券 折扣券', 'payment'],
]

async function openCoupons(given: (coupons: Backend['coupons']) => void) {
  const app = await launch({
    as: 'resident',
    at: '/pages/home/discountPage/discountPage',
    given({ coupons }) {
      // Coupons already in the backend would shift the positions in which the tests expect their
      // own.
      coupons.coupons.splice(0)
      given(coupons)
    },
  })
  // Only the tabs are certain to be there now, not the cards, so callers still have to wait for
  // those.
  await expect.element(app.screen.getByRole('button', { name: '未使用' })).toBeVisible()
  return app
}

/** The cards of a tab as one reads them, without what they all have. */
const cardsOf = (tab: number) =>
  [...document.querySelectorAll('.van-swipe-item')[tab]!.querySelectorAll('.coupon')].map((card) =>
    [...card.querySelectorAll('.face p, .face small, h3')]
      .map((element) => element.textContent)
      .filter(Boolean)
      .join(' '),
  )

test('each coupon stands on its own tab, under the name that it has there', async () => {
  // Four coupons per row: unused, used, expired, and expired after use. Being expired outweighs
  // being used, so the six rows make 6, 6 and 12 cards, with each text twice in a row on the last
  // tab.
  const { screen } = await openCoupons(({ give }) => {
    for (const [extend] of couponTable) {
      give(resident, extend)
      give(resident, extend).used = true
      give(resident, extend, -3)
      give(resident, extend, -3).used = true
    }
  })
  await vi.waitFor(() => expect(cardsOf(0)).toEqual(couponTable.map(([, unused]) => unused)))
  expect(cardsOf(1)).toEqual(couponTable.map(([, , used]) => used))
  expect(cardsOf(2)).toEqual(couponTable.flatMap(([, , , expired]) => [expired, expired]))

  await screen.getByRole('button', { name: '使用规则' }).first().click()
  await expect.element(screen.getByText('2.本券仅限家政订单使用；')).toBeVisible()
  // The three items belong to the card just opened; the rules of the others must not be in the
  // document.
  expect(document.querySelectorAll('li')).toHaveLength(3)

  // Slides out of view are inert, which makes the first one without that attribute the slide in
  // front.
  const shown = () => document.querySelectorAll('.van-swipe-item:not([inert])')[0]
  await tap('已失效')
  await vi.waitFor(() => expect(shown()).toBe(document.querySelectorAll('.van-swipe-item')[2]))
  await expect.element(screen.getByRole('button', { name: '已失效' })).toHaveAttribute('aria-current', 'true')
})

test.each(couponTable.map(([extend, , , , path]) => [extend, path] as const))('the coupon %o can be used in %s', async (extend, path) => {
  // The backend assigns the id while seeding, so it is carried out of the callback to be compared
  // with the page's option.
  let id = 0
  await openCoupons(({ give }) => void ({ id } = give(resident, extend)))
  await tap('立即使用')
  await expectPage(`pages/home/${path}`, { disCountVid: String(id) })
})

test('without coupons every tab says so; without an answer none does', async () => {
  await openCoupons(() => undefined)
  await vi.waitFor(() => expect(texts('.no-data')).toHaveLength(3))
  const { screen } = await launch({
    as: 'resident',
    at: '/pages/home/discountPage/discountPage',
    given: (backend) => backend.fail($api.getDiscount, { refuse: '系统繁忙' }),
  })
  await told('系统繁忙')
  // Which isn't the same as having none.
  await screen.getByRole('button', { name: '重新加载' }).click()
  // This launch keeps the coupons that the backend starts with, and only the first request was
  // refused, so loading again brings cards.
  await vi.waitFor(() => expect(cardsOf(0)).not.toEqual([]))
})

// ---- outstanding bills

const billPages: Record<number, Route> = { 1: '/pages/charge/store_charge', 2: '/pages/charge/car_charge', 3: '/pages/charge/house_charge' }
/**
 * Shares its keys with `billPages`: the same bill type selects the page and the kind of unit that
 * the bill is for.
 */
const billedKinds: Record<number, number> = { 1: kinds.shop, 2: kinds.carport, 3: kinds.house }

/** The resident has three bills of 120 yuan, for the shop, the garage and the house, in this order. */
async function withBills(percent?: number, pages?: Parameters<typeof launch>[0] & object) {
  const app = await launch({
    as: 'resident',
    ...pages,
    given({ fees, housing, discounts }) {
      fees.orders.splice(0)
      for (const type of [1, 2, 3]) {
        // All three units bear the same number and differ only in kind, so each is looked up by
        // its own kind. The end date is fixed to make the effect of a payment predictable.
        housing.add(resident, billedKinds[type]!, 1, '8-1-801', '', { end_at: '2026-12-31' })
        fees.addBill(type, housing.at(billedKinds[type]!, 1, '8-1-801')[0]!).money = 120
      }
      // Without a percentage the backend's discount table stays as it is.
      if (percent) discounts.table.property_fee = { data: { property_fee: percent } }
    },
  })
  // Bill pages find their bill by its index in the loaded list, so both answers must be in the
  // store before `open` is called.
  await $store.dispatch('get_payment_discount')
  await $store.dispatch('get_payment_list')
  const ids = app.backend.fees.orders.map(({ id }) => id)
  // Types count from 1 and positions from 0: type 3 opens the third order with index 2.
  return { ...app, open: (type: number) => openPage(billPages[type]!, { id: ids[type - 1], index: type - 1 }) }
}

// The 90 percent apply to the house bill alone: 120 × 0.9 = 108.00, with the full price beside it.
// The shop and the garage are charged 120.00 although the same discount is set.
test.each([
  [3, 90, '物业金额￥108.00￥120.00', '¥108.00', 'alipay'],
  [3, undefined, '物业金额￥120.00', '¥120.00', 'wechat'],
  [1, 90, '总计￥120.00', '¥120.00', 'wechat'],
  [2, 90, '物业金额￥120.00', '¥120.00', 'wechat'],
])('a bill of type %i with the discount %s is paid as it is shown', async (type, percent, amount, charged, channel) => {
  const { backend, screen, open } = await withBills(percent)
  open(type)
  await vi.waitFor(() => expect(texts('dl div')).toContain(amount))
  const unit = backend.fees.orders[type - 1]!.unit

  await tap('立即缴费')
  const dialog = screen.getByRole('dialog', { name: '选择支付方式' })
  if (channel === 'alipay') await dialog.getByRole('radio', { name: '支付宝' }).click()
  // Only the first attempt is refused. The dialog must stay open with the chosen channel, so the
  // second confirmation sends the same one, which the two equal entries at the end prove.
  backend.fail($api.addPay, { refuse: '系统繁忙' })
  await dialog.getByRole('button', { name: '确认' }).click()
  await told('系统繁忙')
  await expect.element(dialog).toBeVisible()

  await dialog.getByRole('button', { name: '确认' }).click()
  await expect.element(screen.getByText(charged)).toBeVisible()
  await tap('确认支付')
  await told('支付成功!')
  expect($store.home_store.is_refresh_pay_list).toBe(true)
  // One payment moves the end from 2026-12-31 on by three months.
  expect(unit.area!.end_at).toBe('2027-03-31')
  await vi.waitFor(() => expect(topPage()!.path).not.toContain('charge'), 3000)
  expect(sent(backend, $api.addPay).map((params) => params.type)).toEqual([channel, channel])
})

test.each([1, 2, 3])('without a bill of type %i there is nothing to pay', async (type) => {
  // Index 99 lies beyond any list here, so the page must show its empty state instead of a bill
  // with a pay button.
  const { screen } = await launch({ as: 'resident', at: billPages[type], query: { id: 1, index: 99 } })
  await expect.element(screen.getByText('很抱歉，暂时没有相关数据哦~')).toBeVisible()
  await expect.element(screen.getByRole('button', { name: '立即缴费' })).not.toBeInTheDocument()
})

test('the arrears list leads to each bill and follows the payments', async () => {
  // A page table with a single entry shows the list component by itself as a page.
  const pages = { table: { arrears: {} }, loaders: { arrears: async () => ({ default: TipsScrollList }) }, entry: 'arrears' }
  const { backend, screen } = await withBills(90, { pages })
  await vi.waitFor(() => expect(texts('.card')).toHaveLength(3))
  expect(texts('.card')[1]).toMatch(/9折 ?¥120.00 ?车库物业费 ?立即缴费/)
  await screen.getByRole('button', { name: '立即缴费' }).nth(0).click()
  await expectPage('pages/charge/store_charge', { id: String(backend.fees.orders[0]!.id), index: '0' })

  // The server's list is emptied first, because raising the flag makes the component fetch at
  // once. It then lowers the flag itself, ready for the next payment.
  backend.fees.orders.splice(0)
  $store.home_store.is_refresh_pay_list = true
  await vi.waitFor(() => expect(texts('.card')).toEqual(['费用已缴清']))
  expect($store.home_store.is_refresh_pay_list).toBe(false)
})
