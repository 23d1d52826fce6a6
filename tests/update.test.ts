/*
 * Follows the answer to an update check through to its end: a toast, a window opened for a whole
 * app, or a package that is downloaded and followed by a restart. The offer can come from the
 * dialog component on a page or from checkUpdate itself, so both ways are used. The start helper
 * replaces wire.download, wire.restart and window.open, which lets each test report progress and
 * settle a download when it likes.
 */
import { defineComponent, h, ref } from 'vue'
import { expect, onTestFinished, test, vi } from 'vitest'
import { $api, $store } from '../src/common'
import { Quiet } from '../src/common/quiet'
import { checkUpdate } from '../src/common/systemService'
import UpdateProject from '../src/components/dialog/updateProject.vue'
import { overlays } from '../src/platform/overlays'
import { wire } from '../src/platform/wire'
import { launch } from './launch'

const hotUpdate = { update: true, wgtUrl: 'https://cdn.example.com/app.wgt?v=2', is_full: false, pkg_url: '', content: '修复了若干问题' }

/** A page with the dialog, and a package that arrives when the test says so. */
async function start(answer = {}) {
  const showPop = ref(false)
  const settings = () => () => ['设置页', h(UpdateProject, { showPop: showPop.value, isSet: true })]
  const { backend, screen } = await launch({
    as: 'resident',
    pages: { entry: 'settings', table: { settings: {} }, loaders: { settings: async () => ({ default: defineComponent(settings) }) } },
    // The fields are merged into the backend's own answer, so an empty object leaves that answer
    // as it was.
    given: ({ update }) => Object.assign(update.answer, answer),
  })
  await expect.element(screen.getByText('设置页')).toBeVisible()
  const downloads: (Parameters<typeof wire.download>[0] & { end: (status: number) => void })[] = []
  // The promise stays pending until the test calls end with a status; onProgress is kept beside it
  // so that the test can play the network.
  wire.download = (options) => new Promise((end) => downloads.push({ ...options, end }))
  const restart = (wire.restart = vi.fn())
  // With noopener a browser returns null from window.open, and so does this mock.
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  onTestFinished(() => open.mockRestore())
  return { backend, screen, showPop, downloads, restart, open }
}

// In the second row an empty wgtUrl alone makes it no update, although is_full and pkg_url are
// both set.
test.each([
  ['no update', {}],
  ['an update without a package', { ...hotUpdate, wgtUrl: '', is_full: true, pkg_url: 'https://example.com/app' }],
])('%s: the app is up to date, and says so when asked', async (_, answer) => {
  const { backend } = await start(answer)
  await checkUpdate()
  // The unasked check has to come first, while the toast is still empty; after the other one its
  // silence could not be seen.
  expect(overlays.toast).toBe('')
  await checkUpdate(true)
  expect(overlays.toast).toBe('已是最新版本！')
  expect(backend.calls.at(-1)?.params).toMatchObject({ version: '2.3.6', is_ios: 'false' })
})

test('a whole new app is left to the phone', async () => {
  const { screen, downloads, open } = await start({ ...hotUpdate, is_full: true, pkg_url: 'https://example.com/app' })
  const check = checkUpdate()
  await screen.getByRole('button', { name: '我知道了' }).click()
  await check
  expect(open).toHaveBeenCalledExactlyOnceWith('https://example.com/app', '_blank', 'noopener')
  expect(downloads).toEqual([])
})

test('a package is downloaded once, with its progress, and the app starts anew', async () => {
  const { screen, showPop, downloads, restart } = await start(hotUpdate)
  showPop.value = true
  await expect.element(screen.getByText('修复了若干问题')).toBeVisible()
  // The page already shows the offer, so this call must resolve without a dialog of its own, which
  // would wait here for an answer.
  await checkUpdate()
  await screen.getByRole('button', { name: '确认' }).click()
  await vi.waitFor(() => expect(downloads).toHaveLength(1))
  expect(overlays.dialogs).toEqual([])
  const { url, headers, onProgress, end } = downloads[0]!
  // Ten digits make this a time in seconds; milliseconds would take thirteen.
  expect(url).toMatch(/^https:\/\/cdn\.example\.com\/app\.wgt\?v=2\?timestamp=\d{10}$/)
  expect(headers).toEqual({ 'api-token': '', access: expect.stringMatching(/.{24}/) })

  // One part of three is shown as a whole percentage, 33%.
  onProgress(1, 3)
  await expect.element(screen.getByText('33%')).toBeVisible()
  // Closing only hides the progress: the same download goes on below and still leads to the
  // restart.
  await screen.getByRole('button', { name: '关闭' }).click()
  await expect.element(screen.getByText('33%')).not.toBeVisible()

  // The fake timers come this late so that the steps above run on real time. From here vi.waitFor
  // does the polling, because it moves faked timers along between its tries.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onProgress(3, 3)
  end(200)
  await vi.waitFor(() => expect(screen.getByText('新版本安装中，请稍等').element()).toBeVisible())
  expect(restart).not.toHaveBeenCalled()
  // The message about installing must be seen before the restart, which comes within these two
  // seconds and not at once.
  await vi.advanceTimersByTimeAsync(2000)
  expect(restart).toHaveBeenCalledOnce()
  await vi.waitFor(() => expect(screen.getByText('新版本安装中，请稍等').element()).not.toBeVisible())
})

test('the back key puts an update off', async () => {
  const { screen, downloads } = await start(hotUpdate)
  const check = checkUpdate()
  await expect.element(screen.getByRole('alertdialog')).toBeVisible()
  history.back()
  // Going back rejects the check with Quiet, the kind of error that ends an action without failing
  // a test.
  await expect(check).rejects.toBeInstanceOf(Quiet)
  expect(downloads).toEqual([])
  // Putting an update off is not remembered, so a second check offers it again. Nobody answers
  // that one, hence no await.
  void checkUpdate()
  await expect.element(screen.getByText('修复了若干问题')).toBeVisible()
})

test('a failed download goes away and says so', async () => {
  const { screen, showPop, downloads, restart } = await start(hotUpdate)
  showPop.value = true
  await screen.getByRole('button', { name: '确认' }).click()
  await vi.waitFor(() => expect(downloads).toHaveLength(1))
  downloads[0]!.onProgress(1, 2)
  await expect.element(screen.getByText('50%')).toBeVisible()
  downloads[0]!.end(404)
  await expect.element(screen.getByText('新版本下载失败，请稍后重试')).toBeVisible()
  await expect.element(screen.getByText('新版本下载中')).not.toBeVisible()
  expect($store.user_store.downFileInfo.isdown).toBe(false)
  expect(restart).not.toHaveBeenCalled()
})

test.each([
  ['http://cdn.example.com/app.wgt', false],
  ['http://localhost:80@example.com/app.wgt', false],
  ['javascript:alert(1)', true],
])('nothing is taken from %s', async (address, is_full) => {
  // Both fields get the address, so whichever one is_full selects is the one under test.
  const { screen, downloads, open } = await start({ ...hotUpdate, is_full, wgtUrl: address, pkg_url: address })
  const check = checkUpdate()
  await screen.getByRole('button', { name: '确认' }).click()
  await check
  expect(overlays.toast).toBe('更新地址不安全，无法更新')
  expect(downloads).toEqual([])
  expect(open).not.toHaveBeenCalled()
})

test("only the API's own host is told who asks", async () => {
  const { screen, downloads } = await start({ ...hotUpdate, wgtUrl: `${$api.ajax_url}/app.wgt` })
  void checkUpdate()
  await screen.getByRole('button', { name: '确认' }).click()
  await vi.waitFor(() => expect(downloads).toHaveLength(1))
  // A package on another host got an empty api-token in the test above; here the host is that of
  // the API.
  expect(downloads[0]!.headers['api-token']).toBe($store.user_store.userInfo.api_token)
  downloads[0]!.end(500)
})
