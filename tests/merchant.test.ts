/*
 * Runs the merchant's pages against a backend whose data the tests can read and change directly:
 * the order board first, then categories and goods. A test prepares the data, acts through the
 * screen, and then compares both the screen and the backend, since either could be wrong alone.
 * Where timing matters, requests are held back or wire.request is wrapped, so that answers come
 * late, get lost or overtake each other. The helpers for the board look only at the tab that isn't
 * inert, so a test has to switch tabs before it reads another list.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { Backend } from '../backend'
import { $ajax, $api, $store, RequestFailed } from '../src/common'
import { openPage, relaunch, stack, type Query, type Route } from '../src/platform/pages'
import { wire } from '../src/platform/wire'
import { launch } from './launch'
import { answer, fillAll, hold, hush, pause, tap, told } from './person'
import { answerPicker, holdUploads, picture } from './pick'
import { pickOption, sent, valueOf } from './rows'
import { secondPhone } from './secondPhone'

/**
 * Shortens the paths for comparison: pages/business_page/index becomes index. Pages from elsewhere
 * keep their full path.
 */
const paths = () => stack.map(({ path }) => path.replace('pages/business_page/', ''))
/** The orders on the tab that is shown. */
const cards = () => [...document.querySelectorAll<HTMLElement>('.pages > section:not([inert]) article')]
/**
 * Waits until the chosen section is the active one. Without that, cards() could still read the tab
 * before.
 */
const showTab = async (name: string) => {
  await tap(name)
  await vi.waitFor(() => expect(document.querySelector('.pages > section:not([inert])')?.getAttribute('aria-label')).toBe(name))
}

// ---- the order board

async function openBoard(given?: (backend: Backend) => void) {
  const app = await launch({ as: 'merchant', given })
  relaunch('/pages/business_page/index')
  return app
}

/** Leaves the shop with so many orders to accept; their customer is the resident. */
function wait(count: number) {
  // Returns a function for given, which fills the backend before the app starts. splice replaces
  // the content but keeps the array. wait(3) makes the orders 1, 2 and 3, each a second older than
  // the one before, so number 1 is the newest. The copies are shallow and share their goods lines
  // with the sample.
  return ({ shopOrders: { orders } }: Backend) => {
    const sample = orders.find(({ sid }) => sid === 1)!
    // The backend's times are in seconds, while Date.now() counts milliseconds.
    const created_at = Math.floor(Date.now() / 1000)
    orders.splice(
      0,
      Infinity,
      ...Array.from({ length: count }, (_, index) => ({ ...sample, soid: 1 + index, uid: 101, status: 1, ready: false, created_at: created_at - index })),
    )
  }
}

test('the board and the goods say that they load, until they have come', async () => {
  await openBoard()
  // The first load has to be over before requests are held, so that the word seen later belongs to
  // the second load.
  await vi.waitFor(() => expect(cards().length).toBeGreaterThan(0))
  const { request } = wire
  let answer!: () => void
  const held = new Promise<void>((resolve) => (answer = resolve))
  // Every request waits for the same promise. One call of answer() therefore lets all of them go,
  // those already waiting and those still to come.
  wire.request = (options) => held.then(() => request(options))
  const word = page.getByRole('status').filter({ hasText: '加载中' })
  relaunch('/pages/business_page/index')
  await expect.element(word).toBeVisible()
  await tap('商品管理')
  await expect.element(word).toBeVisible()
  answer()
  await expect.element(page.getByRole('button', { name: /价格/ }).first()).toBeVisible()
  await expect.element(word).not.toBeInTheDocument()
})

test('orders that were accepted on the way leave no gap in the pages behind', async () => {
  const { backend } = await openBoard(wait(45))
  await vi.waitFor(() => expect(cards()).toHaveLength(20))
  const seen = new Set<string>()
  const look = () => cards().forEach((card) => seen.add(/LS\d+/.exec(card.textContent)![0]))
  look()
  // Accepts five of the twenty orders shown, waiting for each card to go before the next tap.
  // Orders 6 to 45 then still wait; a next page that simply skipped twenty of them would start at
  // 26 and leave out 21 to 25.
  for (let left = 19; left > 14; left--) {
    await page.getByRole('button', { name: '接单', exact: true }).first().click()
    await vi.waitFor(() => expect(cards()).toHaveLength(left))
  }
  // Each try scrolls to the last card, which brings the next page, and notes the numbers on show.
  // The accepted orders are in the set from the look before the loop, so it has to reach all 45.
  await vi.waitFor(() => {
    cards().at(-1)!.scrollIntoView()
    look()
    expect(seen.size).toBe(45)
  })
  expect(cards()).toHaveLength(40)
  expect(backend.shopOrders.orders.filter(({ status }) => status === 2)).toHaveLength(5)
})

test('two quick taps accept one order, though the next one moves up to the finger', async () => {
  const { backend } = await openBoard(wait(3))
  const button = page.getByRole('button', { name: '接单', exact: true }).first()
  await expect.element(button).toBeVisible()
  // Remembers the place and not the button. touch() then hits whatever lies there at that moment,
  // as a finger would, including the button of the order that has moved up.
  const { x, y } = button.element().getBoundingClientRect()
  const touch = () => document.elementFromPoint(x + 20, y + 20)?.dispatchEvent(new MouseEvent('click', { bubbles: true }))
  touch()
  // The second tap falls at the first moment when only two cards are left. The expectation stands
  // before touch(), so a failed try doesn't tap.
  await vi.waitFor(() => {
    expect(cards()).toHaveLength(2)
    touch()
  })
  await told('接单成功！')
  // One more round trip to the backend gives a wrongly sent second acceptance time to show in the
  // statuses.
  await $ajax({ url: $api.getMyInfo })
  expect(backend.shopOrders.orders.map(({ status }) => status)).toEqual([2, 1, 1])
})

test('what was done to an order shows on every tab', async () => {
  await openBoard(wait(1))
  await showTab('全部')
  await tap('接单')
  await told('接单成功！')
  // The tab for all orders keeps the card and changes its text, whereas the tab of waiting orders
  // must lose it and the next one gain it. All three are checked after one tap.
  await vi.waitFor(() => expect(cards()[0]!.textContent).toMatch(/待配送.*联系客户经理2$/))
  await showTab('待接单')
  await vi.waitFor(() => expect(cards()).toHaveLength(0))
  await showTab('待配送')
  await tap('已备好')
  await vi.waitFor(() => expect(cards()[0]!.textContent).toMatch(/待配送\(已备好\).*联系客户经理2$/))
})

test('a cancelled order gives the customer the money back, and only after a yes', async () => {
  const { backend } = await openBoard((backend) => {
    wait(1)(backend)
    backend.shopOrders.orders[0]!.fromBalance = 10
  })
  const customer = backend.account.byPhone('13800000001')!
  await tap('取消')
  await answer('取消')
  // The first round answers the question with no, and nothing may have been sent by then. Only the
  // second round says yes.
  expect(sent(backend, $api.PostPaymentBack)).toEqual([])
  await tap('取消')
  await answer('确定')
  await told('取消订单成功！')
  await vi.waitFor(() => expect(cards()).toHaveLength(0))
  const { status, total } = backend.shopOrders.orders[0]!
  expect([status, customer.balance]).toEqual([-1, '278.50'])
  // The newest ledger entry has to give customer 101 the whole total. The amount has no minus, so
  // it is a credit.
  expect(backend.payments.ledger.at(-1)).toMatchObject({ uid: 101, money: total.toFixed(2) })
})

test('an order that its customer has cancelled meanwhile is neither accepted nor shown on', async () => {
  const { backend } = await openBoard(wait(2))
  await vi.waitFor(() => expect(cards()).toHaveLength(2))
  // Changes the order behind the app's back. The board still offers it, so the tap is refused, and
  // the refusal has to remove the card without touching the other order.
  backend.shopOrders.orders[0]!.status = -1
  await page.getByRole('button', { name: '接单', exact: true }).first().click()
  await told(/订单状态已变化/)
  await vi.waitFor(() => expect(cards()).toHaveLength(1))
  expect(backend.shopOrders.orders.map(({ status }) => status)).toEqual([-1, 1])
})

test.each(['待接单', '全部'])('what was done to an order counts more than a list that was asked for before, on %s', async (name) => {
  const { backend } = await openBoard(wait(2))
  await vi.waitFor(() => expect(cards()).toHaveLength(2))
  if (name !== '待接单') await showTab(name)
  await vi.waitFor(() => expect(cards()).toHaveLength(2))
  // From here on lists are held back, so the reload that the notice starts is still open when the
  // order is accepted.
  const held = hold($api.postShopInfoGetOrders)
  backend.live.push(103, { content_type: 'new_order', content: '您有新的订单' })
  // One list is asked for again per tab that has been opened: only the first one, or two once 全部
  // has been visited.
  await vi.waitFor(() => expect(held).toHaveLength(name === '待接单' ? 1 : 2))
  await page.getByRole('button', { name: '接单', exact: true }).first().click()
  await told('接单成功！')
  for (const go of held) go()
  // The late lists need time to do harm, as the next line checks that something did not happen. Of
  // two orders exactly one may still be shown as waiting.
  await pause(300)
  expect(cards().filter(({ textContent }) => textContent!.includes('待接单'))).toHaveLength(1)
})

test('an order that another phone of the shop has accepted leaves the waiting ones without a notice', async () => {
  const { backend } = await openBoard(wait(2))
  await vi.waitFor(() => expect(cards()).toHaveLength(2))
  // The change comes from another device, so the board has to reload without a tap here. As it
  // isn't a new order, push_status has to stay false.
  await secondPhone(backend, 'merchant')($api.postShopInfoChangeOrder, { sid: 1, soid: 1, status: 2 })
  await vi.waitFor(() => expect(cards()).toHaveLength(1))
  expect($store.push_status).toBe(false)
})

test('an order keeps the goods as they were bought', async () => {
  const { backend } = await openBoard(wait(1))
  // An order line holds both the goods as they are now and a copy of what was bought. Renaming the
  // goods in place must leave the card as it was, with the title and picture of the copy.
  const { goods, bought } = backend.shopOrders.orders[0]!.lines[0]!
  Object.assign(goods, { title: '山竹', goods_img: '/static/seed/goods/milk.jpg' })
  relaunch('/pages/business_page/index')
  await vi.waitFor(() => expect(cards()[0]?.textContent).toContain(bought.title))
  expect(cards()[0]!.querySelector('img')!.src).toContain(bought.goods_img)
})

test('an order counts as accepted though the answer got lost and a courier has taken it since', async () => {
  const { backend } = await openBoard(wait(1))
  const { request } = wire
  // Lets the request reach the backend, moves the order one step further and only then fails. The
  // app sees an error although the order is past the accepted status, so comparing with exactly
  // that status would not be enough to recognise the success.
  wire.request = async (options) => {
    const answer = await request(options)
    if (!options.url.startsWith($api.postShopInfoChangeOrder)) return answer
    backend.shopOrders.advance(backend.shopOrders.orders[0]!)
    throw new Error('lost')
  }
  await tap('接单')
  await told('接单成功！')
  await vi.waitFor(() => expect(cards()).toHaveLength(0))
})

test('a new order comes by itself, and a tapped notice of the courier leads to the deliveries', async () => {
  const { backend } = await openBoard(wait(1))
  await vi.waitFor(() => expect(cards()).toHaveLength(1))
  // Starts watching before the new order arrives, because the class may be there only for a short
  // time and a later look could miss it.
  const held = new Promise<void>((resolve) => {
    new MutationObserver(() => document.querySelector('.moved') && resolve()).observe(document.body, { subtree: true, attributes: true })
  })
  backend.shopOrders.orders.push({ ...backend.shopOrders.orders[0]!, soid: 77 })
  backend.live.push(103, { content_type: 'new_order', content: '您有新的订单' })
  await vi.waitFor(() => expect(cards()).toHaveLength(2))
  // It has moved the other one from under the finger.
  await held

  openPage('/pages/message/system_list')
  const { roleMessages } = await import('../src/estate/notices')
  // Takes the notice's own handler, which hides the tap imported above within this test, and calls
  // it directly.
  const { tap } = roleMessages.business.notices.delivery_apply_to_shop!
  ;(tap as () => void)()
  await vi.waitFor(() => expect(document.querySelector('.pages > section:not([inert])')?.getAttribute('aria-label')).toBe('配送中'))
  // The board is opened afresh instead of being put on top of the message list, so it is the only
  // page left.
  expect(stack).toHaveLength(1)
})

test('an order that came while the connection was down is there when it is back', async () => {
  const { backend, line } = await openBoard(wait(1))
  await vi.waitFor(() => expect(cards()).toHaveLength(1))
  line.drop()
  // No message announces this order, as the line is down. Only a reload on reconnecting can bring
  // it to the board.
  backend.shopOrders.orders.push({ ...backend.shopOrders.orders[0]!, soid: 77 })
  dispatchEvent(new Event('online'))
  await vi.waitFor(() => expect(cards()).toHaveLength(2))
})

test('nobody changes the shop of somebody else', async () => {
  const { backend } = await launch({ as: 'baker' })
  const order = backend.shopOrders.orders.find(({ sid, status }) => sid === 1 && status === 1)!
  // Turns orders, goods and categories into one text, so that a change anywhere in them shows in a
  // single comparison.
  const state = () => JSON.stringify([backend.shopOrders.orders, backend.catalogue.goods, backend.catalogue.categories])
  const before = state()
  const goods = { sgid: 1001, gcid: 101, title: '空', original_price: 0, price: 0, num: 0, goods_img: '/x.png' }
  // Some calls name shop 1 outright, others give shop 3 along with an order, goods or a category
  // of shop 1. The backend must therefore check whom the thing belongs to and not only the shop
  // that is named.
  const calls: [url: string, data: Record<string, unknown>][] = [
    [$api.postShopInfoChangeOrder, { sid: 3, soid: order.soid, status: 2 }],
    [$api.postAlready, { soid: order.soid }],
    [$api.PostPaymentBack, { soid: order.soid }],
    [$api.postShopInfoGetGoods, { sid: 1, is_shop: 1 }],
    [$api.postShopInfoGetGoodsDetail, { sid: 3, sgid: 1001 }],
    [$api.postShopInfoChangeGoods, goods],
    [$api.postShopInfoChangeStatus, { sgid: 1001, status: 0 }],
    [$api.postShopInfoChangeCat, { sid: 1, gcid: 101, gcname: '空', sort: 0 }],
    [$api.postShopInfoDeleteCat, { sid: 3, gcid: 101 }],
    [$api.PostShopAddActivityGoods, { sid: 3, sgid: 1001, aid: 0 }],
  ]
  // The calls run one after the other, and the address is passed as the message, so a failure
  // names the call that got through.
  for (const [url, data] of calls) await expect($ajax({ url, method: 'POST', data }), url).rejects.toThrow(RequestFailed)
  await expect($ajax({ url: $api.postShopInfoGetOrders, data: { sid: 1, status: '', page: 0 } })).rejects.toThrow(RequestFailed)
  expect(state()).toBe(before)
})

// ---- categories

/** Opens a page above the merchant's home. */
async function openAbove(at: Route, query?: Query) {
  // The board lies underneath, so a page that closes after saving leads back to it, and the tests
  // can see that as a stack of just index.
  const app = await openBoard()
  openPage(at, query)
  await vi.waitFor(() => expect(stack).toHaveLength(2))
  return app
}

test('a category changes and goes only when the server agrees', async () => {
  const { backend } = await openAbove('/pages/business_page/management/class_management')
  const rows = () => [...document.querySelectorAll('.card.rows li > span')].map(({ textContent }) => textContent)
  // Always edits the first row, whatever its name, so the three edits below work on the same
  // category. Opening the dialog anew each time also shows what it starts from.
  const edit = async (name: string, sort: string) => {
    await page.getByRole('button', { name: '编辑' }).first().click()
    const dialog = page.getByRole('dialog', { name: '编辑商品分类' })
    await dialog.getByPlaceholder('分类名称').fill(name)
    await dialog.getByPlaceholder('值越大越靠前').fill(sort)
    await dialog.getByRole('button', { name: '确定' }).click()
  }
  // The refusal holds for one call only. The row has to keep its old name now, and the next edit
  // goes through.
  backend.fail($api.postShopInfoChangeCat, { refuse: '分类名重复', data: [] })
  await edit('特价', '7')
  await told('分类名重复')
  expect(rows()[0]).toBe('今日特价')

  await edit('特价', '')
  await vi.waitFor(() => expect(rows()[0]).toBe('特价'))
  // The next edit starts from what was saved.
  await edit('特价水果', '3')
  await vi.waitFor(() => expect(rows()[0]).toBe('特价水果'))
  // The refused edit was sent as well, hence three entries. What is typed goes out as text, while
  // an empty field becomes the number 0.
  expect(sent(backend, $api.postShopInfoChangeCat).map(({ gcname, sort }) => [gcname, sort])).toEqual([
    ['特价', '7'],
    ['特价', 0],
    ['特价水果', '3'],
  ])

  await page.getByRole('button', { name: '删除' }).first().click()
  await answer('确定')
  await told('该分类下还有商品，不能删除')
  expect(rows()).toHaveLength(6)
})

// ---- goods

test('new goods say what is missing, keep a refused form, and have 9999 pieces unless told otherwise', async () => {
  const { backend } = await openAbove('/pages/business_page/management/goods_create')
  // Clears the earlier messages first, so that the one expected has to come from this tap. Each
  // step below mends only what was complained about before, which also fixes the order in which
  // the form checks its fields.
  const refusedWith = async (toast: string) => {
    hush()
    await tap('保存')
    await told(toast)
  }
  await refusedWith('请选择商品分类')
  await pickOption('商品分类', '礼盒')
  await refusedWith('请输入商品名称')
  await fillAll({ 商品名称: '蜜桃礼盒', 商品原价: '免费' })
  await refusedWith('请输入商品价格不小于0的价格')
  await fillAll({ 商品原价: '60', 商品现价: '-1' })
  await refusedWith('请输入商品价格，不可小于0')
  await fillAll({ 商品现价: '48', 商品库存: '很多' })
  await refusedWith('请输入商品库存，不可小于0')
  // An empty stock is allowed, unlike a word. The form goes on to ask for a picture, and 9999 is
  // stored in the end.
  await fillAll({ 商品库存: '' })
  await refusedWith('请至少上传一张商品图片')

  answerPicker(await picture())
  // Keeps the upload open, so that saving during it can be tried. The next save has to wait until
  // the picture's button is there.
  const arrive = holdUploads()
  await tap('添加图片')
  await refusedWith('上传图片中,请等待上传完成后再提交')
  arrive()
  await expect.element(page.getByRole('button', { name: '查看图片1' })).toBeVisible()

  backend.fail($api.postShopInfoChangeGoods, { refuse: '名称重复', data: [] })
  await refusedWith('名称重复')
  // Saves again without filling in anything, which works only if the refusal has left the form as
  // it was.
  await tap('保存')
  await told('添加成功')
  await vi.waitFor(() => expect(paths()).toEqual(['index']))
  expect(backend.catalogue.goods.at(-1)).toMatchObject({ sid: 1, title: '蜜桃礼盒', original_price: 60, price: 48, stock: 9999, status: 1, packet_fee: 0 })
})

test('after a failed upload, the picture that goes is the one that was tapped', async () => {
  const { backend } = await launch({ as: 'merchant', at: '/pages/business_page/management/goods_management', query: { sgid: 1001 } })
  await vi.waitFor(() => expect(valueOf('商品分类')).toBe('今日特价'))
  const [old] = backend.catalogue.goods[0]!.pictures
  answerPicker(await picture())
  // Lets the first of two uploads fail. If anything of it stayed in the list, the numbers of the
  // pictures would shift, and 删除图片1 could take away the wrong one.
  backend.fail($api.imgUpload, { refuse: '上传失败' })
  await tap('添加图片')
  await told('上传失败')
  await tap('添加图片')
  await tap('删除图片1')
  await answer('删除')
  await expect.element(page.getByRole('button', { name: '查看图片2' })).not.toBeInTheDocument()
  await tap('保存')
  await told('修改商品属性成功')
  const { pictures } = backend.catalogue.goods[0]!
  // One picture is left and it isn't the old one, so the new upload has been kept and the first
  // picture removed.
  expect(pictures).toHaveLength(1)
  expect(pictures).not.toContain(old)
})

test('what customers buy while the form is open stays sold', async () => {
  const { backend } = await openAbove('/pages/business_page/management/goods_management', { sgid: 1001 })
  await vi.waitFor(() => expect(valueOf('商品分类')).toBe('今日特价'))
  const goods = backend.catalogue.goods[0]!
  // Sells out the goods after the form has loaded the earlier stock. Saving a new price must not
  // write that outdated number back.
  goods.stock = 0
  await fillAll({ 商品现价: '8.8' })
  await tap('保存')
  await told('修改商品属性成功')
  expect([goods.price, goods.stock]).toEqual([8.8, 0])
})

test('what is chosen for goods goes back when the server refuses it', async () => {
  const { backend } = await openAbove('/pages/business_page/management/goods_management', { sgid: 1001 })
  await vi.waitFor(() => expect(valueOf('参与活动')).toBe('限时折扣'))
  // The choice is sent as soon as it is made, without 保存. The field shows the new value before the
  // server has agreed and has to return to the old one when it refuses.
  backend.fail($api.PostShopAddActivityGoods, { refuse: '活动已结束', data: [] })
  await pickOption('参与活动', '不参与活动')
  await told('活动已结束')
  await vi.waitFor(() => expect(valueOf('参与活动')).toBe('限时折扣'))
  await pickOption('参与活动', '满减优惠')
  await told('修改成功！')
  expect(backend.catalogue.goods[0]!.activity?.title).toBe('满减优惠')

  backend.fail($api.postShopInfoChangeStatus, { refuse: '暂时不能下架', data: [] })
  await pickOption('商品状态', '下架')
  await told('暂时不能下架')
  await vi.waitFor(() => expect(valueOf('商品状态')).toBe('上架中'))
  await pickOption('商品状态', '下架')
  // Taking goods off sale closes the page, but only once the server has accepted; after the
  // refusal the page stayed and showed 上架中 again.
  await vi.waitFor(() => expect(paths()).toEqual(['index']))
  expect(backend.catalogue.goods[0]!.status).toBe(0)
})
