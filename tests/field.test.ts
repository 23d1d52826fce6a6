/*
 * Plays the staff side of the app through its screen, from the gate to the service desk, and
 * compares the outcome with the backend's own records. launch() hands back the screen with a live
 * backend, which a test can seed through `given`, change while a page is open, or make fail with
 * backend.fail(). After a refusal nothing is stored and the user may try again; after 'lost' the
 * work is done and just the answer is missing, so a repeat would be wrong. secondPhone() acts as
 * somebody else on the same backend, and show() feeds codes to a scanner once it is open.
 */
import { expect, test, vi } from 'vitest'
import type { Role } from '../backend/accounts'
import { receiptNumber } from '../backend/areas/receipts'
import { $ajax, $api, $store } from '../src/common'
import { initConnectWebSoket, sendSocket } from '../src/common/socket'
import { readDeviceCode } from '../src/pages/staff_page/home/rankDimension/usePatrol'
import { back, openPage, stack, topPage } from '../src/platform/pages'
import { scan } from '../src/platform/scanner'
import { showCamera } from './camera'
import { launch } from './launch'
import { hold, hush, pause, told } from './person'
import { sent, valueOf } from './rows'
import { secondPhone } from './secondPhone'

/** The camera needs its time on a busy machine. */
const at = (path: string) => vi.waitFor(() => expect(topPage()!.path).toBe(`pages/staff_page/home/${path}`), 15_000)

/** Holds a code before the scanner that is about to open. */
async function show(text: string) {
  // waitFor tries again when its callback throws or rejects. Returning an empty scan.value would
  // end the wait at once, so a scanner that isn't open yet is turned into a rejection.
  const opened = await vi.waitFor(() => scan.value ?? Promise.reject(new Error('no scanner')))
  opened.end({ type: 'QR_CODE', text })
  // The opened scanner goes back to the caller, which can check what the app asked of it, such as
  // `only` at the gate and `album` on patrol.
  return opened
}

// ---- who may do what

test.each<[string, 'GET' | 'POST', Role]>([
  [$api.saoma, 'POST', 'serviceDesk'],
  [$api.temperature, 'POST', 'resident'],
  [$api.getHouseDeviceList, 'GET', 'accountant'],
  [$api.getHouseDeviceLog, 'GET', 'gatekeeper'],
  [$api.addHouseDeviceLog, 'POST', 'staff'],
  [$api.getCarBlackList, 'GET', 'resident'],
  [$api.addCarBlackList, 'POST', 'clerk'],
  [$api.getUserInfoByCar, 'GET', 'resident'],
  [$api.receiptCheck, 'POST', 'gatekeeper'],
  [$api.GetStaffSecurityFeedbackList, 'GET', 'resident'],
  [$api.PostStaffSecurityHandleFeedback, 'POST', 'courier'],
])('%s by %s is not for the %s', async (url, method, as) => {
  // One body serves all rows, although the endpoints take different fields. The expected message
  // is the one about permission, so an endpoint that complained about its input before looking at
  // the role would fail its row.
  await launch({ as })
  await expect($ajax({ url, method, data: { num: '京A82K36', pass_type: 1 } })).rejects.toThrow('您没有权限进行此操作')
})

// ---- the gate

const pass = { id: 1, time: 1577203200, status: 1, remark: '' }

// Follows one pass both ways. Coming in needs the result page to be filled in and submitted; going
// out is recorded by the scan alone, as nothing is pressed on the second result page.
test('the camera reads the pass on a phone, the bearer goes in with a temperature, and out again', async () => {
  showCamera({ qr: JSON.stringify(pass) })
  const { screen, backend } = await launch({
    as: 'gatekeeper',
    at: '/pages/staff_page/home/saoma/saoma',
    // The backend needs both the application and the check, filed under the same uid. The check is
    // a copy, since `pass` is shared with the table of refusals below and must keep its values.
    given: ({ passes }) => {
      passes.applications.push({ uid: 101, type: 1 })
      passes.checks.set(101, { ...pass })
    },
  })
  await screen.getByRole('button', { name: '扫码进小区' }).click()
  await at('saomaResult/saomaResult')
  await expect.element(screen.getByText('采购通行证')).toBeVisible()
  await screen.getByRole('radio', { name: '发热' }).click()
  await screen.getByRole('button', { name: '确认提交' }).click()
  await told('提交成功')
  await at('saoma/saoma')
  // Submitting has to close the result page. If it opened the scan page anew instead, the path
  // would be the same but the stack would be deeper than 2.
  expect(stack).toHaveLength(2)
  await screen.getByRole('button', { name: '扫码出小区' }).click()
  await at('saomaResult/saomaResult')
  // Both requests carry the id and time read from the code; only pass_type tells them apart, 1 for
  // in and 2 for out. The passages below keep it as `way`, and the chosen 发热 arrives there as
  // temperature 2.
  expect(sent(backend, $api.saoma)).toMatchObject([
    { id: 1, time: pass.time, pass_type: 1 },
    { id: 1, time: pass.time, pass_type: 2 },
  ])
  expect(backend.passes.passages).toMatchObject([
    { uid: 101, way: 1, temperature: 2 },
    { uid: 101, way: 2 },
  ])
})

// A row holds the text of the code, the status the backend has stored, and the reason shown. In
// the second row the code itself says status 1 while the backend has 0, and the pass is refused as
// under review: the stored status decides. The forged code differs in its time, 5 instead of
// 1577203200. The last row is valid JSON, but a bare number without id or time.
test.each([
  ['one that was not approved', JSON.stringify({ ...pass, status: 2 }), 2, '通行证未通过审核'],
  ['one under review', JSON.stringify(pass), 0, '通行证正在审核中'],
  ['a forged one', JSON.stringify({ ...pass, time: 5 }), 1, '通行证无效'],
  ['a number', '6901234567892', 1, '通行证无效'],
])('%s is refused at large', async (_, code, status, reason) => {
  const given = ({ passes }: Awaited<ReturnType<typeof launch>>['backend']) => void passes.checks.set(101, { ...pass, status })
  const { screen, backend } = await launch({ as: 'gatekeeper', at: '/pages/staff_page/home/saoma/saoma', given })
  await screen.getByRole('button', { name: '扫码进小区' }).click()
  await show(code)
  await at('smNopass/smNopass')
  await expect.element(screen.getByText(reason).first()).toBeVisible()
  // A refused code must leave no trace among the passages, whatever the page says.
  expect(backend.passes.passages).toEqual([])
})

// Resident and gatekeeper start in different estates. The resident is moved to estate 3 and
// applies there from a second phone, so the first scan is refused. Once the gatekeeper has been
// moved to estate 3 as well, the very same request goes through, which shows that nothing but the
// estate stood in the way.
test('a pass opens the gate of its own estate only', async () => {
  const { backend } = await launch({ as: 'gatekeeper' })
  backend.account.byPhone('13800000001')!.housing = { hid: 3, name: '青禾苑' }
  backend.housing.add(101, 3, 3, '9-1-901')
  const house = backend.housing.ofUser(101).find(({ hid }) => hid === 3)!
  await secondPhone(backend, 'resident')($api.applyPassCheck, { user_housing_id: house.id, phone: '13800000001', property_img: '/x.jpg', type: 1 })
  // Object.assign returns the stored check itself, so this approves the pass in the backend and
  // reads the id and time for the code in one go.
  const { id, time } = Object.assign(backend.passes.checks.get(101)!, { status: 1 })
  const scanned = () => $ajax({ url: $api.saoma, method: 'POST', data: { id, time, pass_type: 1 } })
  await expect(scanned()).rejects.toThrow('这不是本小区的通行证')
  backend.account.byPhone('13800000306')!.housing = { hid: 3, name: '青禾苑' }
  await scanned()
})

// Two ways to fail are kept apart here: text that the page rejects by itself, without a request,
// and a refusal by the server that says nothing about the pass.
test('what is no pass sends nothing, and a refusal for another reason stays a toast', async () => {
  const { screen, backend } = await launch({ as: 'gatekeeper', at: '/pages/staff_page/home/saoma/saoma' })
  const out = screen.getByRole('button', { name: '扫码出小区' })
  // The first text isn't JSON at all. The second parses without an error but gives null, so
  // catching parse errors alone would not be enough.
  for (const text of ['https://example.com', 'null']) {
    await out.click()
    expect((await show(text)).only).toBe('QR_CODE')
    await told('这不是通行二维码，请重新扫描')
    // Both rounds expect the same words, so a toast left over from the first round would satisfy
    // the check in the second.
    hush()
  }
  expect(sent(backend, $api.saoma)).toEqual([])
  backend.fail($api.saoma, { refuse: '系统维护中' })
  await out.click()
  // An empty object is enough to be sent. The server's answer is none of the pass reasons in the
  // table above, so the gatekeeper stays on the scan page and doesn't land on smNopass.
  await show('{}')
  await told('系统维护中')
  await at('saoma/saoma')
})

// ---- patrols

test.each([
  ['https://x/d?num=SB1&title=%E6%A2%AF&hid=1', { hid: '1', num: 'SB1', title: '%E6%A2%AF' }],
  ['?hid=1&num=a=b&hid=2', { hid: '1', num: 'a', title: false }],
  ['?title&num=', { hid: false, num: '', title: undefined }],
  ['SB1001', null],
])('the device code %s', (text, device) => expect(readDeviceCode(text)).toEqual(device))

// Two devices are scanned in a row. The first is saved as 维修 at the second attempt; the second
// opens with 维修 already chosen and is cancelled, so it must not show up in the log.
test('a patrol is recorded with the state that was chosen last, and the head reads it', async () => {
  const { screen, backend } = await launch({ as: 'courierHead', at: '/pages/staff_page/home/rankDimension/rank_dimension_list' })
  const patrol = async (num: string) => {
    await screen.getByRole('button', { name: '添加' }).click()
    expect((await show(`?hid=1&num=${num}&title=客梯`)).album).toBe(true)
  }
  await patrol('SB1003')
  await screen.getByRole('button', { name: '正常 >' }).click()
  await screen.getByRole('menuitem', { name: '维修' }).click()
  const confirm = screen.getByRole('button', { name: '确认' })
  // The refusal holds for one request. The dialog has to stay open with its choice, because the
  // second tap on the same button is expected to save it.
  backend.fail($api.addHouseDeviceLog, { refuse: '请稍后再试' })
  await confirm.click()
  await told('请稍后再试')
  await confirm.click()
  await expect.element(confirm).not.toBeInTheDocument()
  await patrol('SB1004')
  // Nothing has been chosen for SB1004 yet. The button reads 维修 instead of 正常 because the state is
  // carried over from the patrol before.
  await expect.element(screen.getByRole('button', { name: '维修 >' })).toBeVisible()
  await screen.getByRole('button', { name: '取消' }).click()
  await expect.element(confirm).not.toBeInTheDocument()

  await screen.getByRole('button', { name: /SB1003/ }).click()
  const newest = screen.getByRole('article').filter({ hasText: '马超' }).first()
  await expect.element(newest).toHaveTextContent(/维修.*马超13800000304.*刚刚/)
  // New entries stand first in the backend's log. Finding SB1003 at index 0 with status 2 proves
  // both that the choice was saved and that the cancelled SB1004 wasn't.
  expect(backend.devices.logs[0]).toMatchObject({ device: { num: 'SB1003' }, status: 2, uid: 304 })
})

// The same page as above in the eyes of another role: the button says 巡逻 where the head has 添加,
// and a tap on a device doesn't lead away from the list.
test('who is no head goes on patrol, and opens no log', async () => {
  const { screen } = await launch({ as: 'gatekeeper', at: '/pages/staff_page/home/rankDimension/rank_dimension_list' })
  await expect.element(screen.getByRole('button', { name: '巡逻' })).toBeVisible()
  await screen.getByText(/SB1002/).click()
  await at('rankDimension/rank_dimension_list')
})

// ---- cars

const type = (key: string) => [...document.querySelectorAll<HTMLElement>('.key')].findLast((each) => each.textContent === key)!.click()
async function typePlate(plate: string) {
  // A key may not be on the keyboard yet when its turn comes. The lookup then finds nothing and
  // the click on it throws, which makes waitFor try that key again before going on to the next.
  for (const key of plate) await vi.waitFor(() => type(key))
}

// Covers the way from a malformed plate to a saved one. The malformed plate must not be sent, and
// the saved one must be sent a single time even though its answer doesn't arrive.
test('a car is black-listed once, also when the answer gets lost', async () => {
  const { screen, backend } = await launch({ as: 'gatekeeper', at: '/pages/staff_page/home/car_black_list' })
  await screen.getByRole('button', { name: '新增黑名单' }).click()
  await typePlate('港A1234')
  const save = screen.getByRole('button', { name: '确定' })
  await save.click()
  await told('请填写正确的车牌号')
  // Six taps clear the whole field, as 港A1234 has six characters, the province included.
  for (let left = 6; left > 0; left--) await screen.getByRole('button', { name: '删除' }).click()
  await typePlate('京AD12345')
  // One more key than a plate has closes the keyboard.
  await typePlate('6')
  await expect.element(screen.getByRole('dialog', { name: '车牌键盘' })).not.toBeInTheDocument()
  // The backend adds the car but its answer is dropped. The page has to find the entry by itself;
  // sending it again would show up as a second request in the last check.
  backend.fail($api.addCarBlackList, 'lost')
  await save.click()
  const entry = screen.getByRole('article').first()
  await expect.element(entry).toHaveTextContent(/暂时没有添加备注京AD12345刚刚/)
  expect(sent(backend, $api.addCarBlackList)).toMatchObject([{ num: '京AD12345', remark: '' }])
})

test('a car that a colleague has just black-listed shows after the refusal', async () => {
  const { screen, backend } = await launch({ as: 'gatekeeper', at: '/pages/staff_page/home/car_black_list' })
  // The list has to be loaded before the colleague acts. Otherwise the first load could already
  // contain the new entry, and the test would pass without any reload after the refusal.
  await expect.element(screen.getByText('京B7720K')).toBeVisible()
  await secondPhone(backend, 'gatekeeper')($api.addCarBlackList, { num: '京AD12345', remark: '堵住大门' })
  await screen.getByRole('button', { name: '新增黑名单' }).click()
  await typePlate('京AD12345')
  await screen.getByRole('button', { name: '确定' }).click()
  await told('该车牌已在黑名单中')
  await expect.element(screen.getByText('堵住大门')).toBeInTheDocument()
})

// The field goes through three states: 京A1234 is too short and isn't sent, 京A12345 is well formed
// but unknown, and 京A82K36 belongs to somebody. Just the last two appear among the requests.
test("a plate leads to the car's owner, and the keyboard stays for the next one", async () => {
  const { screen, backend } = await launch({ as: 'staff', at: '/pages/staff_page/home/find_contact' })
  await typePlate('京A1234')
  await screen.getByRole('button', { name: '完成' }).click()
  await expect.element(screen.getByText('请填写正确的车牌号')).toBeVisible()
  // Nobody knows this one, which makes it no wrong plate.
  await typePlate('5')
  await screen.getByRole('button', { name: '完成' }).click()
  await told('没有找到该车辆')
  await expect.element(screen.getByText('联系人查询')).toBeVisible()
  // Six deletions take 京A12345 back to 京. Of the seven keys that follow, six complete the plate;
  // the final 7 is one too many and is dropped, as the request for 京A82K36 shows.
  for (let left = 6; left > 0; left--) await screen.getByRole('button', { name: '删除' }).click()
  await typePlate('A82K367')
  await screen.getByRole('button', { name: '确定' }).click()
  await at('user_info')
  expect(sent(backend, $api.getUserInfoByCar)).toMatchObject([{ num: '京A12345' }, { num: '京A82K36' }])
  await expect.element(screen.getByText('月租车')).toBeVisible()
  await expect.element(screen.getByText('未到期')).toBeVisible()
  await expect.element(screen.getByText('紧急联系人')).toHaveLength(2)
  expect(valueOf('详细地址')).toBe('海棠湾')
  // Coming back must find the query page as it was left, with the plate still filled in.
  back()
  await expect.element(screen.getByRole('button', { name: '车牌号 京A82K36' })).toBeVisible()
  await expect.element(screen.getByText('联系人查询')).toBeVisible()
})

test.each([
  ['京AD06218', 2, 4],
  ['京AD06218', 1, 1],
  ['京A82K36', 1, 2],
])('%s in estate %d is a car of kind %d', async (num, hid, type) => {
  const { backend } = await launch({ as: 'staff' })
  // The estate of the row is set before the query. 京AD06218 is of kind 4 in estate 2 and of kind 1
  // in estate 1, so the kind doesn't follow from the plate alone.
  backend.account.byPhone('13800000002')!.housing = { hid, name: '' }
  expect((await $ajax({ url: $api.getUserInfoByCar, data: { num } })).data).toMatchObject({ carInfo: { type } })
})

test('records with parts missing break nothing', async () => {
  const { screen } = await launch({ as: 'staff' })
  // The record is put straight into the store, which allows shapes with gaps: the type is a
  // string, most details are absent, and the expiry, in seconds, lies one second back and must
  // count as past.
  $store.user_store.userInfoByCar = { carInfo: { type: '5', expire_at: Date.now() / 1000 - 1 }, user: { nickname: '老周' } }
  openPage('/pages/staff_page/home/user_info')
  await expect.element(screen.getByText('已到期')).toBeVisible()
  await expect.element(screen.getByText('老周')).toBeVisible()
  back()
  // Now even the car is null and there is no user. The page must open all the same and claim no
  // expiry.
  $store.user_store.userInfoByCar = { carInfo: null }
  openPage('/pages/staff_page/home/user_info')
  await expect.element(screen.getByText('已到期')).not.toBeInTheDocument()
})

// ---- receipts

test('only the receipt on screen is written off, and once', async () => {
  const { screen, backend } = await launch({ as: 'accountant', at: '/pages/staff_page/home/receipt_check' })
  // The numbers are derived with the backend's own function, so the test holds for whatever
  // records the backend starts with. Their order matters: `second` belongs to records[1], which is
  // checked further down.
  const [first, second] = backend.fees.records.map(receiptNumber)
  const scanReceipt = async (number: string) => {
    await screen.getByRole('button', { name: '扫描条形码' }).click()
    await show(number)
  }
  const writeOff = screen.getByRole('button', { name: '核销' })
  const picture = screen.getByRole('button', { name: '查看票据' })
  await scanReceipt(first!)
  await expect.element(writeOff).toBeVisible()

  // From here on time moves only when the test says so, which makes the delay between typing and
  // lookup measurable. Just the two timeout functions are replaced.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const number = screen.getByRole('textbox', { name: '条形码' })
  // One character is missing, so this is no longer the receipt that was looked up. The button to
  // write off must go at once, before any new lookup, or it would act on a number that isn't on
  // screen.
  await number.fill(second!.slice(0, -1))
  await expect.element(picture).toBeVisible()
  await expect.element(writeOff).not.toBeInTheDocument()
  await vi.advanceTimersByTimeAsync(1900)
  await number.fill(second!)
  // 3800 ms have passed since the first edit but just 1900 since the second. Still no new request:
  // every edit starts the wait of 2000 ms afresh, and the 100 ms below complete it.
  await vi.advanceTimersByTimeAsync(1900)
  expect(sent(backend, $api.receiptCheck).map(({ order_no }) => order_no)).toEqual([first])
  await vi.advanceTimersByTimeAsync(100)
  vi.useRealTimers()
  await expect.element(writeOff).toBeVisible()

  // The write-off succeeds and its answer is lost. The page has to close as after a success, and a
  // later scan of the same receipt is told that it has been written off.
  backend.fail($api.receiptCheck, 'lost')
  await writeOff.click()
  await vi.waitFor(() => expect(stack).toHaveLength(1))
  // The first receipt was looked up too, yet only the second may be written off.
  expect([...backend.receipts.writtenOff]).toEqual([backend.fees.records[1]!.id])
  openPage('/pages/staff_page/home/receipt_check')
  await scanReceipt(second!)
  await told('该票据已核销')
  await expect.element(picture).not.toBeInTheDocument()
})

test('the answer for an earlier number shows nothing', async () => {
  const { screen, backend } = await launch({ as: 'accountant', at: '/pages/staff_page/home/receipt_check' })
  // Answers to this endpoint are now kept back, and calling held[0] lets the first one through.
  // That gives the test time to change the number while the lookup is under way.
  const held = hold($api.receiptCheck)
  await screen.getByRole('button', { name: '扫描条形码' }).click()
  await show(receiptNumber(backend.fees.records[0]!))
  await vi.waitFor(() => expect(held).toHaveLength(1))
  await screen.getByRole('textbox', { name: '条形码' }).fill('2026')
  held[0]!()
  // Long enough for the late answer to be shown, if it were going to be, and far shorter than the
  // delay after typing, so 2026 has not been looked up and one request is right.
  await pause(50)
  expect(sent(backend, $api.receiptCheck)).toHaveLength(1)
  await expect.element(screen.getByRole('button', { name: '查看票据' })).not.toBeInTheDocument()
})

// ---- the service desk

test("the desk's answer reaches the resident who has asked, and stands in no other field", async () => {
  // The same complaint is answered three times: empty, which sends nothing, then refused, then
  // accepted with the answer lost. Two requests in all show that the lost one wasn't repeated.
  const { screen, backend } = await launch({ as: 'serviceDesk', at: '/pages/staff_page/home/adviceback_list' })
  const card = (text: string) => screen.getByRole('article').filter({ hasText: text })
  const remark = screen.getByRole('textbox', { name: '处理结果' })
  const send = screen.getByRole('button', { name: '确定' })
  await card('路灯').click()
  await send.click()
  await told('请输入反馈内容后提交')
  await remark.fill('路灯已修好')
  backend.fail($api.PostStaffSecurityHandleFeedback, { refuse: '请稍后再试', data: [] })
  await send.click()
  await told('请稍后再试')
  // After a refusal the typed text must survive, and the card must still count as open.
  await expect.element(remark).toHaveValue('路灯已修好')
  await expect.element(card('路灯')).toHaveTextContent(/未处理/)
  backend.fail($api.PostStaffSecurityHandleFeedback, 'lost')
  await send.click()
  await expect.element(send).not.toBeInTheDocument()
  await expect.element(card('路灯')).toHaveTextContent(/已处理跟进/)
  expect(sent(backend, $api.PostStaffSecurityHandleFeedback)).toHaveLength(2)
  expect(backend.complaints.complaints.find(({ content }) => content.includes('路灯'))).toMatchObject({ uid: 101, status: 1, remark: '路灯已修好' })

  // Another complaint opens with an empty field. Were the text kept from the one before, the desk
  // could send it to the wrong resident.
  await card('沙池').click()
  await expect.element(remark).toHaveValue('')
  await screen.getByRole('button', { name: '取消' }).click()
  await screen.getByRole('button', { name: '已处理', exact: true }).click()
  await card('路灯').getByRole('button', { name: '跟进' }).click()
  await vi.waitFor(() => expect(topPage()).toMatchObject({ path: 'pages/message/chatdetails', options: { to_uid: '101', nickname: '林晓月' } }))
})

test('the desk reads what it has missed, and what a colleague has answered waits no more', async () => {
  const { screen, backend, line } = await launch({ as: 'serviceDesk' })
  // sendSocket returns true once the line is open. Without this wait, dropping the line could come
  // before there was one to lose.
  await vi.waitFor(() => expect(sendSocket({ type: 'ping' })).toBe(true))
  openPage('/pages/staff_page/home/adviceback_list')
  const card = (text: string) => screen.getByRole('article').filter({ hasText: text })
  await expect.element(card('路灯')).toBeVisible()
  line.drop()
  // The complaint arrives while the desk is offline, so no message announces it. It can appear
  // only because the page catches up after the new connection.
  await secondPhone(backend, 'resident')($api.addFeedback, { ftid: 1, content: '电梯里的灯坏了一个星期没有人来修理' }, 'GET')
  initConnectWebSoket()
  await card('电梯里的灯').click()

  await screen.getByRole('textbox', { name: '处理结果' }).fill('周五维修')
  // The backend puts the newest complaint first, so index 0 is the one just added. The colleague
  // answers while this desk is still typing; its own answer is then refused, and the card must
  // change to handled nevertheless.
  await secondPhone(backend, 'serviceDesk')($api.PostStaffSecurityHandleFeedback, { id: backend.complaints.complaints[0]!.id, remark: '已经换新' })
  await screen.getByRole('button', { name: '确定' }).click()
  await told('该反馈已处理')
  await expect.element(card('电梯里的灯')).toHaveTextContent(/已处理/)
})

test("a colleague's answer isn't taken for one that never arrived", async () => {
  const { screen, backend } = await launch({ as: 'serviceDesk', at: '/pages/staff_page/home/adviceback_list' })
  await screen.getByRole('article').filter({ hasText: '路灯' }).click()
  await screen.getByRole('textbox', { name: '处理结果' }).fill('周五维修')
  const send = screen.getByRole('button', { name: '确定' })
  // The attempt fails without being stored, and afterwards the complaint is handled, but with
  // other words. Taking "handled" as proof that the first attempt had arrived would report a
  // success for a text nobody has received.
  backend.fail($api.PostStaffSecurityHandleFeedback, { http: 500 })
  await send.click()
  await told(/网络/)
  const { id } = backend.complaints.complaints.find(({ content }) => content.includes('路灯'))!
  await secondPhone(backend, 'serviceDesk')($api.PostStaffSecurityHandleFeedback, { id, remark: '已经换新' })
  await send.click()
  await told('该反馈已处理')
})

test('an empty tab of a long past asks no further by itself', async () => {
  const { screen, backend } = await launch({
    as: 'serviceDesk',
    at: '/pages/staff_page/home/adviceback_list',
    given: ({ complaints: { complaints } }) => {
      const handled = { ...complaints.at(-1)! }
      // The array is emptied and refilled in place, because the backend keeps using the same one.
      // It now holds 60 handled complaints, of which the last and oldest is then reopened, so the
      // first pages have nothing for the open tab.
      complaints.splice(0, Infinity, ...Array.from({ length: 60 }, (_, index) => ({ ...handled, id: index + 1 })))
      Object.assign(complaints.at(-1)!, { status: 0, content: '很久以前的问题' })
    },
  })
  const more = screen.getByRole('button', { name: '查看更早的反馈' }).first()
  await expect.element(more).toBeVisible()
  // Leaves time for requests that nobody asked for. A tab that went on loading until it had
  // something to show would pass the limit here.
  await pause(100)
  expect(sent(backend, $api.GetStaffSecurityFeedbackList).length).toBeLessThan(3)
  const old = screen.getByText('很久以前的问题')
  // Six pages at most, and it stops as soon as the old complaint is there. Every round waits for a
  // further request, then briefly for its answer to be drawn, before looking again.
  for (let page = 0; page < 6 && !old.elements().length; page++) {
    const { length } = sent(backend, $api.GetStaffSecurityFeedbackList)
    await more.click()
    await vi.waitFor(() => expect(sent(backend, $api.GetStaffSecurityFeedbackList).length).toBeGreaterThan(length))
    await pause(20)
  }
  await expect.element(old).toBeVisible()
})
