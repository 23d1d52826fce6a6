/*
 * Runs the shop, its cart, the checkout and the searches in a real browser page against an
 * in-memory backend. A test usually prepares carts, shops or failures in `given`, opens a page,
 * taps as a person would, and then compares three things: what the screen shows, which calls the
 * backend recorded, and what the backend now holds. Races are made on purpose: `holdCalls` wraps
 * the shared `wire.request`, the test acts while an answer is outstanding, and the release lets
 * things finish. The tests lean on the backend's starting data, so ids, prices and the user 101
 * belong together.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { Backend } from '../backend'
import { $ajax, $api, $store } from '../src/common'
import { overlays } from '../src/platform/overlays'
import { back, leavePage, openPage, stack } from '../src/platform/pages'
import { storage } from '../src/platform/storage'
import { wire } from '../src/platform/wire'
import type { Cart } from '../src/types/shops'
import { launch } from './launch'
import { calm, tap, told } from './person'

/**
 * The page in front is the last one of the stack. The result is a pair, so a test can compare path
 * and options at once or take `[0]` alone; it needs at least one open page.
 */
const top = () => [stack.at(-1)!.path, stack.at(-1)!.options]
/**
 * Headings come in document order, so tests can check the order of the goods as well as their
 * presence.
 */
const rows = () => [...document.querySelectorAll('.shop article h3')].map(({ textContent }) => textContent)
/**
 * Gives undefined while no category is marked, so it can be polled before the shop has drawn its
 * list.
 */
const marked = () => document.querySelector('.browser [aria-current]')?.textContent.trim()
/**
 * The comparison runs from the end because the address in `$api` may have something in front of
 * the recorded path. The timestamp is taken out of the parameters so that `toEqual` can compare
 * all the rest exactly.
 */
const callsOf = ({ calls }: Backend, url: string) => calls.filter(({ path }) => url.endsWith(path)).map(({ params: { timestamp: _, ...params } }) => params)

/** Opens a shop; without another wish, the fruit shop. */
async function openShop({ query = {}, given }: { query?: Record<string, string>; given?: (backend: Backend) => void } = {}) {
  // `query` is spread after the default id, so `{ id: '4' }` replaces shop 1, while `{ sgid:
  // '1007' }` keeps it.
  const app = await launch({ as: 'resident', at: '/pages/life/order_info', query: { id: '1', ...query }, given })
  // Either text will do: a shop whose cart failed to load shows the second one, and tests with
  // such a failure must get through here, too.
  await expect.element(app.screen.getByText(/去结算|购物车获取失败/)).toBeVisible()
  await vi.waitFor(() => expect($store.loading).toBe(false))
  return app
}

/** Holds back one kind of call until the returned function lets them go; `asked` resolves with the first one. */
function holdCalls(url: string) {
  // Takes whatever `wire.request` is at this moment. A second hold therefore wraps the first, and
  // once the first has been released its calls just pass through it.
  const { request } = wire
  let release!: () => void
  let ask!: () => void
  // A promise runs its executor at once, so `release` and `ask` are set before anything below can
  // use them.
  const free = new Promise<void>((resolve) => (release = resolve))
  const asked = new Promise<void>((resolve) => (ask = resolve))
  wire.request = async (options) => {
    if (options.url.startsWith(url)) {
      // Reports the call before waiting, so a test that awaits `asked` knows that the request has
      // been started but hasn't reached the backend. Later calls report again without effect,
      // since the promise is already settled.
      ask()
      // Once released, this promise stays resolved: calls that come later aren't delayed, though
      // the wrapper is still in place.
      await free
    }
    return request(options)
  }
  // The result is the release function itself with `asked` hung on it, so callers can write both
  // `release()` and `await release.asked`.
  return Object.assign(release, { asked })
}

/**
 * Turns the chosen lines into a map such as `{ 1001: 1, 1007: 4 }`. Two lines of the same goods
 * with different specs would share a key, and the later one would win.
 */
const cartIn = ({ carts }: Backend) => Object.fromEntries(carts.chosen.map(({ goods, num }) => [goods.sgid, num]))

// ---- the cart

test('quick taps on plus are all counted, and the number moves when the server has agreed', async () => {
  const { backend, screen } = await openShop()
  // The number is the element right after the minus button. Without that button the result is
  // undefined, which is how the test recognises that no number is shown yet.
  const count = () => document.querySelector('[aria-label="减少赣南脐橙"] + b')?.textContent
  const release = holdCalls($api.postChangeCar)
  const waiting = () => document.querySelectorAll('.stepper[aria-busy=true]').length
  for (let taps = 0; taps < 3; taps++) {
    await tap('添加赣南脐橙')
    // One stepper is busy however many taps it has taken; this counts steppers and not requests.
    expect(waiting()).toBe(1)
  }
  // With the answers still held, three taps have not put a number on the screen.
  expect(count()).toBeUndefined()
  release()
  await vi.waitFor(() => expect(count()).toBe('3'))
  await vi.waitFor(() => expect(waiting()).toBe(0))
  // The request carries the new total, 3, and not a step of 1. Looking at the last call leaves
  // open how many were sent on the way there.
  expect(callsOf(backend, $api.postChangeCar).at(-1)).toEqual({ sid: '1', sgid: 1002, num: 3, specs_content: [], attr_val_id: '' })
  await expect.element(screen.getByRole('button', { name: '购物车 3件 ￥33.40' })).toBeVisible()

  backend.fail($api.postChangeCar, { refuse: '库存不足' })
  await tap('添加赣南脐橙')
  await told('库存不足')
  // The refused fourth piece leaves 3, which is why one minus further down ends at `x2`.
  expect(count()).toBe('3')

  // The checkout waits for what is still on its way.
  const letGo = holdCalls($api.postChangeCar)
  await tap('减少赣南脐橙')
  await tap('去结算')
  // The tap on the checkout has been made, but the shop must stay in front as long as the minus is
  // unanswered; otherwise the checkout could show 3 pieces.
  expect(top()[0]).toBe('pages/life/order_info')
  letGo()
  await expect.element(screen.getByText('x2')).toBeVisible()
})

test('a line of the cart and its sum round alike', async () => {
  const { backend } = await openShop()
  const goods = backend.catalogue.goods.find(({ sgid }) => sgid === 1001)!
  // Half of 19.95 is 9.975, right between two cents. If the line and the sum were rounded in
  // different ways, one would give 9.97 and the other 9.98.
  Object.assign(goods, { price: 19.95, activity: { ...goods.activity, dicount_val: 5 } })
  backend.carts.change({ uid: 101 }, 1, 1001, 1)
  // Asks for the cart directly, past the page, because the two strings are computed in the answer.
  const { data, price } = (await $ajax<Cart>({ url: $api.getShopCar, data: { sid: 1 } })).data
  expect([data[0]!.dicount_price, price.price]).toEqual(['9.98', '9.98'])
})

test('a plus before the cart has come adds to what is in it', async () => {
  const { backend } = await openShop({
    given: (backend) => {
      // Three pieces are in the cart on the server, but the page can't know, as its first request
      // for the cart fails.
      backend.carts.change({ uid: 101 }, 1, 1002, 3)
      backend.fail($api.getShopCar, { http: 500 })
    },
  })
  await tap('添加赣南脐橙')
  // 3 + 1 gives 4. Sending 1 would have cut the cart from three pieces to one, as the request
  // carries a total. The array also has to match in length, so one change was sent.
  await vi.waitFor(() => expect(callsOf(backend, $api.postChangeCar)).toMatchObject([{ num: 4 }]))
})

test('goods with specs go into the cart once each has a value; the same choice again raises its line', async () => {
  const { backend, screen } = await openShop({ query: { id: '4' } })
  const choose = async (...values: string[]) => {
    await tap('添加拿铁')
    // The sheet must open without a complete choice each time, or goods could be added with specs
    // left over from the last one.
    await expect.element(screen.getByRole('button', { name: '选好了' })).toBeDisabled()
    // `exact` keeps a short value from matching a longer name that contains it.
    for (const value of values) await screen.getByRole('radio', { name: value, exact: true }).click()
    await tap('选好了')
  }
  // Medium is tapped first and large later: both belong to one group, so the later tap replaces
  // the earlier and a single line is added.
  await choose('半糖', '中杯', '热', '大杯')
  await expect.element(screen.getByRole('button', { name: /购物车 1件/ })).toBeVisible()
  // The same three values in another order must find the existing line and raise it to 2. Full
  // sugar in the next call is a different choice and starts its own line at 1.
  await choose('热', '半糖', '大杯')
  await choose('热', '全糖', '大杯')
  await expect.element(screen.getByRole('button', { name: /购物车 3件/ })).toBeVisible()

  const groups = backend.catalogue.goods.find(({ title }) => title === '拿铁')!.specs
  // Picks the ids in the order of the groups. The second choice was tapped as 热, 半糖, 大杯 but has to
  // be sent as 大杯, 热, 半糖, so that equal choices make equal ids.
  const ids = [groups[0]!.attrval[1]!, groups[1]!.attrval[0]!, groups[2]!.attrval[1]!].map(({ val_id }) => val_id)
  const changes = callsOf(backend, $api.postChangeCar)
  expect(changes.map(({ num }) => num)).toEqual([1, 2, 1])
  expect(changes[1]).toMatchObject({ attr_val_id: ids.join(','), specs_content: ['大杯', '热', '半糖'] })

  await tap('减少拿铁')
  // The minus in the list can't tell which of the two lines is meant, so it changes nothing and
  // points to the cart.
  expect(overlays.toast).toBe('请到购物车中删减哦')
  await tap(/购物车/)
  const sheet = screen.getByRole('dialog', { name: '已选商品' })
  // Both lines carry the same name, hence `last()`. Either of them would bring the total from 3 to
  // 2.
  await sheet.getByRole('button', { name: '减少拿铁' }).last().click()
  await expect.element(screen.getByRole('button', { name: /购物车 2件/ })).toBeVisible()
})

test('the cart looks empty as soon as it is cleared, and a refusal brings it back', async () => {
  const fill = (backend: Backend) => backend.carts.change({ uid: 101 }, 1, 1002, 2)
  const { backend, screen } = await openShop({
    given: (backend) => {
      fill(backend)
      // Goods taken off sale still count in the cart, and clearing has to remove them as well.
      backend.catalogue.goods.find(({ sgid }) => sgid === 1002)!.status = 0
    },
  })
  await tap(/购物车 2件/)
  await expect.element(screen.getByText('该商品已下架')).toBeVisible()
  backend.fail($api.clearLifeCar, { refuse: '请稍后再试' })
  await tap('清空')
  await told('请稍后再试')
  // This tap finds its button once the refused clearing has put the two pieces back on the bar.
  await tap(/购物车 2件/)
  await tap('清空')
  await expect.element(screen.getByText('未选购任何商品')).toBeVisible()
  expect(backend.carts.chosen).toHaveLength(0)
})

test('a cart that is cleared while a plus is on its way stays empty', async () => {
  const { backend } = await openShop({ given: (backend) => backend.carts.change({ uid: 101 }, 1, 1002, 2) })
  await tap(/购物车 2件/)
  // The plus is held before it reaches the backend. If it arrived after the clearing, it would put
  // three pieces into a cart that the user has just emptied.
  const release = holdCalls($api.postChangeCar)
  await page.getByRole('dialog').getByRole('button', { name: '添加赣南脐橙' }).click()
  await tap('清空')
  release()
  await vi.waitFor(() => expect(callsOf(backend, $api.clearLifeCar)).toHaveLength(1))
  await expect.element(page.getByText('未选购任何商品')).toBeVisible()
  // The screen alone could look empty while the server still had goods, so the backend's own list
  // is checked, too.
  expect(backend.carts.chosen).toHaveLength(0)
})

test('goods that are sold out don’t take the taps on others with them, and fewer can always be had', async () => {
  const { backend } = await openShop({
    given({ carts, catalogue }) {
      carts.change({ uid: 101 }, 1, 1007, 5)
      // Both goods are sold out, yet five pieces of 1007 already lie in the cart, which makes a
      // minus on them meaningful.
      for (const sgid of [1002, 1007]) catalogue.goods.find((each) => each.sgid === sgid)!.stock = 0
    },
  })
  const release = holdCalls($api.postChangeCar)
  // The three taps pile up behind the held call. The plus on 1002 has to fail without dragging
  // down the plus on 1001 or the minus that takes 1007 from 5 to 4.
  for (const name of ['添加赣南脐橙', /^添加红富士苹果/, '减少圣女果']) await tap(name)
  release()
  await vi.waitFor(() => expect(cartIn(backend)).toEqual({ 1001: 1, 1007: 4 }))
})

test('a change whose answer got lost counts once, and the taps after it count, too', async () => {
  const { backend } = await openShop()
  // Here the server carries out the change but its answer doesn't arrive, unlike a refusal, which
  // leaves the cart as it was.
  backend.fail($api.postChangeCar, 'lost')
  const release = holdCalls($api.postChangeCar)
  await tap('添加赣南脐橙')
  await tap(/^添加红富士苹果/)
  release()
  await expect.element(page.getByRole('button', { name: /^购物车 2件/ })).toBeVisible()
  // 1002 stands at 1: the lost change was neither dropped nor counted a second time.
  expect(cartIn(backend)).toEqual({ 1001: 1, 1002: 1 })
})

test('a shop that is opened again while a tap is on its way shows the cart as it becomes', async () => {
  await openShop()
  const release = holdCalls($api.postChangeCar)
  await tap('添加赣南脐橙')
  back()
  // This is a new page for the same shop. The tap was made on the one that has just been closed,
  // so its result must reach the cart by way of something both share.
  openPage('/pages/life/order_info', { id: 1 })
  await expect.element(page.getByRole('button', { name: '添加赣南脐橙' })).toBeVisible()
  release()
  await expect.element(page.getByRole('button', { name: /^购物车 1件/ })).toBeVisible()
})

test('a cart that didn’t come isn’t called empty, and is asked for again', async () => {
  await openShop({
    given(backend) {
      backend.carts.change({ uid: 101 }, 1, 1002, 1)
      backend.fail($api.getShopCar, { http: 500 })
    },
  })
  // Can be read without waiting, since `openShop` has returned after the failure text or the
  // checkout button appeared.
  expect(page.getByText('未选购任何商品').elements()).toHaveLength(0)
  await tap('重新加载')
  await expect.element(page.getByRole('button', { name: /^购物车 1件/ })).toBeVisible()
})

// ---- the goods

test('a category whose goods are refused is left out', async () => {
  await openShop({
    given: (backend) => {
      // The second category's goods; the first are answered.
      backend.fail($api.postShopInfoGetGoods, { http: 200, body: '{"status":200,"data":[]}' })
      backend.fail($api.postShopInfoGetGoods, { refuse: '分类不存在' })
    },
  })
  const names = [...document.querySelectorAll('.browser nav button')].map(({ textContent }) => textContent.trim())
  // 应季水果, which the next test finds in this shop, is missing here; the categories after it keep
  // their places.
  expect(names).toEqual(['今日特价', '鲜切果盘', '礼盒', '蔬菜', '蛋奶'])
})

test('the goods that the user came for stand first, marked and in view', async () => {
  await openShop({ query: { sgid: '1007' } })
  await vi.waitFor(() => expect(marked()).toBe('应季水果'))
  // Three rows stand above. At index 3 the wanted goods come before the others of their category.
  expect(rows().slice(3, 5)).toEqual(['圣女果', '沃柑 薄皮无籽'])
  expect(document.querySelector('.wanted')!.textContent).toBe('圣女果')
})

test('names and goods follow each other in a large shop', async () => {
  await openShop({
    given: ({ catalogue: { categories, goods } }) => {
      // Must be read before the list is emptied below, because it serves as the pattern for the
      // new goods.
      const [first] = goods
      const many = Array.from({ length: 20 }, (_, index) => ({ sid: 1, gcid: 500 + index, gcname: `分类${index}`, sort: -index }))
      // `splice` swaps the contents and keeps the array, so whatever else refers to it sees the
      // new categories.
      categories.splice(0, Infinity, ...many)
      // Ids are built from the category: 500 gives 50000 to 50014 and 501 starts at 50100, so none
      // meet. Twenty categories of 15 goods make the 300 rows expected below.
      goods.splice(0, Infinity, ...many.flatMap(({ gcid }) => Array.from({ length: 15 }, (_, at) => ({ ...first!, gcid, sgid: gcid * 100 + at }))))
    },
  })
  const { scroller } = stack.at(-1)!
  const sections = [...document.querySelectorAll('.browser section')]
  // Distance from the lower edge of the shop's fixed-place navigation to the top of a section: 0
  // when the section starts right below it, negative once it has slid underneath.
  const below = (section: Element) => section.getBoundingClientRect().top - document.querySelector('.shop > nav')!.getBoundingClientRect().bottom
  expect(rows()).toHaveLength(300)

  // First a long way down to the last category, then back up, so both directions are covered.
  for (const index of [19, 4]) {
    await tap(`分类${index}`)
    await vi.waitFor(() => expect(Math.abs(below(sections[index]!))).toBeLessThan(2))
    expect(marked()).toBe(`分类${index}`)
  }
  // The finger takes over.
  document.querySelector('.browser')!.dispatchEvent(new Event('touchstart'))
  // Section 4 begins at the edge, so moving by its height plus 20 pixels puts the edge a little
  // inside section 5, and the mark has to follow.
  scroller!.scrollTop += sections[4]!.clientHeight + 20
  await vi.waitFor(() => expect(marked()).toBe('分类5'))
})

test('a shop that could not be loaded is asked for again', async () => {
  const { screen } = await launch({
    as: 'resident',
    at: '/pages/life/order_info',
    query: { id: '1' },
    // The list of categories itself fails, so there are no goods at all to show until the reload.
    given: (backend) => backend.fail($api.postShopInfoGetGoodsCat, { http: 500 }),
  })
  await tap('重新加载')
  await expect.element(screen.getByText('赣南脐橙')).toBeVisible()
  await vi.waitFor(() => expect($store.loading).toBe(false))
})

test('what has come of a shop stays when the rest got lost, which is asked for again', async () => {
  const { backend, screen } = await launch({ as: 'resident' })
  const { gcid } = backend.catalogue.categories.find(({ sid, gcname }) => sid === 1 && gcname === '礼盒')!
  const { request } = wire
  wire.request = async (options) => {
    // Throws for this category until the original function is put back, however often it is asked
    // for. The `&` ends the number: without it, an id 3 would also match 30.
    if (options.url.includes(`gcid=${gcid}&`)) throw new Error('lost')
    return request(options)
  }
  openPage('/pages/life/order_info', { id: 1 })
  await expect.element(screen.getByRole('button', { name: '重新加载' }).first()).toBeVisible()
  expect(rows()).toContain('红富士苹果 脆甜多汁')
  wire.request = request
  // Calls that were thrown away above never reached the backend, so they aren't in this count.
  const before = callsOf(backend, $api.postShopInfoGetGoods).length
  await tap('重新加载')
  await vi.waitFor(() => expect(rows()).toContain('鲜牛奶 950ml'))
  // Three more calls fit 礼盒 and the two categories listed after it. Asking for the whole shop
  // again would take more.
  expect(callsOf(backend, $api.postShopInfoGetGoods)).toHaveLength(before + 3)
})

// ---- from the cart to the order

test('the checkout leads through the payment to the order, and back to the shop', async () => {
  const { backend, screen } = await openShop({
    given: (backend) => {
      // The shop delivers to two estates, with 2 in front, so the address in 云栖里 is offered before
      // the one in 海棠湾.
      backend.shops.findShop(1).hid = '2,1'
      for (const [sgid, num] of [
        [1002, 2],
        [1006, 1],
        [1007, 1],
        [1010, 1],
      ] as const)
        backend.carts.change({ uid: 101 }, 1, sgid, num)
    },
  })
  await tap('去结算')
  await expect.element(screen.getByText('云栖里5栋1单元802室').first()).toBeVisible()
  expect(screen.getByText('展开更多').elements()).toHaveLength(1)
  await screen.getByText('云栖里5栋1单元802室').first().click()
  await screen.getByRole('radio', { name: /海棠湾3栋/ }).click()
  await tap('确定')
  await screen.getByRole('checkbox', { name: '余额抵扣' }).click()
  await tap('备注')
  await screen.getByRole('textbox', { name: '备注' }).fill('放门口')
  await screen.getByRole('dialog', { name: '备注' }).getByRole('button', { name: '关闭' }).click()

  // The first attempt is refused and leaves the checkout open with everything filled in, so the
  // second tap can succeed without any new input.
  backend.fail($api.subOrder, { refuse: '库存不足' })
  await tap(/立即支付/)
  await told('库存不足')
  await tap(/立即支付/)
  await expect.element(screen.getByText('支付金额')).toBeVisible()
  // Index 1 is the second attempt. It has the address chosen by hand, in estate 1, and not the one
  // that was offered first.
  expect(callsOf(backend, $api.subOrder)[1]).toEqual({ sid: '1', full: '海棠湾3栋2单元1201室', hid: 1, remarks: '放门口', is_balance: 1 })
  // The balance covers the whole sum, so nothing is left to pay, but the order still needs the
  // confirmation below to become paid.
  expect(top()[1]).toMatchObject({ payMony: '0', sid: '1' })

  await tap('确定')
  const order = backend.shopOrders.orders.at(-1)!
  await vi.waitFor(() => expect(order.status).toBe(1))
  await expect.element(screen.getByText('等待商家接单中')).toBeVisible()
  expect(top()).toEqual(['pages/mypage/life_order_details', { id: String(order.soid), title: order.full, page: 'life' }])
  // 268.5 is the balance before the order. It is kept as text with two decimals, hence
  // `toFixed(2)`: a total of 68.5 would leave '200.00'.
  await vi.waitFor(() => expect($store.user_store.userInfo.balance).toBe((268.5 - order.total).toFixed(2)))

  // This flag tells the shop page that its cart is out of date. Going back before it is set could
  // show the old cart; the shop resets it to 0 afterwards.
  await vi.waitFor(() => expect($store.life_store.changeLifeGoos).toBe(1))
  back()
  expect(top()[0]).toBe('pages/life/order_info')
  await expect.element(screen.getByText('未选购任何商品')).toBeVisible()
  expect($store.life_store.changeLifeGoos).toBe(0)
})

test('after an order whose answer got lost the orders show', async () => {
  const { backend, screen } = await openShop({ given: (backend) => backend.carts.change({ uid: 101 }, 1, 1002, 1) })
  await tap('去结算')
  await expect.element(screen.getByText(/海棠湾3栋/).first()).toBeVisible()
  // The order is created although the app hears nothing of it. Staying on the checkout would
  // invite a second one, so the list of orders is shown.
  backend.fail($api.subOrder, 'lost')
  const orders = backend.shopOrders.orders.length
  await tap(/立即支付/)
  await vi.waitFor(() => expect(top()[0]).toBe('pages/mypage/life_order'))
  expect(backend.shopOrders.orders).toHaveLength(orders + 1)
})

test('an order goes to no address that the user hasn’t seen, and never to a storage room', async () => {
  const { backend, screen } = await openShop({
    given({ carts, housing, shops }) {
      carts.change({ uid: 101 }, 1, 1002, 1)
      shops.findShop(1).hid = '2,1'
      // The test rests on this place lying in an estate that the shop delivers to. If the starting
      // data changed, this line would fail first, instead of the list at the end losing its
      // meaning.
      expect(housing.ofUser(101, 4)[0]!.hid).toBe(2)
    },
  })
  const orders = backend.shopOrders.orders.length
  // The addresses are held back, so the pay button is tapped while none is on the screen.
  const homes = holdCalls($api.houseBindList)
  await tap('去结算')
  await expect.element(screen.getByRole('button', { name: /￥16\.80/ })).toBeVisible()
  // Paying asks for the cart again. Holding that answer lets the address appear in between, and
  // the order must then stop and ask the user to check it.
  const price = holdCalls($api.getShopCar)
  await tap(/￥16\.80/)
  homes()
  await expect.element(screen.getByRole('button', { name: /云栖里5栋/ })).toBeVisible()
  price()
  await told('请核对收货地址')
  expect(backend.shopOrders.orders).toHaveLength(orders)
  await tap(/云栖里5栋/)
  await vi.waitFor(() =>
    expect(
      screen
        .getByRole('radio')
        .elements()
        .map(({ textContent }) => textContent?.trim()),
    ).toEqual([expect.stringContaining('云栖里5栋'), expect.stringContaining('海棠湾3栋')]),
  )
})

test('whoever leaves the checkout orders nothing, unless the order was on its way: then the cart is empty', async () => {
  const { backend, screen } = await openShop({ given: (backend) => backend.carts.change({ uid: 101 }, 1, 1002, 1) })
  const orders = backend.shopOrders.orders.length
  // Waits for the address and the price before holding anything, because the checkout loads the
  // cart as well and a hold set earlier would catch that call instead of the one made by paying.
  async function leaveDuring(url: string) {
    await tap('去结算')
    await expect.element(screen.getByRole('button', { name: /海棠湾3栋/ })).toBeVisible()
    const pay = screen.getByRole('button', { name: /立即支付/ })
    await expect.element(pay).toHaveTextContent('￥16.80')
    const release = holdCalls(url)
    await pay.click()
    await release.asked
    back()
    return release
  }
  const price = await leaveDuring($api.getShopCar)
  price()
  // Nothing visible marks an order that wasn't made, so things have to settle before the count is
  // compared.
  await calm()
  expect(backend.shopOrders.orders).toHaveLength(orders)

  const order = await leaveDuring($api.subOrder)
  // The order is still held, so the shop shows the old cart at first; it has to turn empty without
  // another visit once the order goes through.
  await expect.element(screen.getByRole('button', { name: /^购物车 1件/ })).toBeVisible()
  order()
  await expect.element(screen.getByText('未选购任何商品')).toBeVisible()
  expect(backend.shopOrders.orders).toHaveLength(orders + 1)
})

test('the way back from an unpaid order leads to the order; a kept list of another shop is not taken', async () => {
  const { backend, screen } = await openShop({ query: { id: '2' } })
  // Puts a list of shop 1 where kept goods are stored and sets the flag for a return from an
  // order. Shop 2 must notice that the list isn't its own and load its goods.
  storage.set('liftGlist', [{ id: 0, gcname: '别家', children: [{ sid: 1 }] }])
  $store.life_store.changeLifeGoos = 1
  // Filled behind the page's back, so the shop is left and opened again below to show it.
  backend.carts.change({ uid: 101 }, 2, backend.catalogue.goods.find(({ title }) => title === '卤蛋')!.sgid, 1)
  await tap('返回')
  openPage('/pages/life/order_info', { id: 2 })
  await expect.element(screen.getByText('雪菜肉丝面')).toBeVisible()
  expect(screen.getByText('别家').elements()).toHaveLength(0)
  await tap('去结算')
  await screen.getByRole('checkbox', { name: '余额抵扣' }).click()
  await tap(/立即支付/)
  await expect.element(screen.getByText('支付金额')).toHaveTextContent('￥0.00')
  // Leaves the payment page without confirming. Even with 0.00 to pay the order counts as unpaid,
  // and the user lands on it and not in the shop.
  leavePage()
  await expect.element(screen.getByText('请尽快支付哦~')).toBeVisible()
  await expect.element(screen.getByText('合计').last()).toHaveTextContent('￥0.00')
})

test('whoever was offline for a moment still gets to the checkout and to an address', async () => {
  const { screen } = await launch({
    as: 'resident',
    at: '/pages/life/order_info',
    query: { id: '1' },
    given: (backend) => {
      backend.carts.change({ uid: 101 }, 1, 1002, 1)
      backend.fail($api.getshopMsg, { http: 500 })
      // This failure comes into play later, at the checkout: no address is there, and tapping the
      // row asks for the addresses again.
      backend.fail($api.houseBindList, { http: 500 })
    },
  })
  await tap('重新加载')
  await tap('去结算')
  await tap('请选择收货地址')
  await expect.element(screen.getByRole('radio', { name: /海棠湾3栋/ })).toBeVisible()
})

test('a checkout needs an address where the shop delivers', async () => {
  const { screen, backend } = await openShop({
    given: (backend) => {
      // The user has no home in estate 7, so the addresses they do have can't be used here.
      backend.shops.findShop(1).hid = '7'
      backend.carts.change({ uid: 101 }, 1, 1002, 1)
    },
  })
  await tap('去结算')
  await expect.element(screen.getByText('￥16.80').last()).toBeVisible()
  await tap(/立即支付/)
  await told('请选择收货地址')
  // 14 is the number of orders this user starts with, so the refused attempt has added none.
  expect(backend.shopOrders.orders.filter(({ uid }) => uid === 101)).toHaveLength(14)
  await tap('请选择收货地址')
  await vi.waitFor(() => expect(stack.at(-1)!.path).toBe('pages/login/bind_house'))
  // The new home lies in estate 7, and '5-1-301' is shown as 5栋1单元301室. Coming back has to pick it
  // up without a reload by the user.
  backend.housing.add(101, 3, 7, '5-1-301')
  back()
  await expect.element(screen.getByRole('button', { name: /5栋1单元301室/ })).toBeVisible()
})

test('a shop that is closed takes goods into the cart but no order', async () => {
  await openShop({
    given: (backend) => {
      backend.shops.findShop(1).business = '0'
      backend.carts.change({ uid: 101 }, 1, 1002, 1)
    },
  })
  await tap('去结算')
  expect(overlays.toast).toBe('该店铺已打烊')
})

test('nobody gets to a checkout with nothing to buy', async () => {
  const { backend } = await openShop({
    given({ carts, catalogue }) {
      // One piece each of two goods, of which 1002 is then taken off sale. 1007 is the last thing
      // that can be bought.
      for (const sgid of [1002, 1007]) carts.change({ uid: 101 }, 1, sgid, 1)
      catalogue.goods.find(({ sgid }) => sgid === 1002)!.status = 0
    },
  })
  const release = holdCalls($api.postChangeCar)
  await tap('减少圣女果')
  // At this tap the cart still seems to hold 1007. The check has to run after the held minus is
  // done; then 1002 is left, which fills the cart but can't be ordered.
  await tap('去结算')
  release()
  await told('购物车里没有可购买的商品')
  expect(top()[0]).toBe('pages/life/order_info')
  expect(cartIn(backend)).toEqual({ 1002: 1 })
})

// ---- searching

test('a search finds shops and goods, remembers its words, and leads to the goods', async () => {
  const { screen } = await launch({ as: 'resident', at: '/pages/life/life_search' })
  const search = async (text: string) => {
    await screen.getByRole('searchbox').fill(text)
    await tap('搜索')
  }
  await search('牛肉')
  await expect.element(screen.getByText('您搜索的店铺不存在')).toBeVisible()
  await screen.getByRole('tab', { name: '商品' }).click()
  await tap(/红烧牛肉面/)
  // Page options are text, so the id of the goods comes as a string; which noodle dish it is
  // doesn't matter.
  expect(top()).toEqual(['pages/life/order_info', { id: '2', sgid: expect.any(String) as string }])
  back()
  await search('牛肉')
  await search('面包')
  // 牛肉 was searched twice and is remembered once, with the older word in front.
  expect(storage.get('historyList')).toEqual(['牛肉', '面包'])
  back()
})

test('the search in a shop fills the same cart', async () => {
  const { backend, screen } = await openShop()
  await tap('搜索')
  expect(top()).toEqual(['pages/life/goodsSearch/goodsSearch', { sid: '1' }])
  await screen.getByRole('searchbox').fill('不存在的')
  await tap('搜索')
  await expect.element(screen.getByText('您搜索的商品不存在，请输入新的商品')).toBeVisible()
  await screen.getByRole('searchbox').fill('脐橙')
  await tap('搜索')
  await expect.element(screen.getByRole('button', { name: '添加赣南脐橙' })).toBeVisible()
  const release = holdCalls($api.postChangeCar)
  for (let taps = 0; taps < 3; taps++) await tap('添加赣南脐橙')
  // The search page is closed while its taps are unanswered. The shop underneath must still arrive
  // at 3.
  back()
  release()
  await expect.element(screen.getByRole('button', { name: /^购物车 3件/ })).toBeVisible()
  await tap('添加赣南脐橙')
  await expect.element(screen.getByRole('button', { name: /^购物车 4件/ })).toBeVisible()
  // The tap made in the shop continues from the three made in the search, giving 4 and not 1.
  expect(cartIn(backend)).toEqual({ 1002: 4 })
  // These words have a list of their own, apart from the one of the shop search, and a word
  // without results is kept as well.
  expect(storage.get('historyListGoos')).toEqual(['不存在的', '脐橙'])
})
