import { expect, test, vi } from 'vitest'
import type { Backend } from '../backend'
import { askHistory, catchUp, countRepeated } from '../src/estate/history'
import { overlays } from '../src/platform/overlays'
import { back, openPage, stack, topPage } from '../src/platform/pages'
import { $store } from '../src/store'
import { signOut } from '../src/store/session'
import type { ChatMessage } from '../src/types/chat'
import { launch } from './launch'
import { answerPicker, picture } from './pick'

const resident = 101
const merchant = 103

/** Somebody else's phone; `got` are the chat messages that reach it. */
function phoneOf(backend: Backend, uid: number) {
  const api_token = backend.openSession(backend.account.accounts.find((account) => account.uid === uid)!)
  const got: { type: string; content: string; content_type: string }[] = []
  const phone = backend.live.connect((text) => got.push(JSON.parse(text)))
  phone.receive(JSON.stringify({ type: 'login', uid, api_token }))
  const say = (content: string, content_type = 'text') =>
    phone.receive(JSON.stringify({ type: 'chat', from_uid: uid, to_uid: resident, content_type, content }))
  return { say, got: () => got.filter(({ type }) => type === 'chat') }
}

/** The resident's chat with the fruit shop. */
async function openChat(given?: (backend: Backend) => void) {
  const query = { to_uid: merchant, nickname: '陈记鲜果', face: '/static/seed/avatar/3.jpg' }
  const app = await launch({ as: 'resident', at: '/pages/message/chatdetails', query, given })
  const other = phoneOf(app.backend, merchant)
  const shown = () => [...document.querySelectorAll('.frame:not(.under) article')].map((row) => row.querySelector('.bubble')?.textContent ?? '')
  await vi.waitFor(() => expect(shown().length).toBeGreaterThan(0))
  const say = async (text: string) => {
    await app.screen.getByRole('textbox', { name: '消息' }).fill(text)
    await app.screen.getByRole('button', { name: '发送' }).click()
  }
  return { ...app, other, shown, say }
}

const unread = (backend: Backend) => backend.live.chats.filter(({ to, from, read }) => to === resident && from === merchant && !read).length

test('messages go both ways, as they were typed, and are read while the chat is open', async () => {
  const { screen, backend, other, shown, say } = await openChat()
  await expect.element(screen.getByRole('heading', { name: '陈记鲜果' })).toBeVisible()
  await expect.element(screen.getByRole('button', { name: '发送' })).toBeDisabled()
  await say('<b>两斤</b>#大笑;')
  expect(shown().at(-1)).toBe('<b>两斤</b>')
  expect(document.querySelector('article:last-child img[alt="大笑"]')).toBeTruthy()
  expect(other.got()).toMatchObject([{ content: '<b>两斤</b>#大笑;', content_type: 'text' }])
  other.say('好嘞')
  await vi.waitFor(() => expect(shown().at(-1)).toBe('好嘞'))
  await vi.waitFor(() => expect(unread(backend)).toBe(0))
  expect($store.chat_store.chatList[0]).toMatchObject({ uid: merchant, content: '好嘞', no_read: 0 })

  // After the chat has closed, what comes is unread.
  back()
  other.say('樱桃到了')
  await vi.waitFor(() => expect($store.chat_store.chatList[0]).toMatchObject({ content: '樱桃到了', no_read: 1 }))
  expect(unread(backend)).toBe(1)
})

test('older messages come in above without a jump, each of them once', async () => {
  const { screen, other, shown } = await openChat((backend) => {
    for (let at = 1; at <= 50; at++) backend.live.say(merchant, resident, { content_type: 'text', content: `第${at}条` })
  })
  expect(shown().at(-1)).toBe('第50条')
  // These move the borders of the server's pages.
  other.say('新一')
  other.say('新二')
  await vi.waitFor(() => expect(shown().at(-1)).toBe('新二'))
  const scroller = topPage()!.scroller!
  await vi.waitFor(() => expect(scroller.scrollHeight - scroller.scrollTop - scroller.clientHeight).toBeLessThan(2))

  const topOf = () => screen.getByText('第36条').element().getBoundingClientRect().top
  const rows = shown().length
  scroller.scrollTop = 390
  await new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done)))
  const before = topOf()
  await vi.waitFor(() => expect(shown().length).toBeGreaterThan(rows))
  await new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done)))
  expect(Math.abs(topOf() - before)).toBeLessThan(2)
  scroller.scrollTop = 0
  await vi.waitFor(() => expect(shown()).toHaveLength(55))
  expect(new Set(shown()).size).toBe(55)
})

test('after a long talk the older messages still come in their order', async () => {
  const numbers = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, at) => `第${from + at}条`)
  const { other, shown } = await openChat(({ live }) => {
    live.chats.length = 0
    for (const text of numbers(1, 30)) live.say(merchant, resident, { content_type: 'text', content: text })
  })
  for (const text of numbers(31, 55)) other.say(text)
  await vi.waitFor(() => expect(shown()).toEqual(numbers(11, 55)))
  topPage()!.scroller!.scrollTop = 0
  await vi.waitFor(() => expect(shown()).toEqual(numbers(1, 55)))
})

test('a question about the history that is never answered doesn’t spoil the later ones', async () => {
  const { line, shown } = await openChat()
  const before = shown()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  line.hears = false
  const lost = askHistory(merchant, 2)
  await vi.advanceTimersByTimeAsync(8000)
  vi.useRealTimers()
  expect(await lost).toBeNull()
  line.hears = true
  openPage('/pages/message/chatdetails', { to_uid: 102, nickname: '周建国' })
  await vi.waitFor(() => expect(shown().at(-1)).toBe('太好了，辛苦您'))
  back()
  await vi.waitFor(() => expect(shown()).toEqual(before))
})

test('without a connection a message says so, and what came meanwhile is there afterwards', async () => {
  const { screen, line, other, shown, say } = await openChat()
  line.answers = false
  line.drop()
  await say('在吗')
  await expect.element(screen.getByRole('button', { name: '未发出，点此重发' })).toBeVisible()
  other.say('下班来取')
  line.answers = true
  dispatchEvent(new Event('online'))
  await vi.waitFor(() => expect(shown().slice(-2)).toEqual(['下班来取', '在吗']))
  expect(other.got()).toEqual([])
  await screen.getByRole('button', { name: '未发出，点此重发' }).click()
  await expect.element(screen.getByRole('button', { name: '未发出，点此重发' })).not.toBeInTheDocument()
  expect(other.got()).toMatchObject([{ content: '在吗' }])
  expect(shown().slice(-2)).toEqual(['下班来取', '在吗'])
})

const said = (content: string, seconds?: number, is_my = 0): ChatMessage => ({ content_type: 'text', content, seconds, is_my, face: '', created_time: '' })
const texts = (list: ChatMessage[]) => list.map(({ content, failed }) => content + (failed ? '!' : ''))

test('pieces of a chat join where they overlap', () => {
  expect(countRepeated([said('a', 1), said('b', 2), said('好', 3)], [said('b', 2), said('好', 3), said('好', 4)])).toBe(2)
  // The same words at another time are another message.
  expect(countRepeated([said('好', 3)], [said('好', 4)])).toBe(0)

  const list = [said('a', 1), said('b', 2), said('sent', undefined, 1), said('lost', undefined, 1)]
  const missed = catchUp(list, [said('b', 2), said('c', 3), said('sent', 4, 1)])
  expect([texts(missed.list), missed.isWhole]).toEqual([['a', 'b', 'c', 'sent', 'lost!'], true])
  const gap = catchUp([said('a', 1), said('lost', undefined, 1)], [said('x', 8), said('y', 9)])
  expect([texts(gap.list), gap.isWhole]).toEqual([['x', 'y', 'lost!'], false])
})

test('pictures leave in the order of the pick, and count as one change of the conversation', async () => {
  answerPicker(await picture(40, 30), await picture(30, 40), await picture(20, 20))
  const { screen, backend, other } = await openChat()
  await screen.getByRole('button', { name: '图片', exact: true }).click()
  await vi.waitFor(() => expect(other.got()).toHaveLength(3))
  const stored = [...backend.files.files.keys()]
  expect(other.got().map(({ content }) => new URL(content).pathname)).toEqual(stored)
  await vi.waitFor(() => expect(screen.getByRole('button', { name: '查看图片' }).elements()).toHaveLength(3))
  expect(document.querySelector('.picture img')!.getAttribute('src')).toMatch(/^blob:/)
  expect($store.chat_store.chatList[0]!.content).toBe('[图片]')
})

/** A microphone that hears a tone, and a clock that the test moves. */
function useMicrophone() {
  const sound = new AudioContext()
  const tone = sound.createOscillator()
  const stream = sound.createMediaStreamDestination()
  tone.connect(stream)
  tone.start()
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(async () => stream.stream.clone())
  let now = 1_700_000_010_200
  vi.spyOn(Date, 'now').mockImplementation(() => now)
  return (milliseconds: number) => (now += milliseconds)
}

async function hold(length: number, up: number, pass: (milliseconds: number) => void) {
  const button = document.querySelector('.hold') as HTMLElement
  button.setPointerCapture = () => undefined
  const touch = (type: string, clientY: number) => button.dispatchEvent(new PointerEvent(type, { clientY }))
  touch('pointerdown', 500)
  await vi.waitFor(() => expect(document.querySelector('.recording')?.textContent).toContain('上滑取消'))
  await new Promise((done) => setTimeout(done, 100))
  pass(length)
  touch('pointerup', 500 - up)
}

test('a voice message is sent when held long enough and not slid away', async () => {
  const { screen, other, say } = await openChat()
  await say('先打个字')
  const pass = useMicrophone()
  await screen.getByRole('button', { name: '语音', exact: true }).click()
  await hold(700, 0, pass)
  await expect.element(screen.getByText('录入时间太短')).toBeVisible()
  await hold(5000, 101, pass)
  await hold(3000, 100, pass)
  await vi.waitFor(() => expect(other.got().at(-1)).toMatchObject({ content_type: 'sound', content: expect.stringMatching(/^\/uploads\/.+@3000$/) }))
  expect(other.got()).toHaveLength(2)
  const voice = screen.getByRole('button', { name: '语音消息，3秒' })
  await expect.element(voice).toBeVisible()
  vi.restoreAllMocks()

  // It plays until its session ends, and anew at each tap.
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockReturnValue(new Promise(() => undefined))
  const pause = vi.spyOn(HTMLMediaElement.prototype, 'pause')
  await voice.click()
  await voice.click()
  await expect.element(voice).toHaveAttribute('aria-pressed', 'true')
  expect(pause).toHaveBeenCalledTimes(1)
  signOut()
  await vi.waitFor(() => expect(pause).toHaveBeenCalledTimes(2))
  vi.restoreAllMocks()
})

test.each(['while the button is held', 'after its release'])('a microphone that is refused %s is told', async (when) => {
  const { screen } = await openChat()
  let refuse!: (reason: Error) => void
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockReturnValue(new Promise((_, reject) => (refuse = reject)))
  await screen.getByRole('button', { name: '语音', exact: true }).click()
  const button = document.querySelector('.hold') as HTMLElement
  button.setPointerCapture = () => undefined
  button.dispatchEvent(new PointerEvent('pointerdown'))
  if (when === 'after its release') button.dispatchEvent(new PointerEvent('pointerup'))
  refuse(new DOMException('no', 'NotAllowedError'))
  await new Promise((done) => setTimeout(done, 20))
  expect(overlays.toast).toBe('无法录音，请允许使用麦克风')
  expect(document.querySelector('.recording')).toBeNull()
  vi.restoreAllMocks()
})

test('nobody reads chats by an id alone', async () => {
  const { backend } = await launch({ as: 'resident' })
  const got: string[] = []
  const stranger = backend.live.connect((text) => got.push(text))
  const token = backend.openSession(backend.account.byPhone('13800000004')!)
  for (const api_token of [undefined, 'x', token]) stranger.receive(JSON.stringify({ type: 'login', uid: resident, api_token }))
  stranger.receive(JSON.stringify({ type: 'chat_list', uid: resident }))
  expect(got).toEqual([])
  expect(stack.length).toBe(1)
})
