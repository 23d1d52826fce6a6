/*
 * Follows points from the mall through an exchange to the order and its evaluation, and checks the
 * log of gains and losses. Tests seed goods and scores in the backend, act through the pages, and
 * then compare the score, stock, orders and coupons on the server. Requests that are refused, fail
 * or lose their answer are mixed in to show that a repeated tap never pays twice.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { $api, $store } from '../src/common'
import { back, openPage, stack } from '../src/platform/pages'
import { launch } from './launch'
import { hush, tap, told } from './person'

const top = () => stack.at(-1)!

test('the mall opens what is left, and its title bar turns white over the goods', async () => {
  const { screen } = await launch({
    as: 'resident',
    at: '/pages/home/integral_mall',
    // Stock may come as text or as a number, so both '0' and 0 must count as sold out, while '1'
    // can still be opened. A voucher price of 85 is a percentage and reads 8.5折.
    given: ({ points }) => {
      Object.assign(points.goods[0]!, { all_num: '0' })
      Object.assign(points.goods[1]!, { vouchers: { type: 3, price: 85 }, all_num: 0 })
      Object.assign(points.goods[2]!, { all_num: '1' })
    },
  })
  await expect.element(screen.getByText('8.5折')).toBeVisible()
  for (const soldOut of [/大米/, /家政满减券/]) {
    // Both goods give the same message, so the first one has to be cleared for the second to prove
    // anything.
    hush()
    await tap(soldOut)
    await told('商铺已兑完')
  }
  const { scroller } = top()
  const bar = () => getComputedStyle(document.querySelector('.header-nav .bar')!).backgroundColor
  // The colour changes between 20 and 21 pixels. Going to 21 first forces a change, and 20 then
  // shows that the bar also turns back, together with the signs of the status bar.
  for (const [offset, colour, signs] of [
    [21, 'rgb(255, 255, 255)', 'dark'],
    [20, 'rgba(0, 0, 0, 0)', 'light'],
  ] as const) {
    scroller!.scrollTo({ top: offset })
    await vi.waitFor(() => expect([bar(), top().statusBar]).toEqual([colour, signs]))
  }
  await tap(/土鸡蛋/)
  expect([top().path, top().options]).toEqual(['pages/home/integral_details', { sgid: '3' }])
})

test('a thing is exchanged once, goes to the chosen house, and its order leads through delivery to the evaluation', async () => {
  const { screen, backend } = await launch({ as: 'resident', at: '/pages/home/integral_details', query: { sgid: 1 } })
  await expect.element(screen.getByText('东北长粒香大米 5kg')).toBeVisible()
  await tap('提交订单')
  await tap(/海棠湾3栋/)
  await screen.getByRole('radio', { name: /云栖里/ }).click()
  await tap('确定')
  await expect.element(screen.getByRole('button', { name: '云栖里5栋1单元802室' })).toBeVisible()

  // The refusal must leave the button usable: the second tap exchanges. The third, after success,
  // only leads to the orders, which the score and the stock below confirm, as each has gone down
  // once.
  backend.fail($api.addScoreExchange, { refuse: '积分不足' })
  await tap('立即兑换')
  await told('积分不足')
  await tap('立即兑换')
  await told('兑换成功')
  await tap('立即兑换')
  await vi.waitFor(() => expect(top().path).toBe('pages/mypage/my_order'))
  expect(backend.account.byPhone('13800000001')!.score).toBe(600)
  expect(backend.points.goods[0]!.all_num).toBe(35)
  expect($store.user_store.refresh_my).toBe(true)

  // Each `advance` takes the order one step on: the first puts it on its way with somebody to
  // call, the second makes it ready to be evaluated.
  const order = backend.points.orders.at(-1)!
  expect(order.extend.full).toBe('云栖里5栋1单元802室')
  backend.points.advance(order)
  openPage('/pages/mypage/exchange_order_details', { id: order.id, title: order.extend.title })
  await expect.element(screen.getByText('您的订单正在配送中')).toBeVisible()
  await expect.element(screen.getByRole('button', { name: '联系配送员' })).toBeVisible()
  await expect.element(screen.getByRole('heading', { name: '东北长粒香大米 5kg' })).toBeVisible()
  back()

  backend.points.advance(order)
  openPage('/pages/mypage/integralComment/integralComment', { oid: order.id })
  await screen.getByRole('radio', { name: '4星' }).click()
  await tap('发布')
  await vi.waitFor(() => expect(order.is_evaluate).toBe(1))
  await vi.waitFor(() => expect(top().path).toBe('pages/mypage/my_order'))
})

test('nothing is exchanged before its details are there; a coupon needs no house and is there at once', async () => {
  const { screen, backend } = await launch({
    as: 'newcomer',
    given(backend) {
      backend.account.byPhone('13800000004')!.score = 250
      // Only the first request for the details fails. The next tap fetches them instead of
      // exchanging something the person hasn't seen, so there is no order yet.
      backend.fail($api.getScoreDetails, { http: 500 })
    },
  })
  openPage('/pages/home/integral_buy_now', { sgid: 2 })
  await told(/网络/)
  await tap('立即兑换')
  await expect.element(screen.getByText('家政满减券')).toBeVisible()
  expect(backend.points.orders.filter(({ uid }) => uid === 104)).toHaveLength(0)
  expect(screen.getByText('配送地址', { exact: true }).elements()).toHaveLength(0)

  await tap('立即兑换')
  await told('兑换成功')
  expect(backend.coupons.coupons.filter(({ uid }) => uid === 104)).toHaveLength(1)
  // The coupon cost 200 of the 250 points, once, although the button was tapped twice.
  expect(backend.account.byPhone('13800000004')!.score).toBe(50)
})

test('an exchange whose answer got lost isn’t made twice', async () => {
  const { backend } = await launch({ as: 'resident', at: '/pages/home/integral_buy_now', query: { sgid: 4 } })
  await expect.element(page.getByText('物业费折扣券')).toBeVisible()
  // Two different failures in a row: first the outcome is unknown, then the exchange is made but
  // its answer is lost. The app must find out that it went through, and the 360 points are taken
  // once, leaving 920.
  backend.fail($api.addScoreExchange, { http: 504 })
  await tap('立即兑换')
  await told(/结果未确认/)
  backend.fail($api.addScoreExchange, 'lost')
  await tap('立即兑换')
  await told('已兑换，请查看订单')
  await vi.waitFor(() => expect(top().path).toBe('pages/mypage/my_order'))
  expect(backend.account.byPhone('13800000001')!.score).toBe(1280 - 360)
})

test('the points log signs what was gained', async () => {
  await launch({
    as: 'resident',
    at: '/pages/home/integral_history',
    given({ points }) {
      // The first entry is kept as a pattern before the log is emptied, so the new ones have all
      // the other fields.
      const entry = points.log[0]!
      points.log.splice(0)
      // A gain given as text gets a plus sign, a loss keeps its minus and zero has none. The page
      // lists the last entry first, so the expected rows run from 2 to 0.
      for (const [index, score] of ['5', -100, 0].entries()) points.log.push({ ...entry, id: index, score, remark: '', msg: `第${index}条` })
    },
  })
  const rows = () => [...document.querySelectorAll('article')].map((row) => [row.querySelector('h3')!.textContent, row.querySelector('b')!.textContent])
  await vi.waitFor(() =>
    expect(rows()).toEqual([
      ['第2条', '0'],
      ['第1条', '-100'],
      ['第0条', '+5'],
    ]),
  )
})
