/** The server acts, and its answer gets lost with everything after it. Back on the network, the user's next try finds it done. */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { Backend } from '../backend'
import type { Role } from '../backend/accounts'
import { $ajax, $api, RequestFailed, type Reply } from '../src/common'
import { certain } from '../src/common/certain'
import { back, openPage, stack, type Query, type Route } from '../src/platform/pages'
import { wire } from '../src/platform/wire'
import { launch } from './launch'
import { answerWithNothing, calm, fill, hold, hush, pause, said, tap, told } from './person'
import { answerPicker, picture } from './pick'
import { pickOption } from './rows'

/**
 * The search stays inside the alertdialog, so a button of the same name on the page behind it
 * isn't clicked instead.
 */
const agree = () => page.getByRole('alertdialog').getByRole('button', { name: '确认' }).click()
/**
 * Looked up afresh at each call, so a count taken after the server acted reads the account as it
 * is then. The forgotten password case fills in this same phone number.
 */
const resident = (backend: Backend) => backend.account.byPhone('13800000001')!

/**
 * One action of the app with what is needed to try it, lose its answer and count its effect. Each
 * case gives two tests, and a third if it has a correction; some tests further down pick cases by
 * name and reuse their steps.
 */
interface Case {
  /**
   * Part of the test titles, and also the key by which later tests find a case. A new name has to
   * be changed there too, or the lookup gives undefined and destructuring it throws.
   */
  name: string
  /** null for nobody */
  as?: Role | null
  at: Route
  query?: Query
  /**
   * Handed to launch to prepare the backend, for states the starting data lacks, such as a text
   * message code or a resident who isn't verified.
   */
  given?: (backend: Backend) => void
  /**
   * Runs once, before the first count is taken. What has to happen again at the next try belongs
   * in send instead.
   */
  fill?: () => Promise<unknown>
  /**
   * Called again for the next try on the same page, without fill in between, so it has to contain
   * every tap from the form's resting state on, including dialogs that open on the way.
   */
  send: () => Promise<unknown>
  /** the address whose answer gets lost */
  lost: string
  /** how often it has been done */
  count: (backend: Backend) => number
  /**
   * What the user is told on success. The failed try is checked for not having said it, so the
   * pattern mustn't match the message about the network.
   */
  says: RegExp
  /** How the user changes it before the next try, and what becomes of the first one. */
  corrected?: { by: () => Promise<unknown>; first: 'stays' | 'changes' | 'may stay' }
}

const forms: Case[] = [
  {
    name: 'a verification',
    at: '/pages/mypage/real_name_auth',
    // Starts the resident at 0, so that the verification can be counted as a step from 0 to 1.
    given: (backend) => void Object.assign(resident(backend), { is_audited: 0, extend: null }),
    async fill() {
      await fill('真实姓名', '林晓月')
      await fill('身份证号', '11010119880520123X')
    },
    send: () => tap('保存认证'),
    lost: $api.addUserAudit,
    count: (backend) => resident(backend).is_audited ?? 0,
    says: /认证成功/,
  },
  {
    name: 'a vote',
    at: '/pages/home/vote_details',
    query: { vid: 1 },
    send: () => tap('赞成'),
    lost: $api.addVote,
    count: ({ votes }) => votes.ballots.size,
    says: /投票成功/,
  },
  {
    name: 'an evaluation',
    at: '/pages/mypage/comment',
    query: { soid: 9010, sid: 1 },
    send: () => tap('发布'),
    lost: $api.addLifeComment,
    count: ({ shopOrders }) => shopOrders.reviews.length,
    says: /成功/,
    corrected: { by: () => page.getByRole('textbox').fill('很新鲜'), first: 'stays' },
  },
  {
    name: 'an emergency contact',
    at: '/pages/mypage/emergencyContact',
    async fill() {
      await tap('新增')
      await fill('姓名', '王小明')
      await fill('联系方式', '13600003377')
    },
    send: () => tap('确定'),
    lost: $api.postUserEmergencyChange,
    count: ({ profile }) => profile.contacts.length,
    says: /成功/,
  },
  {
    name: 'a deleted contact',
    at: '/pages/mypage/emergencyContact',
    // The question comes up at each try, so answering it is part of sending and not of filling in.
    async send() {
      await page.getByRole('button', { name: '删除' }).last().click()
      await agree()
    },
    lost: $api.postUserEmergencyDel,
    // Negative, because the tests expect a finished action to raise the count by one: with two
    // contacts, deleting one goes from -2 to -1, a difference of 1.
    count: ({ profile }) => -profile.contacts.length,
    says: /成功/,
  },
  {
    name: 'a storage room',
    at: '/pages/home/storageRoom_bind',
    async fill() {
      // Waits until the housing is on the page before typing, as the storage room is counted under
      // that housing.
      await expect.element(page.getByText('云栖里')).toBeVisible()
      await fill('储藏间编号', 'C-077')
    },
    send: () => tap('保存'),
    lost: $api.postUserHousingBindStore,
    // Asks only for rooms with this number at this place, so a second binding of the same room
    // would show as one more entry.
    count: ({ housing }) => housing.at(4, 2, 'C-077').length,
    says: /成功/,
  },
  {
    name: 'a post',
    at: '/pages/friend/publish',
    async fill() {
      await page.getByRole('checkbox').click()
      await page.getByPlaceholder('请输入帖子内容').fill('捡到一串钥匙')
    },
    send: () => tap('发布'),
    lost: $api.addForum,
    count: ({ forum }) => forum.posts.length,
    says: /发布成功|获得\d+积分/,
    corrected: { by: () => page.getByPlaceholder('请输入帖子内容').fill('捡到一串钥匙，放在门岗'), first: 'may stay' },
  },
  {
    name: 'a comment',
    at: '/pages/friend/details',
    query: { id: 3, type: 'bbs' },
    fill: () => page.getByPlaceholder('写个评论吧').fill('我也想知道'),
    send: () => tap('发送'),
    lost: $api.addForumComment,
    count: ({ forum }) => forum.remarks.length,
    says: /成功/,
  },
  {
    name: 'a complaint',
    at: '/pages/home/suggestion',
    fill: () => fill('投诉详情', '3栋门口的路灯不亮，晚上看不清台阶。'),
    send: () => tap('提交'),
    lost: $api.addFeedback,
    count: ({ complaints }) => complaints.complaints.length,
    says: /提交成功/,
    corrected: { by: () => fill('投诉详情', '3栋门口的路灯不亮，晚上看不清台阶，请尽快。'), first: 'may stay' },
  },
  {
    name: 'a repair booking',
    at: '/pages/home/inspection_reservation',
    query: { id: 100, title: '更换水龙头' },
    async fill() {
      await expect.element(page.getByRole('button', { name: /住宅地址 海棠湾3栋/ })).toBeVisible()
      await fill('描述详情', '厨房水龙头滴水')
    },
    send: () => tap('提交预约'),
    lost: $api.getMemberHousingRepairOrder,
    count: ({ repairs }) => repairs.orders.length,
    says: /提交成功/,
    corrected: { by: () => fill('描述详情', '厨房水龙头滴水，关不紧'), first: 'may stay' },
  },
  {
    name: 'a new friend',
    at: '/pages/message/apply_list',
    send: () => page.getByRole('button', { name: '确认添加' }).first().click(),
    lost: $api.addFriendsConfirm,
    count: ({ friends }) => friends.friendships.length,
    says: /已处理|添加成功/,
  },
  {
    name: 'a second car on a leased space',
    at: '/pages/home/carRental',
    async fill() {
      await tap('新增车辆')
      await page.getByRole('dialog').getByText('京AD06218').click()
    },
    send: () => tap('确认修改'),
    lost: $api.editRentCar,
    // Counts number plates over all leased spaces, not spaces: the second car joins a lease that
    // exists already. A space without a lease adds nothing.
    count: ({ parking }) => parking.spaces.flatMap(({ lease }) => lease?.plates ?? []).length,
    says: /绑定成功/,
  },
  {
    name: 'an article among the favourites',
    at: '/pages/friend/details',
    query: { id: 1, type: 'hot' },
    send: () => tap('收藏'),
    lost: $api.addCollect,
    count: ({ forum }) => forum.favourites.length,
    says: /成功/,
  },
  {
    name: 'an accepted order',
    as: 'merchant',
    at: '/pages/business_page/index',
    send: () => page.getByRole('button', { name: '接单', exact: true }).first().click(),
    lost: $api.postShopInfoChangeOrder,
    // Accepting makes no new order but moves one into status 2, so only orders of shop 1 in that
    // status are counted.
    count: ({ shopOrders }) => shopOrders.orders.filter(({ sid, status }) => sid === 1 && status === 2).length,
    says: /接单成功/,
  },
  {
    name: 'a category of goods',
    as: 'merchant',
    at: '/pages/business_page/management/class_management',
    // The whole way through the dialog is repeated at the next try, so the category is typed in
    // anew each time.
    async send() {
      await tap('新增分类')
      await page.getByPlaceholder('分类名称').first().fill('干果')
      await tap('确定')
    },
    lost: $api.postShopInfoChangeCat,
    count: ({ catalogue }) => catalogue.categories.length,
    says: /成功/,
  },
  {
    name: 'a promotion',
    as: 'merchant',
    at: '/pages/business_page/operation/add_activity',
    async fill() {
      await fill('活动标题', '周末满减')
      await fill('满减门槛', '50')
      await fill('满减金额', '8')
    },
    send: () => tap('提交'),
    lost: $api.PostShopInfoAddActivity,
    count: ({ catalogue }) => catalogue.promotions.length,
    says: /提交成功/,
    corrected: { by: () => fill('满减金额', '5'), first: 'changes' },
  },
  {
    name: 'goods',
    as: 'merchant',
    at: '/pages/business_page/management/goods_create',
    // The picker's answer has to be ready before the tap that asks for a picture, and the picture
    // has to be visible before the goods are saved.
    async fill() {
      answerPicker(await picture())
      // The categories come without a word.
      await pause(300)
      await pickOption('商品分类', '礼盒')
      // One field after the other, each awaited. The price of 4.8 is the slip that the correction
      // to 48 puts right.
      for (const [label, text] of Object.entries({ 商品名称: '蜜桃礼盒', 商品原价: '60', 商品现价: '4.8' })) await fill(label, text)
      await tap('添加图片')
      await expect.element(page.getByRole('button', { name: '查看图片1' })).toBeVisible()
    },
    send: () => tap('保存'),
    lost: $api.postShopInfoChangeGoods,
    count: ({ catalogue }) => catalogue.goods.length,
    says: /成功/,
    corrected: { by: () => fill('商品现价', '48'), first: 'changes' },
  },
  {
    name: 'an expense',
    as: 'repairer',
    at: '/pages/staff_page/home/invoice_reimburse',
    async fill() {
      await fill('报销金额', '12')
      await pickOption('报销类别', '维修费')
      await fill('报销原因', '三号楼更换水管的接头两个')
    },
    send: () => tap('提交'),
    lost: $api.PostStaffApprovalFee,
    count: ({ approvals }) => approvals.approvals.length,
    says: /提交成功/,
    corrected: { by: () => fill('报销金额', '120'), first: 'may stay' },
  },
  {
    name: 'a weekly report',
    as: 'repairer',
    at: '/pages/staff_page/home/weekly_report',
    async fill() {
      await page.getByRole('textbox').nth(0).fill('换了三个水龙头')
      for (const index of [1, 2]) await page.getByRole('textbox').nth(index).fill('检查水泵')
    },
    send: () => tap('提交周报'),
    lost: $api.PostStaffReportWeek,
    count: ({ reports }) => reports.reports.length,
    says: /提交成功/,
    corrected: { by: () => page.getByRole('textbox').nth(0).fill('换了四个水龙头'), first: 'may stay' },
  },
  {
    name: 'a payout account',
    as: 'merchant',
    at: '/pages/business_page/personal/binding_account',
    async fill() {
      await fill('真实姓名', '陈志强')
      await fill('支付宝账号', '13900000000')
    },
    send: () => tap('确认绑定'),
    lost: $api.postBindingAccount,
    count: ({ revenue }) => revenue.accounts.length,
    says: /成功/,
  },
  {
    name: 'a payout account that goes',
    as: 'merchant',
    at: '/pages/business_page/personal/my_money',
    // The password is asked for at each try, so it is typed here and not in a fill step.
    async send() {
      await tap('解除绑定')
      await page.getByPlaceholder('请输入登录密码').fill('halvora1')
      await tap('确定')
    },
    lost: $api.postBindingAccount,
    // Negative for the same reason as with the deleted contact: an account that goes has to raise
    // the count by one.
    count: ({ revenue }) => -revenue.accounts.length,
    says: /解绑成功/,
  },
  {
    name: 'a registration',
    as: null,
    at: '/pages/login/register',
    // Puts the code straight into the backend, under its purpose and the phone number, so no
    // message has to be requested. Infinity keeps it from expiring during the test.
    given: ({ account }) => void account.codes.set('reg 13912345678', { code: '1234', until: Infinity }),
    async fill() {
      await page.getByRole('checkbox').click()
      await fill('手机号码', '13912345678')
      await fill('登录密码', 'secret77')
      await fill('短信验证', '1234')
    },
    send: () => tap('注册'),
    lost: $api.register,
    count: ({ account }) => account.accounts.length,
    says: /注册成功/,
  },
  {
    name: 'a forgotten password',
    as: null,
    at: '/pages/login/forget_password',
    given: ({ account }) => void account.codes.set('pwd 13800000001', { code: '1234', until: Infinity }),
    async fill() {
      await fill('手机号', '13800000001')
      await fill('新密码', 'brandnew1')
      await fill('短信验证', '1234')
    },
    send: () => tap('修改'),
    lost: $api.forgetPassword,
    // A password is either the new one or not, so this goes from 0 to 1 and can't show a second
    // change. That the next try is told as done is checked by the message alone.
    count: (backend) => Number(resident(backend).password === 'brandnew1'),
    says: /成功/,
  },
  {
    name: 'a changed password',
    at: '/pages/login/update_password',
    // After a cut answer the password is already the new one, while the form still holds the old
    // one as 原密码. The next try has to be told as done all the same.
    async fill() {
      await fill('原密码', 'halvora1')
      await fill('新密码', 'brandnew1')
      await fill('确认密码', 'brandnew1')
    },
    send: () => tap('修改'),
    lost: $api.updatePassword,
    count: (backend) => Number(resident(backend).password === 'brandnew1'),
    says: /成功/,
  },
]

// The default applies to undefined only. A null, for nobody, survives it and is turned into
// undefined when handed to launch.
for (const { name, as = 'resident', at, query, given, fill: fillIn, send, lost, count, says, corrected } of forms) {
  // Makes the first try fail and hands back a function that tells how often the action has been
  // done since. With 'cut' the server acts and the network stays away until reconnect; with http
  // 500 it doesn't act, as the tests below check.
  async function sendInVain(fault: 'cut' | { http: number }) {
    const { backend } = await launch({ as: as ?? undefined, at, query, given })
    await fillIn?.()
    // Taken after filling in and before sending, so the result is a difference and doesn't depend
    // on the starting data: 3 posts before and 4 after give 1.
    const before = count(backend)
    backend.fail(lost, fault)
    await send()
    await told(/网络/)
    await calm()
    backend.reconnect()
    // Nothing may have been told as done while the app couldn't know it. This stands before hush,
    // while the messages of the first try are still to be read.
    expect(said.join()).not.toMatch(says)
    hush()
    // Counts when it is called, not now, so the same function serves before and after the next
    // try.
    return () => count(backend) - before
  }

  test(`${name}: done at the next try, if the first one never arrived`, async () => {
    const done = await sendInVain({ http: 500 })
    expect(done()).toBe(0)
    await send()
    await told(says)
    expect(done()).toBe(1)
  })

  test(`${name}: done once, and told as done, if only the answer got lost`, async () => {
    const done = await sendInVain('cut')
    expect(done()).toBe(1)
    await send()
    await told(says)
    expect(done()).toBe(1)
  })

  // Cases without a correction end here, after their two tests.
  if (!corrected) continue
  const { by: correct, first } = corrected
  test(`${name}: corrected after only the answer got lost, the first one ${first}`, async () => {
    const done = await sendInVain('cut')
    await correct()
    await send()
    // Two differing entries are both possible here, so the user is asked. The first round
    // declines, which must leave one entry and no word of success; the second try has to ask
    // again, and agreeing makes the second entry.
    if (first === 'may stay') {
      const question = page.getByRole('alertdialog')
      await expect.element(question).toHaveTextContent('已成功。是否再次提交？')
      await question.getByRole('button', { name: '取消' }).click()
      // Both values in one comparison, so a failure shows the number of entries together with what
      // was said.
      expect([done(), said.join()]).toEqual([1, expect.not.stringMatching(says)])
      await send()
      await question.getByRole('button', { name: '再次提交' }).click()
    }
    // An evaluation can't be changed once it is given, so the corrected text isn't sent and the
    // user is told that the first one stands.
    if (first === 'stays') await expect.element(page.getByRole('alertdialog')).toHaveTextContent('已成功，不能再修改')
    await told(says)
    // Two entries where the user chose to submit again. Otherwise one: the first either stays as
    // it was or is changed in place.
    expect(done()).toBe(first === 'may stay' ? 2 : 1)
  })
}

type Row = Record<string, unknown>
/**
 * Has the very text that the complaint case fills in. Filed beforehand, it makes sure an older
 * complaint of equal content isn't taken for the one whose answer got lost.
 */
const twin = { ftid: 1, content: '3栋门口的路灯不亮，晚上看不清台阶。', img: '' }

/** A server needn't tell more than the app shows, and writes amounts in its own way. */
test.each<[name: string, address: string, tells: (row: Row) => Row, before?: () => Promise<unknown>]>([
  ['a complaint', $api.getSystemManageMyFeedback, (row) => ({ ...row, id: undefined }), () => $ajax({ url: $api.addFeedback, data: twin })],
  ['a repair booking', $api.getRhService, (row) => ({ ...row, remark: undefined })],
  ['a promotion', $api.GetShopactivityList, (row) => ({ ...row, reduct_num: `${Number(row.reduct_num)}.00`, dicount_val: 0 })],
])('%s is found though the server tells little of it', async (name, address, tells, before) => {
  const { as = 'resident', at, query, fill: fillIn, send, lost, count, says } = forms.find((form) => form.name === name)!
  const { backend } = await launch({ as: as!, at, query })
  const { request } = wire
  // Goes between the app and the test's server: requests pass unchanged, and only the answers of
  // the list in question are rewritten.
  wire.request = async (options) => {
    const answer = await request(options)
    // Compares the beginning only, since a query may follow the address.
    if (!options.url.startsWith(address)) return answer
    const reply = JSON.parse(answer.text) as { data: { data: Row[] } }
    // Fields set to undefined drop out of the JSON altogether, so the app sees rows without them.
    // An amount of 8 arrives as the text "8.00", which has to count as the same.
    return { ...answer, text: JSON.stringify({ ...reply, data: { ...reply.data, data: reply.data.data.map(tells) } }) }
  }
  // Before the count is taken, so the twin is part of what was known and only the new complaint
  // makes the difference of 1.
  await before?.()
  await fillIn?.()
  const known = count(backend)
  // The twin was filed in an earlier second.
  if (before) await pause(1000)
  // Unlike 'cut', this loses one answer and leaves the network up, so the app can look at once and
  // tell success within the same try, without a second send.
  backend.fail(lost, 'lost')
  await send()
  await told(says)
  expect(count(backend) - known).toBe(1)
})

test('an expense that never arrived isn’t told as claimed, though the same one was a moment ago', async () => {
  const { backend } = await launch({ as: 'repairer' })
  const before = backend.approvals.approvals.length
  // Opens a fresh form each time, so the second claim has equal content but is an action of its
  // own.
  const claim = async () => {
    openPage('/pages/staff_page/home/invoice_reimburse')
    await fill('报销金额', '36.5')
    await pickOption('报销类别', '维修费')
    await fill('报销原因', '去市场购买水龙头和密封胶带')
    await tap('提交')
  }
  await claim()
  await told('提交成功')
  // The first form has to be closed before the second one opens, or the fields of both could be on
  // the page.
  await vi.waitFor(() => expect(stack).toHaveLength(1))
  hush()
  backend.fail($api.PostStaffApprovalFee, { http: 500 })
  await claim()
  await told(/网络/)
  await calm()
  // Only the first claim counts. Its entry looks just like the second, so a lookup by content
  // alone would wrongly say 成功 here.
  expect([backend.approvals.approvals.length, said.join()]).toEqual([before + 1, expect.not.stringContaining('成功')])
})

test('a category whose answer got lost isn’t made twice, though another one was edited in between', async () => {
  const { backend } = await launch({ as: 'merchant', at: '/pages/business_page/management/class_management' })
  // Serves both the new category and the edited one, as both dialogs have the same field and
  // button.
  const save = async (name: string) => {
    await page.getByRole('dialog').getByPlaceholder('分类名称').fill(name)
    await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  }
  await tap('新增分类')
  backend.fail($api.postShopInfoChangeCat, 'cut')
  await save('干货')
  await told(/网络/)
  await calm()
  backend.reconnect()

  // Another save through the same address, and a successful one. It mustn't make the app forget
  // that the fate of 干货 is still open.
  await page.getByRole('button', { name: '编辑' }).first().click()
  await save('特价')
  await expect.element(page.getByText('特价', { exact: true })).toBeVisible()
  await tap('新增分类')
  await save('干货')
  await told(/成功/)
  const names = backend.catalogue.categories.map(({ gcname }) => gcname)
  // Only the two names at stake are kept, sorted so that their order in the catalogue doesn't
  // matter. A category made twice would show as 干货 twice.
  expect(names.filter((name) => name === '干货' || name === '特价').sort()).toEqual(['干货', '特价'])
})

test('an action without an answer is looked up at once, and before it is sent again', async () => {
  await launch()
  const done: Reply<null> = { status: 200, message: '已绑定', data: null }
  const refused = new RequestFailed({ status: 400, message: '您已经绑定过了', data: null })
  const request = vi.fn<() => Promise<Reply<null>>>()
  const arrived = vi.fn<() => Promise<boolean>>()
  // Tested without a page: request stands for the sending and arrived for the lookup, each
  // answering once per prepared value, in order.
  const send = certain(request, arrived)

  // A refusal says what is true, unless an earlier try may have arrived.
  request.mockRejectedValueOnce(refused)
  await expect(send()).rejects.toBe(refused)
  expect(arrived).not.toHaveBeenCalled()

  // A failure without a reply leaves open whether the server acted, so it is looked up at once.
  // Nothing is found, the failure is passed on, and the doubt stays for the next call.
  request.mockRejectedValueOnce(new RequestFailed())
  arrived.mockResolvedValueOnce(false)
  await expect(send()).rejects.toThrow(RequestFailed)
  request.mockRejectedValueOnce(refused)
  // The two answers are for the look before sending again and the look after the refusal. The
  // first finds nothing, so it is sent; the refusal then may come from the earlier try, and the
  // second look confirms that.
  arrived.mockResolvedValueOnce(false).mockResolvedValueOnce(true)
  await expect(send()).resolves.toMatchObject({ status: 200 })

  // That is settled: the next one is an action of its own.
  request.mockResolvedValueOnce(done)
  await expect(send()).resolves.toBe(done)
  // Four calls sent one request each. Of the lookups, one followed the failure without a reply and
  // two belonged to the try after it; the plain refusal and the last success needed none.
  expect([request, arrived].map(({ mock }) => mock.calls.length)).toEqual([4, 3])
})

/**
 * Cases whose form reads a list before its first send, each with the address of that list. All of
 * them have a fill step, which the tests below rely on.
 */
const firstTries = [
  { name: 'a complaint', list: $api.getSystemManageMyFeedback },
  { name: 'a comment', list: $api.getForumComment },
  { name: 'a promotion', list: $api.GetShopactivityList },
] as const

test.each(firstTries)('$name that was sent arrives, though its writer goes back at once', async ({ name, list }) => {
  const { as = 'resident', at, query, fill: fillIn, send, count } = forms.find((form) => form.name === name)!
  const { backend } = await launch({ as: as!, at, query })
  await fillIn!()
  await calm()
  const before = count(backend)
  // Holds the list's requests back and collects a function for each that lets it go. It starts
  // after calm, so that the one expected below comes from sending.
  const looks = hold(list)
  await send()
  await vi.waitFor(() => expect(looks).toHaveLength(1))
  // The writer leaves while the look before sending is still open, so nothing has reached the
  // server yet.
  back()
  await vi.waitFor(() => {
    // Some lists have several pages.
    looks.splice(0).forEach((go) => go())
    expect(count(backend)).toBe(before + 1)
  })
})

test.each(firstTries)('$name is sent though nobody can read what was there before; if its answer gets lost, the user decides', async ({ name, list }) => {
  const { as = 'resident', at, query, fill: fillIn, send, lost, count } = forms.find((form) => form.name === name)!
  const { backend } = await launch({ as: as!, at, query })
  await fillIn!()
  await calm()
  const before = count(backend)
  // Twice, for the look before sending and the one after the answer got lost. With neither to go
  // by, the app can't tell whether the entry is new.
  backend.fail(list, { http: 500 }, 2)
  backend.fail(lost, 'lost')
  await send()
  await told('网络异常，提交结果未确认')
  expect(count(backend)).toBe(before + 1)
  await calm()
  await send()
  const question = page.getByRole('alertdialog')
  await expect.element(question).toHaveTextContent('的结果未能确认，可能已经成功。是否再次提交？')
  // Where an entry has no text to quote, the question has to do without the quotation marks.
  await expect.element(question).not.toHaveTextContent('“”')
  await question.getByRole('button', { name: '取消' }).click()
  // Declining sends nothing, and the doubt remains: the next send asks again before it makes the
  // second entry.
  expect(count(backend)).toBe(before + 1)
  await send()
  await question.getByRole('button', { name: '再次提交' }).click()
  await vi.waitFor(() => expect(count(backend)).toBe(before + 2))
})

test('what nobody could read before isn’t asked about when it shows that nothing has arrived', async () => {
  const { backend } = await launch({ as: 'resident', at: '/pages/home/suggestion' })
  await fill('投诉详情', twin.content)
  // Only the look before sending fails. The later ones can be read and show no such complaint, so
  // the next try is sent without a question.
  backend.fail($api.getSystemManageMyFeedback, { http: 500 })
  backend.fail($api.addFeedback, { http: 500 })
  await tap('提交')
  await told('网络异常，提交结果未确认')
  await calm()
  await tap('提交')
  await told(/提交成功/)
})

test('a repair report, which no list shows its writer, isn’t filed twice without a question', async () => {
  const { backend } = await launch({ as: 'resident', at: '/pages/home/public_repair' })
  const before = backend.repairs.reports.length
  await expect.element(page.getByRole('button', { name: '选择小区 海棠湾' })).toBeVisible()
  await fill('具体位置', '3栋楼下')
  await fill('描述', '路灯不亮，看不清楚路')
  // The report is filed and its answer lost. No list can settle it, so the next try has to ask and
  // quotes the description to say which report is meant.
  backend.fail($api.postRepairsPublic, 'lost')
  await tap('提交')
  await told('网络异常，提交结果未确认')
  await calm()
  await tap('提交')
  const question = page.getByRole('alertdialog')
  await expect.element(question).toHaveTextContent('上次提交“路灯不亮，看不清楚路”的结果未能确认')
  expect(backend.repairs.reports).toHaveLength(before + 1)
  await question.getByRole('button', { name: '再次提交' }).click()
  await told(/^提交成功/)
  expect(backend.repairs.reports).toHaveLength(before + 2)
})

test('a form that is left while it looks sends nothing more', async () => {
  const { backend } = await launch({ as: 'resident', at: '/pages/home/vote_details', query: { vid: 1 } })
  // Leaves an open question behind, so the next tap has to look before it sends again. That look
  // is what gets held below.
  backend.fail($api.addVote, { http: 500 })
  await tap('赞成')
  await told(/网络/)
  await calm()
  const { request } = wire
  let go: (() => void) | undefined
  wire.request = async (options) => {
    const answer = await request(options)
    // Only the first answer is held: go is set as soon as the promise is made, so later ones pass
    // straight through, among them the lists fetched at the end.
    if (!go) await new Promise<void>((resolve) => (go = resolve))
    return answer
  }
  await tap('赞成')
  await vi.waitFor(() => expect(go).toBeTruthy())
  back()
  // Released only after leaving, so the form learns that no vote has arrived when it is no longer
  // there to send another.
  go!()
  // Whatever the form still had to send would be there before this.
  await $ajax({ url: $api.getVoteList })
  await $ajax({ url: $api.getVoteList })
  // The failed first try left no ballot, so a single one here would come from the form that was
  // left.
  expect(backend.votes.ballots.size).toBe(0)
})

/**
 * Pages that need a record out of an answer. The address in empty gets an answer without one, and
 * shows is the text that proves the page went on.
 */
const withoutRecord: {
  name: string
  at: Route
  query: Query
  given?: (backend: Backend) => void
  empty: string
  /**
   * Left out where opening the page already asks for the record, as with the price of the service.
   */
  act?: () => Promise<unknown>
  shows: string
}[] = [
  {
    name: 'a repair booking',
    at: '/pages/home/inspection_reservation',
    query: { id: 100, title: '更换水龙头' },
    empty: $api.getMemberHousingRepairOrder,
    async act() {
      await expect.element(page.getByRole('button', { name: /住宅地址 海棠湾3栋/ })).toBeVisible()
      await tap('提交预约')
    },
    shows: '等待维修人员接单中',
  },
  {
    name: 'a shop order',
    at: '/pages/life/submitOrder/submitOrder',
    query: { sid: 1, hid: '1', shopName: '陈记鲜果', deliveryTime: 30 },
    // Puts goods of shop 1 into the resident's cart, so there is something to order.
    given: ({ carts }) => void carts.change({ uid: 101 }, 1, 1002, 1),
    empty: $api.subOrder,
    act: () => tap(/立即支付/),
    shows: '待支付',
  },
  {
    name: 'the price of a housekeeping service',
    at: '/pages/home/order_now',
    query: { id: 601 },
    empty: `${$api.getHousewiferyDetails}?id=601&price`,
    shows: '立即支付',
  },
]

test.each(withoutRecord)('$name without the record that belongs to the answer: the way goes on', async ({ at, query, given, empty, act, shows }) => {
  // Starts without a page, because the empty answer has to be in place before the page sends its
  // first request.
  await launch({ as: 'resident', given })
  answerWithNothing(empty)
  openPage(at, query)
  await act?.()
  // An error that nobody caught would fail the test, too.
  await expect.element(page.getByText(shows).last()).toBeVisible()
})
