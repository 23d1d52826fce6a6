/*
 * Drives the account pages in a real browser: bound addresses, real name, profile, settings,
 * contacts, door photo, bill and favourites. A test launches the app as some user at a page, acts
 * through visible labels, and then compares three places that must agree: the screen, the stores
 * with the page stack, and the backend's own records or the requests it got. The `given` callback
 * alters the backend's records for a test, and `backend.fail` or `hold` makes one answer fail or
 * wait. Steps within a test build on each other, since typed values, loaded lists and request
 * counts carry over from one to the next.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { $api, $store } from '../src/common'
import { overlays } from '../src/platform/overlays'
import { back, openPage, run, stack } from '../src/platform/pages'
import { storedUser } from '../src/store/state'
import { launch } from './launch'
import { answer, hold, hush, tap, told } from './person'
import { answerPicker, picture } from './pick'
import { sent } from './rows'

const phone = '13800000001'
/**
 * Reads the stack anew at each call, so it must be called after the navigation that it checks.
 */
const top = () => [stack.at(-1)!.path, stack.at(-1)!.options]

// ---- bound addresses

test('houses and shops stand in two tabs, by tap and by swipe, and each tab loads its own list', async () => {
  const { screen, backend } = await launch({ as: 'resident', at: '/pages/mypage/my_address' })
  await expect.element(screen.getByText('海棠湾3栋2单元1201室')).toBeInViewport()
  // Gives the requests so far as [houses, shops]. Both are totals since the launch, so a reload
  // shows as a step from 1 to 2.
  const loads = () => [$api.houseBindList, $api.getShopAddrLisr].map((path) => sent(backend, path).length)

  await tap('商铺地址')
  await expect.element(screen.getByText('1-1-106')).toBeInViewport()
  // Both tabs have been seen by now, and neither list was asked for twice.
  expect(loads()).toEqual([1, 1])
  await tap('新增')
  expect(top()).toEqual(['pages/mypage/bind_shop_addr', {}])
  back()

  // Stands in for the swipe: the position of the strip is moved without touching a tab, so the
  // mark on the tab has to follow the scrolling.
  document.querySelector('.pages')!.scrollTo({ left: 0 })
  await expect.element(screen.getByText('海棠湾3栋2单元1201室')).toBeInViewport()
  await expect.element(screen.getByRole('button', { name: '住宅地址' })).toHaveAttribute('aria-current')
  // What the other page has bound is there, too.
  expect(loads()).toEqual([2, 2])
  await tap('新增')
  // The same label leads elsewhere from this tab; `change` goes along to the binding page as an
  // option.
  expect(top()).toEqual(['pages/login/bind_house', { change: 'addAddr' }])
})

test('a tab tapped while another one slides in is the one that stays', async () => {
  await launch({ as: 'resident', at: '/pages/mypage/my_address' })
  await tap('商铺地址')
  const pages = document.querySelector('.pages')!
  // The second tap has to fall into the slide. Past 10 pixels the movement has surely begun.
  await vi.waitFor(() => expect(pages.scrollLeft).toBeGreaterThan(10))
  // The element is fetched first and clicked natively, so that no waiting for a resting page comes
  // between the check above and the click.
  const [houses] = page.getByRole('button', { name: '住宅地址' }).elements() as HTMLElement[]
  houses!.click()
  // Measured earlier, the position could be that of a strip still on its way. Both are compared at
  // rest: the left edge and the mark on the houses.
  await new Promise((resolve) => pages.addEventListener('scrollend', resolve, { once: true }))
  expect([pages.scrollLeft, houses!.hasAttribute('aria-current')]).toEqual([0, true])
})

test('a shop is deleted after a question, and the home chooses its estate anew', async () => {
  const { screen, backend } = await launch({ as: 'resident', at: '/pages/mypage/my_address', query: { current: 1 } })
  // A value other than 0, so that the 0 expected after the deletion proves a reset and not just an
  // untouched start.
  $store.footer_store.now_page_index = 4
  await tap('删除 1-1-106')
  await answer('取消')
  expect(sent(backend, $api.delHouse)).toEqual([])

  // The refusal serves one request. The same taps succeed further down, which shows that a refused
  // deletion leaves the address there to be tried again.
  backend.fail($api.delHouse, { refuse: '该地址有未缴账单' })
  await tap('删除 1-1-106')
  await answer('确认')
  await told('该地址有未缴账单')
  // The home page may choose its estate anew after a real deletion, not after a refused one.
  expect($store.home_store.change_bind_house).toBe(false)

  await tap('删除 1-1-106')
  await answer('确认')
  await expect.element(screen.getByText('很抱歉，暂时没有相关数据哦~').last()).toBeInViewport()
  expect($store.footer_store.now_page_index).toBe(0)
  expect($store.home_store.change_bind_house).toBe(true)
  // The empty list on the screen isn't enough; the backend must have dropped the shop of user 101,
  // too.
  expect(backend.housing.ofUser(101, 1)).toEqual([])
})

test('a shop address is bound in the estate that the heating page names, and the list has it at once', async () => {
  const { screen } = await launch({ as: 'resident', at: '/pages/mypage/my_address', query: { current: 1 } })
  // Opened above the list, so that binding has a page to return to. The `hid` of 4 decides which
  // estate's name the form shows.
  openPage('/pages/mypage/bind_shop_addr', { hid: 4 })
  await expect.element(screen.getByText('松间府')).toBeVisible()
  await tap('确认绑定')
  await told('请输入商铺编号!')
  await screen.getByLabelText('商铺编号').fill('1-1-208')
  await tap('确认绑定')
  await told('绑定成功')
  await expect.element(screen.getByText('1-1-208')).toBeInViewport()
  // The address shows in the list, and the binding page has gone from the stack by itself.
  await vi.waitFor(() => expect(stack.at(-1)!.path).toBe('pages/mypage/my_address'))
})

// ---- real name

test('the verification sends only what can be right, keeps the photo for the doors and then shows the card', async () => {
  const { screen, backend } = await launch({
    as: 'resident',
    at: '/pages/mypage/real_name_auth',
    // Unverified, but with a door photo already there. `extend` has no name or card number yet, so
    // saving these must add to it and not replace it.
    given: ({ account }) => Object.assign(account.byPhone(phone)!, { is_audited: 0, extend: { photo: '/uploads/face.jpg' } }),
  })
  // The first case has a name but 17 characters of card number, the second all 18 characters but
  // no name. The second number stays in its field, which is why the valid attempt below fills in
  // just the name.
  for (const [name, id] of [
    ['林晓月', '11010119880520123'],
    ['', '11010119880520123x'],
  ] as const) {
    // Both rounds expect the same words, so the message of the first must not be able to answer
    // for the second.
    hush()
    await screen.getByLabelText('真实姓名').fill(name)
    await screen.getByLabelText('身份证号').fill(id)
    await tap('保存认证')
    await told('身份证或姓名不正确！')
  }
  expect(sent(backend, $api.addUserAudit)).toEqual([])

  await screen.getByLabelText('真实姓名').fill('林晓月')
  await tap('保存认证')
  await expect.element(screen.getByText('已认证')).toBeVisible()
  // The number was typed with a small "x" and comes back with a capital one.
  await expect.element(screen.getByText('11010119880520123X')).toBeVisible()
  expect($store.user_store.userInfo).toMatchObject({ is_audited: 1, extend: { photo: '/uploads/face.jpg' } })
  expect(backend.account.byPhone(phone)!.is_audited).toBe(1)
})

test('a verified user without a legal name is told so', async () => {
  await launch({
    as: 'resident',
    at: '/pages/mypage/real_name_auth',
    // Verification and `extend` are separate fields, so a record can have the one without the
    // other. The page must bear the null.
    given: ({ account }) => Object.assign(account.byPhone(phone)!, { extend: null }),
  })
  // One notice for the name and one for the card number.
  await vi.waitFor(() => expect(page.getByText('数据获取失败;').elements()).toHaveLength(2))
})

// ---- profile and e-mail

test('the profile keeps what was typed while an e-mail address is bound, and the saved record is seen everywhere', async () => {
  const { screen, backend } = await launch({ as: 'resident', at: '/pages/mypage/my_set' })
  // A single blank counts as empty, so the button is locked before anything is sent.
  await screen.getByLabelText('昵称').fill(' ')
  await expect.element(screen.getByRole('button', { name: '保存' })).toBeDisabled()
  await expect.element(screen.getByText('昵称和个性签名不能为空')).toBeVisible()
  await screen.getByLabelText('昵称').fill('晓月')
  await screen.getByRole('radio', { name: '男' }).click()

  await screen.getByText('绑定邮箱').click()
  await expect.element(screen.getByRole('heading', { name: '绑定邮箱' })).toBeVisible()
  await tap('验证码')
  await told('邮箱不能为空')
  await screen.getByLabelText('邮箱地址').fill('lin')
  await tap('验证码')
  await told('请输入正确的邮箱地址!')
  await screen.getByLabelText('邮箱地址').fill('lin.xiaoyue@example.com')
  await tap('验证码')
  await expect.element(screen.getByRole('button', { name: '119' })).toBeVisible()
  // The countdown goes on while the test runs, so the label may have moved on from 119. The
  // pattern accepts 110 to 119, and the tap must not ask for a second code.
  await tap(/^11\d$/)
  expect(sent(backend, $api.getEmailCode)).toHaveLength(1)
  await tap('保存')
  await told('请输入正确的验证码!')
  await screen.getByLabelText('验证码').fill('wrong')
  await tap('保存')
  await told('验证码不正确或已过期')
  // The codes are kept by user id and address, joined with a blank, so a code belongs to the very
  // address it was sent to.
  await screen.getByLabelText('验证码').fill(backend.profile.mailCodes.get('101 lin.xiaoyue@example.com')!.code)
  await tap('保存')

  await vi.waitFor(() => expect(top()[0]).toBe('pages/mypage/my_set'))
  await expect.element(screen.getByLabelText('绑定邮箱')).toHaveValue('lin.xiaoyue@example.com')
  // The nickname hasn't been saved yet. It must outlive the visit to the other page and the new
  // record that came back with the address.
  await expect.element(screen.getByLabelText('昵称')).toHaveValue('晓月')
  await tap('保存')
  await told('修改成功')
  // Name, sex and address are what changed above; birthday and motto are untouched and must be
  // sent along as they were.
  const form = { nickname: '晓月', sex: 1, birthday: '1988-05-20', sign: '慢慢来，比较快', email: 'lin.xiaoyue@example.com' }
  // Matching against a list of one also proves that there was a single save.
  expect(sent(backend, $api.updateUserInfo)).toMatchObject([form])
  expect($store.user_store.userInfo).toMatchObject(form)
  // The updated record must not lose the token in the phone's storage, or the next start would
  // find nobody signed in.
  expect(storedUser()).toMatchObject({ nickname: '晓月', api_token: expect.any(String) })
})

// ---- settings

test('signing out needs a yes and the server, and leaves only the sign-in page', async () => {
  const { backend } = await launch({ as: 'staff', at: '/pages/mypage/set' })
  // Read beforehand, because the stored user is empty after signing out and the backend's session
  // is looked up by this token.
  const token = storedUser().api_token!
  await tap('退出登录')
  await answer('取消')
  // While the server hasn't ended the session, the phone keeps its token, and the user can try
  // again.
  backend.fail($api.getLoginOut, { http: 500 })
  await tap('退出登录')
  await answer('确认')
  await told(/网络/)
  expect(storedUser().api_token).toBe(token)

  await tap('退出登录')
  await answer('确认')
  // The whole stack is compared, so that no page of the former user is left to go back to.
  await vi.waitFor(() => expect(stack.map(({ path }) => path)).toEqual(['pages/login/sms_login']))
  expect(storedUser()).toEqual({})
  expect(backend.sessions.has(token)).toBe(false)
})

test('whoever signs out and goes back meanwhile stands at the sign-in page all the same', async () => {
  await launch({ as: 'resident', at: '/pages/mypage/set' })
  const held = hold($api.getLoginOut)
  await tap('退出登录')
  await answer('确认')
  // Going back makes sense here once the request is under way; before that the page would leave
  // with nothing pending.
  await vi.waitFor(() => expect(held).toHaveLength(1))
  back()
  // Lets the answer arrive after the page that asked for it has closed.
  held[0]!()
  await vi.waitFor(() => expect(stack.map(({ path }) => path)).toEqual(['pages/login/sms_login']))
})

test('each tap on the update row checks again', async () => {
  const { backend } = await launch({ as: 'resident', at: '/pages/mypage/set' })
  for (const checks of [1, 2]) {
    await tap(/检查更新/)
    // The total has to grow from 1 to 2. The message alone would prove nothing in the second
    // round, as it is the same both times.
    await vi.waitFor(() => expect(sent(backend, $api.updateApp)).toHaveLength(checks))
    await told('已是最新版本！')
  }
})

test('the code of the official account goes to the album; a failure says nothing', async () => {
  // Saving ends in a click on a link. The stub counts it and keeps the browser from starting a
  // download.
  const save = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => undefined)
  await launch({ as: 'resident', at: '/pages/mypage/follow_us' })
  // Set after the launch, so the requests of the start aren't counted. The first fetch is
  // rejected, and the later ones go through to the real function.
  const fetched = vi.spyOn(window, 'fetch').mockRejectedValueOnce(new Error('offline'))
  await tap('保存到相册')
  expect([fetched.mock.calls.length, overlays.toast]).toEqual([1, ''])
  await tap('保存到相册')
  await told('保存成功,进入微信识别二维码即可关注。')
  // Two taps, one saved picture: the failed fetch never got as far as the link.
  expect(save).toHaveBeenCalledOnce()
  // The spies sit on the window and on a prototype, which the following tests share.
  vi.restoreAllMocks()
})

// ---- emergency contacts

test('contacts are added once, changed and deleted', async () => {
  const { screen, backend } = await launch({ as: 'resident', at: '/pages/mypage/emergencyContact' })
  const names = () => backend.profile.contacts.map(({ username, phone }) => `${username} ${phone}`)
  await tap('新增')
  // The name is empty in all three, so the order of the checks shows: length of the number, then
  // its first digit, then the name. The last number is valid and stays in the form for the real
  // attempt.
  const cases = [
    ['', '1390000', '对不起，请输入完整的手机号码'],
    ['', '23900001234', '对不起，请输入正确的手机号码'],
    ['', '13900001234', '对不起，请输入紧急联系人姓名'],
  ] as const
  for (const [name, number, tip] of cases) {
    await screen.getByLabelText('姓名').fill(name)
    await screen.getByLabelText('联系方式').fill(number)
    await tap('确定')
    await expect.element(screen.getByRole('alert')).toHaveTextContent(tip)
  }
  await screen.getByLabelText('姓名').fill('外婆')
  const confirm = screen.getByRole('button', { name: '确定' }).element() as HTMLElement
  // Two clicks in the same task leave no time to redraw or disable the button. With two contacts
  // there at the start, the list must grow to 3 and not to 4.
  confirm.click()
  confirm.click()
  await expect.element(screen.getByRole('button', { name: '外婆 13900001234' })).toBeVisible()
  expect(names()).toHaveLength(3)
  await told('添加成功')

  await tap(/^林建平/)
  // Waits until the form holds the old number; filling it in earlier could be overwritten by the
  // contact as it loads.
  await expect.element(screen.getByLabelText('联系方式')).toHaveValue('13900001188')
  // The warning of the earlier form must not come along into this one.
  expect(screen.getByRole('alert').elements()).toHaveLength(0)
  await screen.getByLabelText('联系方式').fill('13900001199')
  await tap('确定')
  await expect.element(screen.getByText('13900001199')).toBeVisible()

  // The first button belongs to the contact just changed, so the neighbour and the new one remain,
  // in that order.
  await screen.getByRole('button', { name: '删除' }).first().click()
  await answer('确认')
  await vi.waitFor(() => expect(names()).toEqual(['周敏（楼下邻居） 13700002266', '外婆 13900001234']))
  await expect.element(screen.getByText('林建平')).not.toBeInTheDocument()
})

// ---- the face for the doors

test('the doors get a photo only of somebody verified, and the record keeps it', async () => {
  const { screen, backend } = await launch({ as: 'resident', at: '/pages/mypage/door_manager' })
  await tap('保存认证')
  await told('请先上传人脸照片')
  expect(sent(backend, $api.addDoorAudit)).toEqual([])

  // Prepared before the menu is opened, so that the answer is ready when the page asks for a
  // picture.
  answerPicker(await picture())
  await tap(/验证人脸/)
  await tap('开始拍摄')
  await screen.getByRole('menuitem').last().click()
  await expect.element(screen.getByText('已上传')).toBeVisible()
  await tap('保存认证')
  await expect.element(screen.getByRole('button', { name: '保存认证' })).not.toBeInTheDocument()
  // The photo joins the verified name in the same record; neither may push out the other.
  expect($store.user_store.userInfo.extend).toMatchObject({ real_name: '林晓月', photo: expect.stringContaining('/uploads/') })
})

// ---- bill and collection

test('a payment stands on the bill with all that it cost, also the part from the balance', async () => {
  const { screen } = await launch({
    as: 'resident',
    at: '/pages/mypage/my_bill',
    given({ payments, account }) {
      // Part of the 20 may come from the balance. The bill must still show the full 20.00 and not
      // what was left for the other channel.
      const order = { user: account.byPhone(phone)!, amount: 20, useBalance: true, subject: '洗车', channel: 'alipay' }
      payments.createOrder({ ...order, onPaid: () => undefined })
    },
  })
  await expect.element(screen.getByRole('article').first()).toHaveTextContent(/^洗车刚刚-20.00$/)
})

test('favourites are removed several at once, but not without a tick', async () => {
  const { screen, backend } = await launch({ as: 'resident', at: '/pages/mypage/my_collection' })
  const ticks = screen.getByRole('checkbox')
  // At least two are needed: one is unticked below and has to survive the deletion.
  await vi.waitFor(() => expect(document.querySelectorAll('.hot').length).toBeGreaterThan(1))
  const count = document.querySelectorAll('.hot').length

  await tap('编辑')
  await tap('立即删除(0)')
  // With nothing ticked the button does nothing, not even ask.
  expect(overlays.dialogs).toHaveLength(0)
  await tap('全选')
  await expect.element(screen.getByText(`立即删除(${count})`)).toBeVisible()
  // Everything was ticked, so this tap takes one away. With 3 favourites the label would go from 3
  // to 2, two ids would be sent and one card would stay.
  await ticks.first().click()
  await tap(`立即删除(${count - 1})`)
  await answer('确认')
  await vi.waitFor(() => expect(document.querySelectorAll('.hot')).toHaveLength(1))
  await expect.element(screen.getByRole('button', { name: '编辑' })).toBeVisible()
  expect((sent(backend, $api.deleteCollectList)[0]!.id as number[]).length).toBe(count - 1)
})

test('favourites that are gone meanwhile end the editing', async () => {
  const { screen, backend } = await launch({ as: 'resident', at: '/pages/mypage/my_collection' })
  await vi.waitFor(() => expect(document.querySelector('.hot')).not.toBeNull())
  await tap('编辑')
  // An empty list arrives as a refusal with empty data, so the page has to take this for "none
  // left" and not for a failed load.
  backend.fail($api.getCollectList, { refuse: '暂无收藏', data: [] })
  // Calls the page's own handler for pulling down, without the gesture.
  await run(stack.at(-1)!, 'pullDown')
  await expect.element(screen.getByRole('button', { name: '编辑' })).toBeVisible()
  expect(screen.getByText('全选').elements()).toHaveLength(0)
})
