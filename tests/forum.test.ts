/*
 * Exercises the residents' forum: feed, posts, comments, threads, publishing and profiles.
 * openForum() brings the feed up and openPost() goes on from there to a loaded post, so tests
 * begin with data on screen. Pages share state through $store.friend_store, and much of what is
 * checked is that a change made on one page shows on the one beneath it. A page that is covered
 * stays in the document, which is why lookups use shown() or last(). As with the staff pages,
 * requests are refused, held or lost on purpose, and the backend's records tell what really
 * arrived.
 */
import { expect, test, vi } from 'vitest'
import type { Backend } from '../backend'
import { roles } from '../backend/accounts'
import { $ajax, $api, $store } from '../src/common'
import { overlays } from '../src/platform/overlays'
import { back, openPage, stack } from '../src/platform/pages'
import { launch } from './launch'
import { hold, told } from './person'
import { answerPicker, picture } from './pick'
import { sent } from './rows'

const top = () => stack.at(-1)!
/** What is on screen, and not what a page underneath shows. */
const shown = () => [...document.querySelectorAll<HTMLElement>('.frame:not(.under)')].at(-1)!
/**
 * Picks an entry from the action sheet by its text. Without a sheet, or with one that lacks the
 * entry, the index is -1 and the check fails, so waitFor tries again; the answer is given just
 * once, when the entry is there.
 */
const choose = (entry: string) =>
  vi.waitFor(() => {
    const index = overlays.sheet?.items.indexOf(entry) ?? -1
    expect(index).toBeGreaterThanOrEqual(0)
    overlays.sheet!.answer(index)
  })

const flowers = '月季开了第一茬'
const postWith = (backend: Backend, text: string) => backend.forum.posts.find(({ content }) => content.includes(text))!

async function openForum(given?: (backend: Backend) => void) {
  const app = await launch({ as: 'resident', at: '/pages/index/index', given })
  // The forum is a tab of the index page, and this switches to it. Waiting for a known post then
  // ensures that the feed is loaded before a test touches it.
  $store.commit('change_page', 1)
  const card = (text: string) => app.screen.getByRole('article').filter({ hasText: text })
  await expect.element(card(flowers)).toBeVisible()
  return { ...app, card }
}

async function openPost(text: string, given?: (backend: Backend) => void) {
  const app = await openForum(given)
  await app.card(text).getByText(text).click()
  const field = app.screen.getByPlaceholder('写个评论吧')
  // The button with a number after 评论 tells that the post itself is there, as opposed to the empty
  // page with its input field.
  await expect.element(app.screen.getByRole('button', { name: /^评论\d/ })).toBeVisible()
  return { ...app, field, send: app.screen.getByRole('button', { name: '发送' }) }
}

test('a praise counts once however often it is tapped, and shows wherever the post does', async () => {
  const { backend, card, screen } = await openForum()
  const praise = card(flowers).getByRole('button', { name: '点赞' })
  await expect.element(praise).toHaveTextContent('13')
  const button = praise.element() as HTMLElement
  // Native clicks run one right after the other, with no chance for an answer or a new rendering
  // in between. Two taps must give one request and raise 13 to 14, not to 15 or back to 13.
  button.click()
  button.click()
  await told('点赞成功')
  await expect.element(praise).toHaveTextContent('14')
  expect(sent(backend, $api.addForumPraise)).toHaveLength(1)

  await card(flowers).getByText(flowers).click()
  // The list of names fails to arrive the first time, and the retry must fetch it whole: 14 names
  // to match the 14 on the button.
  backend.fail($api.getForumPraiseList, 'lost')
  await screen.getByRole('button', { name: '点赞14' }).click()
  await screen.getByRole('button', { name: /点此重试/ }).click()
  await vi.waitFor(() => expect(shown().querySelectorAll('.praise')).toHaveLength(14))
  // On a praised post the same button takes the praise back. Button, list and the feed underneath
  // must all return to 13.
  await screen.getByRole('button', { name: '点赞', exact: true }).click()
  await expect.element(screen.getByRole('button', { name: '点赞13' })).toBeVisible()
  await vi.waitFor(() => expect(shown().querySelectorAll('.praise')).toHaveLength(13))
  back()
  await expect.element(praise).toHaveTextContent('13')
})

// The first attempt is refused and the post must stay. Removing it from the feed before the answer
// would make it vanish although the server still shows it.
test('a post goes from the feed only when the server has hidden it', async () => {
  const { backend, card } = await openForum()
  const cake = card('第一次没塌的戚风')
  backend.fail($api.shieldForum, { refuse: '稍后再试' })
  const hide = async () => {
    await cake.getByRole('button', { name: '更多' }).click()
    await choose('屏蔽此条信息')
  }
  await hide()
  await told('稍后再试')
  await expect.element(cake).toBeVisible()
  await hide()
  await expect.element(cake).not.toBeInTheDocument()
})

test('the feed takes in what has changed when another page asks for that', async () => {
  const { backend, card } = await openForum()
  const old = postWith(backend, flowers)
  // One post gives way to another in the backend, with a new fid and the current time. The feed
  // must therefore both add and remove, so merely putting new posts on top wouldn't do.
  backend.forum.posts.splice(backend.forum.posts.indexOf(old), 1, { ...old, fid: 500, content: '桂花开了', created_at: backend.seconds() })
  // The flag is how other pages ask the feed to reload. The feed resets it, which is checked at
  // the end; left on true, it would have nothing to announce the next time.
  $store.friend_store.refreshFriendsList = true
  await expect.element(card('桂花开了')).toBeVisible()
  await expect.element(card(flowers)).not.toBeInTheDocument()
  expect($store.friend_store.refreshFriendsList).toBe(false)
})

test('a comment is sent once, keeps its text when it is refused, and counts in the feed', async () => {
  const { backend, card, field, screen, send } = await openPost('求推荐靠谱的空调清洗')
  // Blanks alone count as no text, yet blanks around real words are sent just as they were typed,
  // as the checks below expect.
  await field.fill('  ')
  await send.click()
  await told('您还没有输入内容!')

  backend.fail($api.addForumComment, { refuse: '请文明发言', data: [] })
  await field.fill(' 我也想知道 ')
  await send.click()
  await told('请文明发言')
  await expect.element(field).toHaveValue(' 我也想知道 ')

  // A third tap finds the like in the place of the button, as soon as that stands there.
  const like = () => document.querySelector<HTMLElement>('.composer [aria-label=点赞]')
  // The observer reacts to the change in the document itself, before a polling lookup could notice
  // it. That is the earliest moment at which a hurried tap could hit the like, and the last line
  // of the test expects that no praise was sent.
  const tapped = new Promise<void>((resolve) => {
    const observer = new MutationObserver(() => {
      if (!like()) return
      observer.disconnect()
      like()!.click()
      resolve()
    })
    observer.observe(document.querySelector('.composer')!, { childList: true, subtree: true })
  })
  const button = send.element() as HTMLElement
  button.click()
  button.click()
  await told('评论成功!')
  await tapped
  await expect.element(screen.getByRole('button', { name: '评论3' })).toBeVisible()
  expect(shown().querySelector('.said')!.textContent).toBe(' 我也想知道 ')
  const { fid } = postWith(backend, '求推荐靠谱的空调清洗')
  // The first request is the refused one and is skipped. What remains must be a single comment,
  // despite two taps on the button.
  expect(sent(backend, $api.addForumComment).slice(1)).toEqual([{ id: fid, comment: ' 我也想知道 ', timestamp: expect.anything() }])
  back()
  await expect.element(card('求推荐靠谱的空调清洗').getByRole('button', { name: '评论' })).toHaveTextContent('3')
  expect(sent(backend, $api.addForumPraise)).toEqual([])
})

test('a comment that is accepted after its page has closed counts in the feed', async () => {
  const { card, field, send } = await openPost('求推荐靠谱的空调清洗')
  // The answer is kept back until the page has closed. Counting the comment must not depend on the
  // page that sent it, as the feed is all that is left to show it.
  const held = hold($api.addForumComment)
  await field.fill('我也想知道')
  await send.click()
  back()
  await expect.element(field).not.toBeInTheDocument()
  held[0]!()
  await told('评论成功!')
  await expect.element(card('求推荐靠谱的空调清洗').getByRole('button', { name: '评论' })).toHaveTextContent('3')
})

test('a comment goes to the post on screen, also after another one was open above it', async () => {
  const { backend, field, send } = await openPost(flowers)
  const other = postWith(backend, '求推荐靠谱的空调清洗')
  // Both detail pages use the same itemDetails in the store, so the upper one replaces the post of
  // the lower one. After going back, the lower page must have its own post there again, or the
  // comment would go to the other one.
  openPage('/pages/friend/details', { id: other.fid, type: 'bbs' })
  await vi.waitFor(() => expect($store.friend_store.itemDetails?.fid).toBe(other.fid))
  back()
  // As long as the upper page is in the document there are two composers, and `field` would fit
  // both.
  await vi.waitFor(() => expect(document.querySelectorAll('.composer')).toHaveLength(1))
  await field.fill('真美')
  await send.click()
  await told('评论成功!')
  expect(backend.forum.remarks.at(-1)).toMatchObject({ of: postWith(backend, flowers).fid, comment: '真美' })
  expect($store.friend_store.itemDetails?.fid).toBe(postWith(backend, flowers).fid)
})

test('nothing can be sent or chosen before the post is there', async () => {
  const { backend, screen } = await launch({ as: 'resident', at: '/pages/index/index' })
  // With the details held back, the page stands open without its post. Text can be typed already,
  // but sending is disabled and the menu is absent until held[0] lets the post through; the early
  // text is then sent to post 3.
  const held = hold($api.getForumDetails)
  openPage('/pages/friend/details', { id: 3 })
  await screen.getByPlaceholder('写个评论吧').fill('抢先')
  await expect.element(screen.getByRole('button', { name: '发送' })).toBeDisabled()
  await expect.element(screen.getByRole('button', { name: '更多' })).not.toBeInTheDocument()
  held[0]!()
  await screen.getByRole('button', { name: '发送' }).click()
  await told('评论成功!')
  expect(backend.forum.remarks.at(-1)).toMatchObject({ of: 3, comment: '抢先' })
})

test('a comment is answered with a face alone, and nobody is answered after the writer has turned away', async () => {
  const { backend, field, screen, send } = await openPost('求推荐靠谱的空调清洗')
  const answer = screen.getByRole('button', { name: '回复乐乐爸' })
  await answer.click()
  await expect.element(screen.getByPlaceholder('回复乐乐爸')).toHaveFocus()
  ;(document.activeElement as HTMLElement).blur()
  await expect.element(field).toBeVisible()

  await answer.click()
  // This time the way leads through the panel of faces. That must not count as turning away, since
  // the comment is still expected to go to the same person.
  await screen.getByRole('button', { name: '表情' }).click()
  await screen.getByRole('button', { name: '微笑' }).click()
  await send.click()
  await told('回复成功!')
  const answered = backend.forum.remarks.find(({ comment }) => comment.startsWith('上次用的物业的家政服务'))!
  // A face is stored as text between # and a semicolon. `root` names the comment that is answered
  // and `reply_uid` its writer.
  expect(backend.forum.remarks.at(-1)).toMatchObject({ comment: '#微笑;', root: answered.id, reply_uid: 918 })
})

test('an answer in a thread joins it, and the page below shows it', async () => {
  const { backend, screen } = await openPost(flowers)
  const preview = () =>
    screen
      .getByRole('article')
      .filter({ hasText: '猫会不会吃月季叶子' })
      .getByRole('button', { name: /查看全部/ })
  await preview().click()
  // The thread page is given the comment's place in the store's allComments, not its id. The
  // position is remembered to open the same page again later with that list emptied.
  const { index } = top().options
  await expect.element(screen.getByPlaceholder('回复:橘子汽水')).toBeVisible()
  // The post underneath is still in the document and has buttons of the same name, so last() takes
  // those of the thread on top.
  await screen.getByRole('button', { name: '回复毛豆的铲屎官' }).last().click()
  await screen.getByPlaceholder('回复:毛豆的铲屎官').fill('毛豆真乖')
  await screen.getByRole('button', { name: '发送' }).last().click()
  await told('回复成功!')
  // The first text on the page is the comment the thread belongs to, so the newest answer is
  // expected directly below it, at index 1.
  await vi.waitFor(() => expect(shown().querySelectorAll('.said')[1]!.textContent!.trim()).toBe('回复 毛豆的铲屎官：毛豆真乖'))
  const [answered, added] = [backend.forum.remarks.find(({ comment }) => comment === '狗子表示对花没兴趣')!, backend.forum.remarks.at(-1)!]
  // An answer to an answer gets the root of the one it replies to, not that one's own id. Threads
  // stay one level deep, and reply_uid alone tells who was meant.
  expect(added).toMatchObject({ root: answered.root, reply_uid: answered.uid })

  // The writer's own answer can't be replied to. After the message the field must address the
  // thread's comment as before.
  await screen.getByRole('button', { name: '回复林晓月' }).last().click()
  await told('不能给自己评论!')
  await expect.element(screen.getByPlaceholder('回复:橘子汽水')).toBeVisible()
  back()
  await expect.element(preview()).toHaveTextContent(/^林晓月 回复 毛豆的铲屎官.*查看全部4条回复>$/)

  // A thread whose comment isn't there, as after the app was started anew.
  $store.friend_store.allComments = []
  openPage('/pages/friend/reply_details', { index, detailsType: 'bbs' })
  await vi.waitFor(() => expect(shown().textContent).toContain('暂时没有相关数据'))
})

/** Opens a post and writes an answer to its first comment, which stands on the last page. */
async function answerLast() {
  const to = '王阿姨（8栋）'
  const { backend, screen, send } = await openPost(flowers)
  const reply = screen.getByRole('button', { name: `回复${to}` })
  // Each try scrolls to the last comment loaded so far, which makes the page fetch more. It goes
  // on until the wanted comment has appeared, however many pages that takes.
  await vi.waitFor(() => {
    ;[...shown().querySelectorAll('.said')].at(-1)?.scrollIntoView()
    expect(reply.elements()).toHaveLength(1)
  })
  await reply.click()
  await screen.getByPlaceholder(`回复${to}`).fill('同感')
  const said = () => backend.forum.remarks.filter(({ comment }) => comment === '同感')
  return { backend, send, said }
}

test('the same words to somebody else aren’t taken for the answer that never arrived', async () => {
  const { backend, send, said } = await answerLast()
  // The first attempt fails and isn't stored. Then the same user sends the same words to another
  // comment, so a search by text and writer alone would find a match and wrongly report success.
  // Two stored comments show that the second attempt was sent.
  backend.fail($api.addForumComment, { http: 502 })
  await send.click()
  await told('网络请求超时:请重新打开该页面')
  const other = backend.forum.remarks.find(({ comment }) => comment === '求一枝粉色的')!
  await $ajax({ url: $api.addForumComment, method: 'POST', data: { id: other.of, comment: '同感', reply_id: other.id } })
  await send.click()
  await told('回复成功!')
  await vi.waitFor(() => expect(said()).toHaveLength(2))
})

test('an answer that got lost after it had arrived is found, however far down its comment stands', async () => {
  const { backend, send, said } = await answerLast()
  // Here the answer was stored, and the app has to discover that. Its comment stands on the last
  // page, so a search that ended with the first page would miss it; one stored copy shows that
  // nothing was sent twice.
  backend.fail($api.addForumComment, 'lost')
  await send.click()
  await told('回复成功!')
  expect(said()).toHaveLength(1)
})

test('a post whose answer got lost stands in the feed when its writer comes back', async () => {
  const { backend, card, screen } = await openForum()
  openPage('/pages/friend/publish', { type: 0 })
  await screen.getByRole('checkbox').click()
  await screen.getByPlaceholder('请输入帖子内容').fill('捡到一串钥匙')
  // Unlike 'lost' in the test before, 'cut' ends in the network message, and the line has to be
  // restored with reconnect(). The post was stored all the same, so the feed must load afresh on
  // return.
  backend.fail($api.addForum, 'cut')
  await screen.getByRole('button', { name: '发布', exact: true }).click()
  await told('网络请求超时:请重新打开该页面')
  backend.reconnect()
  back()
  await expect.element(card('捡到一串钥匙')).toBeVisible()
})

test('what somebody writes in the thread of their own comment shows there, too', async () => {
  const { backend, field, screen, send } = await openPost(flowers)
  await field.fill('周末都在')
  await send.click()
  await told('评论成功!')
  const own = backend.forum.remarks.at(-1)!
  // Its thread opens once somebody has answered.
  const thread = $store.friend_store.allComments.find(({ id }) => id === own.id)!
  openPage('/pages/friend/reply_details', { index: $store.friend_store.allComments.indexOf(thread), detailsType: 'bbs' })
  await vi.waitFor(() => expect(shown().textContent).toContain('周末都在'))
  await screen.getByPlaceholder('写个评论吧').last().fill('上午九点起')
  await screen.getByRole('button', { name: '发送' }).last().click()
  await vi.waitFor(() => expect(shown().querySelectorAll('.said')[1]?.textContent).toContain('上午九点起'))
})

test('a post is only for the estates of its readers', async () => {
  const { backend } = await launch({ as: 'resident' })
  // Two copies of one post differ just in fid and estate. The resident is refused the one of
  // estate 9 and may read that of estate 2, so neither the writer nor the text can be the reason.
  const foreign = { ...postWith(backend, flowers), fid: 9001, hid: 9, uid: 902 }
  backend.forum.posts.push(foreign, { ...foreign, fid: 9002, hid: 2 })
  const read = (id: number) => $ajax({ url: $api.getForumDetails, data: { id } })
  await expect(read(9001)).rejects.toThrow('帖子不存在或已被删除')
  await expect(read(9002)).resolves.toMatchObject({ data: { fid: 9002 } })
})

test('a post of pictures goes out in their order, stays after a refusal, and earns the points of the day once', async () => {
  const { backend, screen } = await launch({ as: 'resident', at: '/pages/friend/publish', query: { type: 0 } })
  const publish = screen.getByRole('button', { name: '发布', exact: true })
  await publish.click()
  await told('请同意使用条款和隐私协议！')
  await screen.getByRole('checkbox').click()
  await publish.click()
  await told('请输入帖子内容')
  await screen.getByPlaceholder('请输入帖子内容').fill('小区的晚霞')
  // Three pictures are picked and the middle one is removed, after the dialog has been confirmed.
  // The remaining two must keep their order.
  answerPicker(await picture(), await picture(60, 60), await picture(20, 80))
  await screen.getByRole('button', { name: '添加图片' }).click()
  await expect.element(screen.getByText('3/9')).toBeVisible()
  await screen.getByRole('button', { name: '删除图片2' }).click()
  await vi.waitFor(() => expect(overlays.dialogs).toHaveLength(1))
  overlays.dialogs[0]!.answer('right')
  await expect.element(screen.getByText('2/9')).toBeVisible()

  backend.fail($api.addForum, { refuse: '内容待修改' })
  await publish.click()
  await told('内容待修改')
  // The accepted post closes the page after a delay. With the timeouts standing still, the test
  // can look at the state before that happens, then lets 2000 ms pass.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await publish.click()
  await told('签到成功，获得30积分!')
  // Whoever goes back at once finds the new post, too.
  expect($store.friend_store.refreshFriendsList).toBe(true)
  const [refused, accepted] = sent(backend, $api.addForum)
  // The backend holds all three uploads in the order they came, the removed one included, so the
  // second is skipped here. Both attempts must name the same two files: a refusal is no reason to
  // upload again.
  const [first, , third] = [...backend.files.files.keys()]
  expect(accepted).toMatchObject({ content: '小区的晚霞', img: `${first},${third}` })
  expect(refused!.img).toBe(accepted!.img)
  expect(backend.forum.posts.at(-1)).toMatchObject({ uid: 101, forum: 1, imgs: [first, third], mp4_img: '' })
  await vi.advanceTimersByTimeAsync(2000)
  expect(top().path).not.toBe('pages/friend/publish')
})

test('a video post needs its video', async () => {
  // Type 1 makes the form one for a video, with a single place to fill: 0/1 in contrast to the
  // nine pictures of type 0.
  const { screen } = await launch({ as: 'staff', at: '/pages/friend/publish', query: { type: 1 } })
  await screen.getByRole('checkbox').click()
  await screen.getByPlaceholder('请输入帖子内容').fill('巡逻')
  await screen.getByRole('button', { name: '发布', exact: true }).click()
  await told('请选择要上传的视频!')
  await expect.element(screen.getByText('0/1')).toBeVisible()
})

test('a report names the comment and the reason, and needs one', async () => {
  const { backend, screen } = await launch({ as: 'resident', at: '/pages/friend/report', query: { type: 2, type_id: 5 } })
  await screen.getByText('广告骚扰').click()
  await screen.getByRole('textbox').fill('一直发')
  await screen.getByRole('button', { name: '提交' }).click()
  await told('举报成功，我们会尽快核实处理')
  // Type and type_id come from the page's query, the reason from the entry that was tapped.
  // toEqual also rules out a second report.
  expect(backend.forum.reports).toEqual([{ uid: 101, type: 2, type_id: 5, reason_id: 1, content: '一直发' }])
})

test('an article has its own comments, and becomes a favourite or ceases to be one', async () => {
  const { backend, screen } = await launch({
    as: 'resident',
    at: '/pages/friend/details',
    query: { id: 1, type: 'hot' },
    // The article brings a script element and an image with an error handler. Its paragraph has to
    // be shown, while the check below expects neither of the other two in the page.
    given: ({ community }) => (community.articles[0]!.content = '<p>正文</p><img src="x" onerror="alert(1)"><script>alert(1)</script>'),
  })
  await expect.element(screen.getByText('正文')).toBeVisible()
  expect(shown().querySelector('script, [onerror]')).toBeNull()
  const isFavourite = () => backend.forum.favourites.some(({ of, uid }) => of === 1 && uid === 101)
  await screen.getByRole('button', { name: '收藏', exact: true }).click()
  await told('收藏成功')
  expect(isFavourite()).toBe(true)
  await screen.getByRole('button', { name: '取消收藏' }).click()
  await told('已取消收藏')
  expect(isFavourite()).toBe(false)
  await screen.getByPlaceholder('写个评论吧').fill('学到了')
  await screen.getByRole('button', { name: '发送' }).click()
  await told('评论成功!')
  // The kind is stored along with the number. Article 1 and forum post 1 share that number, so
  // without the kind their comments would mix.
  expect(backend.forum.remarks.at(-1)).toMatchObject({ kind: 'hot', of: 1 })
})

test.each([
  ['he', 902, ['添加好友|发消息', '性别：男'], ['编辑资料', '好友：']],
  ['my', 101, ['编辑资料', '好友：', '性别：女'], ['添加好友', '发消息']],
])('a home page of "%s" shows that person and nobody else', async (from, uid, has, hasNot) => {
  const { screen } = await launch({ as: 'resident', at: '/pages/mypage/my_page', query: { from, uid } })
  // The absent words are checked on a text that is read once. On a page that was still empty they
  // would be absent for the wrong reason, so the profile must be there first.
  await expect.element(screen.getByRole('article').first()).toBeVisible()
  const text = shown().textContent!
  // Wanted words are patterns, so 添加好友|发消息 is met by either button. Unwanted ones are compared as
  // plain text, and each must be missing.
  for (const words of has) expect(text).toMatch(new RegExp(words))
  for (const words of hasNot) expect(text).not.toContain(words)
})

test('the neighbours nearby end with an empty page', async () => {
  const { backend, screen } = await openForum()
  await screen.getByRole('button', { name: '同城交友' }).click()
  await expect.element(screen.getByText('乐乐爸')).toBeInViewport()
  // The distance is far beyond the end, and the browser stops at the bottom, which is what
  // triggers the next page.
  shown().querySelector('.pages section:last-child')!.scrollTo(0, 1e6)
  await expect.element(screen.getByText('没有更多了')).toBeVisible()
  const pages = sent(backend, $api.getNearbyList).map(({ page }) => Number(page))
  // The pages must read 1, 2, 3 and so on. A page asked for twice, or one left out, would break
  // the match with index + 1.
  expect(pages).toEqual(pages.map((_, index) => index + 1))
})

test('only whoever is verified may publish', async () => {
  // The account loses its verification before the app starts. The tap must lead to the page for
  // verifying, and the sheet that offers kinds of posts must not open.
  const { screen } = await openForum(({ account }) => (account.byPhone(roles.resident)!.is_audited = 0))
  await screen.getByRole('button', { name: '发布', exact: true }).click()
  await told('请先实名认证!')
  expect([top().path, overlays.sheet]).toEqual(['pages/mypage/real_name_auth', null])
})

test("nobody deletes somebody else's post", async () => {
  const { backend } = await launch({ as: 'resident' })
  const { $ajax } = await import('../src/common')
  await expect($ajax({ url: $api.deleteForum, method: 'POST', data: { id: 3 } })).rejects.toThrow('只能删除自己发布的帖子')
  // The error alone wouldn't prove that nothing happened, so the post is looked up in the backend
  // as well.
  expect(backend.forum.posts.some(({ fid }) => fid === 3)).toBe(true)
})
