import { expect, test, vi } from 'vitest'
import type { Role } from '../backend/accounts'
import { $ajax, $api } from '../src/common'
import { overlays } from '../src/platform/overlays'
import { back, openPage, relaunch, topPage } from '../src/platform/pages'
import { wire } from '../src/platform/wire'
import type { Rows } from '../src/types/lists'
import type { Honours, Report } from '../src/types/office'
import { launch } from './launch'
import { told } from './person'
import { answerPicker, holdUploads, picture } from './pick'
import { sent } from './rows'
import { secondPhone } from './secondPhone'

const at = (path: string) => vi.waitFor(() => expect(topPage()!.path).toBe(`pages/staff_page/${path}`))
const title = (text: string) => vi.waitFor(() => expect(topPage()!.title).toBe(text))
/** What is on screen, and not what a page underneath shows. */
const shown = () => [...document.querySelectorAll<HTMLElement>('.frame:not(.under)')].at(-1)!.textContent!.replace(/ /g, '')

test.each<[string, 'GET' | 'POST', Role]>([
  [$api.PostStaffReportWeek, 'POST', 'resident'],
  [$api.getMyLogList, 'GET', 'resident'],
  [$api.getStaffReportLists, 'GET', 'repairer'],
  [$api.GetStaffOrgList, 'GET', 'merchant'],
  [$api.postXqGg, 'POST', 'manager'],
  [$api.postCompanyGg, 'POST', 'clerk'],
  [$api.getStudyList, 'GET', 'resident'],
  [$api.getSalaryList, 'GET', 'resident'],
  [$api.getMyHonor, 'GET', 'resident'],
])('%s by %s is not for the %s', async (url, method, as) => {
  await launch({ as })
  await expect($ajax({ url, method, data: { title: 'a', content: '[1]', type: 1 } })).rejects.toThrow('您没有权限进行此操作')
})

// ---- reports

test('a weekly report with two pictures is filed once though its answer gets lost, and read by its author and the heads', async () => {
  const { screen, backend } = await launch({ as: 'repairer', at: '/pages/staff_page/home/weekly_report' })
  const submit = screen.getByRole('button', { name: '提交周报' })
  await submit.click()
  await told('请输入周报完成工作后提交。')
  await screen.getByPlaceholder('本周完成工作').fill('修了三部电梯\n换了两盏灯')
  await submit.click()
  await told('请输入下周工作计划后提交。')
  await screen.getByPlaceholder('下周工作计划').fill(' ')
  answerPicker(await picture(), await picture(60, 60))
  await screen.getByRole('button', { name: '添加图片' }).click()
  await expect.element(screen.getByText('2/4')).toBeVisible()

  // The earlier ones can be looked up meanwhile.
  await screen.getByRole('button', { name: '日志' }).click()
  await title('我的周报')
  back()
  await at('home/weekly_report')

  const { request } = wire
  wire.request = async (options) => {
    const reply = await request(options)
    if (options.url !== $api.PostStaffReportWeek) return reply
    wire.request = request
    throw new Error('lost')
  }
  await submit.click()
  await vi.waitFor(() => expect(topPage()!.path).not.toContain('weekly_report'), 5000)
  const img = [...backend.files.files.keys()].join(',')
  expect(sent(backend, $api.PostStaffReportWeek)).toMatchObject([{ content: '修了三部电梯\n换了两盏灯', plan: ' ', summary: '', img }])

  openPage('/pages/staff_page/my/my_log', { type: 1 })
  await screen.getByRole('button', { name: '修了三部电梯' }).click()
  await title('我的周报详情')
  await vi.waitFor(() => expect(shown()).toContain('周报时间：刚刚'))
  await expect.element(screen.getByRole('button', { name: '查看图片2' })).toBeVisible()

  const first = async (role: Role) => ((await secondPhone(backend, role)($api.getStaffReportLists, { type: 1 }, 'GET')).data as Rows<Report>).data[0]!
  for (const head of ['staff', 'manager'] as const) expect(await first(head)).toMatchObject({ content: '修了三部电梯\n换了两盏灯', img, user: { uid: 265 } })
  expect((await first('courierHead')).user!.uid).not.toBe(265)
})

test('a monthly report has its own words, and stays after a refusal', async () => {
  const { screen, backend } = await launch({ as: 'clerk', at: '/pages/staff_page/home/monthly_report' })
  const submit = screen.getByRole('button', { name: '提交月报' })
  await submit.click()
  await told('请输入月报完成工作后提交。')
  await screen.getByPlaceholder('本月完成工作').fill('培训')
  await screen.getByPlaceholder('下月工作计划').fill('演练')
  backend.fail($api.PostStaffReportMonth, { refuse: '系统维护中', data: [] })
  await submit.click()
  await told('系统维护中')
  await expect.element(screen.getByPlaceholder('本月完成工作')).toHaveValue('培训')
  await submit.click()
  await told('提交成功')
  expect(backend.reports.reports[0]).toMatchObject({ uid: 275, kind: '2', content: '培训' })
})

test('a head reads the reports of each kind, page by page', async () => {
  const { screen, backend } = await launch({ as: 'manager', at: '/pages/staff_page/home/employee_report' })
  await expect.element(screen.getByRole('button', { name: '田水生的周报' }).first()).toBeVisible()
  topPage()!.scroller!.querySelector('section')!.scrollTo(0, 1e6)
  await vi.waitFor(() => expect(sent(backend, $api.getStaffReportLists)).toContainEqual(expect.objectContaining({ type: '1', page: '2', page_size: '20' })))
  await screen.getByRole('button', { name: '月报', exact: true }).click()
  await screen.getByRole('button', { name: '宋佳的月报' }).click()
  await at('home/employee_report_details')
  await vi.waitFor(() => expect(shown()).toMatch(/宋佳-13800000314客服部长-.+工作内容.+工作总结.+工作计划.+帮助协调.+备注/s))
})

// ---- organisation

test('one department at a time shows who works there, and a picture leads to a chat', async () => {
  const { screen } = await launch({ as: 'repairer', at: '/pages/staff_page/home/organization' })
  await screen.getByRole('button', { name: '工程维修部(3)' }).click()
  await title('海棠物业')
  await expect.element(screen.getByText('周建国')).toBeVisible()
  await screen.getByRole('button', { name: '财务部(2)' }).click()
  await expect.element(screen.getByText('周建国')).not.toBeInTheDocument()
  await screen.getByRole('button', { name: '联系沈明' }).click()
  await vi.waitFor(() => expect(topPage()).toMatchObject({ path: 'pages/message/chatdetails', options: { to_uid: '244', nickname: '沈明' } }))
})

// ---- notices

test('a notice with its cover reaches the residents; one without text doesn’t', async () => {
  const { screen, backend } = await launch({ as: 'serviceDesk', at: '/pages/staff_page/home/ggManage/ggManage' })
  await screen.getByRole('button', { name: '发布公告' }).click()
  await title('发布小区公告')
  const publish = screen.getByRole('button', { name: '发布', exact: true })
  await screen.getByPlaceholder('请输入公告标题').fill('春节活动')
  answerPicker(await picture())
  await screen.getByRole('button', { name: '添加图片' }).click()
  await vi.waitFor(() => expect(overlays.sheet).toBeTruthy())
  overlays.sheet!.answer(1)
  await expect.element(screen.getByText('1/1')).toBeVisible()

  const write = async () => {
    await screen.getByRole('button', { name: '请输入内容' }).click()
    await screen.getByRole('button', { name: '插文字' }).click()
    await screen.getByRole('textbox').last().fill('除夕下午写春联')
    await screen.getByRole('button', { name: '提交' }).click()
  }
  await write()
  await screen.getByRole('button', { name: '除夕下午写春联' }).click()
  await screen.getByRole('button', { name: '删除', exact: true }).click()
  await publish.click()
  await told('请输入标题/内容，或上传图片')
  expect(sent(backend, $api.postXqGg)).toEqual([])

  await write()
  await publish.click()
  await told('发布成功')
  await at('home/ggManage/ggManage')
  await screen.getByRole('button', { name: '春节活动' }).click()
  await vi.waitFor(() => expect(shown()).toContain('除夕下午写春联'))

  const { data } = await secondPhone(backend, 'resident')($api.getNotice, {}, 'GET')
  expect(data).toMatchObject([{ title: '春节活动', is_pc: 0, image: [...backend.files.files.keys()][0] }, {}, {}, {}, {}, {}])
})

test('a company notice needs no cover, and only the service desk can begin one', async () => {
  const { screen } = await launch({ as: 'repairer', at: '/pages/staff_page/home/ggManage/ggManage' })
  await screen.getByRole('button', { name: '公司公告' }).click()
  await screen.getByRole('button', { name: '元旦值班安排' }).click()
  await title('公司公告')
  expect(document.querySelector('[aria-label="发布公告"]')).toBeNull()
  openPage('/pages/staff_page/home/fabuGg/fabuGg', { tab: 1 })
  await title('发布公司公告')
  await screen.getByRole('button', { name: '发布', exact: true }).click()
  await told('请输入标题/内容')
  expect(shown()).not.toContain('上传封面图')
})

test('a notice waits for the pictures of its text', async () => {
  const { screen, backend } = await launch({ as: 'serviceDesk', at: '/pages/staff_page/home/fabuGg/fabuGg', query: { tab: 1 } })
  await screen.getByPlaceholder('请输入公告标题').fill('春节活动')
  answerPicker(await picture())
  const arrive = holdUploads()
  await screen.getByRole('button', { name: '请输入内容' }).click()
  await screen.getByRole('button', { name: '插图片' }).click()
  await vi.waitFor(() => expect(overlays.sheet).toBeTruthy())
  overlays.sheet!.answer(1)
  await vi.waitFor(() => expect(overlays.sheet).toBeNull())
  // The menu goes with the back key.
  history.back()
  const publish = screen.getByRole('button', { name: '发布', exact: true })
  await publish.click()
  await told('图片上传中，请稍后')
  arrive()
  await vi.waitFor(() => expect(document.querySelector('.document img')).toBeTruthy())
  await publish.click()
  await told('发布成功')
  expect(sent(backend, $api.postCompanyGg)).toMatchObject([{ content: expect.stringContaining('/uploads/') as string }])
})

test('the work tab shows a new notice when its writer comes back', async () => {
  const { backend } = await launch({ as: 'serviceDesk' })
  relaunch('/pages/staff_page/index')
  const notices = () => document.querySelector('.notices')!.textContent
  await vi.waitFor(() => expect(notices()).toContain('元旦值班安排'))
  openPage('/pages/staff_page/home/ggManage/ggManage')
  backend.community.companyNotices.splice(0)
  await secondPhone(backend, 'serviceDesk')($api.postCompanyGg, { title: '今晚停水', content: '[1]' })
  back()
  await vi.waitFor(() => expect(notices()).toContain('今晚停水'))
})

// ---- the property's column

test('the office writes the column, which shows the new post; others are told so', async () => {
  const { screen, backend } = await launch({ as: 'clerk', at: '/pages/staff_page/home/property_list' })
  const publish = screen.getByRole('button', { name: '发布', exact: true })
  await publish.click()
  await vi.waitFor(() => expect(overlays.sheet?.items).toEqual(['发布图片', '发布视频']))
  overlays.sheet!.answer(0)
  await screen.getByRole('checkbox').click()
  await screen.getByPlaceholder('请输入帖子内容').fill('下周消防演练')
  await publish.last().click()
  await at('home/property_list')
  await expect.element(screen.getByText('下周消防演练')).toBeVisible()
  expect(backend.forum.posts.at(-1)).toMatchObject({ forum: 2 })

  await launch({ as: 'repairer', at: '/pages/staff_page/home/property_list' })
  await publish.click()
  await told('物业专栏仅行政部可发布.')
  expect(overlays.sheet).toBeNull()
})

// ---- study centre, payslips, honours

test('a question leads to its answer, without what could run', async () => {
  const { screen } = await launch({
    as: 'repairer',
    at: '/pages/staff_page/my/study',
    given: ({ study }) => (study.entries[0]!.content = '<p>先断电</p><img src="x" onerror="alert(1)">'),
  })
  await screen.getByRole('button', { name: '电梯困人' }).click()
  await vi.waitFor(() => expect(shown()).toMatch(/答：.*先断电/s))
  expect(document.querySelector('[onerror]')).toBeNull()
})

test('hidden figures stay hidden at the next visit, and the months open one by one', async () => {
  const { screen, backend } = await launch({ as: 'repairer', at: '/pages/staff_page/my/salary_slip' })
  const [latest, earlier] = backend.personnel.payslips.get(265)!
  await vi.waitFor(() => expect(shown()).toContain(`￥${latest!.count}本月薪资`))
  await screen.getByRole('button', { name: earlier!.date }).click()
  await expect.element(screen.getByText('应出勤天数').nth(1)).toBeVisible()
  await screen.getByRole('switch').click()
  back()
  await expect.element(screen.getByText('本月薪资')).not.toBeInTheDocument()
  openPage('/pages/staff_page/my/salary_slip')
  await vi.waitFor(() => expect(shown()).toMatch(/^工资条\*{6}本月薪资.*应出勤天数\*{6}/))
  expect(shown()).not.toContain('￥')
})

test('nobody is paid yet', async () => {
  const { screen } = await launch({ as: 'repairer', at: '/pages/staff_page/my/salary_slip', given: ({ personnel }) => personnel.payslips.clear() })
  await expect.element(screen.getByText('很抱歉，暂时没有相关数据哦~')).toBeVisible()
  expect(shown()).not.toContain('本月薪资')
})

const ladder = [100, 200, 300].map((worker_num) => ({ honor_name: `${worker_num}级`, worker_num }))
test.each<[string, Partial<Honours>, string, string, number]>([
  ['between two levels', { workerNum: 150, curHonor: ladder[0], nextHonor: ladder[1] }, '已达到150经验值,还差50经验值升级为200级', '50.00', 1],
  ['just at a level', { workerNum: 200, curHonor: ladder[1], nextHonor: ladder[2] }, '已达到200经验值,还差100经验值升级为300级', '0.00', 1],
  ['at the top', { workerNum: 400, curHonor: ladder[2], nextHonor: { worker_num: 0 } }, '已达到400经验值达到此荣誉员工共3人', '100.00', 3],
])('honours %s', async (_, honours, words, percent, reached) => {
  const { screen } = await launch({ as: 'repairer' })
  const { request } = wire
  wire.request = async (options) =>
    options.url.startsWith($api.getMyHonor)
      ? { status: 200, text: JSON.stringify({ status: 200, message: '', data: { honors: ladder, honorCount: 3, ...honours } }) }
      : request(options)
  openPage('/pages/staff_page/my/my_honor')
  await vi.waitFor(() => expect(shown()).toContain(words))
  await expect.element(screen.getByRole('progressbar')).toHaveAttribute('aria-valuenow', percent)
  expect(document.querySelectorAll('[aria-label="已达到"]')).toHaveLength(reached)
})

test('nobody talks to themselves, nor loses the other conversations by it', async () => {
  const { screen, backend } = await launch({ as: 'repairer', at: '/pages/staff_page/home/organization' })
  await screen.getByRole('button', { name: /^工程维修部/ }).click()
  await expect.element(screen.getByRole('button', { name: '联系李大力' })).toBeDisabled()
  await $ajax({ url: $api.postMemberUserChatdel, method: 'POST', data: { to_uid: 265 } })
  expect(backend.live.chats.filter(({ hiddenFor }) => hiddenFor.size)).toEqual([])
})
