import { expect, test, vi } from 'vitest'
import type { Backend } from '../backend'
import { $api, $store } from '../src/common'
import { initConnectWebSoket, sendSocket } from '../src/common/socket'
import { sharesOf } from '../src/estate/votes'
import { openPage, stack } from '../src/platform/pages'
import { launch } from './launch'
import { hold, pause, told } from './person'
import { answerPicker, picture } from './pick'
import { sent } from './rows'
import { secondPhone } from './secondPhone'

const top = () => stack.at(-1)!
const holdTimers = () => vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })

// ---- votes

test.each([
  [1, 2, '33.33', '66.67'],
  [1, 31, '3.13', '96.87'],
  [201, 19_799, '1.01', '98.99'],
  ['3', '0', '100.00', '0.00'],
  [0, 0, '0.00', '0.00'],
])('%s for and %s against', (favor_count, oppose_count, favor, oppose) => {
  expect(sharesOf({ favor_count, oppose_count })).toEqual({ favor, oppose })
})

test('a vote counts once, shows its result and goes back', async () => {
  const { screen, backend } = await launch({ as: 'resident', at: '/pages/home/vote_list' })
  await screen.getByRole('button', { name: /是否同意在3栋东侧/ }).click()
  holdTimers()
  const favor = screen.getByRole('button', { name: '赞成', exact: true })
  backend.fail($api.addVote, { refuse: '投票还没有开始' })
  await favor.click()
  await expect.element(screen.getByText('投票还没有开始')).toBeVisible()
  await expect.element(screen.getByRole('region', { name: '投票结果' })).not.toBeInTheDocument()

  await favor.click()
  await expect.element(screen.getByText('已有210人参与').first()).toBeVisible()
  await expect.element(screen.getByRole('region', { name: '投票结果' })).toHaveTextContent('赞成89.05%反对10.95%')
  expect(sent(backend, $api.addVote).at(-1)).toMatchObject({ id: 1, type: '1' })
  expect($store.home_store.is_refresh_vote_list).toBe(true)
  await expect.element(screen.getByRole('button', { name: '反对' })).toBeDisabled()
  await vi.advanceTimersByTimeAsync(1500)
  expect(top().path).toBe('pages/home/vote_list')
  await expect.element(screen.getByRole('button', { name: /是否同意在3栋东侧/ })).toHaveTextContent('已有210人参与')

  openPage('/pages/home/vote_details', { vid: 1 })
  await expect.element(screen.getByRole('region', { name: '投票结果' })).toBeVisible()
  await expect.element(favor).not.toBeInTheDocument()
})

test('a vote that was given on another phone shows its result after the refusal', async () => {
  const { screen, backend } = await launch({ as: 'resident', at: '/pages/home/vote_details', query: { vid: 1 } })
  const favor = screen.getByRole('button', { name: '赞成', exact: true })
  await expect.element(favor).toBeVisible()
  await secondPhone(backend, 'resident')($api.addVote, { id: 1, type: 2 })
  await favor.click()
  await expect.element(screen.getByText('您已经投过票了')).toBeVisible()
  await expect.element(screen.getByRole('region', { name: '投票结果' })).toBeVisible()
  await expect.element(favor).toBeDisabled()
})

// ---- complaints

test("the notice of an answer leads to the user's complaints, which read what the phone has missed", async () => {
  const { screen, backend, line } = await launch({ as: 'resident' })
  await vi.waitFor(() => expect(sendSocket({ type: 'ping' })).toBe(true))
  openPage('/pages/home/suggestion', { tab: 1 })
  const card = screen.getByRole('article').filter({ hasText: '路灯' })
  await expect.element(card).toHaveTextContent(/待处理/)
  await expect.element(card).toBeInViewport()
  line.drop()
  const { id } = backend.complaints.complaints.find(({ content }) => content.includes('路灯'))!
  await secondPhone(backend, 'serviceDesk')($api.PostStaffSecurityHandleFeedback, { id, remark: '已经换新' })
  initConnectWebSoket()
  await expect.element(card).toHaveTextContent(/已经换新/)
})

test('a complaint takes a type that is offered, 15 characters and up to 4 pictures', async () => {
  const { screen, backend } = await launch({
    as: 'resident',
    at: '/pages/home/suggestion',
    given: ({ complaints }) => void complaints.types.shift(),
  })
  await expect.element(screen.getByRole('radio', { name: '环境卫生' })).toBeChecked()
  const text = screen.getByLabelText('投诉详情')
  const send = screen.getByRole('button', { name: '提交' })
  await text.fill('一二三四五六七八九十一二三四')
  await send.click()
  await expect.element(screen.getByText('对不起，请您详细描述问题，不低于15字。')).toBeVisible()
  await expect.element(screen.getByText('14/500')).toBeVisible()
  expect(sent(backend, $api.addFeedback)).toEqual([])

  answerPicker(await picture(10), await picture(20), await picture(30))
  await screen.getByRole('button', { name: '添加图片' }).click()
  await expect.element(screen.getByText('3/4')).toBeVisible()
  await screen.getByRole('button', { name: '删除图片2' }).click()
  await screen.getByRole('button', { name: '删除', exact: true }).click()
  await expect.element(screen.getByText('2/4')).toBeVisible()
  const stored = [...backend.files.files.keys()]

  await text.fill(' '.repeat(15))
  holdTimers()
  await send.click()
  await expect.element(screen.getByText('提交成功，感谢您提供的反馈信息')).toBeVisible()
  const [complaint] = backend.complaints.complaints
  expect(complaint).toMatchObject({ type: { ftid: 2 }, content: ' '.repeat(15), imgs: [stored[0], stored[2]] })
  await send.click()
  expect(sent(backend, $api.addFeedback)).toHaveLength(1)
  await vi.advanceTimersByTimeAsync(1500)
  expect(top().path).not.toBe('pages/home/suggestion')
})

test("the user's complaints by their state; an answer for another state comes too late", async () => {
  const { screen } = await launch({ as: 'resident', at: '/pages/home/suggestion' })
  await screen.getByRole('button', { name: '我的投诉' }).click()
  const cards = screen.getByRole('article')
  await expect.element(cards.filter({ hasText: '路灯' })).toHaveTextContent(/待处理/)

  const choose = async (to: string) => {
    await screen.getByRole('button', { name: /^处理状态/ }).click()
    await screen.getByRole('menuitem', { name: to }).click()
  }
  const answers = hold($api.getSystemManageMyFeedback)
  await choose('已处理')
  await vi.waitFor(() => expect(answers).toHaveLength(1))
  await choose('待处理')
  await vi.waitFor(() => expect(answers).toHaveLength(2))
  answers[1]!()
  await expect.element(cards).toHaveLength(1)
  answers[0]!()
  await pause(20)
  await expect.element(cards).toHaveLength(1)
  await expect.element(cards).toHaveTextContent(/待处理/)
})

// ---- the property's staff

const evaluations = (backend: Backend) => sent(backend, $api.PostwyComment).map(({ type, worker_uid, content }) => ({ type, worker_uid, content }))

test('praise and criticism keep their own words', async () => {
  const { screen, backend } = await launch({ as: 'resident', at: '/pages/home/serviceCommentList/serviceCommentList' })
  const sheet = screen.getByRole('dialog')
  const send = sheet.getByRole('button', { name: '确定' })
  await screen.getByRole('button', { name: '表扬宋佳，已有17次' }).click()
  await send.click()
  await expect.element(screen.getByText('请输入评论内容')).toBeVisible()
  await sheet.getByRole('button', { name: '响应及时' }).click()
  await sheet.getByRole('button', { name: '关闭' }).click()

  await screen.getByRole('button', { name: '批评宋佳，已有1次' }).click()
  await expect.element(sheet.getByRole('button', { name: '响应及时' })).not.toBeInTheDocument()
  for (const tag of ['响应慢', '态度冷淡', '响应慢', '响应慢']) await sheet.getByRole('button', { name: tag }).click()
  await sheet.getByLabelText('评价内容').fill('等了半小时')
  await send.click()
  await expect.element(screen.getByRole('button', { name: '批评宋佳，已有2次' })).toBeVisible()
  expect(evaluations(backend)).toEqual([{ type: 2, worker_uid: 314, content: '态度冷淡,响应慢,等了半小时' }])
})

test('the staff of one department never stand under another', async () => {
  const { screen } = await launch({ as: 'resident', at: '/pages/home/serviceCommentList/serviceCommentList' })
  await expect.element(screen.getByText('宋佳')).toBeVisible()
  const answers = hold($api.getwyCommentList)
  tapThrough('工程维修部')
  tapThrough('行政人事部')
  await vi.waitFor(() => expect(answers).toHaveLength(2))
  await expect.element(screen.getByText('宋佳')).not.toBeInTheDocument()
  answers[1]!()
  await expect.element(screen.getByText('高远')).toBeVisible()
  answers[0]!()
  await pause(20)
  await expect.element(screen.getByText('周建国')).not.toBeInTheDocument()

  /** Taps through the loading indicator, as the second of two fingers would. */
  function tapThrough(name: string) {
    ;[...document.querySelectorAll<HTMLElement>('nav button')].find(({ textContent }) => textContent?.trim() === name)!.click()
  }
})

test("a member of staff's evaluations start again after a new one", async () => {
  const { screen, backend } = await launch({
    as: 'resident',
    at: '/pages/home/serviceCommentDetail/serviceCommentDetail',
    query: { uid: 314, name: '宋佳 & 同事' },
  })
  await expect.element(screen.getByRole('heading', { name: '宋佳 & 同事' })).toBeVisible()
  await expect.element(screen.getByRole('article').first()).toHaveTextContent('表扬ta 态度热情')
  await screen.getByRole('button', { name: '表扬' }).click()
  const sheet = screen.getByRole('dialog', { name: '表扬宋佳 & 同事' })
  await sheet.getByRole('button', { name: '确定' }).click()
  await expect.element(screen.getByText('请选择或输入评价内容')).toBeVisible()
  await sheet.getByLabelText('评价内容').fill('谢谢')
  await sheet.getByRole('button', { name: '确定' }).click()
  await expect.element(screen.getByRole('article').first()).toHaveTextContent('林晓月刚刚表扬ta 谢谢')
  expect(evaluations(backend)).toEqual([{ type: 1, worker_uid: '314', content: '谢谢' }])
})

// ---- notices, articles and phones

test.each([
  ['HTML', { is_pc: 1, content: '<p>正文<img src=x onerror=alert(1)></p>' }, '正文'],
  ["the composer's blocks", { is_pc: '0', content: JSON.stringify([{ name: 'p', attrs: {}, children: [{ type: 'text', text: '第一段' }] }]) }, '第一段'],
  ['broken blocks', { is_pc: 0, content: '[{"name":' }, ''],
])('a notice of %s', async (_, body, text) => {
  const { screen } = await launch({
    as: 'resident',
    at: '/pages/home/notice_details',
    query: { id: 1, is_pc: 1, type: 'Company' },
    given: ({ community }) => void Object.assign(community.notices[0]!, { title: '停水', ...body }),
  })
  await expect.element(screen.getByRole('heading', { name: '停水' })).toBeVisible()
  expect(document.querySelector('.rich')!.textContent).toBe(text)
  expect(top().title).toBe('小区公告')
})

test('staff read the notices of the company, residents do not', async () => {
  const query = { id: 1, type: 'company' }
  const { screen } = await launch({ as: 'staff', at: '/pages/home/notice_details', query })
  await expect.element(screen.getByRole('heading', { name: /消防演练/ })).toBeVisible()
  expect(top().title).toBe('公司公告')
  await launch({ as: 'resident', at: '/pages/home/notice_details', query })
  await told('您没有权限进行此操作')
})

test("the platform's people can be written to", async () => {
  const { screen } = await launch({ as: 'resident', at: '/pages/home/contact_property', query: { isHouseKeep: 1 } })
  await expect.element(screen.getByText('海棠湾小区')).toBeVisible()
  expect(top().title).toBe('平台客服')
  await screen.getByRole('button', { name: '平台客服小禾' }).click()
  expect(top()).toMatchObject({ path: 'pages/message/chatdetails', options: { to_uid: '904', nickname: '平台客服小禾', face: '/static/seed/avatar/7.jpg' } })
})
