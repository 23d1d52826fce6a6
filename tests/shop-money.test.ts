/** What a merchant's shop earns and pays out, its promotions and its profile. */
import { expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { Backend } from '../backend'
import { roles, type Role } from '../backend/accounts'
import { $ajax, $api, $store } from '../src/common'
import { back, openPage, relaunch, stack, type Route } from '../src/platform/pages'
import { wechat } from '../src/platform/wechat'
import { saveUser } from '../src/store/session'
import { storedUser } from '../src/store/state'
import { launch } from './launch'
import { answer, calm, fill, hold, hush, tap, told } from './person'
import { pickOption, sent } from './rows'
import { secondPhone } from './secondPhone'

/**
 * A text may stand on the page more than once, and the last match is the one that has to be
 * visible. With a pattern, exact has no effect.
 */
const seesExactly = (text: string | RegExp) => expect.element(page.getByText(text, { exact: true }).last()).toBeVisible()
/**
 * The last part of the path is enough to tell the pages apart here: 'pages/business_page/index'
 * gives 'index'.
 */
const top = () => stack.at(-1)!.path.split('/').at(-1)
const personal = (name: string) => `/pages/business_page/personal/${name}` as Route
const operation = (name: string) => `/pages/business_page/operation/${name}` as Route

/**
 * Changes who is signed in without leaving the open page. The requests after it go out as that
 * role, so one test can order as the resident and deliver as the merchant.
 */
const signIn = (backend: Backend, role: Role) => saveUser(backend.account.signIn(roles[role]))
const post = <T>(url: string, data: Record<string, unknown>) => $ajax<T>({ url, method: 'POST', data }, false)

// Follows one order through both roles: the merchant sets the discount, the resident orders and
// pays, the merchant moves the order on, and only then does the wallet grow.
test('a changed promotion holds for the next order, and the shop earns what the resident has paid for it', async () => {
  const { backend } = await launch({ as: 'merchant', at: operation('activity') })
  // The later sums are measured from this balance, so the test doesn't depend on what the shop has
  // earned already.
  const before = backend.revenue.balanceOf(1)
  await tap(/限时折扣/)
  await pickOption('打折优惠', '5')
  await tap('修改活动')
  await told('提交成功')
  await seesExactly(/5折优惠/)

  signIn(backend, 'resident')
  for (const sgid of [1001, 1002]) await post($api.postChangeCar, { sid: 1, sgid, num: 3 })
  const home = { hid: 1, full: backend.housing.ofUser(101, 3)[0]!.full }
  // The goods come to 14.85 + 33.40 = 48.25. The other 4.00 of the total are the packet and the
  // courier.
  const { data } = await post<{ data: { soid: number; total_price: string } }>($api.subOrder, { sid: 1, ...home, is_balance: 1 })
  // 3 × 9.90 at half the price, 3 × 12.80 less 5, the packet and the courier
  expect(data.data.total_price).toBe('52.25')
  const { soid } = data.data
  await post($api.oderPay, { soid, type: 'alipay' })
  // Payment alone must not move the balance. The money counts once the merchant has set the order
  // to status 2 below.
  expect(backend.revenue.balanceOf(1)).toBe(before)

  signIn(backend, 'merchant')
  await post($api.postShopInfoChangeOrder, { soid, status: 2 })
  relaunch(personal('wallet'))
  // Of the 52.25 that the resident paid, 49.25 reach the shop; 3.00 of the total are not its
  // income.
  await seesExactly((before + 49.25).toFixed(2))
  const all = await $ajax<{ today_order_price: string }>({
    url: $api.postShopInfotodayOrder,
    data: { sid: 1, datetimes: '2000-12-22', endtimes: '2100-01-01' },
  })
  // Both sides are sums of fractions, so they are compared with a tolerance, not for equality.
  expect(Number(all.data.today_order_price)).toBeCloseTo(backend.revenue.balanceOf(1) + 256.5, 5)
})

test('nobody reaches the money of another shop', async () => {
  const { backend } = await launch({ as: 'merchant' })
  // A shop of somebody else: its sid goes into each request below while the merchant stays signed
  // in, so the backend has to compare the shop with the user.
  const { sid } = backend.shops.shops.find(({ uid }) => uid === 105)!
  const gets = [$api.postShopInfotodayOrder, $api.postShopInfoCashLog, $api.getBindingAccount, $api.GetShopactivityList]
  const posts = [$api.postShopInfoShopWallet, $api.postShopInfoCashApply, $api.postBindingAccount, $api.PostShopInfoAddActivity, $api.postShopInfoEditShop]
  for (const url of [...gets, ...posts]) {
    await expect($ajax({ url, method: gets.includes(url) ? 'GET' : 'POST', data: { sid } }, false)).rejects.toThrow('管理权限')
  }
})

// ---- withdrawals

const openWithdrawal = async (given?: (backend: Backend) => void) => {
  // Returns with the withdrawal form open. It waits for the balance first and then for an account
  // to choose, so that a test doesn't confirm a form whose data are still on the way.
  const app = await launch({ as: 'merchant', at: personal('wallet'), given })
  await seesExactly(app.backend.revenue.balanceOf(1).toFixed(2))
  await tap('提现申请')
  await expect.element(page.getByRole('radio').first()).toBeVisible()
  return app
}

test('an amount that the wallet doesn’t have, or that is none, isn’t sent', async () => {
  const { backend } = await openWithdrawal()
  // As an object's keys, '0' comes first and the others follow as written, since whole numbers go
  // ahead of other keys. The cases don't depend on their order.
  const cases = {
    '': '请输入正确的提现金额',
    十元: '请输入正确的提现金额',
    '-5': '请输入正确的提现金额',
    '0': '请输入正确的提现金额',
    [backend.revenue.balanceOf(1) + 0.01]: '提现金额不得大于可提现金额',
  }
  for (const [amount, words] of Object.entries(cases)) {
    // Four cases expect the same words. Without hush before each, told could be met by the message
    // of the case before.
    hush()
    await fill('提现金额', amount)
    await tap('确定')
    await told(words)
  }
  expect(sent(backend, $api.postShopInfoCashApply)).toEqual([])
  // The whole balance may be withdrawn: one cent more was refused above, the exact sum goes
  // through and leaves 0.00.
  await fill('提现金额', backend.revenue.balanceOf(1).toFixed(2))
  await tap('确定')
  await told('提现申请已提交，请等待审核')
  await seesExactly('0.00')
})

test('the typed amount stays when the sum comes late; a refusal shows what another phone has left', async () => {
  const { backend } = await launch({ as: 'merchant' })
  // Keeps back the wallet's answers. Each entry in held is one waiting request, and calling it
  // lets that answer through.
  const held = hold($api.postShopInfoShopWallet)
  openPage(personal('wallet'))
  await tap('提现申请')
  await fill('提现金额', '100')
  await vi.waitFor(() => expect(held).toHaveLength(1))
  held[0]!()
  const sum = backend.revenue.balanceOf(1)
  await seesExactly(sum.toFixed(2))
  await expect.element(page.getByLabelText('提现金额')).toHaveValue('100')
  // The other phone leaves 50 in the wallet while this page still shows the old sum. The page
  // can't know that 100 is now too much, so the refusal has to come from the backend.
  await secondPhone(backend, 'merchant')($api.postShopInfoCashApply, { sid: 1, price: sum - 50, id: '1' })
  await tap('确定')
  await told('提现金额不得大于可提现金额')
  // The refusal makes the page ask for the wallet again. This second answer is held as well and
  // brings the 50.00, while the typed 100 must survive it.
  await vi.waitFor(() => expect(held).toHaveLength(2))
  held[1]!()
  await seesExactly('50.00')
  await expect.element(page.getByLabelText('提现金额')).toHaveValue('100')
})

test('the chosen account stays the same one when the list has changed', async () => {
  const { backend } = await openWithdrawal()
  await page
    .getByRole('radio', { name: '银行卡' })
    .or(page.getByRole('radio', { name: /6222/ }))
    .first()
    .click()
  await tap('取消')
  const { accounts } = backend.revenue
  // The first account goes and a new one is added behind the chosen one. A choice kept by its
  // place in the list would now mean id '9'; kept by its id it is still '2'.
  accounts.shift()
  accounts.push({ ...accounts[0]!, id: '9', account: '6222000000000000000' })
  await tap('提现申请')
  // The new account in sight proves that the changed list has been read. Confirming earlier would
  // test the old one.
  await expect.element(page.getByRole('radio', { name: /6222000/ })).toBeVisible()
  await tap('确定')
  await vi.waitFor(() => expect(sent(backend, $api.postShopInfoCashApply)).toMatchObject([{ id: '2' }]))
})

test('a withdrawal whose answer got lost isn’t made twice, not even from a page opened anew', async () => {
  const { backend } = await openWithdrawal()
  const { withdrawals } = backend.revenue
  const before = withdrawals.length
  // 'cut' lets the backend carry out the request and loses only the answer. So the money is gone
  // already while the page can merely say that the result is unconfirmed.
  backend.fail($api.postShopInfoCashApply, 'cut')
  await fill('提现金额', '20')
  await tap('确定')
  await told(/提现结果未确认/)
  await calm()
  backend.reconnect()
  // The page starts anew here, so what is known of the unconfirmed withdrawal must have been kept
  // outside of it.
  relaunch(personal('wallet'))
  await seesExactly(backend.revenue.balanceOf(1).toFixed(2))
  await tap('提现申请')
  await fill('提现金额', '20')
  await tap('确定')
  await told(/上次提现已成功/)
  await answer('查看记录')
  await vi.waitFor(() => expect(top()).toBe('withdraw_record'))
  // Two confirmations of 20 made one withdrawal: the second found the first one done and offered
  // the record instead.
  expect(withdrawals.length - before).toBe(1)
})

// ---- payout accounts

test('WeChat’s two steps can fail apart, and nothing is bound without an account', async () => {
  // Only the first sign-in fails. The second choice of WeChat below meets the real function again.
  const signInSpy = vi.spyOn(wechat, 'signIn').mockRejectedValueOnce(new Error('refused'))
  onTestFinished(() => signInSpy.mockRestore())
  const { backend } = await launch({ as: 'merchant', at: personal('binding_account') })
  await fill('真实姓名', '陈志强')
  await page.getByRole('radio', { name: '微信' }).click()
  await told('微信授权失败，请重试!')
  await tap('确认绑定')
  await told('请填写账号信息')
  expect(sent(backend, $api.postBindingAccount)).toEqual([])

  // The first question is allowed and the second declined. The account is then known but picture
  // and name are not, which must still be enough to bind it, with both sent empty.
  await page.getByRole('radio', { name: '微信' }).click()
  await answer('允许')
  await answer('取消')
  await tap('确认绑定')
  await vi.waitFor(() => expect(top()).toBe('my_money'))
  expect(sent(backend, $api.postBindingAccount)).toMatchObject([{ type: '2', img: '', nickname: '' }])
  expect(backend.revenue.accounts.at(-1)!.account).toBeTruthy()
})

test('an account goes only with the login password, which is forgotten at once', async () => {
  const { backend } = await launch({ as: 'merchant', at: personal('account_manage/account_manage') })
  const unbind = async (password: string) => {
    await page.getByRole('button', { name: '解除绑定' }).first().click()
    // Checked at each opening, before anything is typed: a password from the attempt before must
    // not be there any more.
    await expect.element(page.getByLabelText('密码', { exact: true })).toHaveValue('')
    await fill('密码', password)
    await tap('确定')
  }
  await unbind('')
  await told('请输入密码')
  await unbind('wrong-one')
  await told('登录密码不正确')
  // Neither the empty nor the wrong password may have removed anything, so both accounts are still
  // there.
  expect(backend.revenue.accounts).toHaveLength(2)
  await unbind('halvora1')
  await told('解绑成功')
  await vi.waitFor(() => expect(document.querySelectorAll('article')).toHaveLength(1))
})

test('an account that was bound with a slip, its answer lost, is told before the corrected one is bound', async () => {
  const { backend } = await launch({ as: 'merchant', at: personal('binding_account') })
  await fill('真实姓名', '陈志强')
  await fill('支付宝账号', '13900000001')
  // The backend saves the first number though the page only hears of a network error. That is why
  // three accounts exist before the corrected number has been sent.
  backend.fail($api.postBindingAccount, 'cut')
  await tap('确认绑定')
  await told(/网络/)
  backend.reconnect()
  await fill('支付宝账号', '13900000002')
  await tap('确认绑定')
  // The corrected form differs from the lost one, so it can't count as a repetition. The page
  // names the number that went through and asks before it sends another.
  await seesExactly('上次提交“13900000001”已成功。是否再次提交？')
  expect(backend.revenue.accounts).toHaveLength(3)
  await answer('再次提交')
  await told('绑定成功')
  expect(backend.revenue.accounts.slice(2).map(({ account }) => account)).toEqual(['13900000001', '13900000002'])
})

// ---- promotions

test('a promotion whose answer got lost is known again, however the server writes its amounts', async () => {
  const { backend } = await launch({ as: 'merchant', at: operation('add_activity') })
  const { promotions } = backend.catalogue
  const before = promotions.length
  await fill('活动标题', '周末满减')
  await fill('满减门槛', '50')
  await fill('满减金额', '5')
  backend.fail($api.PostShopInfoAddActivity, 'cut')
  await tap('提交')
  await told(/网络/)
  // The backend now holds '50.00' where '50' was typed, and a field has no value at all. The
  // second submission must still recognise its promotion, so amounts have to be compared as
  // numbers.
  Object.assign(promotions.at(-1)!, { reduct_num: '50.00', reduct_val: '5.00', dicount_val: undefined })
  backend.reconnect()
  await tap('提交')
  await told(/提交成功/)
  expect(promotions).toHaveLength(before + 1)
})

test('a promotion’s values have to be numbers, each with its own words', async () => {
  const { backend } = await launch({ as: 'merchant', at: operation('add_activity') })
  // The steps build on each other: each changes one field and leaves the rest as it was. '五十'
  // counts as no amount, 5.005 has a decimal too many, and 80 is more than the threshold of 50.
  const steps: [field: string, text: string, words: string][] = [
    ['活动标题', '周末满减', '满减条件金额不能为空'],
    ['满减门槛', '五十', '满减条件金额不能为空'],
    ['满减门槛', '50', '满减金额不能为空'],
    ['满减金额', '5.005', '金额最多两位小数'],
    ['满减金额', '80', '满减金额须大于0，且不能超过满减门槛'],
  ]
  for (const [field, text, words] of steps) {
    await fill(field, text)
    await tap('提交')
    await told(words)
  }
  expect(backend.catalogue.promotions.some(({ title }) => title === '周末满减')).toBe(false)
})

test('a saved discount isn’t undone by the next change when the list couldn’t be read again', async () => {
  const { backend } = await launch({ as: 'merchant', at: operation('activity') })
  await tap(/限时折扣/)
  await pickOption('打折优惠', '5')
  // The discount is saved, but the list that should show it fails to load. The editor must not be
  // filled from the older list afterwards.
  backend.fail($api.GetShopactivityList, { http: 500 })
  await tap('修改活动')
  await vi.waitFor(() => expect(top()).toBe('activity'), 5000)
  await tap('重新加载')
  await tap(/限时折扣/)
  await fill('活动标题', '周末折扣')
  await tap('修改活动')
  const promotion = () => backend.catalogue.promotions.find(({ aid }) => aid === 501)!
  await vi.waitFor(() => expect(promotion().title).toBe('周末折扣'))
  // Only the title was changed the second time. An editor with outdated values would have sent the
  // former discount along and undone the 5.
  expect(Number(promotion().dicount_val)).toBe(5)
})

test('the ticked goods take part, the others leave, and those of another promotion stay there', async () => {
  const { backend } = await launch({ as: 'merchant', at: operation('add_management'), query: { aid: 501 } })
  const inPromotion = (aid: number) => backend.catalogue.goods.filter(({ sid, activity }) => sid === 1 && activity?.aid === aid).map(({ sgid }) => sgid)
  // Taken before the change, to show at the end that saving promotion 501 has left the goods of
  // 502 alone.
  const others = inPromotion(502)
  await expect.element(page.getByRole('checkbox', { name: /红富士/ })).toBeChecked()
  expect(page.getByRole('checkbox', { name: /赣南脐橙/ }).elements()).toEqual([])
  await page.getByRole('checkbox', { name: /红富士/ }).click({ force: true })
  await page.getByRole('checkbox', { name: /奶油草莓/ }).click({ force: true })
  await tap('确认添加')
  await told('修改成功')
  // One was unticked and one ticked, so 1003 is all that promotion 501 has left.
  expect([inPromotion(501), inPromotion(502)]).toEqual([[1003], others])
})

// ---- the shop

test('a saved profile changes what was changed, here and for the residents', async () => {
  const { backend } = await launch({ as: 'merchant', at: personal('change_personal') })
  await fill('店铺名称', '陈记鲜果园')
  // Four characters, one more than a tag may have. The refusal keeps the form open, and the
  // emptied tag is then left out of the keywords instead of leaving a comma behind.
  await fill('标签3', '四个字的')
  await tap('保存')
  await told('标签字数不能超过3个')
  await fill('标签3', '')
  await tap('保存')
  await told('提交成功')
  const expected = { title: '陈记鲜果园', phone: '021-55557001', keywords: '新鲜，现摘' }
  // Fields that the test never touched must come back from the form with their old values.
  expect(backend.shops.shops[0]).toMatchObject({ ...expected, start_price: 15, hid: '1,2,6', business: '1' })
  expect(storedUser().bind?.bind_shop).toMatchObject(expected)
  // Chosen before the relaunch, so that the index page opens on the tab where the shop's name
  // stands.
  $store.footer_store.now_page_index = 3
  relaunch('/pages/business_page/index')
  await seesExactly('陈记鲜果园')
  await seesExactly('营业中')
})

test('the profile keeps what another phone has changed, and says which number can’t be read', async () => {
  const { backend } = await launch({ as: 'merchant' })
  const shop = backend.shops.shops[0]!
  // This comes after the launch, so the user saved at sign-in still holds the old shop. A form
  // filled from that copy would write the old address and state back.
  await secondPhone(backend, 'merchant')($api.postShopInfoEditShop, { ...shop, hid: ['1', '2'], business: 0, addr: '海棠湾2-2-202' })
  openPage(personal('change_personal'))
  await fill('配送时间', '半小时')
  await tap('保存')
  await told('配送时间不正确')
  await fill('配送时间', '20')
  await fill('起步价', '9.999')
  await tap('保存')
  await told('起步价最多两位小数')
  await fill('起步价', '9.9')
  await tap('保存')
  await told('提交成功')
  // Its own two numbers are saved next to the other phone's address, state and communities; hid
  // was sent as a list and is held as '1,2'.
  expect(shop).toMatchObject({ delivery_time: 20, start_price: 9.9, business: '0', addr: '海棠湾2-2-202', hid: '1,2' })
})

test('the merchant’s pages work for the shop that was entered', async () => {
  await launch({
    as: 'merchant',
    at: '/pages/business_page/my/shop_list',
    given({ shops: { shops } }) {
      // Gives the merchant a second shop to choose, and below a third with status 0, which is
      // listed but can't be picked.
      shops[2]!.uid = 103
      shops.push({ ...shops[0]!, sid: 99, title: '还在审核的店', status: 0 })
    },
  })
  await expect.element(page.getByRole('radio', { name: /还在审核的店/ })).toBeDisabled()
  await tap('进入店铺')
  await told('请选择店铺!')
  await page.getByRole('radio').nth(1).click()
  await tap('进入店铺')
  await vi.waitFor(() => expect(top()).toBe('index'))
  const { api_token, bind } = storedUser()
  expect(bind?.bind_shop?.sid).toBe(3)
  // The entered shop must be in the stored user and in the running store alike, and the token must
  // survive the rewriting of the user.
  expect($store.user_store.userInfo.bind?.bind_shop?.sid).toBe(3)
  expect(api_token).toBeTruthy()
})

test('a shop under review holds its merchant until it is approved', async () => {
  const { backend } = await launch({ as: 'merchant', given: ({ shops }) => void (shops.shops[0]!.status = 0) })
  openPage('/pages/business_page/bind_review')
  await seesExactly('您的账号在审核中，请稍后查看')
  await vi.waitFor(() => expect(sent(backend, $api.getMyInfo).length).toBeGreaterThan(0))
  // Waits until the answer has been stored. Looking at the page earlier would prove nothing, as it
  // couldn't have moved on yet.
  await vi.waitFor(() => expect(storedUser().bind?.bind_shop?.status).toBe(0))
  expect(top()).toBe('bind_review')
  backend.shops.shops[0]!.status = 1
  back()
  openPage('/pages/business_page/bind_review')
  await vi.waitFor(() => expect(stack.at(-1)!.path).toBe('pages/business_page/index'))
})

test('the income of a week is asked for by its dates', async () => {
  // Only the date is faked. Real timers keep running, as the waiting in these tests needs them.
  // Seven days before 5 January also crosses into the year before.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2024-01-05T09:30:00+08:00') })
  onTestFinished(() => void vi.useRealTimers())
  const { backend } = await launch({ as: 'merchant', at: operation('history_income') })
  await vi.waitFor(() => expect(sent(backend, $api.postShopInfotodayOrder)).toMatchObject([{ datetimes: '2023-12-29', endtimes: '2024-01-05' }]))
  await seesExactly(/2023-12-29/)
})
