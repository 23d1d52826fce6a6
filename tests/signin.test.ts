/*
 * Takes the app through its start, sign-in, registration, password changes and the binding of
 * houses and shops, in a browser page against an in-memory backend. `remember` and `startAs` lay
 * down what the phone has stored before `launch` runs, since the start decides from that where to
 * go. After the taps, the tests compare the stack of open pages, the calls the backend received
 * and the user record, which lives both in the store and in storage. SMS codes are read from the
 * backend, and the two tests about waiting replace the clock before the tap that starts it.
 */
import { expect, test, vi } from 'vitest'
import type { Backend } from '../backend'
import { roles } from '../backend/accounts'
import { $api, $store } from '../src/common'
import { overlays } from '../src/platform/overlays'
import { back, openPage, stack } from '../src/platform/pages'
import { storage } from '../src/platform/storage'
import { saveUser } from '../src/store/session'
import { launch } from './launch'
import { fillAll, tap, told } from './person'
import { answerPicker, picture } from './pick'
import { sent } from './rows'

/**
 * Derived from `launch`, so helpers that take a screen follow its type without naming the library
 * behind it.
 */
type Screen = Awaited<ReturnType<typeof launch>>['screen']

/**
 * Gives the whole stack from the bottom up, such as `['splash', 'login/bind_house']`, so tests
 * also see what a step back would lead to.
 */
const paths = () => stack.map(({ path }) => path.replace('pages/', ''))
/**
 * Up to three seconds, as a change of page may wait for several answers or for a message to have
 * been shown.
 */
const expectPaths = (...expected: string[]) => vi.waitFor(() => expect(paths()).toEqual(expected), 3000)

/** What a phone remembers on which the app has been used. */
const remember = (user?: object) => {
  // Without this mark the guide for first-time users would come before everything else.
  storage.set('showLeadPage', '1')
  if (user) saveUser(user)
}
const startAs = (phone: string, given?: (backend: Backend) => void) =>
  launch({
    given(backend) {
      // Runs first, so that a changed role or house is in place when the sign-in below produces
      // the record that the phone stores.
      given?.(backend)
      remember(backend.account.signIn(phone))
    },
  })

async function fillCode(backend: Backend, key: string) {
  await tap('验证码')
  // Tapping merely starts the request. The code can be read once the backend has made it, under a
  // key of purpose and phone such as `pwd 13800000001`.
  await vi.waitFor(() => expect(backend.account.codes.has(key)).toBe(true))
  await fillAll({ 短信验证: backend.account.codes.get(key)!.code })
}

test('the first start shows the guide, which leads to sign-in once', async () => {
  const { backend, screen } = await launch()
  await expectPaths('login/lead')
  await expect.element(screen.getByText('智慧社区')).toBeVisible()
  const slides = screen.getByLabelText('功能介绍').element()
  slides.scrollTo({ left: slides.scrollWidth })
  await expect.element(screen.getByRole('button', { name: '立即开启' })).toBeVisible()
  // Two widths along is the third slide, which isn't the last: the button that was there at the
  // end has to go again.
  slides.scrollTo({ left: slides.clientWidth * 2 })
  await expect.element(screen.getByRole('button', { name: '立即开启' })).not.toBeInTheDocument()
  await tap('跳过')
  await expectPaths('login/sms_login')
  // A second start with the mark but without a user skips the guide and goes straight to sign-in.
  await launch({ given: () => remember() })
  await expectPaths('login/sms_login')
  // With nobody stored there is no record to ask for.
  expect(sent(backend, $api.getMyInfo)).toEqual([])
})

test.each([
  ['a resident', { type: 1, bind: { bind_shop: null, bind_housing: 1 } }, 'index/index', 'publish'],
  ['a merchant without a house', { type: '1', bind: { bind_shop: { sid: 1 }, bind_housing: 0 } }, 'business_page/index', 'management'],
  ['a member of staff', { type: '3', bind: { bind_shop: 0, bind_housing: 0 } }, 'staff_page/index', 'work'],
  ['a member without checks', { type: 4, bind: null }, 'index/index', 'publish'],
])('the start and both ways to sign in bring %s home', async (_, role, home, tab) => {
  const phone = roles.resident
  // `void` drops the result of `Object.assign`, as the callback is to return nothing.
  const given = (backend: Backend) => void Object.assign(backend.account.byPhone(phone)!, role)
  await startAs(phone, given)
  await expectPaths(home)

  for (const way of ['sms_login', 'login'] as const) {
    const { backend } = await launch({ given, at: `/pages/login/${way}` })
    // A tab left over from an earlier user must not stay selected; signing in has to put it back
    // to 0.
    $store.footer_store.now_page_index = 2
    await fillAll({ 手机号: phone })
    // The two pages share the phone field and the button, and differ in whether a password or a
    // code is filled in.
    if (way === 'login') await fillAll({ 密码: 'halvora1' })
    else await fillCode(backend, `pwd ${phone}`)
    await tap('登录')
    // The staff shell takes the place of the SMS page; everything else closes what was open.
    await expectPaths(...(way === 'sms_login' && tab === 'work' ? ['splash', home] : [home]))
    expect($store.footer_store.now_page_index).toBe(0)
    expect($store.footer_store.footer_nav.map(({ name_code }) => name_code)).toContain(tab)
    // `extend` is kept in memory alone, so it is split off before the rest is compared with what
    // was stored.
    const { extend, ...kept } = $store.user_store.userInfo
    expect(extend?.real_name).toBe('林晓月')
    expect(storage.get('userInfo')).toEqual(kept)
    expect(backend.sessions.has($store.user_store.userInfo.api_token!)).toBe(true)
    // Looks at the raw text in the browser's storage, where the password must not turn up under
    // any name.
    expect(localStorage).toMatchObject({ userInfo: expect.not.stringContaining('halvora1') })
  }
})

test.each(['renewed', undefined])('the start takes over the record of the server, with the token %s', async (token) => {
  await launch({
    given(backend) {
      const user = backend.account.signIn(roles.resident)
      // An outdated copy: the old name, and no house. Were it trusted, the start would end at the
      // page for binding a house and not in the shell.
      remember({ ...user, nickname: '旧名字', bind: { bind_shop: null, bind_housing: 0 } })
      // The shell's report of the position would bring the server's record.
      backend.fail('/api/member/user/set_info', 'silence')
      // The new token has to be known to the backend, or calls made with it after the start would
      // be turned away.
      if (token) backend.sessions.set(token, backend.account.byPhone(roles.resident)!)
      const { request } = backend.app
      // Wraps the backend and changes one answer: the user record gets the token of this case.
      backend.app.request = async (...call) => {
        if (!String(call[0]).includes('/my_info')) return request(...call)
        const reply = await (await request(...call)).json()
        // JSON leaves out undefined values, so in the second case the answer has no `api_token` at
        // all.
        return Response.json({ ...reply, data: { ...reply.data, api_token: token } })
      }
    },
  })
  await expectPaths('index/index')
  // Without a token in the answer, the stored one of 32 characters must survive the merge;
  // otherwise the user would be signed out by their own start.
  expect(storage.get('userInfo')).toMatchObject({ nickname: '林晓月', api_token: token ?? expect.stringMatching(/^\w{32}$/) })
})

test('without a house the start asks for one, and going back signs out', async () => {
  const { screen } = await startAs(roles.newcomer)
  await expectPaths('splash', 'login/bind_house')
  await expect.element(screen.getByText('昵称')).toBeVisible()
  // Uses the browser's own way back and not the app's function, as the button of a phone would.
  history.back()
  await expectPaths('login/sms_login')
  expect(storage.get('userInfo')).toBeUndefined()
  expect($store.user_store.userInfo).toEqual({})
  // Signing out removes the user but not the mark of the guide, which isn't to be shown again.
  expect(storage.get('showLeadPage')).toBe('1')
})

test('a start that the server leaves without an answer can be tried again', async () => {
  // The failure is used up by the first request, so the reload below gets a proper answer.
  await startAs(roles.resident, (backend) => backend.fail($api.getMyInfo, { http: 502 }))
  await tap('重新加载')
  await expectPaths('index/index')
})

test('a start without a network goes on when the network is there', async () => {
  // Has to be in place before the start, which looks at the network before it asks the server.
  const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  const { backend, screen } = await startAs(roles.resident)
  await expect.element(screen.getByText('网络加载失败了，重新试试吧~')).toBeVisible()
  // Offline, the request isn't even tried.
  expect(sent(backend, $api.getMyInfo)).toEqual([])
  online.mockRestore()
  // Restoring the property tells nobody; the app learns of the network through this event.
  dispatchEvent(new Event('online'))
  await expectPaths('index/index')
})

test('an SMS code can be sent once a minute, and a wrong one signs nobody in', async () => {
  const { backend, screen } = await launch({ at: '/pages/login/sms_login' })
  const line = screen.getByRole('alert')
  // A number with a country code is refused on the phone itself, before any code is requested.
  await fillAll({ 手机号: '+8613800000001' })
  await tap('验证码')
  await expect.element(line).toHaveTextContent('手机号码不正确，请重新输入。')
  expect(sent(backend, $api.sendCode)).toEqual([])

  await fillAll({ 手机号: '13800000001' })
  // Set before the tap, so that the countdown runs on the false clock from its beginning. Just
  // these three are replaced; the browser's other timing goes on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  await tap('验证码')
  await expect.element(screen.getByRole('button', { name: '60', exact: true })).toBeDisabled()
  await told('短信发送成功，请不要告诉别人哦！')
  await expect.element(line).toBeEmptyDOMElement()
  // 60 is shown at the start, so 59 seconds later it reads 1, and one more second frees the
  // button.
  vi.advanceTimersByTime(59_000)
  await expect.element(screen.getByRole('button', { name: '1', exact: true })).toBeDisabled()
  vi.advanceTimersByTime(1000)
  await expect.element(screen.getByRole('button', { name: '重新获取' })).toBeEnabled()
  expect(sent(backend, $api.sendCode)).toMatchObject([{ phone: '13800000001', type: 'pwd' }])

  const { code } = backend.account.codes.get('pwd 13800000001')!
  // Whatever code was made, this one is wrong: 0000 is sent unless that is the real one, and then
  // 0001.
  await fillAll({ 短信验证: code === '0000' ? '0001' : '0000' })
  await tap('登录')
  await expect.element(line).toHaveTextContent('登录失败：验证码不正确或已过期')
  expect(storage.get('userInfo')).toBeUndefined()
})

test('registering needs the agreement first and leads to the first house', async () => {
  const { backend, screen } = await launch({ at: '/pages/login/register' })
  await tap('注册')
  // The form is still empty, yet the message is about the agreement, so that is checked before the
  // fields.
  await told('请同意使用条款和隐私协议！')
  await screen.getByRole('checkbox').click()
  await fillAll({ 手机号码: '13912345678', 登录密码: '12345' })
  await tap('验证码')
  // The password is judged already when the code is asked for. Five characters are refused, and no
  // SMS is spent on a form that can't succeed.
  await told('对不起，您输入的密码太过简单，请重新输入。')
  await fillAll({ 登录密码: 'secret77' })
  await fillCode(backend, 'reg 13912345678')
  // Two quick clicks must create one account; the list of calls below has exactly one entry.
  await screen.getByRole('button', { name: '注册', exact: true }).dblClick()
  await expectPaths('splash', 'login/register', 'login/bind_house')
  expect(sent(backend, $api.register)).toMatchObject([{ type: 1, cid: expect.stringMatching(/.+/) }])
  expect(backend.account.byPhone('13912345678')).toMatchObject({ password: 'secret77' })
  expect(storage.get('userInfo')).toMatchObject({ phone: '13912345678' })
})

test('a forgotten password is replaced with the help of a code, and a refusal keeps the form', async () => {
  const { backend, screen } = await launch({ at: '/pages/login/forget_password' })
  await tap('修改')
  await expect.element(screen.getByRole('alert')).toHaveTextContent('手机号码不正确，请重新输入。')
  // No code has been requested yet, so any entry is wrong and the refusal comes from the server.
  await fillAll({ 手机号: roles.resident, 新密码: 'brandnew1', 短信验证: '1' })
  await tap('修改')
  await expect.element(screen.getByRole('alert')).toHaveTextContent('验证码不正确或已过期')
  await fillCode(backend, `pwd ${roles.resident}`)
  await tap('修改')
  await told('密码修改成功，请重新登录')
  // The page is still open while the message shows, and closes by itself a moment later.
  expect(paths()).toEqual(['splash', 'login/forget_password'])
  await expectPaths('splash')
  expect(backend.account.byPhone(roles.resident)?.password).toBe('brandnew1')
})

test('whoever leaves while the success still shows isn’t taken back twice', async () => {
  const { screen } = await launch({ as: 'resident', at: '/pages/mypage/set' })
  // Opened on top of the settings, so that a second step back would be noticed: it would close
  // them.
  openPage('/pages/login/update_password')
  await fillAll({ 原密码: 'halvora1', 新密码: 'brandnew1', 确认密码: 'brandnew2' })
  await tap('修改')
  await expect.element(screen.getByRole('alert')).toHaveTextContent('两次输入密码不一致!')
  // A mistake in the form appears in the line next to it and not as a passing message.
  expect(overlays.toast).toBe('')
  await fillAll({ 确认密码: 'brandnew1' })
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await tap('修改')
  await told('密码修改成功')
  // Leaves by hand before the timer does. When the two seconds have passed, the pending step back
  // must find that its page is gone and do nothing.
  back()
  await vi.advanceTimersByTimeAsync(2000)
  expect(paths()).toEqual(['splash', 'mypage/set'])
})

/** Opens a row's wheels, turns them to these entries and confirms. */
async function choose(screen: Screen, row: string, ...entries: string[]) {
  // Matches the beginning alone, since the button's name goes on with the chosen value, as in 楼牌号
  // 1栋2单元3楼02号.
  await screen.getByRole('button', { name: new RegExp(`^${row}`) }).click()
  const sheet = screen.getByRole('dialog', { name: row })
  for (const entry of entries) await sheet.getByRole('button', { name: entry, exact: true }).click()
  await sheet.getByRole('button', { name: '确定' }).click()
  // Waits until the sheet is gone, so that the next row isn't tapped while it still lies on top.
  await expect.element(sheet).not.toBeInTheDocument()
}

test('a newcomer binds a house and stands in the resident shell; a refusal keeps the form', async () => {
  const { backend, screen } = await startAs(roles.newcomer)
  await choose(screen, '住户认证', '住户认证')
  await tap('保存')
  await told('请完善信息!')
  await choose(screen, '所在小区', '云栖里')
  await choose(screen, '楼牌号', '1栋', '2单元', '3楼', '02号')
  await expect.element(screen.getByRole('button', { name: '楼牌号 1栋2单元3楼02号' })).toBeVisible()
  // A counter that others watch for a changed house; it is compared before and after, because its
  // starting value is of no interest.
  const before = $store.user_store.changeHouse

  backend.fail($api.bindHouse, { refuse: '这个住宅需要业主确认', data: [] })
  await tap('保存')
  await told('这个住宅需要业主确认')
  expect(storage.get('userInfo')).toMatchObject({ bind: { bind_housing: 0 } })
  // A refusal must not look like a new house to the rest of the app: record and counter stay as
  // they were.
  expect($store.user_store.changeHouse).toBe(before)

  await screen.getByRole('button', { name: '保存' }).dblClick()
  await expectPaths('index/index')
  const calls = sent(backend, $api.bindHouse)
  // One refused and one accepted. The double click has added a single call.
  expect(calls).toHaveLength(2)
  // The place is put together from the wheels: 1栋, 2单元 and 3楼 with 02号 become `1-2-302`, and the
  // floor is sent once more as a number.
  expect(calls[1]).toMatchObject({ hid: 2, zone: '1-2-302', floor: 3, is_owner: 0, name: '新邻居', realname: '', id_card: '' })
  expect(storage.get('userInfo')).toMatchObject({ bind: { bind_housing: 1 }, housing: { hid: 2, name: '云栖里' } })
  expect($store.user_store.changeHouse).toBe(before + 1)
})

test('another kind of certification offers its own estates and forgets the place', async () => {
  const { backend, screen } = await launch({ as: 'newcomer', at: '/pages/login/bind_house' })
  await choose(screen, '住户认证', '住户认证')
  await choose(screen, '所在小区', '望江新城')
  await choose(screen, '楼牌号', '12栋')
  await choose(screen, '住户认证', '商业街用户认证')
  // The estate chosen before belongs to the other kind, so it is cleared, and the row for the
  // building goes away with it.
  await expect.element(screen.getByRole('button', { name: '所在小区 点击选择' })).toBeVisible()
  await expect.element(screen.getByRole('button', { name: /^楼牌号/ })).not.toBeInTheDocument()
  await choose(screen, '所在小区', '海棠商业街')
  await tap('保存')
  await told('绑定成功')
  // Without a building the zone is empty and the floor 0; the 12栋 chosen earlier must not slip
  // into the request.
  expect(sent(backend, $api.postUserHousingChangeType)).toMatchObject([{ hid: 5, zone: '', floor: 0, is_owner: 3 }])
})

test('a further house is added to the address list, also for whoever goes back at once', async () => {
  const { backend, screen } = await launch({
    as: 'resident',
    at: '/pages/login/bind_house',
    query: { change: 'addAddr' },
    given: (backend) => backend.fail($api.getHouseList, { http: 502 }),
  })
  await told('网络请求超时:请重新打开该页面')
  // Adding an address to an existing account leaves out the personal fields that a first binding
  // asks for.
  await expect.element(screen.getByText('昵称')).not.toBeInTheDocument()
  // The estates that didn't come are asked for again.
  await screen.getByRole('button', { name: /^所在小区/ }).click()
  // The list has to be on its way again before `choose` opens the row, as there was nothing to
  // turn the first time.
  await vi.waitFor(() => expect(sent(backend, $api.getHouseList)).toHaveLength(2))
  await choose(screen, '所在小区', '松间府')
  // One wheel is turned and the others stay on their first entries, which makes 松间府2栋1单元101室.
  await choose(screen, '楼牌号', '2栋')
  await tap('保存')
  await told('绑定成功')
  // Going back early must not cost the user the refreshed list of addresses.
  back()
  await vi.waitFor(() => expect($store.user_store.all_bind_house_list.map(({ full }) => full)).toContain('松间府2栋1单元101室'))
  expect($store.home_store.change_bind_house).toBe(true)
})

test('a merchant registers a shop; the first thing that is missing is told, and a refusal keeps the form', async () => {
  // The picker is answered in advance, because a test can't operate the file dialog of the
  // browser.
  answerPicker(await picture())
  const { backend, screen } = await launch({ as: 'resident', at: '/pages/login/bind_shop' })
  await fillAll({ 商铺名称: '晨光面包', 详细地址: '海棠湾1-1-103' })
  await tap('提交')
  await told('请选择所属小区后进行提交')
  await expect.element(screen.getByRole('checkbox', { name: '梧桐里' })).not.toBeInTheDocument()
  await tap('展开更多')
  await screen.getByRole('checkbox', { name: '梧桐里' }).click()
  await screen.getByRole('checkbox', { name: '海棠湾' }).click()
  await choose(screen, '店铺分类', '烘焙甜点')
  // 17 digits, one short of the 18 of an identity number, so the message treats it as missing.
  await fillAll({ 真实姓名: '李晨', 身份证号: '11010119900101123' })
  screen.getByLabelText('身份证号').element().blur()
  await tap('提交')
  await told('请输入身份证号后进行提交')
  await fillAll({ 身份证号: '110101199001011234' })
  screen.getByLabelText('身份证号').element().blur()
  // A filled place loses its button, so `first()` moves on to the next empty one. Waiting for the
  // count to fall from 3 to 0 keeps two pictures from going to the same place.
  for (const left of [3, 2, 1, 0]) {
    await screen.getByRole('button', { name: '添加图片' }).first().click()
    await screen.getByRole('menuitem', { name: '从相册选择' }).click()
    await expect.poll(() => screen.getByRole('button', { name: '添加图片' }).elements()).toHaveLength(left)
  }

  backend.fail($api.postShopInfoVerify, { refuse: '资料不清晰', data: [] })
  await tap('提交')
  await told('资料不清晰')
  expect(paths()).toEqual(['splash', 'login/bind_shop'])

  await screen.getByRole('button', { name: '提交' }).dblClick()
  await expectPaths('business_page/index')
  const calls = sent(backend, $api.postShopInfoVerify)
  expect(calls).toHaveLength(2)
  // 梧桐里 was ticked before 海棠湾, but the ids are sent as `1,7`, in another order than the taps. The
  // opening hours are values the test never touched.
  expect(calls[1]).toMatchObject({ title: '晨光面包', scid: 3, hid: '1,7', start_at: '8:30', end_at: '23:00' })
  expect($store.footer_store.now_page_index).toBe(3)
  // The new shop is stored with status 0, and the house that the user had before stays bound.
  expect(storage.get('userInfo')).toMatchObject({ bind: { bind_shop: { title: '晨光面包', status: 0 }, bind_housing: 1 } })
})

// The last row has no type at all, which must lead to the list of features and not to an empty
// page.
test.each([
  ['1', '用户服务协议', '账号注册与使用'],
  ['2', '隐私协议', '我们收集的信息'],
  [undefined, '功能介绍', '报事报修'],
])('the agreement page with type %s', async (type, title, text) => {
  const { screen } = await launch({ at: '/pages/mypage/protocol', query: { type } })
  await expect.element(screen.getByRole('heading', { name: title })).toBeVisible()
  // The text may occur more than once on a page, so the first place is enough.
  await expect.element(screen.getByText(text).first()).toBeVisible()
})
