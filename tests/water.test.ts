/*
 * Covers paying for water, smart meters from purchase to refund, and binding a meter by its
 * barcode. The tests work the real pages and then look at both sides: what the user sees, and what
 * the backend was sent or has recorded. Many give the backend its units, balance or meters before
 * the app starts, because pages load them when they open. Replies can also be held back or emptied
 * midway, to try orders of events that a quick backend would hide.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { nextTick } from 'vue'
import type { Backend } from '../backend'
import { $ajax, $api } from '../src/common'
import { overlays } from '../src/platform/overlays'
import { back, openPage, stack, topPage } from '../src/platform/pages'
import { scan } from '../src/platform/scanner'
import { wire } from '../src/platform/wire'
import { launch } from './launch'
import { answerWithNothing, calm, hold, told } from './person'
import { pickOption, sent, valueOf } from './rows'

const resident = 101
const [shop, house] = [1, 3]

/** The resident has only these units, in this order, and this balance. */
function living(units: [type: number, hid: number, zone: string][], balance = '0.00') {
  return ({ housing, account }: Backend) => {
    // The list is emptied in place, so whatever else refers to it sees the new units too.
    housing.units.splice(0)
    for (const [type, hid, zone] of units) housing.add(resident, type, hid, zone)
    account.byPhone('13800000001')!.balance = balance
  }
}
const home = living([[house, 1, '3-2-1201']])
const user = (backend: Backend) => backend.account.byPhone('13800000001')!

test.each([
  { unit: [house, 1, '3-2-1201'], buys: ['购买数量', '3'], shown: '15.50', num: 3 },
  { unit: [shop, 1, '1-1-101'], buys: ['购买数量', '2.567'], shown: '17.34', num: 2.57 },
  { unit: [house, 1, '3-2-1201'], buys: ['购买数量', '100'], shown: '201.00', num: 56 },
  // Where water is bought for an amount, the volume is rounded, and the price follows the volume.
  { unit: [shop, 4, '1-1-106'], buys: ['购买金额', '60'], shown: '66.01', num: 11.54 },
] as const)('water for $unit costs ￥$shown, and the staff carry it out', async ({ unit, buys: [field, typed], shown, num }) => {
  // The rows are readonly through as const, so the unit is spread into a new tuple that living
  // accepts.
  const { backend, screen } = await launch({ as: 'resident', at: '/pages/charge/water_charge2', given: living([[...unit]]) })
  await screen.getByRole('textbox', { name: field }).fill(typed)
  const bar = screen.getByRole('button', { name: /立即缴费/ })
  await expect.element(bar).toHaveTextContent(`￥${shown}`)
  await bar.click()
  await expect.element(screen.getByText(`¥${shown}`, { exact: true })).toBeVisible()
  expect(sent(backend, $api.waterPay)).toMatchObject([{ num, type: 'wxchat', is_wit: '0', is_balance: 0 }])
  await screen.getByRole('button', { name: '确认支付' }).click()
  await told('支付成功!')
  expect(backend.fees.records.at(-1)).toMatchObject({ uid: resident, type: 4, tag: 2, money: shown })
})

test('without a unit, a price or a volume nothing is sent, and the late price of an earlier unit is dropped', async () => {
  const given = living([
    [house, 1, '3-2-1201'],
    [house, 2, '5-1-802'],
  ])
  const { backend, screen } = await launch({ as: 'resident', at: '/pages/charge/water_charge2', given })
  // Taken before hold is called, so that the plain function can be put back once both prices are
  // out.
  const { request } = wire
  const held = hold($api.waterPrice)
  const bar = screen.getByRole('button', { name: /立即缴费/ })
  await vi.waitFor(() => expect(held).toHaveLength(1))
  // As long as no price has come, the total stays at zero.
  await expect.element(bar).toHaveTextContent('￥0.00')
  await pickOption('住宅地址', '云栖里5栋1单元802室')
  await vi.waitFor(() => expect(held).toHaveLength(2))
  // The replies are let go in reverse order: the price of the second house comes first, and the
  // late one of the first house must not replace it.
  held[1]!()
  await vi.waitFor(() => expect(valueOf('水费单价')).toBe('￥3.20/立方'))
  held[0]!()
  wire.request = request
  await screen.getByRole('textbox', { name: '购买数量' }).fill('0')
  await bar.click()
  await told('请输入正确的购买数量')
  // Looked at again only now, after several steps, so that the late price has had time to do harm.
  expect(valueOf('水费单价')).toBe('￥3.20/立方')
  expect(sent(backend, $api.waterPay)).toEqual([])
})

test('a recharge pays for the meter that was tapped, and its water is there at once', async () => {
  const { backend, screen } = await launch({
    as: 'resident',
    at: '/pages/home/smart_water_list',
    // void drops the value of the assignment, so that the function returns nothing.
    given: (backend) => void (user(backend).balance = '100.00'),
  })
  await expect.element(screen.getByText('36.54')).toBeVisible()
  await screen.getByRole('button', { name: '去充值' }).click()
  await screen.getByRole('button', { name: '添加购买数量' }).click()
  await screen.getByRole('checkbox', { name: '余额抵扣' }).click()
  const bar = screen.getByRole('button', { name: /立即缴费/ })
  // The balance covers the whole price, so nothing is left to pay and no payment dialog has to be
  // confirmed.
  await expect.element(bar).toHaveTextContent('￥0.00')
  await bar.click()
  await told('支付成功!')
  // One tap on the add button made the volume 2, and 2 × 3.50 = 7.00 leaves 93.00 of 100.00.
  // Nothing is added on top here, unlike in the purchase for a house.
  expect(user(backend).balance).toBe('93.00')
  expect(sent(backend, $api.waterPay)).toMatchObject([{ num: 2, is_wit: '1', is_balance: 1 }])
  // The two cubic metres are added to the 36.54 shown before, without the page being opened anew.
  await expect.element(screen.getByText('38.54')).toBeVisible()
})

test('a paid page that a notice has covered closes when it is seen again', async () => {
  const given = living([[house, 1, '3-2-1201']], '100.00')
  const { screen } = await launch({ as: 'resident', at: '/pages/charge/water_charge2', given })
  await screen.getByRole('checkbox', { name: '余额抵扣' }).click()
  await vi.waitFor(() => expect(valueOf('水费单价')).toBe('￥3.50/立方'))
  // The clock still runs along with real time, so waiting for toasts works, while the delay before
  // the page closes can be skipped.
  vi.useFakeTimers({ shouldAdvanceTime: true, toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  await screen.getByRole('button', { name: /立即缴费/ }).click()
  await told('支付成功!')
  openPage('/pages/home/payment')
  // Vue gets a turn to tell the paid page that it is covered before its time runs out.
  await nextTick()
  vi.advanceTimersByTime(1500)
  // The delay has passed, yet nothing may close: going back now would take away the notice instead
  // of the paid page.
  expect(stack).toHaveLength(3)
  back()
  // One step back removes two pages, the notice and then the paid page, which closes on being
  // seen.
  await vi.waitFor(() => expect(stack).toHaveLength(1))
})

test('a recharge for a unit that is not bound pays for no other', async () => {
  const { backend, screen } = await launch({ as: 'resident', at: '/pages/charge/smart_water_charge', query: { id: 9999 } })
  // The unit from the query isn't replaced by another that the resident does have. Without a unit
  // not even a price is asked for.
  await vi.waitFor(() => expect(valueOf('住宅地址')).toBe('没有找到该住宅'))
  await screen.getByRole('button', { name: /立即缴费/ }).click()
  await told('请先选择地址再进行缴费')
  expect(sent(backend, $api.waterPrice)).toEqual([])
})

test.each([
  ['a meter', 1, 0, 'pages/home/smart_water_list'],
  ['an order for one', 0, 1, 'pages/home/smart_water_list'],
  ['neither', 0, 0, 'pages/charge/smart_charge'],
])('the way of whoever has %s', async (_, meters, orders, path) => {
  const { screen } = await launch({
    as: 'resident',
    at: '/pages/home/payment_water',
    given({ water }) {
      // splice keeps as many entries as its argument says: 1 leaves the first, 0 leaves none.
      water.meters.splice(meters)
      water.orders.splice(orders)
    },
  })
  await screen.getByRole('button', { name: /智能水表/ }).click()
  await vi.waitFor(() => expect(topPage()!.path).toBe(path))
})

test('a meter goes to the house that is shown; its refund needs a clear yes and returns the money', async () => {
  const { backend, screen } = await launch({
    as: 'resident',
    at: '/pages/charge/smart_charge',
    // The existing order is removed, so the one found at the end can only come from this purchase.
    given: ({ water }) => void water.orders.splice(0),
  })
  await screen.getByRole('button', { name: '海棠湾3栋2单元1201室' }).click()
  // Another house than the one first shown is chosen, so an order that kept the first would be
  // noticed.
  await screen.getByRole('radio', { name: /云栖里5栋1单元802室/ }).click()
  await screen.getByRole('button', { name: '确定' }).click()
  await screen.getByRole('button', { name: '立即购买' }).click()
  await screen.getByRole('button', { name: '确认' }).click()
  await screen.getByRole('button', { name: '确认支付' }).click()
  await vi.waitFor(() => expect(topPage()!.path).toBe('pages/home/smart_water_list'))
  expect(backend.water.orders).toMatchObject([{ uid: resident, full: '云栖里5栋1单元802室' }])

  const refund = screen.getByRole('button', { name: '申请退款' })
  await refund.click()
  await expect.element(screen.getByText('请问确认申请退款吗?')).toBeVisible()
  // The back key and the cancel button are both a no. The refund is requested only after the third
  // tap, with the confirm button.
  history.back()
  await vi.waitFor(() => expect(overlays.dialogs).toEqual([]))
  await refund.click()
  await screen.getByRole('button', { name: '取消' }).click()
  expect(sent(backend, $api.postSystemGoodsSmartWaterRefund)).toEqual([])
  await refund.click()
  await screen.getByRole('button', { name: '确认' }).click()
  await expect.element(refund).not.toBeInTheDocument()
  expect(user(backend).balance).toBe('536.50')
})

test('a meter that is no longer sold can’t be paid, and the user learns why', async () => {
  const { backend, screen } = await launch({ as: 'resident', at: '/pages/charge/smart_charge' })
  await expect.element(screen.getByRole('button', { name: '海棠湾3栋2单元1201室' })).toBeVisible()
  await screen.getByRole('button', { name: '立即购买' }).click()
  // Set only after the page has loaded the meter and the dialog is open, so that the question
  // asked on confirming is the one that finds nothing.
  answerWithNothing($api.getSystemGoodsGetGoods)
  await screen.getByRole('button', { name: '确认' }).click()
  await told('该商品已下架')
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument()
  expect(sent(backend, $api.postSystemGoodsSubmit)).toEqual([])
})

test('a meter is bound by its barcode, and once', async () => {
  const { backend, screen } = await launch({ as: 'resident', at: '/pages/home/smart_water_list' })
  await screen.getByRole('button', { name: '新增水表' }).click()
  const bind = screen.getByRole('button', { name: '绑定水表' })
  const number = screen.getByRole('button', { name: /扫描水表编号/ })
  const read = async (type: string, text: string) => {
    await number.click()
    // The scanner opens some time after the tap, and end can't be called before it is there.
    await vi.waitFor(() => expect(scan.value).toBeTruthy())
    scan.value!.end({ type, text })
  }
  // The kind of code is checked, not just its text: this number is accepted below as a barcode,
  // but a QR code must leave the field empty, as the next message shows.
  await read('QR_CODE', '202103080618')
  await told('水表为条形码，请重新扫码。')
  await bind.click()
  await told('请输入正确的水表编号后进行提交')

  // Where no camera reads codes, the number is typed.
  await number.click()
  await screen.getByRole('textbox', { name: '编码' }).fill('202103080617')
  await screen.getByRole('button', { name: '确定' }).click()
  // The number is checked before the address, and only with both does the backend get to say that
  // this meter is taken.
  await bind.click()
  await told('请选择正确的住宅地址后进行提交')
  await pickOption('住宅选择', '云栖里5栋1单元802室')
  await bind.click()
  await told('该水表已被绑定')

  await read('CODE_128', '202103080618')
  await bind.click()
  await expect.element(screen.getByText('水表编号202103080618')).toBeVisible()
  // A successful binding closes its own page and leads back to the list.
  await vi.waitFor(() => expect(stack).toHaveLength(2))
  expect(backend.water.meters).toHaveLength(2)
})

test('the form for merchants stays below the records, and can pay again', async () => {
  const { backend, screen } = await launch({ as: 'resident', at: '/pages/charge/water_charge', given: home })
  const volume = screen.getByRole('textbox', { name: '购买数量' })
  await screen.getByRole('textbox', { name: '缴费姓名' }).fill('陈记')
  // This form sells whole cubic metres and at most 30 to a house: 45 becomes 30 × 3.50 + 5.00 =
  // 110.00, and 2.5 becomes 3, which gives 15.50.
  for (const [typed, total] of [
    ['45', '110.00元'],
    ['2.5', '15.50元'],
  ] as const) {
    await volume.fill(typed)
    await vi.waitFor(() => expect(valueOf('总计')).toBe(total))
  }
  // The second round uses the same form after coming back from the records, so a payment must not
  // leave it locked or closed.
  for (const times of [1, 2]) {
    await screen.getByRole('button', { name: '立即缴费' }).click()
    await screen.getByRole('button', { name: '确认' }).click()
    await screen.getByRole('button', { name: '确认支付' }).click()
    await vi.waitFor(() => expect(topPage()!.path).toBe('pages/home/pay_history'))
    expect(sent(backend, $api.waterPay)).toHaveLength(times)
    await calm()
    history.back()
    await vi.waitFor(() => expect(topPage()!.path).toBe('pages/charge/water_charge'))
  }
  expect(sent(backend, $api.waterPay)[0]).toMatchObject({ num: 3, type: 'wxpay', is_wit: 0 })
  // The name typed into the form belongs to the payment and must not replace the nickname of the
  // account.
  expect(user(backend).nickname).toBe('林晓月')
})

test('the form for merchants takes a shop without a house, and asks again for units that did not come', async () => {
  const given = (backend: Backend) => {
    living([[shop, 1, '1-1-101']])(backend)
    // Only the first request for the units fails. The button that reports the missing address asks
    // again, and then the shop appears.
    backend.fail($api.houseBindList, { http: 500 })
  }
  const { screen } = await launch({ as: 'resident', at: '/pages/charge/water_charge', given })
  await screen.getByRole('button', { name: '未获取到地址' }).click()
  await expect.element(screen.getByRole('button', { name: '海棠湾 1-1-101' })).toBeVisible()
  await screen.getByRole('button', { name: '立即缴费' }).click()
  await expect.element(screen.getByRole('button', { name: '确认' })).toBeVisible()
})

test('nobody pays, refunds or binds for somebody else', async () => {
  const { backend } = await launch({ as: 'merchant' })
  // The unit belongs to the resident while the merchant is signed in, so its id is real and only
  // the owner is wrong.
  const { id } = backend.housing.ofUser(resident, house)[0]!
  const ask = (url: string, data: object) => $ajax({ url, method: 'POST', data: { ...data } })
  await expect(ask($api.waterPay, { uhid: id, num: 1, type: 'wxpay', is_wit: 0 })).rejects.toBeTruthy()
  await expect(ask($api.postUserWaterBind, { uhid: id, number: '202103080619' })).rejects.toBeTruthy()
  await expect(ask($api.postSystemGoodsSmartWaterRefund, { id: 1 })).rejects.toBeTruthy()
  // The refused refund must leave the order where it was.
  expect(backend.water.orders).toHaveLength(1)
})

test('where the browser reads codes the camera does it, and rests afterwards', async () => {
  const canvas = document.createElement('canvas')
  const picture = canvas.getContext('2d')!
  const stream = canvas.captureStream()
  // A canvas stream yields a new frame only when something is drawn, so the drawing is repeated to
  // keep the film going.
  const film = setInterval(() => picture.fillRect(0, 0, 9, 9), 20)
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockResolvedValue(stream)
  let looks = 0
  vi.stubGlobal(
    'BarcodeDetector',
    class {
      static getSupportedFormats = async () => ['code_128', 'qr_code']
      /**
       * The first look finds nothing, so the scanner has to keep looking until a code turns up.
       */
      detect = async () => (++looks < 2 ? [] : [{ format: 'code_128', rawValue: '202103080619' }])
    },
  )
  onTestFinished(() => {
    clearInterval(film)
    vi.unstubAllGlobals()
    vi.restoreAllMocks()
  })
  const { screen } = await launch({ as: 'resident', at: '/pages/home/smart_water_add' })
  await screen.getByRole('button', { name: /扫描水表编号/ }).click()
  await expect.element(screen.getByRole('button', { name: '扫描水表编号 202103080619' })).toBeVisible()
  // A track that has ended means the camera was let go, not merely hidden.
  await vi.waitFor(() => expect(stream.getTracks().map(({ readyState }) => readyState)).toEqual(['ended']))
})
