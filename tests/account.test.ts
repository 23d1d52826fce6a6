import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { $api, $store } from '../src/common'
import { overlays } from '../src/platform/overlays'
import { back, openPage, stack } from '../src/platform/pages'
import { launch } from './launch'

const phone = '13800000001'
const tap = (name: string | RegExp) => page.getByRole('button', { name }).first().click()
const answer = (name: '确认' | '取消') => page.getByRole('alertdialog').getByRole('button', { name }).click()
const top = () => [stack.at(-1)!.path, stack.at(-1)!.options]
const toasts = (text: string) => vi.waitFor(() => expect(overlays.toast).toBe(text))
const sent = (backend: Awaited<ReturnType<typeof launch>>['backend'], path: string) =>
  backend.calls.filter((call) => path.endsWith(call.path)).map(({ params: { timestamp: _, ...params } }) => params)

// ---- bound addresses

test('houses and shops stand in two tabs, by tap and by swipe, and each tab loads its own list', async () => {
  const { screen, backend } = await launch({ as: 'resident', at: '/pages/mypage/my_address' })
  await expect.element(screen.getByText('海棠湾3栋2单元1201室')).toBeInViewport()
  const loads = () => [$api.houseBindList, $api.getShopAddrLisr].map((path) => sent(backend, path).length)

  await tap('商铺地址')
  await expect.element(screen.getByText('1-1-106')).toBeInViewport()
  expect(loads()).toEqual([1, 1])
  await tap('新增')
  expect(top()).toEqual(['pages/mypage/bind_shop_addr', {}])
  back()

  document.querySelector('.pages')!.scrollTo({ left: 0 })
  await expect.element(screen.getByText('海棠湾3栋2单元1201室')).toBeInViewport()
  await expect.element(screen.getByRole('button', { name: '住宅地址' })).toHaveAttribute('aria-current')
  expect(loads()).toEqual([2, 1])
  await tap('新增')
  expect(top()).toEqual(['pages/login/bind_house', { change: 'addAddr' }])
})

test('a shop is deleted after a question, and the home chooses its estate anew', async () => {
  const { screen, backend } = await launch({ as: 'resident', at: '/pages/mypage/my_address', query: { current: 1 } })
  $store.footer_store.now_page_index = 4
  await tap('删除 1-1-106')
  await answer('取消')
  expect(sent(backend, $api.delHouse)).toEqual([])

  backend.fail($api.delHouse, { refuse: '该地址有未缴账单' })
  await tap('删除 1-1-106')
  await answer('确认')
  await toasts('该地址有未缴账单')
  expect($store.home_store.change_bind_house).toBe(false)

  await tap('删除 1-1-106')
  await answer('确认')
  await expect.element(screen.getByText('很抱歉，暂时没有相关数据哦~').last()).toBeInViewport()
  expect($store.footer_store.now_page_index).toBe(0)
  expect($store.home_store.change_bind_house).toBe(true)
  expect(backend.housing.ofUser(101, 1)).toEqual([])
})

test('a shop address is bound in the estate that the heating page names, and the list has it at once', async () => {
  const { screen } = await launch({ as: 'resident', at: '/pages/mypage/my_address', query: { current: 1 } })
  openPage('/pages/mypage/bind_shop_addr', { hid: 4 })
  await expect.element(screen.getByText('松间府')).toBeVisible()
  await tap('确认绑定')
  await toasts('请输入商铺编号!')
  await screen.getByLabelText('商铺编号').fill('1-1-208')
  await tap('确认绑定')
  await toasts('绑定成功')
  await expect.element(screen.getByText('1-1-208')).toBeInViewport()
  await vi.waitFor(() => expect(stack.at(-1)!.path).toBe('pages/mypage/my_address'))
})

// ---- real name

test('the verification sends only what can be right, keeps the photo for the doors and then shows the card', async () => {
  const { screen, backend } = await launch({
    as: 'resident',
    at: '/pages/mypage/real_name_auth',
    given: ({ account }) => Object.assign(account.byPhone(phone)!, { is_audited: 0, extend: { photo: '/uploads/face.jpg' } }),
  })
  await screen.getByLabelText('身份证号').fill('11010119880520123x')
  await screen.getByLabelText('真实姓名').fill('林晓月')
  await tap('保存认证')
  await screen.getByLabelText('身份证号').fill('11010119880520123X')
  await screen.getByLabelText('真实姓名').fill('')
  await tap('保存认证')
  expect(sent(backend, $api.addUserAudit)).toEqual([])

  await screen.getByLabelText('真实姓名').fill('林晓月')
  await tap('保存认证')
  await expect.element(screen.getByText('已认证')).toBeVisible()
  await expect.element(screen.getByText('11010119880520123X')).toBeVisible()
  expect($store.user_store.userInfo).toMatchObject({ is_audited: 1, extend: { photo: '/uploads/face.jpg' } })
  expect(backend.account.byPhone(phone)!.is_audited).toBe(1)
})

test('a verified user without a legal name is told so', async () => {
  await launch({
    as: 'resident',
    at: '/pages/mypage/real_name_auth',
    given: ({ account }) => Object.assign(account.byPhone(phone)!, { extend: null }),
  })
  await vi.waitFor(() => expect(page.getByText('数据获取失败;').elements()).toHaveLength(2))
})
