/*
 * Follows an application for leave, a trip or an expense from the form of the member of staff to
 * the decision of the head. Forms are filled in wrongly first, which shows the order of their
 * checks, and then rightly, after which the backend's record and its live notice are compared. On
 * the head's side the same record is opened and decided, also when an answer gets lost or another
 * phone was faster. In all of this the backend's list has the newest application first, so index 0
 * is the one just added.
 */
import { expect, test, vi } from 'vitest'
import { $ajax, $api, $store } from '../src/common'
import { back, openPage, stack } from '../src/platform/pages'
import { storage } from '../src/platform/storage'
import { launch } from './launch'
import { sees, tap, told } from './person'
import { pickOption, sent, valueOf } from './rows'

/**
 * Lasts exactly one day: the two times are 86,400 seconds apart. The start falls on 2027-01-15,
 * which a test below expects as text.
 */
const leave = (reason: string) => ({ leave_text: '年假', reason, start_at: 1_800_000_000, end_at: 1_800_086_400 })
const cards = () => [...document.querySelectorAll('article')].map((card) => card.textContent!)
/**
 * A form lies above the first page, so a stack of one means that it has closed by itself.
 */
const isBack = () => vi.waitFor(() => expect(stack).toHaveLength(1))

/** Turns the year of a time row. */
async function pickYear(title: string, year: string) {
  const row = await vi.waitFor(() => document.querySelector<HTMLElement>(`[role=group][aria-label=${title}]`)!)
  row.querySelector('button')!.click()
  // While the column isn't drawn, `option` is undefined and the click throws, so the block is
  // tried again. It ends once the year carries the mark of the selected one.
  await vi.waitFor(() => {
    const option = [...row.querySelectorAll<HTMLElement>('.van-picker-column li')].find(({ textContent }) => textContent === year)!
    option.click()
    expect(option.className).toContain('selected')
  })
  row.querySelector<HTMLElement>('.sheet footer button')!.click()
  // The sheet's choice counts when the row itself shows it; a submit before that could still send
  // the old time.
  await vi.waitFor(() => expect(row.querySelector('button')!.textContent).toContain(year))
}

test('a leave is asked for once every row is right, and reaches the head live', async () => {
  const { screen, backend } = await launch({ as: 'repairer', at: '/pages/staff_page/home/apply_vacation' })
  const submit = screen.getByRole('button', { name: '提交申请' })
  await submit.click()
  await told('请选择请假类型')
  await pickOption('请假类型', '哺乳假')
  await submit.click()
  // The start was left as the form had set it, and that no longer lies ahead.
  await told('不能选择已经过去的时间')
  await pickYear('开始时间', '2099')
  await submit.click()
  // With the start in 2099 and the end still in its old year, the order of the two is wrong.
  // Moving the end to 2100 mends it.
  await told('结束时间必须大于开始时间')
  await pickYear('结束时间', '2100')
  await submit.click()
  await told('请输入请假原因')
  expect(sent(backend, $api.PostStaffApprovalLeave)).toEqual([])

  // A single blank is enough of a reason here and is sent untrimmed, unlike the nickname in the
  // profile.
  await screen.getByLabelText('请假原因').fill(' ')
  await submit.click()
  await isBack()
  const [data] = sent(backend, $api.PostStaffApprovalLeave)
  // The chosen kind travels as a number, the time as text down to the second.
  expect(data).toMatchObject({ leave_id: 10, reason: ' ', start_at: expect.stringMatching(/^2099-\d\d-\d\d \d\d:\d\d:00$/) as string })
  // Whoever has to decide, user 102, is told over the live connection without asking.
  expect(backend.live.notices.at(-1)).toMatchObject({ uid: 102, content_type: 'approval' })
})

test('a business trip names the first thing that is missing', async () => {
  const { screen } = await launch({ as: 'repairer', at: '/pages/staff_page/home/business_trip' })
  // Several rows are still empty, and the one chosen is not the first. The message has to name the
  // trip type, not just say that something is missing.
  await pickOption('交通工具', '火车')
  await screen.getByRole('button', { name: '提交申请' }).click()
  await told('请选择往返类型')
})

test('an expense whose answer got lost is claimed once', async () => {
  const { screen, backend } = await launch({ as: 'repairer', at: '/pages/staff_page/home/invoice_reimburse' })
  const submit = screen.getByRole('button', { name: '提交', exact: true })
  // Well formed as an amount, but zero.
  await screen.getByLabelText('报销金额').fill('0.00')
  await submit.click()
  await told('请输入正确的报销金额')
  await screen.getByLabelText('报销金额').fill('36.5')
  await pickOption('报销类别', '电梯保养费及其他')
  // Nine characters, one short of the limit; the next attempt has ten and passes.
  await screen.getByLabelText('报销原因').fill('一二三四五六七八九')
  await submit.click()
  await told('请输入费用明细描述,不低于10个字。')
  await screen.getByLabelText('报销原因').fill('一二三四五六七八九十')
  expect(valueOf('报销类别')).toBe('电梯保养费及其他')

  const before = backend.approvals.approvals.length
  // The claim reaches the backend but its answer doesn't reach the page. Sending it again must
  // find the first one, so the list grows by one and the form closes as after a plain success.
  backend.fail($api.PostStaffApprovalFee, 'lost')
  await submit.click()
  await isBack()
  expect(backend.approvals.approvals).toHaveLength(before + 1)
  // "36.5" is stored with two decimals.
  expect(backend.approvals.approvals[0]).toMatchObject({ uid: 265, head: 102, amount: '36.50', fee_type: '电梯保养费及其他', imgs: [] })
  expect(backend.live.notices.at(-1)).toMatchObject({ uid: 102, content_type: 'approval' })
})

test('the own applications come by kind, twenty at a time', async () => {
  const { screen } = await launch({
    as: 'courier',
    at: '/pages/staff_page/home/my_approval',
    given: ({ approvals }) => {
      // 45 makes two full portions of 20 and a last one of 5, so the end of the list is tested as
      // well.
      for (let index = 1; index <= 45; index++) approvals.add(305, 1, leave(`事${index}`))
      // Added last, so it would stand on top if the list didn't keep to the user's own
      // applications.
      approvals.add(306, 1, leave('别人的'))
    },
  })
  await vi.waitFor(() => expect(cards()).toHaveLength(20))
  // Each try scrolls to the tail again, because loading a portion pushes the tail further down.
  await vi.waitFor(() => {
    document.querySelector('.tail')!.scrollIntoView({ behavior: 'instant' })
    expect(cards()).toHaveLength(45)
  })
  await screen.getByRole('button', { name: '请假单' }).first().click()
  await expect.element(screen.getByText('事45')).toBeVisible()
  // The list hands the application to the details page through storage, with its times already
  // turned into text.
  expect(storage.get<object>('approvalData')).toMatchObject({ created_at: '刚刚', start_at: '2027-01-15' })
})

test.each([
  { button: '同意', status: 1, card: '审批通过', details: '审批同意-刚刚' },
  { button: '拒绝', status: 2, card: '审批驳回', details: '审批驳回-刚刚' },
])('a head decides once: $button', async ({ button, status, card, details }) => {
  const { screen, backend } = await launch({ as: 'courierHead', given: ({ approvals }) => void approvals.add(305, 1, leave('搬家')) })
  openPage('/pages/staff_page/home/dealwith_approval')
  await screen.getByRole('button', { name: '赵小飞的请假单' }).click()
  await screen.getByPlaceholder('审批备注').fill('知道了')

  // A refusal decides nothing.
  backend.fail($api.PostApprovalHandle, { refuse: '请稍后再试', data: [] })
  // Set by hand, so that both effects can be seen: a refusal leaves the 1, a decision takes it to
  // 0.
  $store.chat_store.staffNumber = { approval_count: 1 }
  await screen.getByRole('button', { name: button }).click()
  await screen.getByRole('button', { name: '确定' }).click()
  await told('请稍后再试')
  expect($store.chat_store.staffNumber.approval_count).toBe(1)
  expect(backend.approvals.approvals[0]!.status).toBe(0)

  await screen.getByRole('button', { name: button }).click()
  await screen.getByRole('button', { name: '确定' }).click()
  await expect.element(screen.getByText(details)).toBeVisible()
  // The details show the outcome first and then close by themselves, back to the list.
  await vi.waitFor(() => expect(stack).toHaveLength(2))
  await expect.element(screen.getByText(card)).toBeVisible()
  expect(backend.approvals.approvals[0]).toMatchObject({ status, remark: '知道了' })
  expect(backend.live.notices.at(-1)).toMatchObject({ uid: 305, content_type: 'handle_approval' })
  await vi.waitFor(() => expect($store.chat_store.staffNumber.approval_count).toBe(0))
})

test('an application that was decided on another phone shows as it is', async () => {
  const { screen, backend } = await launch({ as: 'courierHead', given: ({ approvals }) => void approvals.add(305, 1, leave('搬家')) })
  openPage('/pages/staff_page/home/dealwith_approval')
  await screen.getByRole('button', { name: '赵小飞的请假单' }).click()
  await expect.element(screen.getByPlaceholder('审批备注')).toBeVisible()
  // Changed behind the page's back, after it has drawn the form for an undecided application.
  Object.assign(backend.approvals.approvals[0]!, { status: 2, remark: '改到下周' })
  await screen.getByRole('button', { name: '同意' }).click()
  await screen.getByRole('button', { name: '确定' }).click()
  await told('该申请已经处理过了')
  // The head tapped to agree, yet the page must show the rejection that stands, with the other
  // remark.
  await expect.element(screen.getByText('审批驳回-刚刚')).toBeVisible()
  await expect.element(screen.getByText('改到下周')).toBeVisible()
  await vi.waitFor(() => expect($store.chat_store.staffNumber.approval_count).toBe(0))
  back()
  await expect.element(screen.getByText('审批驳回', { exact: true })).toBeVisible()
})

test('what was written in lines is read in lines', async () => {
  // The line break has to survive storage and display; otherwise both points would run into one
  // line.
  const reason = '一、高铁票两张\n二、住宿两晚'
  const { screen } = await launch({
    as: 'courierHead',
    at: '/pages/staff_page/home/dealwith_approval',
    given: ({ approvals }) => void approvals.add(305, 1, leave(reason)),
  })
  await screen.getByRole('button', { name: '赵小飞的请假单' }).click()
  await sees(reason)
})

test('a remark that was corrected after a lost answer shows as it has arrived', async () => {
  const { screen, backend } = await launch({
    as: 'courierHead',
    at: '/pages/staff_page/home/dealwith_approval',
    given: ({ approvals }) => void approvals.add(305, 1, leave('搬家')),
  })
  await screen.getByRole('button', { name: '赵小飞的请假单' }).click()
  const agree = async (remark: string) => {
    await screen.getByPlaceholder('审批备注').fill(remark)
    await tap('同意')
    await tap('确定')
  }
  // The decision arrives, but the connection is gone before the answer comes. The head sees a
  // network error and can't know that it counted.
  backend.fail($api.PostApprovalHandle, 'cut')
  await agree('周三回来')
  await told(/网络/)
  backend.reconnect()
  // The corrected remark comes too late: the first one has decided the matter, so the page has to
  // show that one and not what was typed last.
  await agree('周五回来')
  await told('该申请已经处理过了')
  await sees('周三回来')
})

test('only the own head may decide, and only once', async () => {
  const { backend } = await launch({ as: 'staff', given: ({ approvals }) => void approvals.add(305, 1, leave('搬家')) })
  // Goes past the pages straight to the backend, so the refusals below are its own and not those
  // of hidden buttons.
  const decide = (id: number) => $ajax({ url: $api.PostApprovalHandle, method: 'POST', data: { id, status: 1, remark: '' } })
  await expect(decide(backend.approvals.approvals[0]!.id)).rejects.toThrow('您没有权限处理该申请')
  // An application that waits for user 102. The one added above belongs to another head.
  const own = backend.approvals.approvals.find(({ head, status }) => head === 102 && status === 0)!
  await decide(own.id)
  await expect(decide(own.id)).rejects.toThrow('该申请已经处理过了')
})
