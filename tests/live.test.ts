/*
 * Follows the live connection from the back end's push through the app's socket to sounds,
 * notifications, page stack and store. `launchAs` signs a role in, waits until the line can send
 * and then starts that shell's listener; the `push` it returns addresses the same user. Tests
 * about delays hold the clock after the launch, so that time passes only when they advance it.
 * Sounds and notifications collect in two shared arrays, emptied before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { effectScope } from 'vue'
import { askHistory } from '../src/estate/history'
import { listenAs } from '../src/estate/messages'
import { sendMessage } from '../src/common/socket'
import { initConnectWebSoket, sendSocket } from '../src/common/socket'
import { onEvent } from '../src/platform/events'
import { openPage, stack } from '../src/platform/pages'
import { connectSocket } from '../src/platform/socket'
import { storage } from '../src/platform/storage'
import { $store } from '../src/store'
import type { ShellType } from '../src/store/menus'
import { endSession, saveUser } from '../src/store/session'
import { launch } from './launch'

/**
 * Keyed by shell, like `uids` below; the two must name the same accounts, or a push would go to
 * someone who isn't signed in here.
 */
const roles = { user: 'resident', staff: 'staff', business: 'merchant' } as const
const uids = { user: 101, staff: 102, business: 103 }

const played: string[] = []
const posted: { text: string; tap: () => void }[] = []

/**
 * Takes the place of the browser's notifications. The permission is already granted, so no
 * question to the person comes first.
 */
class PhoneNotification {
  static permission = 'granted'
  onclick = () => {}
  close = () => {}
  constructor(_title: string, { body }: { body: string }) {
    // Looks `onclick` up at the time of the tap, so a handler that is assigned after the
    // constructor still counts.
    posted.push({ text: body, tap: () => this.onclick() })
  }
}

beforeEach(() => {
  played.splice(0)
  posted.splice(0)
  vi.stubGlobal('Notification', PhoneNotification)
  // Notes the sound's file name and then refuses, as a browser does before the first touch. It is
  // a `function`, not an arrow, because `this` is the player.
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockImplementation(function (this: HTMLMediaElement) {
    played.push(this.src.split('/').at(-1)!.replace('.mp3', ''))
    return Promise.reject(new Error('no touch yet'))
  })
  // Vitest runs a function returned from `beforeEach` after the test.
  return () => {
    vi.unstubAllGlobals()
    vi.restoreAllMocks()
  }
})

/** The app in the hands of one role, with the shell's part of the live messages. */
async function launchAs(shell: ShellType) {
  const app = await launch({ as: roles[shell] })
  // Sending succeeds only on an open connection, so this waits for the opening to finish.
  await vi.waitFor(() => expect(sendSocket({ type: 'ping' })).toBe(true))
  listenAs(shell)
  // Returns how many connections the message reached, which some tests compare with 0 or 1.
  const push = (content_type: string, pk?: number) => app.backend.live.push(uids[shell], { content_type, content: `关于${content_type}`, extra: { pk } })
  return { ...app, push }
}

/**
 * Fakes nothing but these two, so the microtasks that carry messages over the line still run by
 * themselves.
 */
const holdClock = () => vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
/** Lets everything that is under way between phone and server arrive. */
const settle = () => vi.advanceTimersByTimeAsync(0)

// ---- the connection

test('a lost connection comes back after five seconds with the user of that moment', async () => {
  const { line, backend } = await launchAs('user')
  holdClock()
  line.drop()
  expect($store.chat_store.webSoketStatus.statusText).toBe('连接中...')
  expect(sendMessage(902, 'text', '在吗')).toBe(false)
  await vi.advanceTimersByTimeAsync(4999)
  expect(line.openings).toBe(1)
  // Pushed while the phone is cut off, so this message itself can't arrive.
  backend.live.push(101, { content_type: 'notice', content: '停水通知' })
  await vi.advanceTimersByTimeAsync(1)
  expect(line.openings).toBe(2)
  // Only the answer to a login brings the counts.
  expect($store.footer_store.new_system).toBe(1)
  expect($store.chat_store.webSoketStatus.status).toBe(true)
})

test('a closed connection reports nothing more', async () => {
  // Nothing is expected to listen at this local address, so an opening fails.
  const nobody = 'ws://127.0.0.1:59999/'
  const seen: string[] = []
  const noted = (name: string) => () => void seen.push(name)
  const ignored = () => {}
  // `failing` is used inside its own handler; that works because the error comes only after
  // `connectSocket` has returned.
  const failing = connectSocket(nobody, {
    open: noted('open'),
    message: noted('message'),
    close: noted('close'),
    error() {
      seen.push('error')
      failing.close()
    },
  })
  await vi.waitFor(() => expect(seen).toEqual(['error']), 10_000)
  // A second failing connection serves as a clock: once its close has been reported, the browser
  // has had time to report the first one's too, and `seen` must still hold the error alone.
  await new Promise<void>((close) => connectSocket(nobody, { open: ignored, message: ignored, error: ignored, close }))
  expect(seen).toEqual(['error'])
})

test('a change of network replaces the connection at once', async () => {
  const { line, push } = await launchAs('user')
  holdClock()
  line.drop()
  dispatchEvent(new Event('online'))
  await settle()
  expect(line.openings).toBe(2)
  // One receiver, not two: the old connection is gone.
  expect(push('notice')).toBe(1)
  // Passes the five seconds of the ordinary retry, which must not open a third connection.
  await vi.advanceTimersByTimeAsync(10_000)
  expect(line.openings).toBe(2)
})

test("a page's own retry doesn't wait, and joins an opening that is under way", async () => {
  const { line } = await launchAs('user')
  holdClock()
  line.drop()
  // Leaves the next opening unanswered, so it stays under way while the second call comes.
  line.answers = false
  initConnectWebSoket()
  initConnectWebSoket()
  // One opening from the launch and one for both calls together.
  expect(line.openings).toBe(2)
  await vi.advanceTimersByTimeAsync(10_000)
  expect(line.openings).toBe(2)
})

test("after sign-out the last user's messages stop", async () => {
  const { line, backend, push } = await launchAs('user')
  endSession()
  // The app connects again without a user. Only once that line is open does the 0 below show that
  // the former user is cut off, and not merely that there is no connection.
  await vi.waitFor(() => expect(sendSocket({ type: 'ping' })).toBe(true))
  expect(line.openings).toBe(2)
  expect(push('payment')).toBe(0)
  saveUser(backend.account.signIn('13800000002'))
  listenAs('staff')
  holdClock()
  expect(backend.live.push(102, { content_type: 'notice', content: '早会' })).toBe(1)
})

// ---- notices

interface Case {
  /**
   * The `content_type` of the push.
   */
  kind: string
  /**
   * File name without its ending; left out, nothing may play.
   */
  sound?: string
  /**
   * Page that a tap on the notification leads to; left out, the tap isn't tried.
   */
  opens?: string
  /**
   * Event for the app's pages; left out, none of the events listed for this shell may come.
   */
  raises?: string
  /** with the order sound switched off */
  muted?: true
}

/**
 * Muting doesn't reach every sound: for the user `payment` and `new_order` still play and
 * `delivery_apply_to_user` falls silent, while for the business `new_order` falls silent too. The
 * cases of a shell run in one app, one after another, so pages opened by earlier ones remain.
 */
const noticeCases: Record<ShellType, Case[]> = {
  user: [
    { kind: 'payment', sound: 'payment', opens: 'pages/home/payment' },
    { kind: 'payment', sound: 'payment', muted: true },
    { kind: 'delivery_apply_to_user', sound: 'delivery_take', opens: 'pages/mypage/life_order' },
    { kind: 'delivery_apply_to_user', muted: true },
    { kind: 'new_order', sound: 'new_order', muted: true },
    { kind: 'score_take' },
    { kind: 'house_order_complete', opens: 'pages/mypage/home_service' },
    { kind: 'feedback_done', raises: 'feedbackNews', opens: 'pages/home/suggestion' },
    // Last, since that page takes the red dot away once it is there.
    { kind: 'comment', opens: 'pages/message/system_list' },
  ],
  staff: [
    { kind: 'approval', sound: 'approval', raises: 'updateListToDealwithApproval', opens: 'pages/staff_page/home/dealwith_approval' },
    { kind: 'housing_repair_order', sound: 'repair_order' },
    { kind: 'water_pay', sound: 'charge_water', muted: true },
    { kind: 'handle_approval', opens: 'pages/staff_page/home/my_approval' },
  ],
  business: [
    { kind: 'new_order', sound: 'new_order', raises: 'pushAndUpdateOrderList' },
    { kind: 'new_order', raises: 'pushAndUpdateOrderList', muted: true },
    { kind: 'delivery_apply_to_shop', sound: 'delivery_take', raises: 'pushAndUpdateOrderList2' },
    { kind: 'life_order_complete', raises: 'pushAndUpdateOrderList3' },
    { kind: 'payment' },
  ],
}

test.each(Object.entries(noticeCases) as [ShellType, Case[]][])('notices for %s', async (shell, cases) => {
  const { push } = await launchAs(shell)
  const raised: string[] = []
  // The listeners are added outside a component, so this scope owns them until it is stopped at
  // the end.
  const scope = effectScope()
  scope.run(() => {
    // The set matters: `pushAndUpdateOrderList` stands in two cases, and two listeners would note
    // each event twice.
    for (const name of new Set(cases.flatMap(({ raises = [] }) => raises))) onEvent(name, () => raised.push(name))
  })
  holdClock()
  for (const { kind, sound, opens, raises, muted } of cases) {
    for (const list of [played, posted, raised]) list.splice(0)
    // Both marks stay up once set, so they are lowered to show what this one push does.
    $store.push_status = false
    $store.footer_store.new_system = false
    storage.set('isOpenBusinessAudio', muted ? '1' : '2')

    push(kind)
    await settle()
    expect(played, kind).toEqual(sound ? [sound] : [])
    expect(raised, kind).toEqual(raises ? [raises] : [])
    expect($store.footer_store.new_system).toBe(shell !== 'business')
    // Gives `false` if the push left no mark, and otherwise the text to compare.
    expect($store.push_status && $store.pushContent.content).toBe(`关于${kind}`)

    const delay = shell === 'business' ? 3000 : 5000
    // One millisecond short of the delay nothing may be posted; the next one brings the
    // notification.
    await vi.advanceTimersByTimeAsync(delay - 1)
    expect(posted).toEqual([])
    await vi.advanceTimersByTimeAsync(1)
    expect(posted.map(({ text }) => text)).toEqual([`关于${kind}`])
    if (!opens) continue
    posted[0]!.tap()
    expect(stack.at(-1)?.path).toBe(opens)
  }
  scope.stop()
})

test('a repair notice opens the order that the latest one was about, or its evaluation', async () => {
  const { push, screen } = await launchAs('user')
  // Waits out the delay and taps the newest notification, then returns the options of the page it
  // opened.
  const tapLatest = async () => {
    await vi.advanceTimersByTimeAsync(5000)
    posted.at(-1)!.tap()
    return stack.at(-1)?.options
  }
  holdClock()
  push('receive_housing_repair')
  await tapLatest()
  await expect.element(screen.getByText('当前没有获取到缓存信息。')).toBeVisible()
  // With no `pk` in the push, the options come from this stored address: its query turns into the
  // id, title and page expected below.
  storage.set('rhServiceOrderFetailParams', '/pages/mypage/rhService_order_fetail/rhService_order_fetail?id=5&title=水电维修&page=life')
  push('receive_housing_repair')
  expect(await tapLatest()).toEqual({ id: '5', title: '水电维修', page: 'life' })
  // Both pushes come before either notification is tapped. The later one decides, so the page
  // opens with id 8, not 7, and with a title that replaces the stored one.
  push('receive_housing_repair', 7)
  push('receive_housing_repair', 8)
  expect(await tapLatest()).toEqual({ id: '8', title: '订单支付', page: 'life' })
  push('repair_done', 9)
  expect(await tapLatest()).toEqual({ oid: '9' })
  expect(stack.at(-1)?.path).toBe('pages/mypage/serviceComment/serviceComment')
})

test('an assigned repair brings the staff member to the tasks', async () => {
  const { push, backend } = await launchAs('staff')
  // Two pages above the home page, so that the push has something to close without any tap.
  openPage('/pages/message/system_list')
  openPage('/pages/home/payment')
  push('assign_repair')
  await vi.waitFor(() => expect(stack).toHaveLength(1))
  expect($store.footer_store.now_page_index).toBe(1)
  expect($store.refreshTaskList).toBe(true)
  // With status 1 on the approvals already headed by 102, the count of 1 at the end comes from the
  // one added next.
  for (const application of backend.approvals.approvals) if (application.head === 102) application.status = 1
  backend.approvals.add(265, 1, { reason: '搬家' })
  push('approval')
  await vi.waitFor(() => expect($store.chat_store.staffNumber.approval_count).toBe(1))
})

// ---- chats

test('conversations, history and live messages reach the store', async () => {
  const { backend } = await launchAs('user')
  const { chat_store, footer_store } = $store
  await vi.waitFor(() => expect(footer_store.new_message).toBe(3))

  sendSocket({ type: 'chat_list', uid: 101 })
  // Users 102 and 103 stand behind the two others here; the message further down moves 102 to the
  // front.
  await vi.waitFor(() => expect(chat_store.chatList.map(({ uid }) => uid)).toEqual([902, 901, 102, 103]))
  expect(chat_store.chatList[0]).toMatchObject({ nickname: '5栋 赵叔叔', no_read: 2, created_time: '41分钟前' })

  // Answers don't say whose history they are, only their order does.
  const histories = await Promise.all([askHistory('902', 1), askHistory(102, 1), askHistory(902, 2)])
  // Three questions asked at once, with the uid as text or number, each get their own page back.
  // The second page for 902 is an empty list, not a missing one.
  expect(histories.map((page) => page?.map(({ is_my }) => is_my))).toEqual([[1, 0, 0], [1, 0, 1], []])

  // The neighbour and the repairman write from phones of their own.
  const phoneOf = (uid: number) => {
    const got: string[] = []
    // A session of its own, since the back end takes a login only together with a token.
    const api_token = backend.openSession(backend.account.accounts.find((account) => account.uid === uid)!)
    const phone = backend.live.connect((text) => got.push(text))
    phone.receive(JSON.stringify({ type: 'login', uid, api_token }))
    return { ...phone, got }
  }
  const repairman = phoneOf(102)
  expect(sendMessage('102', 'image', 'http://files/tap.jpg')).toBe(true)
  expect(JSON.parse(repairman.got.at(-1)!)).toMatchObject({ type: 'chat', uid: 101, content_type: 'image' })
  // Marks the chat with 102 as the open one, so its messages go into `chatDetails` as well as into
  // the list.
  chat_store.nowUid = 102
  repairman.receive(JSON.stringify({ type: 'chat', to_uid: 101, content_type: 'text', content: '看到了' }))
  await vi.waitFor(() => expect(chat_store.chatList[0]).toMatchObject({ uid: 102, content: '看到了', no_read: 1 }))
  expect(chat_store.chatDetails.at(-1)).toMatchObject({ content: '看到了', is_my: 0, created_time: '刚刚' })

  // Asks the server for the list again; it must agree with what the live message made of it here.
  sendSocket({ type: 'chat_list', uid: 101 })
  await vi.waitFor(() => expect(chat_store.chatList[0]).toMatchObject({ uid: 102, content: '看到了' }))

  // The list never shows where a picture lies, whoever sent it.
  repairman.receive(JSON.stringify({ type: 'chat', to_uid: 101, content_type: 'image', content: 'http://files/tap.jpg' }))
  await vi.waitFor(() => expect(chat_store.chatList[0]).toMatchObject({ content: '[图片]', content_type: 'image' }))
  // The open chat keeps the address, as it has to draw the picture.
  expect(chat_store.chatDetails.at(-1)!.content).toBe('http://files/tap.jpg')
  // The entry still says `image` from the message before, so the own text must replace the type
  // along with the content.
  const own = { uid: 102, nickname: '周建国', face: '', content: '好的', content_type: 'text', created_time: '刚刚' }
  $store.commit('pushChatToChatList', own)
  expect(chat_store.chatList[0]).toMatchObject({ content: '好的', content_type: 'text' })
})

test('messages that make no sense break nothing', async () => {
  const { line, push } = await launchAs('user')
  // From no JSON at all, through values that aren't objects, to messages without their fields.
  const texts = ['', 'null', '7', '[{}]', '{}', '{"type":"push"}', '{"type":"push","content_type":"receive_housing_repair","extra":null}']
  const rows = ['{"type":"chat_list","data":[null,7]}', '{"type":"chat_detail","data":[null]}', '{"type":"chat"}', '{"type":"chat_detail","data":null}']
  // `say` hands the text straight to the app's handler, so an exception there would end the test
  // at this line.
  for (const text of [...texts, ...rows, '{"type":"chat_list"}', '{"type":"login"}']) line.say(text)
  expect($store.chat_store).toMatchObject({ chatList: [], chatDetails: [] })
  // An ordinary push afterwards shows that the listener is still at work.
  push('payment')
  await vi.waitFor(() => expect(played).toEqual(['payment']))
})

test('a sound that no tap asks for comes from a player that a tap has started, or an iPhone refuses it', async () => {
  // Loads the audio module anew, so that no player has been started by an earlier test.
  vi.resetModules()
  const { playSound } = await import('../src/platform/audio')
  const players = vi.mocked(HTMLMediaElement.prototype.play).mock.contexts
  document.body.click()
  // Takes out the players that the click started and empties the record, so `players[0]` below is
  // the one that `playSound` used.
  const started = players.splice(0)
  playSound('/static/mp3/new_order.mp3')
  expect(played.at(-1)).toBe('new_order')
  expect(started).toContain(players[0])
})

test('players whose sounds couldn’t be fetched play the next ones', async () => {
  // Real playing is needed here, as the stub would never fetch a file and no player would end in
  // an error.
  vi.mocked(HTMLMediaElement.prototype.play).mockRestore()
  vi.resetModules()
  const { playSound } = await import('../src/platform/audio')
  // A real tap: without one, the browser refuses before it fetches anything.
  await userEvent.click(document.body)
  // Without an implementation of its own the spy only records and lets the real `play` run.
  const play = vi.spyOn(HTMLMediaElement.prototype, 'play')
  for (const name of ['a', 'b', 'c']) playSound(`/nowhere/${name}.mp3`)
  // Copied, because the record grows with the next sound.
  const players = [...play.mock.contexts] as HTMLMediaElement[]
  await vi.waitFor(() => expect(players.every(({ error }) => error)).toBe(true))
  playSound('/static/mp3/new_order.mp3')
  // A player that has failed must be used again, so the latest call has to come from one of the
  // three calls noted above.
  expect(players).toContain(play.mock.contexts.at(-1))
})
