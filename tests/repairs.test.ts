/*
 * Walks through home repairs, reports of public faults and their evaluation as a user taps them,
 * and compares the pages with the back end's own data. A test opens one page through open, whose
 * given callback prepares the back end's data. secondPhone plays whoever else acts on the same
 * order, such as staff setting a price. After a tap the tests poll for the page or text they
 * expect, since navigation and answers arrive later.
 */
import { expect, test, vi } from 'vitest'
import type { Backend } from '../backend'
import { $api } from '../src/common/api'
import { back, openPage, stack, type Query, type Route } from '../src/platform/pages'
import { storage } from '../src/platform/storage'
import type { Role } from '../backend/accounts'
import { launch } from './launch'
import { told } from './person'
import { answerPicker, picture } from './pick'
import { sent } from './rows'
import { secondPhone } from './secondPhone'

/**
 * Reads the page on top of the app's own stack at the moment of the call, so waits must call it
 * again inside waitFor.
 */
const path = () => stack.at(-1)!.path
const open = (at: Route, query?: Query, given?: (backend: Backend) => void, as: Role = 'resident') => launch({ as, at, query, given })

test('a resident chooses a repair and reserves it', async () => {
  const { screen, backend } = await open('/pages/home/home_inspection')
  await screen.getByRole('button', { name: '更换门锁' }).click()
  await expect.element(screen.getByText('220元/个')).toBeVisible()
  await screen.getByRole('button', { name: '立即预约' }).click()
  await expect.element(screen.getByRole('button', { name: '住宅地址 海棠湾3栋2单元1201室' })).toBeVisible()
  await screen.getByLabelText('描述详情').fill('锁芯转不动')
  await screen.getByRole('button', { name: '提交预约' }).click()
  await expect.element(screen.getByText('等待维修人员接单中')).toBeVisible()
  expect(backend.repairs.orders.at(-1)).toMatchObject({ uid: 101, status: 1, remark: '锁芯转不动', full: '海棠湾3栋2单元1201室' })
  // The trailing & ends the id, so that a longer id starting with the same digits can't match.
  expect(storage.get('rhServiceOrderFetailParams')).toContain(`id=${backend.repairs.orders.at(-1)!.id}&`)
  // Going back returns to the same form, which must be empty by then, or a second tap would order
  // the same repair again.
  back()
  await expect.element(screen.getByLabelText('描述详情')).toHaveValue('')
})

test('only places of the current estate can be chosen', async () => {
  // Empties estate 1 by changing the array in place, so whoever already holds the array sees the
  // change as well.
  const { screen, backend } = await open('/pages/home/inspection_reservation', { id: 102, title: '马桶维修' }, (b) =>
    b.housing.units.splice(0, 99, ...b.housing.units.filter(({ hid }) => hid !== 1)),
  )
  await expect.element(screen.getByRole('button', { name: '住宅地址 地址为空或获取失败' })).toBeVisible()
  await screen.getByRole('button', { name: '提交预约' }).click()
  await expect.element(screen.getByText('请选择正确的住宅地址。')).toBeVisible()
  // The refusal has to come from the page itself: no order request may have reached the back end.
  expect(sent(backend, $api.getMemberHousingRepairOrder)).toEqual([])
})

test('an order is priced, paid with the balance and evaluated', async () => {
  const { screen, backend } = await open('/pages/mypage/rhService_order_fetail/rhService_order_fetail', { id: 6006 }, (b) => {
    b.account.byPhone('13800000001')!.balance = '30.50'
  })
  // Keeps the order object itself, so the evaluation checked at the end is read from the same
  // record that the calls in between have changed.
  const order = backend.repairs.orders.find(({ id }) => id === 6006)!
  await expect.element(screen.getByText('面议')).toBeVisible()
  // The price starts open and is set from another phone while the page is showing. 99.995 becomes
  // 100.00, so with a balance of 30.50 the rest to pay is 69.50, and the balance ends at 0.00.
  const worker = secondPhone(backend, 'staff')
  // What is paid is what is shown, in whole cents.
  await worker($api.assignHomeTaskPrice, { id: 6006, price: 99.995 })
  await screen.getByRole('checkbox', { name: '余额抵扣' }).click()
  await expect.element(screen.getByText('￥69.50')).toBeVisible()
  await screen.getByRole('button', { name: '立即支付' }).click()
  await screen.getByRole('dialog', { name: '选择支付方式' }).getByRole('button', { name: '确认' }).click()
  await expect.element(screen.getByRole('dialog', { name: '微信支付' })).toHaveTextContent('69.50')
  await screen.getByRole('button', { name: '确认支付' }).click()
  await expect.element(screen.getByText('已支付')).toBeVisible()
  expect(backend.account.byPhone('13800000001')!.balance).toBe('0.00')

  // The work has to be reported as done before the order can be evaluated. The click below waits
  // until the button for it appears.
  await worker($api.postHomeMineComplete, { id: 6006, explain: '已修好', repair_imgs: [] })
  await screen.getByRole('button', { name: '去评价' }).click()
  await screen.getByRole('button', { name: '发布' }).click()
  await expect.element(screen.getByText('已评论')).toBeVisible()
  // Nothing was chosen before publishing, so this is what the form sends by default: five stars,
  // no words and no pictures.
  expect(order.evaluation).toEqual({ stars: 5, comment: '', imgs: [] })
})

// The confirmation dialog still comes, but no cashier follows it: the order counts as paid
// straight away and 140.50 is left of the balance.
test('a balance that covers the price pays without a channel', async () => {
  const { screen, backend } = await open('/pages/mypage/rhService_order_fetail/rhService_order_fetail', { id: 6005 })
  await screen.getByRole('checkbox', { name: '余额抵扣' }).click()
  await screen.getByRole('button', { name: '立即支付' }).click()
  await screen.getByRole('dialog', { name: '选择支付方式' }).getByRole('button', { name: '确认' }).click()
  await expect.element(screen.getByText('已支付')).toBeVisible()
  expect(backend.account.byPhone('13800000001')!.balance).toBe('140.50')
})

// The first description has nine characters and is refused. The second adds only a comma, which
// makes ten and passes, so punctuation counts.
test('a report needs its place and ten characters, and goes with its pictures', async () => {
  const { screen, backend } = await open('/pages/home/public_repair')
  const send = screen.getByRole('button', { name: '提交' })
  await expect.element(screen.getByRole('button', { name: '选择小区 海棠湾' })).toBeVisible()
  await send.click()
  await told('请您填写具体位置')
  await screen.getByLabelText('具体位置').fill('3栋楼下')
  await screen.getByLabelText('描述').fill('路灯不亮看不清楚路')
  await send.click()
  await told('请您描述基本情况,不低于10个字。')
  await screen.getByLabelText('描述').fill('路灯不亮，看不清楚路')
  // The answer for the file picker has to be ready before the tap that opens it.
  answerPicker(await picture())
  await screen.getByRole('button', { name: '添加图片' }).click()
  await expect.element(screen.getByRole('button', { name: '查看图片1' })).toBeVisible()
  await send.click()
  await told('提交成功，感谢您提供的信息，我们会尽快安排工程师进行维修。')
  // The address joins the estate's name and the typed place with a space, and the picture is kept
  // as its path below /uploads rather than as its content.
  expect(backend.repairs.reports.at(-1)).toMatchObject({ type: 1, hid: 1, address: '海棠湾 3栋楼下', img: [expect.stringMatching(/^\/uploads/)] })
})

test('staff report for their own estate', async () => {
  const { screen, backend } = await open('/pages/home/public_repair', {}, undefined, 'staff')
  await expect.element(screen.getByRole('button', { name: '选择小区 海棠湾' })).toBeVisible()
  // Staff get their estate filled in without the list of houses being asked for.
  expect(sent(backend, $api.getHouseChangeList)).toEqual([])
})

// Each row is a name, the page's query, a change to the back end and the page expected after the
// back key. An empty target means the page below. Only a list known to be empty leads to the index
// page; a failed request doesn't, and neither does an opener that passes sss.
test.each<[string, Query, ((backend: Backend) => void) | undefined, string]>([
  ['reports to evaluate', {}, undefined, ''],
  ['nothing to evaluate', {}, (b) => b.repairs.reports.splice(0), 'pages/index/index'],
  ['no answer', {}, (b) => b.fail($api.serviceNoComment, { http: 500 }), ''],
  ['the flag of its opener', { sss: 1 }, (b) => b.repairs.reports.splice(0), ''],
])('the back key leaves the home report with %s', async (_, query, given, target) => {
  const { screen } = await open('/pages/home/personal_repair', query, given)
  // Has to be read before going back, because the stack changes with it.
  const below = stack.at(-2)!.path
  await expect.element(screen.getByRole('button', { name: '选择地址 海棠湾3栋2单元1201室' })).toBeVisible()
  // This is the browser's own back key, not the app's back function, so it tests how the app
  // follows the browser's history.
  history.back()
  await vi.waitFor(() => expect(path()).toBe(target || below))
  // The browser's history follows a moment later, which must not reach into the next test.
  await vi.waitFor(() => expect(history.state > 0).toBe(stack.length > 1))
})

// Two reports wait for an evaluation. After the first the list comes back with one left, after the
// second the index page opens. The waits allow 3000 ms because the page changes only some time
// after the tap.
test('the last evaluated report leads home, one of several to the others', async () => {
  const { screen } = await open('/pages/mypage/serviceOrderComment/serviceOrderComment')
  await screen.getByRole('button', { name: '去评价' }).first().click()
  await screen.getByRole('button', { name: '发布' }).click()
  await vi.waitFor(() => expect(path()).toContain('serviceOrderComment'), 3000)
  await vi.waitFor(() => expect(screen.getByRole('button', { name: '去评价' }).elements()).toHaveLength(1))
  await screen.getByRole('button', { name: '去评价' }).click()
  await screen.getByRole('button', { name: '发布' }).click()
  await vi.waitFor(() => expect(path()).toBe('pages/index/index'), 3000)
})

test('an evaluation that was given on another phone leaves the list after the refusal', async () => {
  const { screen, backend } = await open('/pages/mypage/serviceOrderComment/serviceOrderComment')
  const evaluate = screen.getByRole('button', { name: '去评价' })
  await evaluate.first().click()
  // The same report is evaluated elsewhere while its form is open here, so publishing must be
  // refused and the list must be read again, going from two entries to one.
  await secondPhone(backend, 'resident')($api.serviceComment, { oid: stack.at(-1)!.options.oid, rider_level: 5 })
  await screen.getByRole('button', { name: '发布' }).click()
  await told('没有找到待评价的报修')
  await vi.waitFor(() => expect(path()).toContain('serviceOrderComment'), 3000)
  await vi.waitFor(() => expect(evaluate.elements()).toHaveLength(1))
})

test('an old notice of a repair doesn’t ask for a second evaluation', async () => {
  const { backend } = await open('/pages/mypage/serviceOrderComment/serviceOrderComment')
  // Picks a report of user 101 that is handled and not yet evaluated, the only kind for which the
  // first evaluation can succeed.
  const oid = backend.repairs.reports.find(({ uid, handled, evaluation }) => uid === 101 && handled && !evaluation)!.id
  await secondPhone(backend, 'resident')($api.serviceComment, { oid, rider_level: 5 })
  openPage('/pages/mypage/serviceComment/serviceComment', { oid })
  await told('您已经评价过了')
  await vi.waitFor(() => expect(path()).toContain('serviceOrderComment'))
})

// The last two entries of a row are the field's limit and a reader for what the back end has kept.
// For an order, 520 characters are typed, the field holds 500 and the same 500 must be stored, so
// a limit changed on one side only shows up here.
test.each<[string, Route, Query, string, number, (backend: Backend) => string | undefined]>([
  ['an order', '/pages/home/inspection_reservation', { id: 102 }, '提交预约', 500, ({ repairs }) => repairs.orders.at(-1)?.remark],
  ['a report', '/pages/home/personal_repair', {}, '提交', 1000, ({ repairs }) => repairs.reports.at(-1)?.explain],
])('what %s says arrives whole, since its field takes no more than the estate keeps', async (_, at, query, done, max, kept) => {
  const { screen, backend } = await open(at, query)
  await expect.element(screen.getByRole('button', { name: /海棠湾3栋2单元1201室/ })).toBeVisible()
  const field = screen.getByLabelText(/^描述/)
  await field.fill('水'.repeat(max + 20))
  await expect.element(field).toHaveValue('水'.repeat(max))
  await screen.getByRole('button', { name: done, exact: true }).click()
  await vi.waitFor(() => expect(kept(backend)).toBe('水'.repeat(max)))
})

test('a home can be chosen, also when ids come as text', async () => {
  const { screen } = await open('/pages/home/inspection_reservation', { id: 102, title: '马桶维修' }, (b) => {
    b.housing.add(101, 3, 1, '8-1-101', '', { area: 10 })
    // Runs after the new home is added, so that its id turns into text too. Object.assign gets the
    // text past the declared type of the id.
    for (const unit of b.housing.units) Object.assign(unit, { id: String(unit.id) })
  })
  await screen.getByRole('button', { name: /^住宅地址 / }).click()
  // Limits the search to the dialog, since the page behind it has an address text of its own.
  const wheels = screen.getByRole('dialog', { name: '住宅地址' })
  await wheels.getByText('海棠湾8栋1单元101室').click()
  await wheels.getByRole('button', { name: '确定' }).click()
  await expect.element(screen.getByRole('button', { name: '住宅地址 海棠湾8栋1单元101室' })).toBeVisible()
})

test('repairs and goods go to a house, and whoever has bound only the estate is led to bind one', async () => {
  const { backend, screen } = await launch({
    as: 'newcomer',
    at: '/pages/home/inspection_reservation',
    query: { id: 102 },
    given({ account, housing }) {
      account.byPhone('13800000004')!.housing = { hid: 1, name: '海棠湾' }
      // An entry of this sort stands for the estate without a house. The form doesn't offer it as
      // an address and leads to the binding page instead.
      housing.add(104, 0, 1, '0-0-0-000')
    },
  })
  await screen.getByRole('button', { name: '住宅地址 地址为空或获取失败' }).click()
  await vi.waitFor(() => expect(path()).toBe('pages/login/bind_house'))
  // The house is added while the binding page is in front, so the form below must read the homes
  // again when it comes back.
  backend.housing.add(104, 3, 1, '5-1-301')
  back()
  await expect.element(screen.getByRole('button', { name: '住宅地址 海棠湾5栋1单元301室' })).toBeVisible()
  openPage('/pages/home/integral_buy_now', { sgid: 10 })
  await expect.element(screen.getByRole('button', { name: '海棠湾5栋1单元301室', exact: true })).toBeVisible()
})
