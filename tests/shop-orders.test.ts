/*
 * Checks what a resident sees of orders and can do with them. The functions that turn an order's
 * codes into texts and actions are called directly; the list, the details and the hub run as pages
 * against the test backend; cards of other kinds are drawn alone. The page tests change the
 * backend's own records or make a request fail, then compare the cards on the screen with the
 * requests that went out. What openList returns lets them count those requests.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h, type VNode } from 'vue'
import { $api, $store } from '../src/common'
import { exchangeState, homeState, lifeState, repairPrice, repairState } from '../src/estate/orders'
import LifeList from '../src/components/list/life-list.vue'
import { overlays } from '../src/platform/overlays'
import { back, openPage, stack } from '../src/platform/pages'
import { launch, launchWith } from './launch'
import { answer, calm, tap, told } from './person'
import { answerPicker, picture } from './pick'

/** On the card at the top. */
const tapFirst = (name: string) => page.getByRole('button', { name }).first().click()
const top = () => [stack.at(-1)!.path, stack.at(-1)!.options]
/**
 * The texts in the order of the screen, so the first belongs to the card that tapFirst reaches.
 */
const cards = () => [...document.querySelectorAll('.order')].map(({ textContent }) => textContent)

async function openList(given?: Parameters<typeof launch>[0] & object) {
  const app = await launch({ as: 'resident', at: '/pages/mypage/life_order', ...given })
  await expect.element(app.screen.getByText('待支付')).toBeVisible()
  // The timestamp differs from call to call and would spoil every comparison, so it is taken out.
  // The other parameters stay as they were sent.
  const callsOf = (url: string) => app.backend.calls.filter(({ path }) => url.endsWith(path)).map(({ params: { timestamp: _, ...params } }) => params)
  return { ...app, callsOf }
}

test('each state of an order has its text and what can be done, also when its code comes as text', () => {
  // The cast lets codes through that the types forbid, such as text or null.
  const life = (status: unknown, is_evaluate: unknown = 0) => lifeState({ status, is_evaluate } as never)
  expect(life(0)).toEqual({ text: '待支付', tip: '请尽快支付哦~', can: ['cancel', 'pay'] })
  expect(life('0')).toEqual(life(0))
  expect(life(4, '0').can).toEqual(['evaluate'])
  expect(life('4', '1').can).toEqual([])
  // Null and empty text turn into 0 when read as numbers, which would show a broken order as
  // waiting for payment. They have to give blanks, like an unknown code.
  for (const status of [5, null, '']) expect(life(status)).toEqual({ text: '', tip: '', can: [] })

  const home = (status: unknown, is_confirm: unknown, is_realpay: unknown) => homeState({ status, is_confirm, is_realpay, is_evaluate: 0 } as never).can
  // Within status 5 the two flags decide: first the amount is confirmed, then the rest is paid,
  // then nothing is left to do.
  expect([home(5, 0, 0), home('5', '1', '0'), home(5, 1, 1)]).toEqual([['confirm'], ['payRest'], []])
  expect(exchangeState({ status: '3', is_evaluate: 0, stype: 2 }).can).toEqual([])
  expect(exchangeState({ status: 3, is_evaluate: 0, stype: '1' }).can).toEqual(['evaluate'])
  expect([repairState({ status: 3 }).text, repairState({ status: 3 }).cardText]).toEqual(['待支付', '已确认金额'])

  const price = (status: number, reference_price: string) =>
    repairPrice({ status, reference_price, price: 80, extra: { repair_category_name: '', repair_name: '', reference_price: 50 } })
  // Status 1 shows the reference price as it is, even words. With that empty, status 2 falls back
  // to the 50 in extra. Status 3 takes the order's own price of 80 and ignores the words.
  expect([price(1, '面议'), price(2, ''), price(3, '面议')]).toEqual(['面议', '￥50.00起', '￥80.00起'])
})

test('the list filters by its tabs, asks for page after page and keeps its tab when an order has changed', async () => {
  const { callsOf } = await openList()
  // Of ten delivered orders a page, most are evaluated: what is left is looked for on the pages behind.
  await tap('待评论')
  await vi.waitFor(() => expect(cards()).toHaveLength(3))
  expect(callsOf($api.lifeOrderList)).toContainEqual({ page: '1', status: '4' })

  // Twice, because the flag must be put back after the first change. If it stayed true, setting it
  // again would be no change and the list wouldn't reload.
  for (let change = 0; change < 2; change++) {
    const before = callsOf($api.lifeOrderList).length
    $store.life_store.refreshLifeOrder = true
    // The one new request still carries status 4, so the reload starts at the first page but keeps
    // the tab.
    await vi.waitFor(() => expect(callsOf($api.lifeOrderList).slice(before)).toEqual([{ page: '1', status: '4' }]))
    expect($store.life_store.refreshLifeOrder).toBe(false)
  }
})

test('an unevaluated order far down is found though the pages before it show nothing', async () => {
  await openList({
    given: ({ shopOrders: { orders } }) => {
      for (const order of orders) order.evaluated = true
      const own = orders.findIndex(({ uid }) => uid === 101)
      // The backend's last order is the top card, so of these 24 copies the first lies deepest,
      // and it alone is unevaluated. With ten orders a page, at least two pages without a match
      // come before it.
      orders.splice(own, 0, ...Array.from({ length: 24 }, (_, index) => ({ ...orders[own]!, soid: 100 + index, status: 4, evaluated: index > 0 })))
    },
  })
  await tap('待评论')
  await vi.waitFor(() => expect(cards()).toHaveLength(1))
  expect(document.querySelector('.no-data')).toBeNull()
})

test('an order is cancelled only after a yes, and the list then shows it', async () => {
  const { backend, callsOf } = await openList()
  // Part of the price came from the balance, so that the cancellation has something to give back
  // there.
  const order = Object.assign(backend.shopOrders.orders.at(-1)!, { status: 1, fromBalance: 10 })
  await tapFirst('取消订单')
  await answer('取消')
  // Saying no in the dialog must not send anything.
  expect(callsOf($api.PostPaymentBack)).toEqual([])
  await tapFirst('取消订单')
  await answer('确认')
  await vi.waitFor(() => expect(cards()[0]).toContain('已取消'))
  expect(order.status).toBe(-1)
  await vi.waitFor(() => expect($store.user_store.userInfo.balance).toBe('278.50'))
})

test('a refused cancellation shows what has become of the order', async () => {
  const { backend } = await openList()
  // The order moves on behind the page's back. Its card still offers the cancellation, which the
  // backend then refuses.
  backend.shopOrders.orders.at(-1)!.status = 2
  await tapFirst('取消订单')
  await answer('确认')
  await vi.waitFor(() => expect(cards()[0]).toContain('待配送'))
  expect(overlays.toast).toBe('订单状态已变化，无法取消')
})

test('an order is paid from its card, once, and a payment that was broken off leaves the choice open', async () => {
  const { backend, callsOf } = await openList()
  await tapFirst('立即支付')
  await page.getByRole('radio', { name: '支付宝' }).click()
  await tap('确认')
  const cashier = page.getByRole('dialog', { name: '支付宝' })
  // Closing the cashier breaks the payment off after its request went out. The choice must still
  // be open, so the next confirmation needs no new selection and sends the same request again.
  await cashier.getByRole('button', { name: '关闭' }).click()
  await tap('确认')
  await page.getByRole('button', { name: '确认支付' }).click()
  await vi.waitFor(() => expect(cards()[0]).toContain('待接单'))
  expect(callsOf($api.addLifeOrderPay)).toEqual(Array(2).fill({ soid: 9014, type: 'alipay' }))
  expect(backend.shopOrders.orders.at(-1)!.status).toBe(1)
})

test('whoever evaluates an order from its page finds it evaluated there and in the list', async () => {
  const { backend, callsOf, screen } = await openList()
  const order = backend.shopOrders.orders.findLast(({ status }) => status === 4)!
  openPage('/pages/mypage/life_order_details', { id: order.soid, title: '老街面馆' })
  await tap('去评价')
  expect(top()).toEqual(['pages/mypage/comment', { sid: '2', title: '老街面馆', soid: String(order.soid) }])

  await screen.getByRole('radiogroup', { name: '商家满意度' }).getByRole('radio', { name: '3星' }).click()
  await screen.getByRole('textbox', { name: '评价' }).fill('汤很鲜')
  // The limit is 500 characters, and three have been typed.
  await expect.element(screen.getByText('您还可以输入497个字')).toBeVisible()
  // The pictures are laid ready before the tap that asks for them.
  answerPicker(await picture(), await picture())
  await tap('添加图片')
  await expect.element(screen.getByText('2/3')).toBeVisible()

  backend.fail($api.addLifeComment, { refuse: '请文明评价' })
  await tap('发布')
  await told('请文明评价')
  await tap('发布')
  await vi.waitFor(() => expect(stack.at(-1)!.path).toBe('pages/mypage/life_order_details'))
  const [refused, sent] = callsOf($api.addLifeComment)
  // After the refusal nothing is entered anew, so equal requests show that stars, text and
  // uploaded pictures were all kept.
  expect(sent).toEqual(refused)
  expect(sent).toEqual({
    shop_level: '3',
    rider_level: 5,
    comment: '汤很鲜',
    img: expect.stringMatching(/^\/uploads\/.+,\/uploads\//) as string,
    soid: String(order.soid),
    sid: '2',
  })
  await vi.waitFor(() => expect(page.getByRole('button', { name: '去评价' }).elements()).toHaveLength(0))
  back()
  await vi.waitFor(() => expect(cards().find((text) => text!.includes('番茄鸡蛋面'))).not.toContain('去评价'))
})

test('the hub shows one kind of orders and changes to another', async () => {
  const { screen } = await launch({ as: 'resident', at: '/pages/mypage/my_order', query: { display: 'lifeOrder' } })
  await expect.element(screen.getByText('待支付')).toBeVisible()
  await tap('待配送')
  await vi.waitFor(() => expect(cards()).toHaveLength(1))
  await tap('生活订单')
  await screen.getByRole('dialog').getByRole('button', { name: '生活订单' }).click()
  // Choosing the kind that is already shown must not reset the tab: the one card waiting for
  // delivery is still alone.
  expect(cards()).toHaveLength(1)
  await tap('生活订单')
  await tap('检修订单')
  await expect.element(screen.getByRole('heading', { name: '检修订单' })).toBeVisible()
  await expect.element(screen.getByRole('button', { name: '待上门' })).toBeVisible()
})

// ---- cards of the other kinds

let shown = 0
async function showCard(kind: string, item: object) {
  // Each card gets a page name of its own by counting up, so a test can show more than one.
  await launchWith({ [`card${++shown}`]: () => (): VNode => h(LifeList as never, { item, page: kind }) })
  await expect.element(page.getByRole('button', { name: '查看订单' })).toBeVisible()
  return document.querySelector('.order')!.textContent.replace(/\s+/g, '')
}

test('the final amount of a housekeeper is agreed to before it is paid; a refusal opens no payment', async () => {
  const extra = { img: '', title: '日常保洁', attr_title: '3小时', is_area: '0' }
  const order = { id: 7, hcid: '6', status: 5, is_confirm: 0, is_realpay: 0, number: 2, total: '90', price: 30, real_price: 120, extra }
  // The text includes the payment choice although it isn't open, because textContent also reads
  // what is hidden. Whether it has opened is asked by its role at the end.
  expect(await showCard('home', order)).toBe(
    '卫生清洁3小时数量：2￥90.00确认金额查看订单待付全款￥120.00预约服务日常保洁已付预约费:￥30.00确认金额选择支付方式微信支付支付宝确认',
  )
  await tap('确认金额')
  await page.getByRole('dialog').getByRole('button', { name: '确认金额' }).click()
  // Lets the answer arrive first. Without this wait the missing payment dialog would prove
  // nothing.
  await calm()
  expect(page.getByRole('dialog', { name: '选择支付方式' }).elements()).toHaveLength(0)
})

test('a voucher for points shows its worth', async () => {
  const order = { id: 3, status: 3, is_evaluate: 0, stype: 2, number: 1, price: 200, extend: { title: '家政折扣券', type: 2, price: 85, img: [] } }
  // For a voucher of type 2 the price is a percentage: 85 means paying 85% and is written as 8.5折.
  // The 200 are the points it cost.
  expect(await showCard('exchange', order)).toBe('家政折扣券已完成8.5折折扣券家政折扣券数量：1200积分查看订单')
})
