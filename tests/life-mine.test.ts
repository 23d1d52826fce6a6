/*
 * Drives the life and mine tabs of the index page in the whole app, and the shop list on a page of
 * its own. `openTab` signs a role in, opens the index page and waits for a text of the chosen tab;
 * tests then tap by name and read the page stack through `top`. The back end runs in the same
 * page, so a test can change its data before the start, through `given`, or while the app is
 * running, and then see whether the screen follows.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h } from 'vue'
import type { Role } from '../backend/accounts'
import { $api, $store } from '../src/common'
import ShopList from '../src/components/shopList/shopList.vue'
import { overlays } from '../src/platform/overlays'
import { back, stack } from '../src/platform/pages'
import { storedUser } from '../src/store/state'
import type { ListedShop } from '../src/types/shops'
import { launch, launchWith } from './launch'
import { answer, tap, told } from './person'
import { answerPicker, picture } from './pick'
import { secondPhone } from './secondPhone'

/**
 * The options of `launch` have a default, so the parameter's type includes undefined; `& object`
 * takes that out.
 */
type Given = Parameters<typeof launch>[0] & object

async function openTab(name: '生活' | '我的', as: Role = 'resident', given?: Given['given']) {
  const app = await launch({ as, at: '/pages/index/index', given })
  await app.screen.getByRole('button', { name, exact: true }).click()
  // Waits for a text of the tab's content, so that a test doesn't tap before the tab is drawn.
  await expect.element(app.screen.getByText(name === '我的' ? '常用功能' : '生鲜果蔬')).toBeVisible()
  return app
}

/**
 * The page on top as a path and its options, the same form as the rows of the `cases` tables. The
 * stack must hold at least one page.
 */
const top = () => {
  const { path, options } = stack.at(-1)!
  return [path.replace('pages/', ''), options]
}

// ---- the life tab

test('the life tab leads to categories, advertised, popular and special shops', async () => {
  const { backend } = await openTab('生活', 'resident', ({ shops }) => {
    // With the shop itself renamed, the entry still called 陈记鲜果 can't have its name from the
    // shop's title, while `sid('陈记')` finds the shop by how its title begins.
    shops.shops[0]!.title = '陈记果切'
  })
  // Options of a page are strings, hence the conversion.
  const sid = (title: string) => String(backend.shops.shops.find((shop) => shop.title.startsWith(title))!.sid)
  const cases = [
    ['生鲜果蔬', 'life/classify/food', { scid: '1', title: '生鲜果蔬' }],
    ['医药健康', 'life/classify/food', { scid: '9', title: '医药健康' }],
    [/^陈记鲜果$/, 'life/order_info', { id: sid('陈记') }],
    [/^邻里便利店/, 'life/order_info', { id: sid('邻里') }],
    [/花间集.*配送约60分钟/, 'life/order_info', { id: sid('花间集') }],
  ] as const
  // `opened` gathers path and options into one array to compare with `top()`. Going back after
  // each row gives the next tap the tab again.
  for (const [name, ...opened] of cases) {
    await tap(name)
    expect(top()).toEqual(opened)
    back()
  }
})

test('a block of the life tab that fails stays hidden and leaves the others standing', async () => {
  const { screen } = await openTab('生活', 'resident', (backend) => backend.fail($api.getShopHot, { http: 500 }))
  // Waits for a neighbouring block first; before anything has loaded, the missing 人气店铺 would prove
  // nothing.
  await expect.element(screen.getByText('特价店铺')).toBeVisible()
  expect(screen.getByText('人气店铺').elements()).toHaveLength(0)
})

test('without shops the life tab says so', async () => {
  const { screen } = await openTab('生活', 'resident', ({ shops }) => void shops.shops.splice(0))
  await expect.element(screen.getByText('很抱歉，暂时没有相关数据哦~')).toBeVisible()
})

/**
 * A shop with usual values, of which each card test replaces a few. `showShops` waits for 月售12, so
 * `orderinfo_count` has to stay 12.
 */
const shop: ListedShop = {
  sid: 5,
  title: '老街面馆',
  img: '/static/seed/shop/noodles.png',
  level: '4.5',
  orderinfo_count: 12,
  keywords: [],
  delivery_time: 30,
  business: '1',
  today_status: '1',
}

async function showShops(options: ListedShop[], starList: number[]) {
  await launchWith({ shops: () => () => h(ShopList, { options, starList }) })
  await expect.element(page.getByText('月售12').first()).toBeVisible()
  return [...document.querySelectorAll('.shop-list > button')]
}

test('a shop card shows its rating in whole and half stars, and none for a value that is no rating', async () => {
  const ratings = [5, 4.01, 4, 0.5, 0, 5.5, -1, NaN]
  // Nine cards for eight ratings: the last one has no entry in `starList`, which is matched by
  // position.
  const cards = await showShops(
    [...ratings, 0].map((_, sid) => ({ ...shop, sid })),
    ratings,
  )
  const letter = ({ src }: HTMLImageElement) => /(all|half|no)star/.exec(src)![1]![0]
  const stars = (card: Element) => [...card.querySelectorAll<HTMLImageElement>('.stars img')].map(letter).join('')
  // One letter for each star: all, half, none. Any fraction gives a half star, so 4.01 reads
  // `aaaah`; 5.5, -1, NaN and the missing rating draw no stars.
  expect(cards.map(stars)).toEqual(['aaaaa', 'aaaah', 'aaaan', 'hnnnn', 'nnnnn', '', '', '', ''])
})

test('a shop that rests lies under a veil; what is not known to be open has no picture', async () => {
  // Pairs of `business` and `today_status`, as strings, numbers or undefined; the cast lets them
  // pass the declared types.
  const states = [
    ['1', 1],
    [1, 0],
    ['0', 1],
    [undefined, 0],
    [undefined, 1],
    [2, 1],
  ] as [number, number][]
  const cards = await showShops(
    states.map(([business, today_status], sid) => ({ ...shop, sid, business, today_status })),
    [],
  )
  const look = (card: Element) => {
    if (card.textContent.includes('休息中')) return 'rests'
    return card.querySelector('.shop-picture img') ? 'open' : 'none'
  }
  // A 0 in either field means rest, even where the other one is unknown. Open needs a 1 in both;
  // undefined or 2 beside a status of 1 gives neither picture nor veil.
  expect(cards.map(look)).toEqual(['open', 'rests', 'rests', 'rests', 'none', 'none'])
})

// ---- the mine tab

test('the mine tab counts all coupons and leads to what the user has', async () => {
  const { screen, backend } = await openTab('我的')
  // Counted from the back end's data without regard to the coupons' state, since the tab shows the
  // total.
  const count = backend.coupons.coupons.filter(({ uid }) => uid === 101).length
  await expect.element(screen.getByRole('button', { name: `${count} 优惠券` })).toBeVisible()
  const cases = [
    ['个人主页', 'mypage/my_page', { from: 'my', uid: '101' }],
    [/\d 积分/, 'home/integral_mall', {}],
    [/\d 优惠券/, 'home/discountPage/discountPage', {}],
    ['我的订单', 'mypage/order_list', {}],
    [/^地址管理/, 'mypage/my_address', {}],
    [/^车辆信息/, 'mypage/car_index', {}],
    ['实名认证', 'mypage/real_name_auth', {}],
    ['关于我们', 'mypage/about_us', { type: 'about' }],
  ] as const
  for (const [name, ...opened] of cases) {
    await tap(name)
    expect(top()).toEqual(opened)
    back()
  }
  await tap('门禁管理')
  expect(overlays.toast).toBe('功能开发中')
  expect(top()[0]).toBe('index/index')
  expect(screen.getByText('我的工作台').elements()).toHaveLength(0)
})

test('the balance follows a shop that cancels an order', async () => {
  const { screen, backend } = await openTab('我的', 'resident', ({ shopOrders: { orders } }) => {
    // Makes an order of shop 1 the resident's own, with 10 paid from the balance.
    Object.assign(orders.find(({ sid }) => sid === 1)!, { soid: 1, uid: 101, status: 1, fromBalance: 10 })
  })
  await expect.element(screen.getByText('268.50')).toBeVisible()
  // The merchant cancels on another phone, and 268.50 + 10 = 278.50 must appear without a tap on
  // this one.
  await secondPhone(backend, 'merchant')($api.PostPaymentBack, { soid: 1 })
  await expect.element(screen.getByText('278.50')).toBeVisible()
})

test('after a points exchange the mine tab loads anew, also when one was made before it opened', async () => {
  const { screen, backend } = await launch({ as: 'resident', at: '/pages/index/index' })
  // Set before the tab exists, so the tab has to notice a flag that is already up, and lower it,
  // not just react to a change.
  $store.user_store.refresh_my = true
  await screen.getByRole('button', { name: '我的', exact: true }).click()
  await expect.element(screen.getByText('1280')).toBeVisible()
  await vi.waitFor(() => expect($store.user_store.refresh_my).toBe(false))

  // Changes the back end behind the app's back. The data must be in place before the flag goes up,
  // or the reload could still fetch the old score.
  backend.account.byPhone('13800000001')!.score = 980
  const [coupon] = backend.coupons.coupons
  backend.coupons.give(101, coupon!.extend)
  $store.user_store.refresh_my = true
  await expect.element(screen.getByText('980')).toBeVisible()
  await expect.element(screen.getByRole('button', { name: '9 优惠券' })).toBeVisible()
  expect($store.user_store.refresh_my).toBe(false)
})

test('a new avatar shows at once and stays; a refused one changes nothing', async () => {
  const { screen, backend } = await openTab('我的')
  const { face } = storedUser()
  const avatar = () => document.querySelector<HTMLImageElement>('[aria-label=更换头像] img')!.src
  answerPicker(await picture())
  const change = async () => {
    await tap('更换头像')
    await screen.getByRole('menuitem').last().click()
  }

  // The refusal hits one request, so the second change below goes through without any reset.
  backend.fail($api.updateUserInfo, { refuse: '头像不合规' })
  await change()
  await told('头像不合规')
  expect(storedUser().face).toBe(face)
  expect(avatar()).toContain(face)

  await change()
  await vi.waitFor(() => expect(storedUser().face).toContain('/uploads/'))
  await vi.waitFor(() => expect(avatar()).toContain(storedUser().face))
  // Screen, stored user and back end must end up with the same address.
  expect(backend.account.byPhone('13800000001')!.face).toBe(storedUser().face)
})

test('a merchant switches to the shop, with the tabs at their first one', async () => {
  await openTab('我的', 'merchant')
  await tap('我的店铺')
  await answer('确认')
  // The shop's page is the sole one left, so the back key doesn't lead to the resident's tabs.
  await vi.waitFor(() => expect(stack.map(({ path }) => path)).toEqual(['pages/business_page/index']))
  expect(storedUser().bind?.bind_shop?.title).toBe('陈记鲜果')
  expect($store.footer_store.now_page_index).toBe(0)
})

test('a user without a shop is offered the registration, but not after a failed request', async () => {
  const { backend } = await openTab('我的')
  backend.fail($api.getMyBindShop, { http: 500 })
  await tap('我的店铺')
  await answer('确认')
  await told(/网络/)
  // A failed request says nothing about whether a shop is bound, so no registration may be offered
  // yet.
  expect(overlays.dialogs).toHaveLength(0)

  await tap('我的店铺')
  await answer('确认')
  await expect.element(page.getByText('您还未绑定店铺,确认绑定?')).toBeVisible()
  await answer('确认')
  await vi.waitFor(() => expect(top()[0]).toBe('login/bind_shop'))
})

test('staff have a way to their own home', async () => {
  await openTab('我的', 'staff')
  await tap('我的工作台')
  await answer('取消')
  expect(top()[0]).toBe('index/index')
  await tap('我的工作台')
  await answer('确认')
  // As with the shop, the whole stack gives way to the new home.
  await vi.waitFor(() => expect(stack.map(({ path }) => path)).toEqual(['pages/staff_page/index']))
})
