/*
 * Drives the message pages through the screen: conversations, system messages, friends, friend
 * requests and customer service. The tests launch the app in a role, tap and type as a person
 * would, and then compare the page on top, the store and the requests that the backend received.
 * `openTab` brings a resident to the message tab first, while others launch straight at a page or
 * mount the tab alone. A failure is set up on the backend before the tap that is to meet it, so
 * the order of `fail` and `click` matters.
 */
import { expect, test, vi } from 'vitest'
import { h, nextTick } from 'vue'
import type { Backend } from '../backend'
import { people } from '../backend/people'
import { $api, $store } from '../src/common'
import { wayOf } from '../src/estate/systemMessages'
import MessagesTab from '../src/pages/index/pages/page_three.vue'
import { openPage, relaunch, stack, topPage } from '../src/platform/pages'
import { launch } from './launch'
import { calm, told } from './person'
import { sent } from './rows'
import { secondPhone } from './secondPhone'

/**
 * Read afresh at each call, since the stack changes under the tests. The `!` holds only while a
 * page is open.
 */
const opened = () => stack.at(-1)!
/**
 * Reads the DOM once, without waiting, so it belongs inside `vi.waitFor` wherever a change may
 * still be on its way. Frames marked `under` are left out; otherwise a covered page with the same
 * selector would be counted too.
 */
const texts = (selector: string) => [...document.querySelectorAll(`.frame:not(.under) ${selector}`)].map((each) => each.textContent!.trim())

async function openTab(given?: (backend: Backend) => void) {
  const app = await launch({ as: 'resident', given })
  relaunch('/pages/index/index')
  $store.commit('change_page', 2)
  // Conversations come from the backend. Waiting for one of them here lets the tests use `texts`
  // at once, which would find nothing on a tab that is still loading.
  await expect.element(app.screen.getByRole('button', { name: /赵叔叔/ })).toBeVisible()
  return app
}

test('the unread mark falls as the conversations are read', async () => {
  const { screen } = await openTab()
  const mark = screen.getByRole('img', { name: '有新消息' })
  await expect.element(mark).toBeVisible()
  expect(texts('.preview')[0]).toMatch(/^\[未读\]回头剪两枝/)
  for (const [name, peer] of [
    ['赵叔叔', '902'],
    ['物业服务中心', '901'],
  ] as const) {
    await screen.getByRole('button', { name: new RegExp(name) }).click()
    expect(opened()).toMatchObject({ path: 'pages/message/chatdetails', options: { to_uid: peer } })
    history.back()
    // `history.back()` returns before the page has gone. Without this wait the next round could
    // look for its row while the chat still lies on top.
    await vi.waitFor(() => expect(stack).toHaveLength(1))
  }
  await expect.element(mark).not.toBeInTheDocument()
  expect(texts('.preview em')).toEqual([])
})

test('staff have the system messages above their conversations, and nothing of residents', async () => {
  // Mounts the tab as a page of its own, with the staff's prop given directly, so no shell around
  // it can draw a mark or a button.
  const tab = async () => ({ default: () => h(MessagesTab, { type: 'staff' }) })
  const { screen } = await launch({ as: 'staff', pages: { loaders: { tab }, entry: 'tab', table: { tab: {} } } })
  await expect.element(screen.getByRole('button', { name: '系统消息' })).toBeVisible()
  const mark = screen.getByRole('img', { name: '有新消息' })
  // A friend request must not light the mark for staff. Vue draws after a tick, so without
  // `nextTick` the check could pass on the old picture.
  $store.footer_store.new_friends = true
  await nextTick()
  expect(texts('nav button')).toEqual(['系统消息'])
  await expect.element(mark).not.toBeInTheDocument()
  // The same mark does light up for system messages, which proves that its absence above came from
  // the rule for staff and not from a tab without a mark.
  $store.footer_store.new_system = 3
  await expect.element(mark).toBeVisible()
  await expect.element(screen.getByRole('button', { name: /宋佳/ })).toBeVisible()
  await vi.waitFor(() => expect($store.footer_store.new_message).toBe(true))
})

test('a swipe uncovers the removal, and a refused one keeps the conversation', async () => {
  const { screen, backend } = await openTab()
  // A negative distance is a swipe to the left. `dispatchEvent` makes no click of its own, so one
  // is sent by hand, as a browser may send it after the release. The stack is checked after the
  // swipes: none of these clicks may have opened a chat.
  const swipe = (name: RegExp, distance: number) => {
    const row = screen.getByRole('button', { name }).element()
    const touch = (type: string, clientX: number) => row.dispatchEvent(new PointerEvent(type, { clientX, buttons: 1, bubbles: true }))
    touch('pointerdown', 300)
    touch('pointermove', 300 + distance)
    touch('pointerup', 300 + distance)
    row.dispatchEvent(new MouseEvent('click', { bubbles: true }))
  }
  const open = () => texts('li.open strong')
  // The limit lies between these two swipes: from 300 to 250 uncovers nothing, from 300 to 249
  // opens the row.
  swipe(/赵叔叔/, -50)
  await vi.waitFor(() => expect(open()).toEqual([]))
  swipe(/赵叔叔/, -51)
  await vi.waitFor(() => expect(open()).toEqual(['5栋 赵叔叔']))
  // One row is open at a time: swiping the second closes the first, so the list of open rows holds
  // a single name.
  swipe(/周建国/, -80)
  await vi.waitFor(() => expect(open()).toEqual(['周建国']))
  expect(stack).toHaveLength(1)

  const remove = screen.getByRole('listitem').filter({ hasText: '周建国' }).getByRole('button', { name: '删除' })
  // A refusal is an answer: its words are shown and the row has to stay.
  backend.fail($api.postMemberUserChatdel, { refuse: '请稍后再试', data: [] })
  await remove.click()
  await expect.element(screen.getByText('请稍后再试')).toBeVisible()
  expect(texts('strong')).toContain('周建国')
  // Without an answer, the list tells that it has gone.
  backend.fail($api.postMemberUserChatdel, 'lost')
  await remove.click()
  await vi.waitFor(() => expect(texts('strong')).not.toContain('周建国'))
  expect(sent(backend, $api.postMemberUserChatdel).at(-1)).toMatchObject({ to_uid: 102 })
})

test('the estate has a service account to talk to, or no chat opens', async () => {
  const { screen, backend } = await openTab()
  const service = screen.getByRole('button', { name: '小区客服' })
  // A successful answer whose data is null names no account. It stands in for one request only, so
  // the second tap below gets the real account.
  backend.fail($api.getCustomerChat, { http: 200, body: '{"status":200,"message":"","data":null}' })
  await service.click()
  // That no chat opens can't be waited for. The request has to be seen first, or the stack would
  // still hold one page simply because nothing had happened yet.
  await vi.waitFor(() => expect(sent(backend, $api.getCustomerChat)).toHaveLength(1))
  await calm()
  expect(stack).toHaveLength(1)
  await service.click()
  await vi.waitFor(() => expect(opened().options).toMatchObject({ to_uid: '901', nickname: '海棠湾物业服务中心' }))
})

test('system messages come by twenties, and those without a page of their own are only to be read', async () => {
  const { screen, backend } = await launch({ as: 'resident', at: '/pages/message/system_list' })
  const rows = () => texts('.row').length
  // Two full pages and a rest of five make 45. The rows must have come before the next scroll, and
  // the browser cuts 1e6 down to the real bottom. The last scroll, at 45, must not bring a fourth
  // request.
  for (const count of [20, 40, 45]) {
    await vi.waitFor(() => expect(rows()).toBe(count))
    topPage()!.scroller!.scrollTop = 1e6
  }
  await expect.element(screen.getByText('没有更多了')).toBeVisible()
  expect(sent(backend, $api.getSystemMsgList)).toHaveLength(3)
  expect(document.querySelector('article.row')!.textContent).toContain('您的入户维修费用已确认')
})

// A `null` path means that the message leads nowhere. Ids arrive as numbers or strings but reach
// the page as strings, so 3 becomes '3'. An id of 0 counts as missing, while kinds such as
// `payment_car` need none. The kind `constructor` is a name that plain objects inherit, so a
// careless lookup in a table would find something for it.
test.each<[kind: string, pk: number | string | undefined, goes: string | null, options?: object]>([
  ['notice', 3, 'pages/home/notice_details', { id: '3' }],
  ['comment', '7', 'pages/friend/details', { id: '7', type: 'bbs' }],
  ['comment', undefined, null],
  ['payment_car', undefined, 'pages/home/payment'],
  ['life_order_complete', 5, 'pages/mypage/my_order', { display: 'lifeOrder' }],
  ['score_take', 5, 'pages/mypage/my_order', { display: 'exChange' }],
  ['repair_assign_amount', 9, 'pages/mypage/rhService_order_fetail/rhService_order_fetail', { id: '9', page: 'life' }],
  ['housing_repair_done', 9, 'pages/mypage/rhService_order_fetail/rhService_order_fetail', { id: '9', page: 'life' }],
  ['repair_done', 8, 'pages/mypage/serviceComment/serviceComment', { oid: '8' }],
  ['repair_paid', 0, null],
  ['repair_paid', 4, 'pages/staff_page/task/task_details', { id: '4' }],
  ['feedback_done', undefined, 'pages/home/suggestion', { tab: '1' }],
  ['house_real_money', 1, null],
  ['constructor', 1, null],
])('a system message of the kind %s about %s', async (content_type, pk, goes, options) => {
  // `wayOf` only returns a function. The app has to run because calling that function opens a page
  // on its stack.
  await launch({ as: 'resident' })
  const way = wayOf({ id: 1, content: '', created_at: 0, content_type, extra: { pk } })
  if (!goes) return expect(way).toBeUndefined()
  way!()
  expect(opened().path).toBe(goes)
  if (options) expect(opened().options).toEqual(options)
})

// Whichever shell lies below, the stack must end as the staff's shell alone: the list of messages
// is closed, and a resident's shell is replaced rather than covered.
test.each(['/pages/staff_page/index', '/pages/index/index'] as const)('a staff task in the system messages leads from %s to the tasks', async (shell) => {
  await launch({ as: 'staff' })
  relaunch(shell)
  openPage('/pages/message/system_list')
  wayOf({ id: 1, content: '', created_at: 0, content_type: 'new_delivery' })!()
  expect(stack.map(({ path }) => path)).toEqual(['pages/staff_page/index'])
  expect($store.footer_store.now_page_index).toBe(1)
})

test('the message of a delivery leads the shop to its orders and the customer to the own ones', async () => {
  const { backend } = await launch({ as: 'merchant' })
  relaunch('/pages/business_page/index')
  // The order is handed to uid 103 before it advances, so one account is customer and shop at once
  // and receives both messages from a single delivery.
  const order = backend.shopOrders.orders.find(({ sid, status }) => sid === 1 && status === 3)!
  order.uid = 103
  backend.shopOrders.advance(order)
  for (const [words, path] of [
    ['您的订单已送达', 'pages/mypage/my_order'],
    ['您的店铺有一笔订单已送达', 'pages/business_page/index'],
  ] as const) {
    // The list is opened anew in each round. The customer's message puts a page on top, whereas
    // the shop's goes back to its shell and drops whatever lay above, hence one page at the end.
    openPage('/pages/message/system_list')
    // While the row is missing, `find` gives undefined and the call throws, which makes `waitFor`
    // try again. The first success clicks once.
    await vi.waitFor(() => [...document.querySelectorAll<HTMLElement>('.frame:not(.under) .row')].find((row) => row.textContent!.includes(words))!.click())
    await vi.waitFor(() => expect(opened().path).toBe(path))
  }
  expect(stack).toHaveLength(1)
})

test('friends stand under the letter that their names begin with', async () => {
  // Keys and names stand in the order in which the page must show them. An emoji in front is
  // passed over, so 🌻李向阳 goes under L, and characters with several readings have one fixed place:
  // 单 and 曾 under C. Digits, a leading space, accented letters, emoji alone and an empty name fall
  // under '#'.
  const names: Record<string, string[]> = {
    A: ['apple', 'Amy', '阿木'],
    C: ['单先生', '曾小满'],
    L: ['乐乐', '🌻李向阳'],
    W: ['王阿姨'],
    '#': ['1栋老张', ' 空格', 'éclair', '🐶🐱', ''],
  }
  const { screen } = await launch({
    as: 'resident',
    at: '/pages/message/friends_list',
    given(backend) {
      // Uids count up from 1000 in this order, so Amy, the second name, is the 1001 expected at
      // the end.
      const list = Object.values(names)
        .flat()
        .map((nickname, index) => ({ uid: 1000 + index, nickname, face: '', sign: '' }))
      people.push(...list)
      // Replaces the friendships within the same array, so the resident, 101, has exactly these
      // friends.
      backend.friends.friendships.splice(0, Infinity, ...list.map(({ uid }): [number, number] => [101, uid]))
    },
  })
  await vi.waitFor(() => expect(texts('.group h2')).toEqual(Object.keys(names)))
  const groups = [...document.querySelectorAll('.group')].map((group) => [...group.querySelectorAll('.name')].map((name) => name.textContent))
  expect(groups).toEqual(Object.values(names))
  // `people` belongs to the imported module and outlives this launch, so the 13 names pushed at
  // its end are taken off again.
  people.splice(-Object.values(names).flat().length)

  // Without `exact` the name would also match the button Amy的主页 beside it.
  await screen.getByRole('button', { name: 'Amy', exact: true }).click()
  expect(opened().path).toBe('pages/message/chatdetails')
  history.back()
  await vi.waitFor(() => expect(opened().path).toBe('pages/message/friends_list'))
  await screen.getByRole('button', { name: 'Amy的主页' }).click()
  expect(opened()).toMatchObject({ path: 'pages/mypage/my_page', options: { from: 'he', uid: '1001' } })
})

test('a request is accepted or refused once, and its mark goes', async () => {
  const { screen, backend } = await openTab()
  $store.footer_store.new_friends = true
  await screen.getByRole('button', { name: '新的朋友' }).click()
  const row = (name: string) => screen.getByRole('article').filter({ hasText: name })
  const accept = row('糖糖妈妈').getByRole('button', { name: '确认添加' })
  await accept.click()
  // The second tap must send nothing: the requests compared below hold just one for 903.
  await accept.click()
  // The answer to one doesn't hold up the next.
  await row('橘子汽水').getByRole('button', { name: '拒绝添加' }).click()
  await expect.element(row('糖糖妈妈')).not.toBeInTheDocument()
  await expect.element(screen.getByText('很抱歉，暂时没有新的好友申请哦~')).toBeVisible()
  expect(sent(backend, $api.addFriendsConfirm)).toMatchObject([
    { status: 1, uid: 903 },
    { status: 2, uid: 920 },
  ])
  expect([903, 920].map((uid) => backend.friends.areFriends(101, uid))).toEqual([true, false])
  expect($store.footer_store.new_friends).toBe(false)
  // The new friend's greeting has opened a conversation, which isn't unread.
  expect($store.chat_store.chatList[0]).toMatchObject({ uid: 903, no_read: 0 })

  await screen.getByRole('button', { name: '添加朋友' }).click()
  expect(stack).toHaveLength(1)
  expect([$store.footer_store.now_page_index, $store.friend_store.friendTab]).toEqual([1, 1])
})

test('two who have asked each other become friends once, and neither is asked any more', async () => {
  const { backend, screen } = await launch({ as: 'resident' })
  // These send requests for an account without touching the screen. `me` is the resident again, on
  // another phone, so the page under test learns of nothing by itself.
  const [me, other] = [secondPhone(backend, 'resident'), secondPhone(backend, 'newcomer')]
  await other($api.addFriends, { uid: 101 })
  await me($api.addFriends, { uid: 104 })
  openPage('/pages/message/apply_list')
  const row = screen.getByRole('article').filter({ hasText: '新邻居' })
  await expect.element(row).toBeVisible()
  // The page was loaded before this and still offers the request. Its tap therefore comes too late
  // and must end in a message and a vanished row, not in a second friendship.
  await other($api.addFriendsConfirm, { uid: 101, status: 1 })
  // That has answered the request on this phone, too.
  await row.getByRole('button', { name: '确认添加' }).click()
  await told('该申请已处理')
  await expect.element(row).not.toBeInTheDocument()
  expect(backend.friends.friendsOf(101).filter((uid) => uid === 104)).toHaveLength(1)
})

test('merchants find who helps them', async () => {
  const { screen } = await launch({ as: 'merchant', at: '/pages/message/get_customer_service', query: { type: 'sj' } })
  await screen.getByRole('button', { name: '商家经理 小舟' }).click()
  expect(opened()).toMatchObject({ path: 'pages/message/chatdetails', options: { to_uid: '931' } })
  await screen.getByRole('textbox', { name: '消息' }).fill('提现多久到账？')
  await screen.getByRole('button', { name: '发送' }).click()
  // The words come from the other side, so this shows that a reply reaches the chat while it is
  // open.
  await expect.element(screen.getByText('您好，这个问题我帮您问一下同事，请稍等')).toBeVisible()
})
