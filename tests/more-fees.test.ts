/*
 * Follows the payment of storage rooms, heating and garages from the form to the balance and end
 * dates that the backend keeps. Choosing months or a unit asks the backend for a priced order, and
 * the pay button then pays the order that belongs to the latest choice. The tests read the price
 * on the screen and compare it with the requests sent and the records changed. Records are altered
 * in `given`, before the page asks for anything, while `fail` and `hold` act on the requests that
 * follow them.
 */
import { expect, test, vi } from 'vitest'
import type { Backend } from '../backend'
import { $api, $store } from '../src/common'
import { overlays } from '../src/platform/overlays'
import { canGoBack, topPage } from '../src/platform/pages'
import { wire } from '../src/platform/wire'
import { launch } from './launch'
import { hold, told } from './person'
import { pickOption, row, sent, valueOf } from './rows'

const resident = 101
/**
 * Looked up at each call, so a balance read inside `waitFor` is the current one.
 */
const user = (backend: Backend) => backend.account.byPhone('13800000001')!

// ---- storage rooms

test('a storage room is bound, paid and removed', async () => {
  const { backend, screen } = await launch({ as: 'resident', at: '/pages/home/storageRoom' })
  await screen.getByRole('button', { name: '新增储藏间' }).click()
  const save = screen.getByRole('button', { name: '保存' })
  const number = screen.getByRole('textbox', { name: '储藏间编号' })
  // The estate is filled in without typing. Once it has come, the number is the only thing left
  // for the form to refuse.
  await vi.waitFor(() => expect(valueOf('所在小区')).toBe('云栖里'))
  await number.fill('C')
  await save.click()
  await told('对不起,请输入储藏间编号后提交。')
  await number.fill('C-033')
  await save.click()
  const card = screen.getByRole('article').filter({ hasText: 'C-033' })
  await expect.element(card).toBeVisible()

  await vi.waitFor(() => expect(topPage()!.path).toBe('pages/home/storageRoom'))
  await card.getByRole('button', { name: '立即缴费' }).click()
  // The name must begin with the price, which tells this button from the one on the card with the
  // same words.
  const bar = screen.getByRole('button', { name: /^￥.*立即缴费/ })
  const balance = screen.getByRole('checkbox', { name: '余额抵扣' })
  // 72.00 is three times the 24.00 of a single month, and the balance covers either in full.
  await expect.element(bar).toHaveTextContent('￥72.00')
  await balance.click()
  await expect.element(bar).toHaveTextContent('￥0.00')
  // Another price starts without the balance.
  await pickOption('缴费月数', '一个月')
  await expect.element(bar).toHaveTextContent('￥24.00')
  await expect.element(balance).toHaveAttribute('aria-checked', 'false')
  await balance.click()
  await bar.click()
  // The resident starts with 268.50; the 24.00 for one month leaves 244.50.
  await vi.waitFor(() => expect(user(backend).balance).toBe('244.50'))
  expect(sent(backend, $api.addPay)).toMatchObject([{ type: 'wxchat' }])
  // Read after the payment, so the card has to show the new end date that the backend holds.
  const [room] = backend.housing.at(4, 2, 'C-033')
  await expect.element(card).toHaveTextContent(room!.area!.end_at)

  await vi.waitFor(() => expect(topPage()!.path).toBe('pages/home/storageRoom'))
  const remove = card.getByRole('button', { name: /删除/ })
  await remove.click()
  await expect.element(screen.getByText('请问是否确认要删除该储藏间')).toBeVisible()
  // Going back closes the dialog and counts as a no: the room must still be there afterwards.
  history.back()
  await vi.waitFor(() => expect(overlays.dialogs).toEqual([]))
  expect(backend.housing.at(4, 2, 'C-033')).toHaveLength(1)
  await remove.click()
  await screen.getByRole('button', { name: '确认' }).click()
  await expect.element(card).not.toBeInTheDocument()
  expect(backend.housing.at(4, 2, 'C-033')).toEqual([])
})

// Each query gives one of the two things needed: a room without its estate, then an estate without
// its room. Either way the page must stop before asking for a price.
test.each([
  [{ zone: 'C-032' }, '没有获取到小区编号，请重新打开本页面获取。'],
  [{ hid: 2 }, '没有获取到储藏间编号，请重新打开本页面获取。'],
])('a storage room that only %o names has no price', async (query, words) => {
  const { backend } = await launch({ as: 'resident', at: '/pages/home/storeroom_payment', query })
  await told(words)
  expect(sent(backend, $api.getSubmit)).toEqual([])
})

// ---- heating

/** The shop's heating is paid up to this day; the season ends with March. */
async function openHeating(heating_end_at: string) {
  const app = await launch({
    as: 'resident',
    at: '/pages/charge/heating_charge',
    // Changes the record in place before the page loads; `void` drops the value of the assignment.
    given: ({ housing }) => void (housing.at(1, 4, '1-1-106')[0]!.area!.heating_end_at = heating_end_at),
  })
  await app.screen.getByRole('button', { name: '立即缴费' }).click()
  const bar = app.screen.getByRole('button', { name: /^￥.*立即缴费/ })
  await expect.element(bar).toHaveTextContent('￥364.00')
  // `area` is the backend's own record, so tests can watch a payment change it.
  return { ...app, bar, area: app.backend.housing.at(1, 4, '1-1-106')[0]!.area! }
}

test('more months than the season has left start over with one, once', async () => {
  // With January paid, February and March remain, so three months are one too many.
  const { backend, screen, bar, area } = await openHeating('2027-01-31')
  await pickOption('缴费月数', '三个月')
  await told('所缴月份大于剩余可缴月份，请重新选择。')
  // Both are read at once, before the new order comes: the choice is back at one month, and the
  // remark holds the notice until the period replaces it.
  expect([valueOf('缴费月数'), valueOf('账单备注')]).toEqual(['一个月', '仅能缴纳剩下月份'])
  await vi.waitFor(() => expect(valueOf('账单备注')).toBe('2027-02-01至2027-02-28'))
  // One for the opening, one for the refused three months, and a single one for the fresh start. A
  // reset that fired twice would show up here as a fourth.
  expect(sent(backend, $api.postGetPaymentInfo).map(({ month_num }) => month_num)).toEqual([1, 3, 1])

  await screen.getByRole('checkbox', { name: '余额抵扣' }).click()
  // 364.00 less the balance of 268.50 leaves 95.50, with the full price beside it.
  await expect.element(bar).toHaveTextContent('￥95.50￥364.00')
  // Whoever goes back from the channel pays the same order later.
  await bar.click()
  await screen.getByRole('button', { name: '关闭' }).click()
  await bar.click()
  await screen.getByRole('button', { name: '确认支付' }).click()
  // The fourth request came with the balance. Closing the channel and paying again adds none,
  // though it sends `addPay` twice.
  expect(sent(backend, $api.postGetPaymentInfo)).toHaveLength(4)
  await vi.waitFor(() => expect([area.heating_end_at, user(backend).balance]).toEqual(['2027-02-28', '0.00']))
  // Heating has an end date of its own, and paying for it must leave the other one alone.
  expect(area.end_at).toBe('2025-12-31')
  expect(sent(backend, $api.addPay)).toMatchObject([{ type: 'wechat' }, { type: 'wechat' }])
  await expect.element(screen.getByRole('article').getByText('2027-02-28')).toBeVisible()
})

test('the late order of an earlier choice is never paid', async () => {
  const { backend, screen, bar } = await openHeating('2026-03-31')
  // `hold` steps in at `wire.request`, so the original is kept here and put back before the
  // payment, which must go through.
  const { request } = wire
  const held = hold($api.postGetPaymentInfo)
  await pickOption('缴费月数', '五个月')
  await pickOption('缴费月数', '两个月')
  await vi.waitFor(() => expect(held).toHaveLength(2))
  // The replies are let go in reverse: two months first, at 2 × 364.00, then the late one for five
  // months, which must change nothing.
  held[1]!()
  await expect.element(bar).toHaveTextContent('￥728.00')
  held[0]!()
  wire.request = request
  await bar.click()
  await expect.element(screen.getByText('¥728.00')).toBeVisible()
  // The price alone could be right while the id is that of the late order, so the order is found
  // by the id that was paid.
  const paid = sent(backend, $api.addPay)[0]!.id
  expect(backend.fees.orders.find(({ id }) => id === paid)).toMatchObject({ months: 2 })
})

// ---- the form that a notice opens for garages

test('a garage is paid as the older discount shows it', async () => {
  const { backend, screen } = await launch({
    as: 'resident',
    at: '/pages/charge/car_charge2',
    // A discount of 90 leaves nine tenths: 132.00 becomes 118.80.
    given: ({ discounts }) => void (discounts.table.property_fee = { data: { property_fee: 90 } }),
  })
  await $store.dispatch('get_payment_discount')
  const pay = screen.getByRole('button', { name: '立即缴费' })
  await pay.click()
  await told('请选择所属小区和月份进行缴费')
  await pickOption('缴纳月数', '2月')
  // Months without a garage are not enough to ask for an order.
  expect(sent(backend, $api.postGetPaymentInfo)).toEqual([])
  backend.fail($api.postGetPaymentInfo, { refuse: '系统繁忙' })
  await pickOption('车库编号', 'B1-086')
  await told('系统繁忙')
  // As the first order was refused, this tap asks for one again instead of paying. Only the next
  // tap goes on to the confirmation.
  await pay.click()
  await vi.waitFor(() => expect(row('物业金额')!.textContent).toMatch(/￥118.80 ?￥132.00/))
  await pay.click()
  await screen.getByRole('button', { name: '确认' }).click()
  await expect.element(screen.getByText('¥118.80')).toBeVisible()
})

test('whoever has no garage is sent to bind one, and only when that is certain', async () => {
  const given = ({ housing }: Backend) => {
    // Takes the resident's garages out of the backend's own array, so the second launch gets a
    // list that is truly empty.
    for (const unit of housing.ofUser(resident, 2)) housing.units.splice(housing.units.indexOf(unit), 1)
  }
  const { screen } = await launch({
    as: 'resident',
    at: '/pages/charge/car_charge2',
    // Two refusals: one for the opening and one for the tap on the wheels. The button's request is
    // the third and succeeds.
    given: (backend) => backend.fail($api.carportList, { refuse: '系统繁忙' }, 2),
  })
  await told('系统繁忙')
  // A refused list says nothing about whether there are garages, so the page must stay.
  expect(topPage()!.path).toBe('pages/charge/car_charge2')
  // A tap on the wheels asks again, and so does one on the button.
  await screen.getByRole('button', { name: /^车库编号/ }).click()
  await told('系统繁忙')
  await screen.getByRole('button', { name: '立即缴费' }).click()
  await vi.waitFor(() => expect($store.user_store.all_car_addr_list).not.toEqual([]))
  await pickOption('车库编号', 'B1-086')

  await launch({ as: 'resident', at: '/pages/charge/car_charge2', given })
  await vi.waitFor(() => expect(topPage()).toMatchObject({ path: 'pages/mypage/car_index', options: { current: '1' } }))
  // The page for binding must leave a way back.
  expect(canGoBack()).toBe(true)
})
