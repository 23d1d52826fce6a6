/** What slow, broken and full phones must not do: bring back somebody who has left, or an estate that was left. */
import { afterEach, expect, test, vi } from 'vitest'
import type { Backend } from '../backend'
import { $api, $store } from '../src/common'
import { overlays } from '../src/platform/overlays'
import { relaunch, stack } from '../src/platform/pages'
import { storage } from '../src/platform/storage'
import { wire } from '../src/platform/wire'
import { saveUser, signOut } from '../src/store/session'
import { launch } from './launch'
import { pause } from './person'
import { answerPicker, picture } from './pick'

const path = () => stack.at(-1)!.path

/** Holds back the first answers of these calls; the result lets them arrive. */
function holdFirst(calls: RegExp, count = 1) {
  // Keeps the functions as they are now, both to send with and to put back later.
  const { request, upload } = wire
  let arrive!: () => void
  const gate = new Promise<void>((resolve) => (arrive = resolve))
  let held = 0
  const late =
    <A extends { url: string }, R>(send: (options: A) => Promise<R>) =>
    async (options: A) => {
      // The request goes out at once and the server acts on it; only its answer is held. The
      // answer therefore shows the server's state from before whatever the test does next.
      const reply = await send(options)
      // Answers beyond count pass straight through, so a later call can overtake a held one.
      if (calls.test(options.url) && held < count) {
        held++
        await gate
      }
      return reply
    }
  wire.request = late(request)
  wire.upload = late(upload)
  return {
    held: () => vi.waitFor(() => expect(held).toBe(count)),
    /** Lets the answers arrive, and what follows from them happen. */
    async arrive() {
      // The original functions go back before the gate opens, so requests set off by the late
      // answers aren't wrapped. The pause then gives those answers 50 ms to take effect, without
      // which a check for no change would pass too early.
      Object.assign(wire, { request, upload })
      arrive()
      await pause(50)
    },
  }
}

async function loseSession(backend: Backend) {
  backend.sessions.clear()
  // The server no longer knows the session, so this call is refused and the app moves to sign-in.
  // Its result doesn't matter, only the page it leads to.
  void $store.dispatch('get_payment_list')
  await vi.waitFor(() => expect(path()).toBe('pages/login/sms_login'))
}

async function launchHome() {
  const app = await launch({ as: 'resident' })
  relaunch('/pages/index/index')
  await expect.element(app.screen.getByRole('button', { name: '海棠湾' })).toBeVisible()
  return app
}

afterEach(() => vi.restoreAllMocks())

test('late answers bring nothing of an ended session back', async () => {
  const { backend } = await launch({ as: 'resident' })
  // Both answers are held until the session is gone. Had they been applied on arrival, the houses
  // and the user's record would be back in the store and on the phone.
  const late = holdFirst(/bind_list|my_info/, 2)
  void $store.dispatch('get_bind_house_list')
  void $store.dispatch('get_user_info')
  await late.held()
  await loseSession(backend)
  await late.arrive()
  expect([$store.user_store.all_bind_house_list, $store.user_store.userInfo, storage.get('userInfo')]).toEqual([[], {}, undefined])
})

test('a late upload changes nothing for the next user of the phone', async () => {
  answerPicker(await picture())
  const { backend, screen } = await launchHome()
  $store.commit('change_page', 4)
  await screen.getByRole('button', { name: '更换头像' }).click()
  // Set after the avatar menu is open and before the choice that starts the upload. When the
  // upload's answer arrives, somebody else is signed in, and their face must stay empty.
  const late = holdFirst(/upload/)
  await screen.getByRole('menuitem', { name: '从相册选择' }).click()
  await late.held()
  await loseSession(backend)
  saveUser(backend.account.signIn('13800000004'))
  await late.arrive()
  expect(backend.account.byPhone('13800000004')!.face).toBe('')
})

test('whoever signs in over somebody else sees nothing of them', async () => {
  const { backend } = await launchHome()
  await vi.waitFor(() => expect($store.user_store.all_bind_house_list).not.toEqual([]))
  // There is no signOut in between, so saveUser itself has to drop what belongs to the former
  // user.
  saveUser(backend.account.signIn('13800000004'))
  expect([$store.user_store.all_bind_house_list, $store.user_store.userInfo.phone]).toEqual([[], '13800000004'])
})

// Three keys, three lifetimes: the search history returns to the same user but not to another, the
// audio setting is gone for the next user, and showLeadPage belongs to the phone and stays.
test('what somebody has looked for stays for them, and not for the next user of the phone', async () => {
  const { backend } = await launch({ as: 'resident' })
  storage.set('historyList', ['药店'])
  storage.set('showLeadPage', '1')
  storage.set('isOpenBusinessAudio', '1')
  signOut()
  saveUser(backend.account.signIn('13800000001'))
  expect(storage.get('historyList')).toEqual(['药店'])
  signOut()
  saveUser(backend.account.signIn('13800000004'))
  expect(['historyList', 'isOpenBusinessAudio', 'showLeadPage'].map((key) => storage.get(key))).toEqual([undefined, undefined, '1'])
})

test('questions, notifications and the cashier go with their user; the push service still knows the phone', async () => {
  const posted: string[] = []
  // Replaces the browser's notifications with a class that records each text, so the test can tell
  // that none was shown.
  vi.stubGlobal(
    'Notification',
    class {
      static permission = 'granted'
      constructor(_: string, { body }: { body: string }) {
        posted.push(body)
      }
      close() {}
    },
  )
  const { backend, screen } = await launchHome()
  storage.set('pushClientId', 'this phone')
  // Opens the list of estates, so that a sheet is on screen when the session ends.
  await screen.getByRole('button', { name: '海棠湾' }).click()
  await expect.element(screen.getByRole('menuitem', { name: '云栖里' })).toBeVisible()
  // Faked before the push, so that 6000 ms can pass at once further down and anything still
  // waiting to be shown would come due. The push returns 1, which means that it did reach this
  // phone.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  expect(backend.live.push(101, { content_type: 'payment', content: '物业费账单已出' })).toBe(1)
  await loseSession(backend)
  await vi.advanceTimersByTimeAsync(6000)
  expect(overlays.sheet).toBeNull()
  expect(posted).toEqual([])
  expect(storage.get('pushClientId')).toBe('this phone')
  // restoreAllMocks in afterEach doesn't undo stubbed globals.
  vi.unstubAllGlobals()
})

test('the record on the phone has neither the ID number nor the real name', async () => {
  await launchHome()
  // The name is there in memory, which shows that it is left out only when the record is stored.
  expect($store.user_store.userInfo.extend?.real_name).toBe('林晓月')
  expect(localStorage.userInfo).not.toMatch(/real_name|110101198805201234/)
})

test('of two answers with the record the one to the newer question stays', async () => {
  const { backend } = await launch({ as: 'resident' })
  const user = backend.account.byPhone('13800000001')!
  // The first answer still has the old score. The second, asked for after the change to 980,
  // arrives earlier, and the late first one must not overwrite it.
  const first = holdFirst(/my_info/)
  void $store.dispatch('get_user_info')
  await first.held()
  user.score = 980
  await $store.dispatch('get_user_info')
  await first.arrive()
  expect($store.user_store.userInfo.score).toBe(980)

  // In their order, too.
  const both = holdFirst(/my_info/, 2)
  void $store.dispatch('get_user_info')
  // Two calls were made above, so the third marks the moment when the server has the new question.
  // Only then does the score change to 970, which the fourth call is to bring.
  await vi.waitFor(() => expect(backend.calls.filter(({ path }) => path.endsWith('my_info'))).toHaveLength(3))
  user.score = 970
  void $store.dispatch('get_user_info')
  await both.held()
  await both.arrive()
  expect($store.user_store.userInfo.score).toBe(970)
})

// ---- the estate

async function moveOn(screen: Awaited<ReturnType<typeof launch>>['screen']) {
  await screen.getByRole('button', { name: '海棠湾' }).click()
  await screen.getByRole('menuitem', { name: '云栖里' }).click()
  // Waits for the store rather than the page, because the tests go on with the estate's hid.
  await vi.waitFor(() => expect($store.user_store.userInfo.housing?.hid).toBe(2))
}

test.each([
  ['notices', /manage\/notices/],
  ['position', /set_info/],
])('late %s don’t bring the former estate back', async (_, calls) => {
  const { screen } = await launch({ as: 'resident' })
  // Has to be in place before the relaunch, as opening the index page sends these calls. Their
  // answers still belong to estate 1 and arrive after the move to estate 2.
  const late = holdFirst(calls)
  relaunch('/pages/index/index')
  await late.held()
  await moveOn(screen)
  await late.arrive()
  expect($store.user_store.userInfo.housing?.hid).toBe(2)
  await expect.element(screen.getByText(/云栖里东门/)).toBeVisible()
})

test('an estate counts as changed once the server has agreed, whatever the next answer is', async () => {
  const { backend, screen } = await launchHome()
  // The change itself succeeds and only the reading of the record after it fails. The user must
  // still be told that the estate has changed, not that a request went wrong.
  backend.fail($api.getMyInfo, { http: 500 })
  await moveOn(screen)
  expect(overlays.toast).toBe('切换成功')
})

// ---- answers without a record

test.each([null, []])('an answer with %j instead of the user’s record changes nothing', async (data) => {
  const body = JSON.stringify({ status: 200, message: '', data })
  const { backend, screen } = await launch({ at: '/pages/login/login' })
  backend.fail($api.login, { http: 200, body })
  await screen.getByLabelText('手机号').fill('13800000001')
  await screen.getByLabelText('密码').fill('halvora1')
  await screen.getByRole('button', { name: '登录', exact: true }).click()
  await expect.element(screen.getByText('登录失败，请稍后重试').first()).toBeVisible()
  expect(storage.get('userInfo')).toBeUndefined()

  saveUser(backend.account.signIn('13800000001'))
  backend.fail($api.getMyInfo, { http: 200, body })
  // Awaited directly, so the test would also fail if the action rejected.
  await $store.dispatch('get_user_info')
  expect($store.user_store.userInfo.uid).toBe(101)
})

// ---- a full storage

test('a full storage locks neither the guide nor signing in', async () => {
  const { screen } = await launch()
  await vi.waitFor(() => expect(path()).toBe('pages/login/lead'))
  // Set once the guide is showing, so the launch could still write. From here each setItem throws
  // as a full storage does, and the guide and signing in must go on without it.
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  await screen.getByRole('button', { name: '跳过' }).click()
  await vi.waitFor(() => expect(path()).toBe('pages/login/sms_login'))
  relaunch('/pages/login/login')
  await screen.getByLabelText('手机号').fill('13800000001')
  await screen.getByLabelText('密码').fill('halvora1')
  await screen.getByRole('button', { name: '登录', exact: true }).click()
  await vi.waitFor(() => expect(path()).toBe('pages/index/index'))
})
