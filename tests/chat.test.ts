/*
 * Runs the app against a backend that the tests can reach into, and checks what a chat shows,
 * sends, stores and recovers. A test opens the resident's chat through openChat, which also puts
 * the merchant on a second phone, so that both ends of a message can be compared. openShakyChat
 * builds on it and wraps the socket, so that a test can cut the line or hold back what the server
 * says. Two tables of scenarios feed the tests about lost connections, which end by comparing the
 * screen with the server's own list. Time limits are crossed with fake timers, and the length of a
 * recording with a clock that the test moves.
 */
import { expect, test, vi } from 'vitest'
import type { Backend } from '../backend'
import { $api } from '../src/common'
import { before, askHistory } from '../src/estate/history'
import { overlays } from '../src/platform/overlays'
import { back, openPage, relaunch, stack, topPage } from '../src/platform/pages'
import { wire } from '../src/platform/wire'
import { $store } from '../src/store'
import { saveUser, signOut } from '../src/store/session'
import { forgetUser } from '../src/store/state'
import type { ChatMessage } from '../src/types/chat'
import { closeApp, launch } from './launch'
import { pause } from './person'
import { answerPicker, picture } from './pick'

const resident = 101
const merchant = 103

/** Somebody else's phone; `got` are the chat messages that reach it. */
function phoneOf(backend: Backend, uid: number) {
  // The uid must belong to an account of the backend; the session opened here gives the token that
  // the login below carries.
  const api_token = backend.openSession(backend.account.accounts.find((account) => account.uid === uid)!)
  const got: { type: string; content: string; content_type: string }[] = []
  const phone = backend.live.connect((text) => got.push(JSON.parse(text)))
  phone.receive(JSON.stringify({ type: 'login', uid, api_token }))
  const say = (content: string, content_type = 'text') =>
    phone.receive(JSON.stringify({ type: 'chat', from_uid: uid, to_uid: resident, content_type, content }))
  // The filter runs at each call, so a test sees what has come by then. Frames of another type are
  // left out, which lets a test expect an empty list although the phone has logged in.
  return { say, got: () => got.filter(({ type }) => type === 'chat') }
}

/** The resident's chat with the fruit shop. */
async function openChat(given?: (backend: Backend) => void) {
  // Waits until the history shows at least one row, so `given` must leave a message between the
  // two in the backend; on an empty chat this would time out.
  const query = { to_uid: merchant, nickname: '陈记鲜果', face: '/static/seed/avatar/3.jpg' }
  const app = await launch({ as: 'resident', at: '/pages/message/chatdetails', query, given })
  const other = phoneOf(app.backend, merchant)
  // Pages that lie under another one don't count, so the same helper works after a second chat has
  // been opened on top. A row without a bubble gives an empty string, which keeps the number of
  // rows right.
  const shown = () => [...document.querySelectorAll('.frame:not(.under) article')].map((row) => row.querySelector('.bubble')?.textContent ?? '')
  await vi.waitFor(() => expect(shown().length).toBeGreaterThan(0))
  const say = async (text: string) => {
    await app.screen.getByRole('textbox', { name: '消息' }).fill(text)
    await app.screen.getByRole('button', { name: '发送' }).click()
  }
  return { ...app, other, shown, say }
}

/**
 * Counts on the server's side. The badge in the chat list is the phone's own number, and the first
 * test checks both.
 */
const unread = (backend: Backend) => backend.live.chats.filter(({ to, from, read }) => to === resident && from === merchant && !read).length

test('messages go both ways, as they were typed, and are read while the chat is open', async () => {
  const { screen, backend, other, shown, say } = await openChat()
  await expect.element(screen.getByRole('heading', { name: '陈记鲜果' })).toBeVisible()
  await expect.element(screen.getByRole('button', { name: '发送' })).toBeDisabled()
  // Markup has to stay plain text while the code of a face becomes an image. That is why the text
  // of the bubble ends before the face, whereas the other phone gets the whole string as typed.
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
  // The other phone's connection is independent of the page, so it can go on talking after the
  // resident has left the chat.
  other.say('樱桃到了')
  await vi.waitFor(() => expect($store.chat_store.chatList[0]).toMatchObject({ content: '樱桃到了', no_read: 1 }))
  expect(unread(backend)).toBe(1)
})

test('older messages come in above without a jump, each of them once', async () => {
  // The backend already holds three messages of this chat. With these 50 and the two that come
  // later that makes the 55 expected at the end.
  const { screen, other, shown } = await openChat((backend) => {
    for (let at = 1; at <= 50; at++) backend.live.say(merchant, resident, { content_type: 'text', content: `第${at}条` })
  })
  expect(shown().at(-1)).toBe('第50条')
  // These move the borders of the server's pages.
  other.say('新一')
  other.say('新二')
  await vi.waitFor(() => expect(shown().at(-1)).toBe('新二'))
  // The page must rest at its end before the test scrolls; a late jump to the newest message would
  // undo the position set below.
  const scroller = topPage()!.scroller!
  await vi.waitFor(() => expect(scroller.scrollHeight - scroller.scrollTop - scroller.clientHeight).toBeLessThan(2))

  // Row 36 is already on the page before older ones load: the first page holds 20 messages, here
  // 31 to 50. Its distance from the top of the window tells whether the rows put in above moved
  // the view.
  const topOf = () => screen.getByText('第36条').element().getBoundingClientRect().top
  const rows = shown().length
  scroller.scrollTop = 390
  // Two frames let the page deal with the scrolling before the position is measured; measured
  // earlier, it would still be in motion.
  await new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done)))
  const before = topOf()
  await vi.waitFor(() => expect(shown().length).toBeGreaterThan(rows))
  await new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done)))
  expect(Math.abs(topOf() - before)).toBeLessThan(2)
  scroller.scrollTop = 0
  await vi.waitFor(() => expect(shown()).toHaveLength(55))
  // All texts differ, so a message that came twice at the border of two pages would make the set
  // smaller than the list.
  expect(new Set(shown()).size).toBe(55)
})

test('a reader who scrolls on while older messages come in skips none of them', async () => {
  const { shown } = await openChat((backend) => {
    for (let at = 1; at <= 90; at++) backend.live.say(merchant, resident, { content_type: 'text', content: `第${at}条` })
  })
  const scroller = topPage()!.scroller!
  await vi.waitFor(() => expect(scroller.scrollHeight - scroller.scrollTop - scroller.clientHeight).toBeLessThan(2))
  const rows = () => [...document.querySelectorAll('.frame:not(.under) article')]
  // The first row that reaches more than 5 pixels into the view, so that a sliver at the upper
  // edge doesn't count as being read.
  const first = () => rows().findIndex((row) => row.getBoundingClientRect().bottom > scroller.getBoundingClientRect().top + 5)
  const frame = () => new Promise((done) => requestAnimationFrame(done))
  const seen: number[] = []
  // Goes on until three pages of 20 stand there, numbers 31 to 90. The limit of 300 steps ends the
  // loop if no more messages come, and the length check after it then fails.
  for (let step = 0; step < 300 && shown().length < 60; step++) {
    scroller.scrollTop -= 12
    await frame()
    await frame()
    // The match is an array with one string, such as ['71'], which Number turns into 71.
    seen.push(Number(/\d+/.exec(shown()[first()]!)))
  }
  expect(shown()).toHaveLength(60)
  // Compares each number with the one seen before it: 71, 70, 68 gives 1 and 2, which passes. A
  // jump from 71 to 68 gives 3 and fails, as rows would have gone by unseen.
  expect(Math.max(...seen.slice(1).map((number, at) => seen[at]! - number))).toBeLessThan(3)
})

test('after a long talk the older messages still come in their order', async () => {
  const numbers = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, at) => `第${from + at}条`)
  // Emptying the list first removes the messages the backend starts with, so the numbers alone
  // make up the whole chat.
  const { other, shown } = await openChat(({ live }) => {
    live.chats.length = 0
    for (const text of numbers(1, 30)) live.say(merchant, resident, { content_type: 'text', content: text })
  })
  for (const text of numbers(31, 55)) other.say(text)
  // The history brings the newest 20 of the first 30, which are 11 to 30, and 31 to 55 arrive
  // live. The server's pages have moved by 25 meanwhile, so asking for the next page must neither
  // repeat nor skip rows.
  await vi.waitFor(() => expect(shown()).toEqual(numbers(11, 55)))
  topPage()!.scroller!.scrollTop = 0
  await vi.waitFor(() => expect(shown()).toEqual(numbers(1, 55)))
})

test('a question about the history that is never answered doesn’t spoil the later ones', async () => {
  const { line, shown } = await openChat()
  const before = shown()
  // Fakes just these two, so frames, promises and the clock go on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  line.hears = false
  const lost = askHistory(merchant, 2)
  // Stops one millisecond short of the eight seconds after which the question is given up. The
  // line hears again before that last millisecond, so that what the app sends from then on gets
  // through.
  await vi.advanceTimersByTimeAsync(7999)
  line.hears = true
  await vi.advanceTimersByTimeAsync(1)
  vi.useRealTimers()
  expect(await lost).toBeNull()
  openPage('/pages/message/chatdetails', { to_uid: 102, nickname: '周建国' })
  // The answers for two different chats must each land in their own: first the other chat shows
  // its last message, then the first one is found unchanged.
  await vi.waitFor(() => expect(shown().at(-1)).toBe('太好了，辛苦您'))
  back()
  await vi.waitFor(() => expect(shown()).toEqual(before))
})

test('without a connection a message says so, and what came meanwhile is there afterwards', async () => {
  const { screen, line, other, shown, say } = await openChat()
  // Refusing comes before the drop, so that an attempt to connect again at once fails too.
  line.answers = false
  line.drop()
  await say('在吗')
  await expect.element(screen.getByRole('button', { name: '未发出，点此重发' })).toBeVisible()
  other.say('下班来取')
  line.answers = true
  dispatchEvent(new Event('online'))
  // The message that came during the gap goes above the unsent one, although it was said later.
  await vi.waitFor(() => expect(shown().slice(-2)).toEqual(['下班来取', '在吗']))
  // A failed message doesn't leave by itself on the new connection; it waits for the tap.
  expect(other.got()).toEqual([])
  await screen.getByRole('button', { name: '未发出，点此重发' }).click()
  await expect.element(screen.getByRole('button', { name: '未发出，点此重发' })).not.toBeInTheDocument()
  expect(other.got()).toMatchObject([{ content: '在吗' }])
  expect(shown().slice(-2)).toEqual(['下班来取', '在吗'])
})

const said = (content: string, seconds: number, id?: number): ChatMessage => ({
  id,
  content_type: 'text',
  content,
  seconds,
  is_my: 0,
  face: '',
  created_time: '',
})

// `before` gives the part of the second, older list that the first doesn't hold yet. From a, b, 好
// against b, 好, 好 just a remains, because b and 好 agree in words and time.
test('pieces of a chat join where they overlap', () => {
  const texts = (list: ChatMessage[]) => list.map(({ content }) => content).join('')
  expect(texts(before([said('b', 2), said('好', 3), said('好', 4)], [said('a', 1), said('b', 2), said('好', 3)]))).toBe('a')
  // The same words at another time are another message, and so are those with another id.
  expect(texts(before([said('好', 4)], [said('好', 3)]))).toBe('好')
  // Words and time are equal here, so the differing ids 7 and 8 alone keep the messages apart.
  expect(texts(before([said('好', 4, 8)], [said('好', 4, 7)]))).toBe('好')
})

// ---- losses of the connection

const query = { to_uid: merchant, nickname: '陈记鲜果' }
const numbers = (count: number, what: string) => Array.from({ length: count }, (_, at) => `${what}${at + 1}`)
/**
 * Speaks for the merchant inside the backend, so it also works while the resident's line is cut.
 */
const hear = ({ live }: Backend, content: string) => live.say(merchant, resident, { content_type: 'text', content })

/** The same chat on a connection that the test can cut and slow down. */
async function openShakyChat(given?: (backend: Backend) => void) {
  // The chat opens on its first connection before the socket is wrapped. A test therefore has to
  // cut and reconnect once before slowDown can hold anything back.
  const chat = await openChat(given)
  const { backend, line, shown } = chat

  /** While this is a list, what the server says waits in it. */
  let held: string[] | null = null
  // Set anew by each connection. Held texts thus go to the handler of the latest one, even if they
  // were caught earlier.
  let deliver: (text: string) => void
  wire.connectSocket = (url, events) => {
    deliver = events.message
    return line.connect(url, { ...events, message: (text) => (held ? held.push(text) : deliver(text)) })
  }
  function cut() {
    line.answers = false
    line.drop()
  }
  async function reconnect() {
    line.answers = true
    // Takes the number before the event, since the comparison needs the count from before the new
    // connection.
    const { openings } = line
    dispatchEvent(new Event('online'))
    await vi.waitFor(() => expect(line.openings).toBeGreaterThan(openings))
  }
  const slowDown = () => (held = [])
  /** Lets everything come once this is among it: the history, unless said otherwise. */
  async function speedUp(text = 'chat_detail') {
    // Needs a slowDown before it, as the list is null otherwise. Holding ends before the waiting
    // texts are handed over, in the order they came, so whatever the server says later goes
    // straight through.
    await vi.waitFor(() => expect(held!.join()).toContain(text))
    const waiting = held!
    held = null
    waiting.forEach(deliver)
  }
  // Picks the talk between the two by the sum of their ids, 101 + 103 = 204, which fits both
  // directions. The order is the server's, and the screen has to match it.
  const written = () => backend.live.chats.filter(({ from, to }) => from + to === resident + merchant).map(({ content }) => content)
  /** Scrolls up until everything that was ever said stands there, once and in its order. */
  const showsAll = () =>
    vi.waitFor(() => {
      const scroller = topPage()!.scroller!
      // Changes between 0 and 50 at each try, because setting a position that is already 0 fires
      // no scroll event and would load nothing more.
      scroller.scrollTop = scroller.scrollTop ? 0 : 50
      expect(shown()).toEqual(written())
      expect(document.querySelector('.failed')).toBeNull()
    })
  return { ...chat, cut, reconnect, slowDown, speedUp, showsAll }
}

type ShakyChat = Awaited<ReturnType<typeof openShakyChat>>
/**
 * Each key becomes the name of a test. Every scenario starts after 25 older messages and may leave
 * the line as it likes, as long as the chat can become whole again.
 */
const losses: Record<string, (chat: ShakyChat) => Promise<void>> = {
  async 'more was missed than a page holds'({ backend, say, cut, reconnect }) {
    await say('在吗')
    await say('有樱桃吗')
    hear(backend, '有')
    cut()
    // With 25 missed and 20 to a page, the newest page doesn't touch what the phone has, and the
    // gap between them has to be filled.
    for (const text of numbers(25, '错过')) hear(backend, text)
    await reconnect()
  },
  async 'the newest page is all one’s own, and something is written before it comes'({ say, cut, reconnect, slowDown, speedUp }) {
    // With 22 of one's own in a row, the newest page of 20 holds none from the other side to join
    // by. Holding starts before the reconnect, so the new message is written while the history is
    // still on its way.
    for (const text of numbers(22, '连发')) await say(text)
    cut()
    slowDown()
    await reconnect()
    await say('又连上了')
    await speedUp()
  },
  async 'both wrote at once'({ backend, say, cut, reconnect, slowDown, speedUp }) {
    // This first round puts the wrapped socket in place. Then both messages cross, and the second
    // round brings the history in the server's order, which may differ from the order on the
    // phone.
    cut()
    await reconnect()
    slowDown()
    hear(backend, '樱桃到了')
    await say('有樱桃吗')
    await speedUp('樱桃到了')
    cut()
    await reconnect()
  },
  async 'the same words were said several times, before and after'({ backend, say, cut, reconnect }) {
    await say('好')
    await say('好')
    hear(backend, '好')
    hear(backend, '好')
    cut()
    hear(backend, '好')
    await reconnect()
    // Waits until the phone has the newest stored message, whose id equals the number of messages
    // on the server. Only then is the same word said again, so it follows the one that was missed.
    await vi.waitFor(() => expect($store.chat_store.chatDetails.at(-1)?.id).toBe(backend.live.chats.length))
    await say('好')
  },
}

test.each(Object.entries(losses))('a chat is whole after a loss of the connection: %s', async (_, happen) => {
  const chat = await openShakyChat(({ live }) => {
    for (const content of numbers(25, '从前')) live.say(merchant, resident, { content_type: 'text', content })
  })
  await happen(chat)
  await chat.showsAll()
})

const sayElsewhere = ({ live }: Backend) => live.say(resident, merchant, { content_type: 'text', content: '好' })
/**
 * Each way leaves one 好 from the resident on the server before another one gets lost. The phone
 * must not take the earlier one for the lost one.
 */
const sayings: Record<string, (chat: ShakyChat) => unknown> = {
  'on this phone': ({ say }) => say('好'),
  'on another phone of the user, before the other side went on'({ backend }) {
    sayElsewhere(backend)
    hear(backend, '明天来取吗')
  },
  'before the chat has loaded'({ backend, line }) {
    sayElsewhere(backend)
    back()
    // The question about the history goes unheard, so the chat stays unloaded while the next
    // message is written.
    line.hears = false
    openPage('/pages/message/chatdetails', query)
  },
}

test.each(Object.entries(sayings))('a message that got lost on the way is told, though the same words were said %s', async (_, sayBefore) => {
  const chat = await openShakyChat()
  const { backend, screen, line, say, cut, reconnect, showsAll } = chat
  await sayBefore(chat)
  // The connection looks open but the server hears nothing, so this 好 is never stored. After the
  // reconnect the history holds just the earlier one, and the message must still be offered for
  // sending again.
  line.hears = false
  await say('好')
  cut()
  line.hears = true
  await reconnect()
  await screen.getByRole('button', { name: '未发出，点此重发' }).click()
  await showsAll()
  // One from before and one from the tap; three would mean that the lost message was sent twice.
  expect(backend.live.chats.filter(({ content }) => content === '好')).toHaveLength(2)
})

test('what is written before the chat has loaded leaves in its order', async () => {
  const { other, screen, say, slowDown, speedUp, showsAll, cut, reconnect } = await openShakyChat()
  cut()
  await reconnect()
  back()
  // Waits until the closed page is gone, or `say` could find its text field instead of the new
  // one's.
  await expect.element(screen.getByRole('textbox', { name: '消息' })).not.toBeInTheDocument()
  slowDown()
  openPage('/pages/message/chatdetails', query)
  await say('在吗')
  await say('有樱桃吗')
  // Both messages wait for the history, which is held back here, and leave after it in the order
  // they were written.
  expect(other.got()).toEqual([])
  await speedUp()
  await vi.waitFor(() => expect(other.got().map(({ content }) => content)).toEqual(['在吗', '有樱桃吗']))
  await showsAll()
})

test('what never left stays with its chat, also after a restart, until the user signs out', async () => {
  const { backend, line, say, cut } = await openShakyChat(({ live }) => (live.chats.length = 3))
  // One gets lost on a connection that seems open, the other never leaves.
  line.hears = false
  await say('在吗')
  cut()
  await say('有樱桃吗')
  await vi.waitFor(() => expect(localStorage.getItem('outboxes')).toContain('有樱桃吗'))
  // Kept as a string, so that the next launch can start with exactly what this one had stored.
  const saved = localStorage.getItem('outboxes')!

  await closeApp()
  const { screen } = await launch({
    as: 'resident',
    given({ live }) {
      // The other side has removed the talk: the row in the list comes from the phone.
      live.chats.length = 0
      localStorage.setItem('outboxes', saved)
      forgetUser()
    },
  })
  relaunch('/pages/index/index')
  $store.commit('change_page', 2)
  await expect.element(screen.getByText('[未发出]')).toBeVisible()
  await screen.getByRole('button', { name: /陈记鲜果/ }).click()
  // Both kinds come back as unsent: the one lost on the way and the one written without a
  // connection.
  await vi.waitFor(() => expect(document.querySelectorAll('.failed')).toHaveLength(2))

  signOut()
  saveUser(backend.account.signIn('13800000001'))
  // Signing in again must not bring the unsent messages back, neither in the store nor, a little
  // later, in the phone's storage.
  expect($store.chat_store.outboxes).toEqual({})
  await vi.waitFor(() => expect(localStorage.getItem('outboxes')).toBeNull())
})

test('a history that stays away is told, and comes on a new connection', async () => {
  const { line, screen } = await launch({ as: 'resident' })
  // Lets the first connection do its work before the line goes deaf; otherwise the silence would
  // hit the start of the app and not the history.
  await vi.waitFor(() => expect($store.footer_store.new_message).toBe(3))
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  line.hears = false
  openPage('/pages/message/chatdetails', query)
  await expect.element(screen.getByText('正在加载聊天记录…')).toBeVisible()
  await vi.advanceTimersByTimeAsync(8000)
  await expect.element(screen.getByRole('button', { name: '重新加载' })).toBeVisible()
  // One connection from the launch and one opened after eight silent seconds. The second is deaf
  // at first as well, so it takes another such wait until the history comes.
  expect(line.openings).toBe(2)
  line.hears = true
  await vi.advanceTimersByTimeAsync(8000)
  await expect.element(screen.getByText('好呀，留两斤，下班来取')).toBeVisible()
  await expect.element(screen.getByRole('button', { name: '重新加载' })).not.toBeInTheDocument()
})

test('on a connection that the server doesn’t know the user of, nothing counts as sent', async () => {
  const { backend, other, screen, say, cut, reconnect } = await openShakyChat()
  backend.sessions.clear()
  // Any answer would sign the user out.
  backend.fail($api.getMyInfo, 'silence')
  cut()
  // The timers are faked before the reconnect, so that those the app starts on the new connection
  // can be moved on by the test.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await reconnect()
  await say('明天见')
  await vi.advanceTimersByTimeAsync(8000)
  vi.useRealTimers()
  await expect.element(screen.getByRole('button', { name: '未发出，点此重发' })).toBeVisible()
  expect(other.got()).toEqual([])
})

test('a chat stays at its newest message while its pictures come', async () => {
  const photo = new Image()
  // Loaded and decoded in advance, so that an image given this address takes on its height almost
  // at once.
  photo.src = URL.createObjectURL(await picture(300, 400))
  await photo.decode()
  await openChat(({ live }) => {
    for (let count = 0; count < 20; count++) live.say(merchant, resident, { content_type: 'image', content: 'data:,' })
  })
  const frames = async () => {
    for (let count = 0; count < 4; count++) await new Promise(requestAnimationFrame)
  }
  // An image counts as waiting until it has a blob address, so calling `arrive` a second time
  // doesn't touch those that are already there.
  const waiting = () => [...document.querySelectorAll<HTMLImageElement>('article button img:not([src^=blob])')]
  const arrive = (images: HTMLImageElement[]) => images.forEach((image) => (image.src = photo.src))
  const showsNewest = () => vi.waitFor(() => expect([...document.querySelectorAll('article')].at(-1)!.getBoundingClientRect().bottom).toBeLessThan(innerHeight))
  await vi.waitFor(() => expect(waiting()).toHaveLength(20))
  await showsNewest()
  // The first ones make the page move; the others come during that.
  addEventListener('scroll', () => arrive(waiting()), { capture: true, once: true })
  arrive(waiting().slice(0, 10))
  await frames()
  // Brings the rest if no scroll event has done so; otherwise the list is empty and nothing
  // happens.
  arrive(waiting())
  await frames()
  await showsNewest()
})

test('pictures leave in the order of the pick, and count as one change of the conversation', async () => {
  answerPicker(await picture(40, 30), await picture(30, 40), await picture(20, 20))
  const { screen, backend, other } = await openChat()
  await screen.getByRole('button', { name: '图片', exact: true }).click()
  await vi.waitFor(() => expect(other.got()).toHaveLength(3))
  const stored = [...backend.files.files.keys()]
  // The server keeps its files in the order they were stored, so equal lists mean that no picture
  // overtook another.
  expect(other.got().map(({ content }) => new URL(content).pathname)).toEqual(stored)
  await vi.waitFor(() => expect(screen.getByRole('button', { name: '查看图片' }).elements()).toHaveLength(3))
  // The sender's own picture is shown from the phone, not fetched back from the server.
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
  // Each recording gets a clone, so stopping its tracks leaves the tone running for the next one.
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(async () => stream.stream.clone())
  // The clock stands still except when the returned function moves it, so the time the test really
  // takes doesn't count towards a recording.
  let now = 1_700_000_010_200
  vi.spyOn(Date, 'now').mockImplementation(() => now)
  return (milliseconds: number) => (now += milliseconds)
}

async function hold(length: number, up: number, pass: (milliseconds: number) => void) {
  const button = document.querySelector('.hold') as HTMLElement
  // Replaced because a made-up pointer event has no active pointer, for which the browser's own
  // method would throw.
  button.setPointerCapture = () => undefined
  const touch = (type: string, clientY: number) => button.dispatchEvent(new PointerEvent(type, { clientY }))
  touch('pointerdown', 500)
  await vi.waitFor(() => expect(document.querySelector('.recording')?.textContent).toContain('上滑取消'))
  await pause(100)
  pass(length)
  // The slide is judged by the distance between the two touches: `up` is how many pixels higher
  // the finger is let go.
  touch('pointerup', 500 - up)
}

test('a voice message is sent when held long enough and not slid away', async () => {
  const { screen, other, say } = await openChat()
  await say('先打个字')
  const pass = useMicrophone()
  await screen.getByRole('button', { name: '语音', exact: true }).click()
  // Three holds mark the limits: 700 ms is too short, 5000 ms slid up by 101 pixels is dropped,
  // and 3000 ms slid by exactly 100 is still sent.
  await hold(700, 0, pass)
  await expect.element(screen.getByText('录入时间太短')).toBeVisible()
  await hold(5000, 101, pass)
  await hold(3000, 100, pass)
  await vi.waitFor(() => expect(other.got().at(-1)).toMatchObject({ content_type: 'sound', content: expect.stringMatching(/^\/uploads\/.+@3000$/) }))
  // The typed text and one voice message; neither the short nor the cancelled recording got out.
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
  // The second tap stops the running sound once and starts it anew, so the button stays pressed.
  // Signing out then makes the second stop.
  expect(pause).toHaveBeenCalledTimes(1)
  signOut()
  await vi.waitFor(() => expect(pause).toHaveBeenCalledTimes(2))
  vi.restoreAllMocks()
})

test.each(['while the button is held', 'after its release'])('a microphone that is refused %s is told', async (when) => {
  const { screen } = await openChat()
  // Assigned as soon as the promise below is made, so the test can choose whether the refusal
  // comes before or after the release.
  let refuse!: (reason: Error) => void
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockReturnValue(new Promise((_, reject) => (refuse = reject)))
  await screen.getByRole('button', { name: '语音', exact: true }).click()
  const button = document.querySelector('.hold') as HTMLElement
  button.setPointerCapture = () => undefined
  button.dispatchEvent(new PointerEvent('pointerdown'))
  if (when === 'after its release') button.dispatchEvent(new PointerEvent('pointerup'))
  refuse(new DOMException('no', 'NotAllowedError'))
  // Gives the refusal time to reach the page, since a rejected promise is handled later than this
  // line.
  await pause(20)
  expect(overlays.toast).toBe('无法录音，请允许使用麦克风')
  expect(document.querySelector('.recording')).toBeNull()
  vi.restoreAllMocks()
})

test('nobody reads chats by an id alone', async () => {
  const { backend } = await launch({ as: 'resident' })
  const got: string[] = []
  const stranger = backend.live.connect((text) => got.push(text))
  const token = backend.openSession(backend.account.byPhone('13800000004')!)
  // No token, an unknown one, and a valid one of another account: none may log in under the
  // resident's id. The request after them must stay unanswered too, as no login came before it.
  for (const api_token of [undefined, 'x', token]) stranger.receive(JSON.stringify({ type: 'login', uid: resident, api_token }))
  stranger.receive(JSON.stringify({ type: 'chat_list', uid: resident }))
  expect(got).toEqual([])
  expect(stack.length).toBe(1)
})
