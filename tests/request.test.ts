/*
 * Tests what happens around one call of $ajax: signing, the words shown on failure, the loading
 * indicator and the loss of a session. Most tests add an operation to the back end or make an
 * existing one fail, then look at the rejected promise, at overlays and at storage. Where two
 * things overlap, a promise held open in the handler fixes their order.
 */
import { expect, test, vi } from 'vitest'
import { $ajax, $alert, $api, $store, RequestFailed } from '../src/common'
import { overlays, showBusy } from '../src/platform/overlays'
import { openPage, stack } from '../src/platform/pages'
import { storage } from '../src/platform/storage'
import { wire } from '../src/platform/wire'
import { launch } from './launch'

/** Operations of our own, which tests give their answers. */
const [read, write, detail] = ['/test/read', '/test/write', '/test/detail'].map((path) => $api.ajax_url + path) as [string, string, string]

/**
 * Stands in wherever the kind of call doesn't matter, only how it ends.
 */
const anyCall = () => $ajax({ url: $api.getLoginOut })

test('a call is signed so that the server takes it, whatever its values are', async () => {
  const { backend } = await launch({ as: 'resident' })
  // A query string has only text, so the GET turns null into 'null' and 0 into '0', while the JSON
  // body of the POST keeps the types. An undefined value is left out, and the caller's timestamp
  // of 5 gives way to the current time in seconds.
  const data = { name: '', id: null, flag: false, n: 0, remark: undefined, title: '3#楼 & "商铺" a/b', timestamp: 5 }
  backend.get('/test/read', ({ params }) => params.all)
  backend.post('/test/write', ({ params }) => params.all)

  const got = await $ajax<Record<string, unknown>>({ url: read, data })
  expect(got.data).toMatchObject({ name: '', id: 'null', flag: 'false', n: '0', title: '3#楼 & "商铺" a/b' })
  expect(got.data).not.toHaveProperty('remark')
  expect(Number(got.data.timestamp)).toBeGreaterThan(1_700_000_000)

  const img = ['a.png', { b: '"' }]
  const posted = await $ajax<Record<string, unknown>>({ url: write, method: 'POST', data: { ...data, img } })
  expect(posted.data).toMatchObject({ id: null, flag: false, n: 0, img })
})

test('a changed parameter breaks the signature', async () => {
  const { backend } = await launch({ as: 'resident' })
  // Takes the original function out first; calling wire.request inside its own replacement would
  // never end.
  const { request } = wire
  // Changes the address after the signature was made, so the server computes another one than it
  // receives.
  wire.request = (options) => request({ ...options, url: options.url.replace('id=1', 'id=2') })
  backend.get('/test/detail', () => 'reached')
  await expect($ajax({ url: detail, data: { id: 1 } })).rejects.toMatchObject({ reply: { message: '签名错误' } })
})

// Each row ends with the exact toast. The unreadable address shows nothing, yet its promise
// rejects like the others.
test.each([
  ['a refusal shows the words of the server', { refuse: '余额不足' }, '余额不足'],
  ['a refusal with an empty list is a refusal too', { refuse: '没有数据', data: [] }, '没有数据'],
  ['an address that could not be read shows nothing', { refuse: '地址解析失败' }, ''],
  ['an HTTP error', { http: 500 }, '网络请求超时:请重新打开该页面'],
  ['an answer that is no reply', { http: 200, body: '<html>' }, '网络请求超时:请重新打开该页面'],
] as const)('%s', async (_, fault, toast) => {
  const { backend } = await launch({ as: 'resident' })
  backend.fail($api.getLoginOut, fault)
  await expect(anyCall()).rejects.toBeInstanceOf(RequestFailed)
  expect(overlays.toast).toBe(toast)
  expect(overlays.busy).toEqual([])
})

test('the app says whether the phone is offline or the server silent', async () => {
  const { backend } = await launch({ as: 'resident' })
  // Faked only after the launch, which therefore runs on real time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  backend.fail($api.getLoginOut, 'silence', 2)
  // The expectation is attached before time moves on, so the rejection already has a handler when
  // it comes.
  const silent = expect(anyCall()).rejects.toBeInstanceOf(RequestFailed)
  await vi.advanceTimersByTimeAsync(8000)
  await silent
  expect(overlays.toast).toBe('网络请求超时，请检查网络;')

  // The same silence gets other words once this flag is set.
  $store.user_store.hasNetwork = true
  const offline = expect(anyCall()).rejects.toBeInstanceOf(RequestFailed)
  await vi.advanceTimersByTimeAsync(8000)
  await offline
  expect(overlays.toast).toBe('网络错误，请检查网络')
})

test('the indicator holds taps off until the last request that asked for it has ended', async () => {
  const { backend } = await launch({ as: 'resident' })
  const ends: (() => void)[] = []
  backend.get('/test/read', () => new Promise<void>((end) => ends.push(end)))
  // The third call passes false and so shows no indicator: three requests run, but only two
  // entries are busy. Ending the first and the third leaves one entry, and the mask stays until
  // the second has ended.
  const calls = [$ajax({ url: read }), $ajax({ url: read }), $ajax({ url: read }, false)]
  await vi.waitFor(() => expect(ends).toHaveLength(3))
  expect(overlays.busy).toHaveLength(2)
  ends[0]!()
  ends[2]!()
  await Promise.all([calls[0], calls[2]])
  expect(overlays.busy).toMatchObject([{ text: '加载中', mask: true }])
  ends[1]!()
  await calls[1]
  expect(overlays.busy).toEqual([])
})

test('a request that runs behind a toast does not hide what it says', async () => {
  const { screen } = await launch({ as: 'resident' })
  const busy = showBusy('加载中', true)
  $alert('支付成功!')
  await expect.element(screen.getByText('支付成功!')).toBeVisible()
  busy.hide()
})

test('a lost session empties the phone and opens sign-in once', async () => {
  const { backend } = await launch({ as: 'resident' })
  storage.set('isOpenBusinessAudio', '1')
  $store.user_store.all_car_addr_list = [{ id: 1 } as never]
  backend.sessions.clear()
  // Three calls fail together, and yet just one sign-in page may be on the stack afterwards.
  // allSettled waits for all of them without failing on the rejections.
  await Promise.allSettled([anyCall(), anyCall(), anyCall()])
  expect(localStorage).toHaveLength(0)
  expect($store.user_store).toMatchObject({ userInfo: {}, all_car_addr_list: [], yue: undefined })
  expect(stack.map(({ path }) => path)).toEqual(['pages/login/sms_login'])
  expect(stack).toHaveLength(1)
})

test('the end of an old session leaves the new one alone', async () => {
  const { backend } = await launch({ as: 'resident' })
  let lose = () => {}
  // lose does nothing until the handler has run, which is why the test waits for the call to be
  // recorded before it goes on. The error handler below then turns the rejection into status 401.
  backend.open('GET', '/test/read', () => new Promise((_, reject) => (lose = () => reject(new Error()))))
  backend.app.onError((_, context) => context.json({ status: 401, message: '', data: null }))
  const old = $ajax({ url: read })
  await vi.waitFor(() => expect(backend.calls.at(-1)?.path).toBe('/test/read'))
  const merchant = backend.account.signIn('13800000003')
  storage.set('userInfo', merchant)
  openPage('/pages/home/payment')
  // The 401 belongs to the resident's old session and arrives when the merchant is already signed
  // in. Clearing the phone now would throw out the wrong user.
  lose()
  await expect(old).rejects.toBeInstanceOf(RequestFailed)
  expect(storage.get('userInfo')).toEqual(merchant)
  expect(stack.at(-1)?.path).toBe('pages/home/payment')
})

test('a stored user that cannot be read counts as signed out', async () => {
  await launch()
  // The JSON is cut off in the middle, so parsing it fails.
  localStorage.setItem('userInfo', '{"uid":')
  await expect(anyCall()).rejects.toMatchObject({ reply: { status: 401 } })
})
