/** The server acts, and its answer gets lost with everything after it. Back on the network, the user's next try finds it done. */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { Backend } from '../backend'
import type { Role } from '../backend/accounts'
import { $ajax, $api, RequestFailed, type Reply } from '../src/common'
import { certain } from '../src/common/certain'
import { back, openPage, type Query, type Route } from '../src/platform/pages'
import { wire } from '../src/platform/wire'
import { launch } from './launch'
import { calm, fill, hush, said, tap, told } from './person'

const agree = () => page.getByRole('alertdialog').getByRole('button', { name: '确认' }).click()
const resident = (backend: Backend) => backend.account.byPhone('13800000001')!

interface Case {
  name: string
  /** null for nobody */
  as?: Role | null
  at: Route
  query?: Query
  given?: (backend: Backend) => void
  fill?: () => Promise<unknown>
  send: () => Promise<unknown>
  /** the address whose answer gets lost */
  lost: string
  /** how often it has been done */
  count: (backend: Backend) => number
  says: RegExp
}

const forms: Case[] = [
  {
    name: 'a verification',
    at: '/pages/mypage/real_name_auth',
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
    async send() {
      await page.getByRole('button', { name: '删除' }).last().click()
      await agree()
    },
    lost: $api.postUserEmergencyDel,
    count: ({ profile }) => -profile.contacts.length,
    says: /成功/,
  },
  {
    name: 'a storage room',
    at: '/pages/home/storageRoom_bind',
    async fill() {
      await expect.element(page.getByText('云栖里')).toBeVisible()
      await fill('储藏间编号', 'C-077')
    },
    send: () => tap('保存'),
    lost: $api.postUserHousingBindStore,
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
  },
  {
    name: 'a complaint',
    at: '/pages/home/suggestion',
    fill: () => fill('投诉详情', '3栋门口的路灯不亮，晚上看不清台阶。'),
    send: () => tap('提交'),
    lost: $api.addFeedback,
    count: ({ complaints }) => complaints.complaints.length,
    says: /提交成功/,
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
  },
  {
    name: 'a new friend',
    at: '/pages/message/apply_list',
    send: () => page.getByRole('button', { name: '确认添加' }).first().click(),
    lost: $api.addFriendsConfirm,
    count: ({ friends }) => friends.friendships.length,
    says: /已处理|操作成功/,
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
    count: ({ shopOrders }) => shopOrders.orders.filter(({ sid, status }) => sid === 1 && status === 2).length,
    says: /接单成功/,
  },
  {
    name: 'a category of goods',
    as: 'merchant',
    at: '/pages/business_page/management/class_management',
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
    async send() {
      await tap('解除绑定')
      await page.getByPlaceholder('请输入登录密码').fill('halvora1')
      await tap('确定')
    },
    lost: $api.postBindingAccount,
    count: ({ revenue }) => -revenue.accounts.length,
    says: /解绑成功/,
  },
  {
    name: 'a registration',
    as: null,
    at: '/pages/login/register',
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
    count: (backend) => Number(resident(backend).password === 'brandnew1'),
    says: /成功/,
  },
  {
    name: 'a changed password',
    at: '/pages/login/update_password',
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

for (const { name, as = 'resident', at, query, given, fill: fillIn, send, lost, count, says } of forms) {
  async function sendInVain(fault: 'cut' | { http: number }) {
    const { backend } = await launch({ as: as ?? undefined, at, query, given })
    await fillIn?.()
    const before = count(backend)
    backend.fail(lost, fault)
    await send()
    await told(/网络/)
    await calm()
    backend.reconnect()
    expect(said.join()).not.toMatch(says)
    hush()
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
}

test('an action without an answer is looked up at once, and before it is sent again', async () => {
  await launch()
  const done: Reply<null> = { status: 200, message: '已绑定', data: null }
  const refused = new RequestFailed({ status: 400, message: '您已经绑定过了', data: null })
  const request = vi.fn<() => Promise<Reply<null>>>()
  const arrived = vi.fn<() => Promise<boolean>>()
  const send = certain(request, arrived)

  // A refusal says what is true, unless an earlier try may have arrived.
  request.mockRejectedValueOnce(refused)
  await expect(send()).rejects.toBe(refused)
  expect(arrived).not.toHaveBeenCalled()

  request.mockRejectedValueOnce(new RequestFailed())
  arrived.mockResolvedValueOnce(false)
  await expect(send()).rejects.toThrow(RequestFailed)
  request.mockRejectedValueOnce(refused)
  arrived.mockResolvedValueOnce(false).mockResolvedValueOnce(true)
  await expect(send()).resolves.toMatchObject({ status: 200 })

  // That is settled: the next one is an action of its own.
  request.mockResolvedValueOnce(done)
  await expect(send()).resolves.toBe(done)
  expect([request, arrived].map(({ mock }) => mock.calls.length)).toEqual([4, 3])
})

test('a form that is left while it looks sends nothing more', async () => {
  const { backend } = await launch({ as: 'resident', at: '/pages/home/vote_details', query: { vid: 1 } })
  backend.fail($api.addVote, { http: 500 })
  await tap('赞成')
  await told(/网络/)
  await calm()
  const { request } = wire
  let go: (() => void) | undefined
  wire.request = async (options) => {
    const answer = await request(options)
    if (!go) await new Promise<void>((resolve) => (go = resolve))
    return answer
  }
  await tap('赞成')
  await vi.waitFor(() => expect(go).toBeTruthy())
  back()
  go!()
  // Whatever the form still had to send would be there before this.
  await $ajax({ url: $api.getVoteList })
  await $ajax({ url: $api.getVoteList })
  expect(backend.votes.ballots.size).toBe(0)
})

const withoutRecord: { name: string; at: Route; query: Query; given?: (backend: Backend) => void; empty: string; act?: () => Promise<unknown>; shows: string }[] = [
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
    given: ({ carts }) => void carts.change({ uid: 101 }, 1, 1002, 1),
    empty: $api.subOrder,
    act: () => tap(/立即支付/),
    shows: '待支付',
  },
  { name: 'the price of a housekeeping service', at: '/pages/home/order_now', query: { id: 601 }, empty: `${$api.getHousewiferyDetails}?id=601&price`, shows: '立即支付' },
]

test.each(withoutRecord)('$name without the record that belongs to the answer: the way goes on', async ({ at, query, given, empty, act, shows }) => {
  await launch({ as: 'resident', given })
  const { request } = wire
  wire.request = async (options) => {
    const answer = await request(options)
    return `${options.url}?`.startsWith(empty.includes('?') ? empty : `${empty}?`) ? { status: 200, text: '{"status":200,"message":"","data":null}' } : answer
  }
  openPage(at, query)
  await act?.()
  // An error that nobody caught would fail the test, too.
  await expect.element(page.getByText(shows).last()).toBeVisible()
})
