/*
 * Checks how `payType` takes an order through the cashier and how its promise ends in each case.
 * `start` signs in the resident and has the backend create an order whose `onPaid` is a spy, so
 * tests can compare what the app believes with what the server settled. The promise resolves when
 * the order is paid, rejects with `Quiet` when the person leaves it unpaid, and rejects with
 * `isUnknown` when nobody can tell. Several tests replace `wire.request` to lose or delay answers
 * between the two sides.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import type { PayOrder } from '../backend/areas/payments'
import { Refusal } from '../backend/refusal'
import { $store } from '../src/common'
import { payType } from '../src/estate/pay'
import { Quiet } from '../src/common/quiet'
import { payment, type Channel } from '../src/platform/cashier'
import { overlays } from '../src/platform/overlays'
import { openPage, topPage } from '../src/platform/pages'
import { wire } from '../src/platform/wire'
import { launch } from './launch'
import { pause } from './person'

/** A resident with an order to pay, and how often it was settled. */
async function start(order: Partial<PayOrder> = {}) {
  const app = await launch({ as: 'resident' })
  // Wraps the callback of the order if there is one, so calls are counted while its behaviour,
  // such as throwing, remains.
  const onPaid = vi.fn(order.onPaid)
  const user = app.backend.account.byPhone('13800000001')!
  const { createOrder } = app.backend.payments
  // `onPaid` comes after the spread on purpose; the other way round the order's own callback would
  // replace the spy.
  return { ...app, onPaid, data: createOrder({ user, amount: 128.5, subject: '住宅物业费', channel: 'wechat', ...order, onPaid }) }
}

// Orders and `payType` name the channel differently: an order for 'wxchat' is paid through
// 'wxpay'.
test.each([
  ['alipay', 'alipay', '支付宝'],
  ['wxchat', 'wxpay', '微信支付'],
] as const)('an order for %s is paid before the app hears of it', async (named, channel, title) => {
  const { screen, data, onPaid } = await start({ channel: named })
  // The calls are counted at the moment the promise resolves. A count of 1 shows that the server
  // had settled the order before the app was told.
  const paid = payType(channel, data).then(() => onPaid.mock.calls.length)
  const sheet = screen.getByRole('dialog', { name: title })
  await expect.element(sheet.getByText('住宅物业费')).toBeVisible()
  await expect.element(sheet.getByText('¥128.50')).toBeVisible()
  await sheet.getByRole('button', { name: '确认支付' }).click()
  expect(await paid).toBe(1)
  await expect.element(sheet).not.toBeInTheDocument()
  await vi.waitFor(() => expect($store.actChange).toBe(2))
})

test('going back from the channel pays nothing and needs no catching', async () => {
  const { screen, data, onPaid } = await start()
  // The expectation is attached before the click, so the rejection already has a handler when it
  // comes.
  const cancelled = expect(payType('wxpay', data)).rejects.toBeInstanceOf(Quiet)
  await screen.getByRole('button', { name: '关闭' }).click()
  await cancelled
  expect(onPaid).not.toHaveBeenCalled()
  expect($store.actChange).toBe(0)
})

test('the back key closes the cashier also above a page that a notification has opened meanwhile', async () => {
  const { screen, data } = await start()
  const cancelled = expect(payType('wxpay', data)).rejects.toBeInstanceOf(Quiet)
  await expect.element(screen.getByRole('button', { name: '确认支付' })).toBeEnabled()
  // The page opens above the cashier in the history, yet going back must close the cashier and
  // leave this page in front.
  openPage('/pages/home/payment')
  history.back()
  await cancelled
  expect(topPage()?.path).toBe('pages/home/payment')
})

test.each([
  ['tries again', '确认支付'],
  ['gives up', '关闭'],
])('whoever %s after the answer got lost has paid, and once', async (_, next) => {
  const { backend, screen, data, onPaid } = await start()
  // The server settles the order, but its answer never arrives. Both ways on must therefore
  // resolve: trying again may not settle a second time, and closing may not report the order as
  // unpaid.
  backend.fail('/cashier/', 'lost')
  const paid = payType('wxpay', data)
  await screen.getByRole('button', { name: '确认支付' }).click()
  await expect.element(screen.getByRole('alert')).toHaveTextContent('网络异常，请稍后重试')
  await screen.getByRole('button', { name: next }).click()
  await paid
  expect(onPaid).toHaveBeenCalledOnce()
})

test('whoever gives up while nobody can say whether it is paid leaves an open end', async () => {
  const { screen, data } = await start()
  const unknown = expect(payType('wxpay', data)).rejects.toMatchObject({ isUnknown: true })
  const pay = screen.getByRole('button', { name: '确认支付' })
  await expect.element(pay).toBeEnabled()
  // From here every request fails, including any question about the state of the order, so neither
  // paid nor unpaid can be claimed. The button has to be enabled first, as the cashier needs the
  // network until then.
  wire.request = () => Promise.reject(new Error('no network'))
  await pay.click()
  await expect.element(screen.getByRole('alert')).toBeVisible()
  await screen.getByRole('button', { name: '关闭' }).click()
  await unknown
})

test('a late answer about one order says nothing of the next', async () => {
  const { screen, data, backend } = await start()
  const { request } = wire
  let release = () => {}
  const held = new Promise<void>((resolve) => (release = resolve))
  // Requests of the first order wait here until `release` is called, long after its cashier was
  // closed.
  wire.request = async (options) => {
    await held
    return request(options)
  }
  const first = expect(payType('wxpay', data)).rejects.toBeInstanceOf(Quiet)
  await screen.getByRole('button', { name: '关闭' }).click()
  await first
  // The second order gets the real function back, while the first one's request is still waiting
  // in the replaced one.
  wire.request = request
  const user = backend.account.byPhone('13800000001')!
  // This payment is left open, since only what its cashier shows is of interest; nothing awaits
  // the promise.
  void payType('wxpay', backend.payments.createOrder({ user, amount: 9, subject: '水费', channel: 'wxpay', onPaid: () => {} }))
  await expect.element(screen.getByText('¥9.00')).toBeVisible()
  release()
  // Gives the released answer time to arrive. If it were taken for the current order, the cashier
  // would close or change.
  await pause(20)
  await expect.element(screen.getByText('¥9.00')).toBeVisible()
})

test('an order that the server takes back stays unpaid', async () => {
  const { screen, data } = await start({
    // Settling fails on the server, as for a bill paid elsewhere in the meantime. The reason
    // appears in the cashier, and closing it then counts as an ordinary cancellation.
    onPaid() {
      throw new Refusal('该账单已缴清')
    },
  })
  const unpaid = expect(payType('wxpay', data)).rejects.toBeInstanceOf(Quiet)
  await screen.getByRole('button', { name: '确认支付' }).click()
  await expect.element(screen.getByRole('alert')).toHaveTextContent('该账单已缴清')
  await screen.getByRole('button', { name: '关闭' }).click()
  await unpaid
})

test('what the balance has covered opens no channel', async () => {
  // With nothing left to pay, the order is settled on creation and 'balance' takes the place of
  // payment data. `payType` accepts that before it looks at the channel, so even an unknown one
  // succeeds.
  const { data, onPaid } = await start({ amount: 0 })
  expect(data).toBe('balance')
  expect(onPaid).toHaveBeenCalledOnce()
  expect(await payType('whatever' as Channel, data)).toEqual({ msg: '支付成功!' })
  expect($store.actChange).toBe(0)
})

test('a channel that isn’t connected takes no money, and says so', async () => {
  const { data, onPaid } = await start()
  vi.stubEnv('VITE_STAND_INS', '')
  // Registered before the expectations, so the environment is restored even if one of them fails.
  onTestFinished(() => void vi.unstubAllEnvs())
  await expect(payType('wxpay', data)).rejects.toMatchObject({ msg: '该支付方式暂未开通', isUnknown: false })
  expect(overlays.toast).toBe('该支付方式暂未开通')
  expect(onPaid).not.toHaveBeenCalled()
})

// 'wechat' is a name for orders, not for `payType`. For 'wxpay' the data must be an object, so
// null, an array and a string are refused; for 'alipay' it must be a string that isn't empty.
test.each([
  ['wechat', { sign: 'x' }, '错误的支付方式'],
  ['wxpay', null, '错误的支付信息'],
  ['wxpay', [], '错误的支付信息'],
  ['wxpay', 'sign=x', '错误的支付信息'],
  ['alipay', '', '错误的支付信息'],
  ['alipay', { sign: 'x' }, '错误的支付信息'],
])('%s gets no %j', async (channel, data, msg) => {
  await launch({ as: 'resident' })
  await expect(payType(channel as Channel, data)).rejects.toMatchObject({ msg })
  // Bad input is turned away before the cashier gets a payment to show.
  expect(payment.value).toBeNull()
})
