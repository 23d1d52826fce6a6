/*
 * Drives the pages of the staff in the browser, against a backend that a test can inspect, change
 * and disturb. A test starts the app as one role, usually opens the task list through openTasks,
 * and lets colleagues or residents act through secondPhone, without a screen of their own. The
 * outcome is checked twice where it matters: on the screen, and in the requests that sent finds at
 * the backend. Lost, late and refused answers are brought about with fail and hold, which have to
 * be set up before the tap they are meant for.
 */
import { expect, test, vi } from 'vitest'
import { $api } from '../src/common/api'
import { back, openPage, relaunch, stack, topPage } from '../src/platform/pages'
import { gridOf } from '../src/pages/staff_page/functions'
import { greeting } from '../src/pages/staff_page/greeting'
import { waterAddress } from '../src/pages/staff_page/tasks/water'
import { $store } from '../src/store'
import type { Backend } from '../backend'
import type { Role } from '../backend/accounts'
import { launch } from './launch'
import { answerWithNothing, calm, fill, hold, hush, pause, said, tap, told } from './person'
import { answerPicker, holdUploads, picture } from './pick'
import { sent } from './rows'
import { secondPhone } from './secondPhone'

const shell = '/pages/staff_page/index'

async function openTasks(as: Role, type?: typeof $store.footer_store.order_type, given?: (backend: Backend) => void) {
  const app = await launch({ as, given })
  // The store is set after the launch and before the shell opens, so the shell finds the tab and
  // the kind of tasks already chosen.
  Object.assign($store.footer_store, { now_page_index: 1, order_type: type ?? '' })
  openPage(shell)
  return app
}
/**
 * A locator and no list: it is looked up at each use, so it follows cards that come, move and go.
 */
const tasks = (app: Awaited<ReturnType<typeof launch>>) => app.screen.getByRole('article')

// ---- the shell

test.each([
  [{ oid: 10, job: 5 }, '100 101 102 103 104 105 107 200 202 204 205 207 208 211', '上班打卡'],
  [{ oid: 7, job: 3 }, '100 107 200 201 203 204 209', '打卡设置'],
  [{ oid: 4, job: 4 }, '100 101 102 103 104 105 107 200 201 202 203 204 209 210', '上班打卡'],
  [{ oid: 11, job: 5 }, '100 101 102 103 104 105 107 200 202 204 206', '上班打卡'],
])('the work of %o', (post, codes, first) => {
  const grid = gridOf(post)
  // Object.keys gives whole-number keys in ascending order, however they were added. This compares
  // which codes a post has, and says nothing about their arrangement.
  expect(Object.keys(grid).join(' ')).toBe(codes)
  expect(grid[100]!.name).toBe(first)
})

test('the greeting follows the hour', () => {
  // The samples pin three limits exactly: between 5 and 6, between 8 and 9, and between 21 and 22.
  // The others may lie anywhere between two neighbours, as the one between 9 and 13.
  expect([5, 6, 8, 9, 13, 16, 18, 21, 22].map((hour) => greeting('小周', hour))).toEqual([
    '小周,起这么早干啥呢？',
    '早上好！小周',
    '早上好！小周',
    '上午好！小周',
    '中午好！小周',
    '下午好！小周',
    '傍晚好！小周',
    '晚上好！小周',
    '小周辛苦了,早点休息！',
  ])
})

test('a member of staff finds the work of their post, and the way home', async () => {
  const { screen, backend } = await launch({ as: 'manager' })
  // A tab left over from before: opening the shell has to turn this 4 into 0, which is checked
  // below.
  $store.footer_store.now_page_index = 4
  openPage(shell)
  await expect.element(screen.getByRole('button', { name: '处理审批 1' })).toBeVisible()
  expect($store.footer_store.now_page_index).toBe(0)

  // Somebody else decides on approvals by now.
  const user = backend.account.signIn('13800000273')
  // Changes the post on the phone alone, while the page stays open. The refusal that follows shows
  // that the post is looked up at the tap and not remembered from the opening. The true user is
  // put back afterwards for the way home.
  localStorage.setItem('userInfo', JSON.stringify({ ...user, job: 5 }))
  await screen.getByRole('button', { name: '员工报告' }).click()
  await expect.element(screen.getByText('该功能仅限于部长及以上人员使用')).toBeVisible()
  localStorage.setItem('userInfo', JSON.stringify(user))

  await screen.getByRole('button', { name: '我的', exact: true }).click()
  await screen.getByRole('button', { name: '我的住宅' }).click()
  await screen.getByRole('button', { name: '确认' }).click()
  // The home page has to be the only one on the stack, so that no step back leads into the staff
  // pages again.
  await vi.waitFor(() => expect(stack.map(({ path }) => path)).toEqual(['pages/index/index']))
  await expect.element(screen.getByRole('button', { name: '物业缴费' })).toBeVisible()
})

test('the choice of task kinds closes when the user goes on to something else', async () => {
  const { screen } = await launch({ as: 'repairer' })
  $store.footer_store.now_page_index = 3
  openPage(shell)
  await screen.getByRole('button', { name: '任务', exact: true }).click()
  await expect.element(screen.getByRole('button', { name: '公共报修' })).toBeVisible()
  await screen.getByRole('button', { name: '工资条' }).click()
  await expect.element(screen.getByRole('button', { name: '公共报修' })).not.toBeInTheDocument()
})

test('a friend request marks the messages of a resident, and not those of the staff, who can’t read it there', async () => {
  const { screen } = await launch({ as: 'repairer', at: '/pages/index/index' })
  const mark = screen.getByRole('img', { name: '有新消息' })
  $store.footer_store.new_friends = true
  await expect.element(mark).toBeVisible()
  relaunch(shell)
  // The shell has to be drawn first. The check after this looks once without waiting, and would
  // pass on a screen that is still empty.
  await expect.element(screen.getByRole('button', { name: '任务', exact: true })).toBeVisible()
  expect(mark.query()).toBeNull()
})

// ---- tasks

test.each([
  { as: 'repairer', type: 'public', rival: 'staff', grabbed: { url: $api.addRepair, key: 'id' }, finish: '确认完成', done: $api.addRepairFinished },
  {
    as: 'courier',
    type: 'life',
    rival: 'courierHead',
    grabbed: { url: $api.addLifeOrderApply, key: 'soid' },
    finish: '确认送达',
    done: $api.addLifeOrderApplyFinish,
  },
  { as: 'courier', type: '', rival: 'courierHead', grabbed: { url: $api.addScoreOrderApply, key: 'id' }, finish: '确认送达', done: $api.addScoreOrderFinish },
  { as: 'cleaner', type: '', rival: 'housekeepingHead', grabbed: { url: $api.addHomeApply, key: 'id' }, finish: '确认完成', done: $api.addHomeOrderFinish },
  { as: 'waterman', type: '', rival: undefined, grabbed: { url: $api.postWaterQd, key: 'id' }, finish: '点击完成', done: $api.postWater },
] as const)('$as takes an order of the kind "$type" and carries it out; nobody else can take it', async ({ as, type, rival, grabbed, finish, done }) => {
  const app = await openTasks(as, type)
  const { screen, backend } = app
  const grab = screen.getByRole('button', { name: '抢单', exact: true })
  await expect.element(grab.first()).toBeVisible()
  // Counted before the tap, since the list has to become shorter by exactly one, whatever the
  // backend started with.
  const waiting = grab.elements().length
  await grab.first().click()
  await expect.element(screen.getByText('抢单成功')).toBeVisible()
  await vi.waitFor(() => expect(grab.elements()).toHaveLength(waiting - 1), 4000)

  // Takes the id out of the first request under the name that this kind uses: soid for an order of
  // the kind life, id for the others.
  const { [grabbed.key]: key } = sent(backend, grabbed.url)[0]!
  // A colleague asks for the very same order and is refused by the server, not just by a missing
  // button. The waterman's case has no rival, so this step falls away there.
  if (rival) expect(await secondPhone(backend, rival)(grabbed.url, { [grabbed.key]: key })).toMatchObject({ status: 400, message: '该订单已被接走' })

  await screen.getByRole('button', { name: '我的任务' }).click()
  const end = screen.getByRole('button', { name: finish }).first()
  await end.click()
  // toEqual allows no further request and no further field. The finishing request names the order
  // as id even where taking it said soid.
  await vi.waitFor(() => expect(sent(backend, done)).toEqual([{ id: key, timestamp: expect.anything() }]))
  // Some kinds write the finished state and others show it as a picture, so either will do.
  await expect
    .element(
      screen
        .getByText(/^已(完成|送达)$/)
        .or(screen.getByRole('img', { name: '已完成' }))
        .first(),
    )
    .toBeVisible()
})

test('what the worker does shows on the resident’s phone at once', async () => {
  const { screen, backend } = await launch({ as: 'resident', at: '/pages/mypage/rhService_order_fetail/rhService_order_fetail', query: { id: 6007 } })
  await expect.element(screen.getByText('等待维修人员接单中')).toBeVisible()
  const worker = secondPhone(backend, 'repairer')
  // The worker acts on the server alone and the resident's page isn't touched, so the new state
  // has to reach it by itself.
  await worker($api.postHomeTaskById, { id: 6007 })
  await expect.element(screen.getByText('维修人员已接单', { exact: true })).toBeVisible()
  await worker($api.assignHomeTaskPrice, { id: 6007, price: 45 })
  await expect.element(screen.getByRole('button', { name: '立即支付' })).toBeVisible()
  // Somebody other than the worker who took the order tries to cancel it, and the server has to
  // refuse.
  expect(await secondPhone(backend, 'staff')($api.postHomeMineCancel, { id: 6007, explain: '不修了' })).toMatchObject({ status: 400 })
})

test('a head gives an order to one of the workers, who hears of it', async () => {
  const app = await openTasks('housekeepingHead')
  const { screen, backend } = app
  const windows = tasks(app).filter({ hasText: '室内擦窗' })
  await windows.getByRole('button', { name: '指派' }).click()
  // Only whoever cleans windows can be chosen.
  await expect.element(screen.getByRole('dialog', { name: '指派给' })).toHaveTextContent(/^指派给姓名：冯志强电话：13800000227指派$/)
  await screen.getByRole('button', { name: '指派 冯志强' }).click()
  await expect.element(screen.getByText('指派成功')).toBeVisible()
  await expect.element(windows).not.toBeInTheDocument()
  // The last notice sent out must go to the worker who was just chosen, not to the head or to a
  // whole group.
  expect(backend.live.notices.at(-1)).toMatchObject({ uid: 227, content_type: 'assign_repair' })

  // An answer without workers has to give a message instead of an empty list to choose from.
  backend.fail($api.getHousePerson, { refuse: '', data: [] })
  await screen.getByRole('button', { name: '指派' }).first().click()
  await expect.element(screen.getByText('暂无员工!')).toBeVisible()
})

test('whoever can be chosen belongs to the order that was tapped last', async () => {
  const app = await openTasks('housekeepingHead')
  const { screen, backend } = app
  // Leaves the question of the first tap without an answer, so the list that opens can belong to
  // the second tap only.
  backend.fail($api.getHousePerson, 'silence')
  await tasks(app).filter({ hasText: '室内擦窗' }).getByRole('button', { name: '指派' }).click()
  await tasks(app).filter({ hasText: '深度保洁' }).getByRole('button', { name: '指派' }).click()
  await expect.element(screen.getByRole('dialog', { name: '指派给' })).toHaveTextContent(/^指派给姓名：何桂花电话：13800000226指派$/)
  await screen.getByRole('button', { name: '指派 何桂花' }).click()
  await expect.element(screen.getByText('指派成功')).toBeVisible()
  // Finds the order by the id that was sent. Its title shows that the second order was meant, and
  // its worker that the choice came from that order's own list.
  expect(backend.housekeeping.orders.find(({ id }) => id === sent(backend, $api.addHouseTask)[0]!.id)).toMatchObject({
    service: { title: '深度保洁' },
    worker: { uid: 226 },
  })
})

test('an order goes to the address of its own kind, however quickly the kind changes', async () => {
  const { screen, backend } = await openTasks('courier', 'life')
  const grab = screen.getByRole('button', { name: '抢单', exact: true })
  await expect.element(screen.getByText(/^配送地址/).first()).toBeVisible()
  await grab.first().click()
  // The kind changes right after the tap, when the answer to it may still be on its way.
  $store.footer_store.order_type = 'score'
  await expect.element(screen.getByText(/^配送信息/).first()).toBeVisible()
  const loads = () => sent(backend, $api.getLifeOrderList).length
  const before = loads()
  // A late reload of the old kind would show within this second, either as one more request or as
  // old cards in the new list.
  await pause(1000)
  expect(loads()).toBe(before)
  await expect.element(screen.getByText(/^配送信息/).first()).toBeVisible()
  await grab.first().click()
  await vi.waitFor(() => expect(sent(backend, $api.addScoreOrderApply)).toHaveLength(1))
  // The id has to be one of the points orders. The kind life is counted below, where the first tap
  // must remain the only one.
  expect(backend.points.orders.some(({ id }) => id === Number(sent(backend, $api.addScoreOrderApply)[0]!.id))).toBe(true)
  expect(sent(backend, $api.addLifeOrderApply)).toHaveLength(1)
})

test('a tap that was meant for a card which has just moved takes nothing', async () => {
  const { screen, backend } = await openTasks('repairer', 'public')
  const grab = screen.getByRole('button', { name: '抢单', exact: true })
  await expect.element(grab.first()).toBeVisible()
  const before = grab.elements().length
  // The new report makes the list longer by one and pushes the cards out of their places, just
  // before the tap lands.
  await secondPhone(backend, 'resident')($api.postRepairsPublic, { hid: 1, address: '南门岗亭', explain: '南门岗亭的道闸抬不起来了。', img: [] })
  await vi.waitFor(() => expect(grab.elements()).toHaveLength(before + 1))
  const { x, y, width, height } = grab.first().element().getBoundingClientRect()
  // Taps the middle of where the button is now: at x 300 and a width of 60 that is 330. The event
  // is dispatched directly, because an ordinary click would first wait until the button stands
  // still.
  document.elementFromPoint(x + width / 2, y + height / 2)!.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 }))
  expect(sent(backend, $api.addRepair)).toEqual([])
  // A tap made after that is meant for the card and has to get through.
  await grab.first().click()
  await vi.waitFor(() => expect(sent(backend, $api.addRepair)).toHaveLength(1))
})

test('a task that came while the connection was down is there when it is back', async () => {
  const { screen, backend, line } = await openTasks('repairer', 'public')
  const grab = screen.getByRole('button', { name: '抢单', exact: true })
  await expect.element(grab.first()).toBeVisible()
  const before = grab.elements().length
  line.drop()
  // Reported while the line is down, so no live message can bring it. The list has to be loaded
  // again once the browser says it is online.
  await secondPhone(backend, 'resident')($api.postRepairsPublic, { hid: 1, address: '南门岗亭', explain: '南门岗亭的道闸抬不起来了。', img: [] })
  dispatchEvent(new Event('online'))
  await vi.waitFor(() => expect(grab.elements()).toHaveLength(before + 1))
})

test.each(['refresh', 'refusal'])('a task on the second page that a colleague has taken goes with the next %s, and the reader stays there', async (end) => {
  const app = await openTasks('repairer', 'public', ({ repairs: { reports } }) => {
    // Adds the ids 4100 to 4113, enough for a second page. Each is a copy of the last report, with
    // worker and handled reset so that it can be taken.
    for (let number = 0; number < 14; number++)
      reports.push({ ...reports.at(-1)!, id: 4100 + number, explain: `${number}号路灯不亮`, worker: null, handled: false })
  })
  // The sign before the 1 must not be a digit, or 11号路灯 would match as well.
  const task = tasks(app).filter({ hasText: /\D1号路灯/ })
  // Scrolls to the end again on each try, because a page that has been loaded moves the end
  // further down.
  await vi.waitFor(() => {
    const list = document.querySelector('.pages section')!
    list.scrollTop = list.scrollHeight
    expect(task.query()).not.toBeNull()
  })
  // 4101 is 4100 + 1, the lamp that the reader has just scrolled to.
  await secondPhone(app.backend, 'staff')($api.addRepair, { id: 4101 })
  if (end === 'refresh') document.querySelector<HTMLElement>('.header-nav .right')!.click()
  else await task.getByRole('button', { name: '抢单' }).click()
  await expect.element(task).not.toBeInTheDocument()
  // The neighbour from the same page is still there, so the list was not cut back to its first
  // page.
  await expect.element(tasks(app).filter({ hasText: /\D0号路灯/ })).toBeInTheDocument()
})

test('a second task can be taken while the first one waits for its answer', async () => {
  const { screen, backend } = await openTasks('repairer', 'public')
  const grab = screen.getByRole('button', { name: '抢单', exact: true })
  await expect.element(grab.first()).toBeVisible()
  backend.fail($api.addRepair, 'silence')
  // A double tap on one of them sends it once.
  for (const index of [0, 0, 1]) (grab.nth(index).element() as HTMLElement).click()
  await vi.waitFor(() => expect(new Set(sent(backend, $api.addRepair).map(({ id }) => id)).size).toBe(2))
  expect(sent(backend, $api.addRepair)).toHaveLength(2)
})

test('a head who has gone on to the next task keeps its list of workers when the first assignment is answered', async () => {
  const { screen } = await openTasks('staff', 'public')
  const assign = screen.getByRole('button', { name: '指派', exact: true })
  await assign.first().click()
  const held = hold($api.addRepairTaskConfirm)
  await screen.getByRole('button', { name: '指派 李大力' }).click()
  await screen.getByRole('button', { name: '关闭' }).click()
  await assign.nth(1).click()
  const chooser = screen.getByRole('dialog', { name: '指派给' })
  await expect.element(chooser).toBeVisible()
  // held stays empty until the request has come, and calling its first entry fails until then.
  // waitFor repeats this until the answer can be let go.
  await vi.waitFor(() => held[0]!())
  await expect.element(screen.getByText('指派成功')).toBeVisible()
  // The list comes anew, too.
  await pause(800)
  // The answer to the first task may close its own list only. The one open now belongs to the
  // second task.
  expect(chooser.query()).not.toBeNull()
})

test('what a worker has written about a repair is still there after a new task has called them away', async () => {
  const { screen, backend } = await openTasks('repairer', 'home', ({ repairs: { orders } }) => {
    // Gives the order to this worker beforehand, so its page offers the form for the report.
    orders.find(({ id }) => id === 6004)!.worker = { uid: 265, nickname: '李大力', phone: '13800000265' }
  })
  relaunch(shell)
  const open = () => openPage('/pages/staff_page/task/task_details', { id: 6004 })
  open()
  const field = screen.getByLabelText('维修说明')
  await field.fill('已更换水流传感器')
  // The answer for the picker has to be ready before the button opens it.
  answerPicker(await picture())
  await screen.getByRole('button', { name: '添加图片' }).click()
  await expect.element(screen.getByRole('button', { name: '查看图片1' })).toBeVisible()
  // Another order is assigned to the same worker, which takes the app back to the shell and closes
  // the page with the unsent report.
  await secondPhone(backend, 'staff')($api.addRepairTaskConfirm, { id: 4006, worker_uid: 265 })
  await vi.waitFor(() => expect(topPage()!.path).toBe('pages/staff_page/index'))
  open()
  await expect.element(field).toHaveValue('已更换水流传感器')
  await expect.element(screen.getByRole('button', { name: '查看图片1' })).toBeVisible()
  await screen.getByRole('button', { name: '确认完成' }).click()
  await expect.element(screen.getByText('维修完成说明')).toBeVisible()
  // One picture at the server: the kept one was sent along, and not doubled by opening the page
  // again.
  expect(backend.repairs.orders.find(({ id }) => id === 6004)!.repairImgs).toHaveLength(1)
})

test('a picture that was on its way up when the worker was called away is there afterwards', async () => {
  const { screen } = await openTasks('repairer', 'home', ({ repairs: { orders } }) => {
    orders.find(({ id }) => id === 6004)!.worker = { uid: 265, nickname: '李大力', phone: '13800000265' }
  })
  const open = () => openPage('/pages/staff_page/task/task_details', { id: 6004 })
  open()
  // Holds uploads back from here on. The function it returns lets them arrive later.
  const arrive = holdUploads()
  answerPicker(await picture())
  await screen.getByRole('button', { name: '添加图片' }).click()
  await expect.element(screen.getByText('图片上传中，请稍后')).toBeVisible()
  back()
  await expect.element(screen.getByLabelText('维修说明')).not.toBeInTheDocument()
  // The upload ends while its page is closed, so its result has to be kept somewhere that outlives
  // the page.
  arrive()
  open()
  await expect.element(screen.getByRole('button', { name: '查看图片1' })).toBeVisible()
})

test('an order taken in one kind of tasks loads nothing for it after the change to another', async () => {
  const { screen, backend } = await openTasks('courier', 'life')
  const held = hold($api.addLifeOrderApply)
  await screen.getByRole('button', { name: '抢单', exact: true }).first().click()
  await vi.waitFor(() => expect(held).toHaveLength(1))
  $store.footer_store.order_type = 'score'
  await expect.element(screen.getByText(/^配送信息/).first()).toBeVisible()
  // Counted after the change of kind and before the held answer is let go, so a further load could
  // only come from that answer.
  const before = sent(backend, $api.getLifeOrderList).length
  held[0]!()
  await told('抢单成功')
  await pause(1000)
  expect(sent(backend, $api.getLifeOrderList)).toHaveLength(before)
})

test('the own tasks show what was done on the page of one', async () => {
  const app = await openTasks('staff', 'home')
  const { screen } = app
  await screen.getByRole('button', { name: '我的任务' }).click()
  const task = tasks(app).filter({ hasText: '线路改造' })
  await expect.element(task).toHaveTextContent('待上门')
  await task.getByRole('button', { name: '查看详情' }).click()
  await screen.getByRole('button', { name: '输入金额' }).click()
  await screen.getByRole('textbox', { name: '输入金额' }).fill('80')
  await screen.getByRole('dialog').getByRole('button', { name: '确认' }).click()
  await expect.element(screen.getByText('￥80.00')).toBeVisible()
  back()
  // Nothing is refreshed by hand: going back alone has to bring the new state into the list.
  await expect.element(task).toHaveTextContent('待支付')

  await screen.getByRole('button', { name: '任务状态 全部' }).click()
  await vi.waitFor(() => expect(document.querySelectorAll('.van-picker-column li')).toHaveLength(6))
})

test('an order that was taken although the answer got lost counts as taken', async () => {
  const { screen, backend } = await openTasks('repairer', 'public')
  const report = backend.repairs.reports.findLast(({ worker }) => !worker)!
  const grab = screen.getByRole('button', { name: '抢单', exact: true }).first()
  await expect.element(grab).toBeVisible()
  backend.fail($api.addRepair, { http: 502 })
  // Written straight into the backend, as if the request had worked and only its answer had failed
  // with 502. The app has to find out that the task is its own, and must not ask for it twice.
  report.worker = { uid: 265, nickname: '李大力', phone: '13800000265' }
  await grab.click()
  await expect.element(screen.getByText('抢单成功')).toBeVisible()
  expect(sent(backend, $api.addRepair)).toHaveLength(1)
})

test('a price that was set although the answer got lost is not sent again', async () => {
  const { screen, backend } = await launch({ as: 'staff', at: '/pages/staff_page/task/task_details', query: { id: 6006 } })
  await screen.getByRole('button', { name: '输入金额' }).click()
  await screen.getByRole('textbox', { name: '输入金额' }).fill('80')
  backend.fail($api.assignHomeTaskPrice, { http: 502 })
  // Puts the order into the state that a successful request would have left, while the app gets to
  // see an error.
  Object.assign(backend.repairs.orders.find(({ id }) => id === 6006)!, { status: 3, price: 80 })
  // Nor can it be read at first how far the order is.
  backend.fail($api.getHomeMineDetailsById, { http: 502 }, 2)
  await screen.getByRole('dialog').getByRole('button', { name: '确认' }).click()
  // Three readings: one when the page opened and two that fail after the lost answer.
  await vi.waitFor(() => expect(sent(backend, $api.getHomeMineDetailsById)).toHaveLength(3))
  await screen.getByRole('button', { name: '输入金额' }).click()
  // The field isn't filled again, as the 80 still stands in it. This time the state can be read,
  // shows the same price, and no second request is needed.
  await screen.getByRole('dialog').getByRole('button', { name: '确认' }).click()
  await expect.element(screen.getByText('操作成功')).toBeVisible()
  await expect.element(screen.getByText('￥80.00')).toBeVisible()
  expect(sent(backend, $api.assignHomeTaskPrice)).toHaveLength(1)
})

test('a corrected price is not taken for the one that was set before', async () => {
  const { screen, backend } = await launch({ as: 'staff', at: '/pages/staff_page/task/task_details', query: { id: 6006 } })
  async function name(price: string) {
    await screen.getByRole('button', { name: '输入金额' }).click()
    await screen.getByRole('textbox', { name: '输入金额' }).fill(price)
    await screen.getByRole('dialog').getByRole('button', { name: '确认' }).click()
  }
  backend.fail($api.assignHomeTaskPrice, 'cut')
  await name('80')
  // The price has reached the order although the app got no answer. Only from here on is 90 a
  // correction and not a first price.
  await vi.waitFor(() => expect(backend.repairs.orders.find(({ id }) => id === 6006)!.price).toBe(80))
  await calm()
  backend.reconnect()
  // Clears what was said during the first try, so the list checked at the end holds the words of
  // the second alone.
  hush()
  await name('90')
  await expect.element(screen.getByText('￥80.00')).toBeVisible()
  await calm()
  expect(said).toEqual(['订单状态已变化，请刷新后再试'])
})

test('a price for an order that the server no longer knows is refused with its words', async () => {
  const { backend } = await launch({ as: 'staff', at: '/pages/staff_page/task/task_details', query: { id: 6006 } })
  async function name(price: string) {
    await tap('输入金额')
    await fill('输入金额', price)
    await tap('确认')
  }
  backend.fail($api.assignHomeTaskPrice, { http: 500 })
  await name('80')
  await told(/网络/)
  await calm()
  backend.repairs.orders.splice(0)
  // With the order gone, its details come back empty. The app can't conclude from them that the
  // price was set, and has to pass on the server's refusal.
  answerWithNothing($api.getHomeMineDetailsById)
  await name('80')
  await told('没有找到该订单')
})

test('a repair at home gets its price, is paid and reported with pictures', async () => {
  const { screen, backend } = await launch({ as: 'staff', at: '/pages/staff_page/task/task_details', query: { id: 6006 } })
  const order = backend.repairs.orders.find(({ id }) => id === 6006)!
  await screen.getByRole('button', { name: '取消预约' }).click()
  await screen.getByRole('textbox', { name: '取消预约' }).fill('用户不在家')
  await screen.getByRole('button', { name: '关闭' }).click()
  await screen.getByRole('button', { name: '输入金额' }).click()
  const price = screen.getByRole('textbox', { name: '输入金额' })
  // The reason typed into the other dialog must not turn up here as a price.
  await expect.element(price).toHaveValue('')
  for (const wrong of ['一百', '-5']) {
    await price.fill(wrong)
    await screen.getByRole('dialog').getByRole('button', { name: '确认' }).click()
    await expect.element(screen.getByText('请输入确认维修金额', { exact: true })).toBeVisible()
  }
  expect(sent(backend, $api.assignHomeTaskPrice)).toEqual([])
  // Half a cent is rounded up and carries over: 119.995 becomes 120, both on the page and in the
  // request.
  await price.fill('119.995')
  await screen.getByRole('dialog').getByRole('button', { name: '确认' }).click()
  await expect.element(screen.getByText('￥120.00')).toBeVisible()
  expect(sent(backend, $api.assignHomeTaskPrice)).toMatchObject([{ price: 120 }])
  await expect.element(screen.getByText('待支付')).toBeVisible()

  const resident = secondPhone(backend, 'resident')
  // The resident pays on the server, since the report can be sent only for a paid order.
  await resident($api.payRhService, { id: 6006, is_balance: 1, pay_type: 'alipay' })
  await screen.getByRole('button', { name: '确认完成' }).click()
  await expect.element(screen.getByText('请填写维修说明')).toBeVisible()
  await screen.getByLabelText('维修说明').fill('已加装五孔插座')
  answerPicker(await picture())
  await screen.getByRole('button', { name: '添加图片' }).click()
  await expect.element(screen.getByRole('button', { name: '查看图片1' })).toBeVisible()
  await screen.getByRole('button', { name: '确认完成' }).click()
  await expect.element(screen.getByText('维修完成说明')).toBeVisible()
  expect(order).toMatchObject({ status: 5, price: 120, remarks: '已加装五孔插座' })
  expect(order.repairImgs).toHaveLength(1)
  back()
})

test('a housekeeper names the service fee once, and finishes the visit after its payment', async () => {
  const app = await openTasks('cleaner')
  const { screen, backend } = app
  // A visit of this worker that still waits for its fee. The backend's own object is kept, because
  // its resident is changed further down.
  const order = backend.housekeeping.orders.find(({ worker, status }) => worker?.uid === 226 && status === 2)!
  await screen.getByRole('button', { name: '我的任务' }).click()
  const task = tasks(app).filter({ hasText: order.order_no })
  await task.getByRole('button', { name: '输入服务费' }).click()
  // Both conditions have to hold for the same field: its placeholder and a label that names the
  // customer.
  const fee = screen.getByPlaceholder('请输入服务费').and(screen.getByLabelText(/赵叔叔/))
  const confirm = screen.getByRole('dialog').getByRole('button', { name: '确定' })
  for (const wrong of ['', '三十', '-5', '0']) {
    await fee.fill(wrong)
    await confirm.click()
    await told('请输入服务费')
    // Clears the message, or the next wrong value would pass on the words of the one before.
    hush()
  }
  expect(sent(backend, $api.postPayMoney)).toEqual([])

  // In binary 1.115 lies slightly below its decimal value, so toFixed(2) would give 1.11. The fee
  // has to be rounded as it was typed, to 1.12. Its answer is lost on top of that, and one request
  // still has to do.
  await fee.fill('1.115')
  backend.fail($api.postPayMoney, 'lost')
  await confirm.click()
  await told('服务费已确认')
  expect(sent(backend, $api.postPayMoney)).toMatchObject([{ id: order.id, real_price: 1.12 }])
  await expect.element(task).toHaveTextContent('服务费：￥1.12（待支付）')
  // Some servers name a fee from the start, so the row can't tell what is too early.
  await task.getByRole('button', { name: '确认完成' }).click()
  await told('用户还没有支付服务费')
  await task.getByRole('button', { name: '输入服务费' }).click()
  // The order already has its fee, so a second one is refused, and the dialog stays open until it
  // is closed by hand.
  await fee.fill('9')
  await confirm.click()
  await told('订单状态已变化，请刷新后再试')
  await screen.getByRole('dialog').getByRole('button', { name: '关闭' }).click()

  const resident = secondPhone(backend, 'resident')
  // Makes the order one of this resident's, who can then confirm and pay it.
  Object.assign(order, { uid: 101 })
  await resident($api.confirmServiceHomePay, { id: order.id })
  const { data } = await resident($api.serviceHomePay, { id: order.id, type: 'wxpay' })
  // Paying takes three steps in this order: confirm the amount, ask for a payment, and settle it
  // at the cashier under the sign from that answer.
  await backend.app.request(`/cashier/${(data as { sign: string }).sign}`, { method: 'POST' })
  await task.getByRole('button', { name: '确认完成' }).click()
  await expect.element(task).toHaveTextContent('已完成')
})

// The address is what stands before 充值. The second case begins with 充 itself, so cutting at that
// one character would leave nothing. A remark without 充值, or none at all, gives an empty address.
test.each([
  ['海棠湾3栋充值10立方', '海棠湾3栋'],
  ['充电桩旁水表充值5立方', '充电桩旁水表'],
  ['海棠湾3栋', ''],
  [null, ''],
])('the address of the errand %s', (remark, address) => expect(waterAddress({ remark })).toBe(address))
