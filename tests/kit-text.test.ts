/*
 * Mounts text, emoji, picture and notice components inside the started app and checks both what
 * reaches the DOM and what the components hand back. The helpers `read`, `write` and `attach`
 * build on `show`, which launches the app as a resident, so each test begins with a new back end
 * and an empty page. Values that a test follows live in refs read by the draw function, so an
 * emitted update redraws the component as a real parent would. Picker answers are set before the
 * tap that opens the picker, and results that depend on loading or uploading are awaited with
 * `waitFor`.
 */
import { expect, test, vi } from 'vitest'
import { h, ref } from 'vue'
import { $api } from '../src/common'
import { faces, splitChatText, tokenOf } from '../src/common/emoji'
import { previewImages } from '../src/common/preview'
import EmojiText from '../src/components/text/EmojiText.vue'
import PictureGrid from '../src/components/form/PictureGrid.vue'
import RichText from '../src/components/text/RichText.vue'
import Emoji from '../src/components/emoji/emoji.vue'
import Composer from '../src/components/mirel-richtext/richtext.vue'
import type { Picture } from '../src/composables/usePictures'
import { back, openPage, type Route } from '../src/platform/pages'
import { launch } from './launch'
import { tap } from './person'
import { answerPicker, holdUploads, picture } from './pick'

/**
 * An absolute address on the app's own origin, so that the picture really loads and has a size to
 * measure.
 */
const logo = `${location.origin}/static/logo.png`

/** Shows a component to a signed-in person; the page "other" can open above it. */
async function show(draw: () => unknown) {
  // `setup` returns `draw` itself, so it serves as the render function: refs read inside it redraw
  // the component. Both page names must also stand in the loaders and in the table below.
  const pages = { kit: { setup: () => draw }, other: { setup: () => () => h('p', 'other page') } }
  const loaders = { kit: async () => ({ default: pages.kit }), other: async () => ({ default: pages.other }) }
  return (await launch({ as: 'resident', pages: { entry: 'kit', table: { kit: {}, other: {} }, loaders } })).screen
}

/** What stands on screen for a text of the server. */
async function read(content: string | unknown[]) {
  // The page comes from an asynchronous loader, so the launch can end before `.rich` is there;
  // hence the wait on the next line.
  await show(() => h(RichText, { content }))
  await vi.waitFor(() => expect(document.querySelector('.rich')).not.toBeNull())
  return document.querySelector<HTMLElement>('.rich')!
}

/**
 * Has no quotes or angle brackets, so it fits into either kind of quoted attribute, and into an
 * unquoted one, without ending it.
 */
const alarm = 'alert(1)'

// Each row holds a name, the markup and the text that must remain. In the row with links both
// texts survive as 好！, though the second address hides its scheme behind `&#106;`, which is a "j",
// and a line break in the middle of the word.
test.each([
  ['a script', `<script>${alarm}</script>好`, '好'],
  ['a handler', `<img src="${location.origin}/none.png" onerror="${alarm}"><b onclick="${alarm}">好</b>`, '好'],
  ['a link that runs code', `<a href="javascript:${alarm}">好</a><a href="&#106;ava\nscript:${alarm}">！</a>`, '好！'],
  ['drawings and frames', `<svg onload="${alarm}"><script>${alarm}</script></svg><iframe srcdoc="<script>parent.${alarm}</script>"></iframe>好`, '好'],
  ['a closing tag inside a text', `<b title="</b><img src=x onerror=${alarm}>">好</b><style></style><img src=x onerror=${alarm}>`, '好'],
  [
    'a style that leaves its place',
    '<div class="action-bar" id="app" style="position:fixed;inset:0;z-index:99;background:url(//evil.example/a.png);color:red">好</div>',
    '好',
  ],
  ['a form', '<form action="//evil.example"><input name="password"><button>好</button></form>', '好'],
])('%s in an article does nothing', async (_, html, text) => {
  const body = await read(html)
  expect(body.textContent).toBe(text)
  // The `="` in the first alternative limits it to real attributes, which the browser writes with
  // quotes. The characters `onerror=alert(1)` may still stand inside a title, where they are only
  // text.
  expect(body.innerHTML).not.toMatch(/ on\w+="|script|fixed|url\(|evil|class=|id=|<(svg|iframe|form|input|button|style)/i)
})

test('an article keeps its markup; links open outside and pictures fit the screen', async () => {
  const body = await read(
    `<h2>停水通知</h2><p style="text-align:center;color:#d0342c">周六<strong>九点</strong></p><ul><li>1号楼</li></ul>
    <IMG SRC="${logo}" width="3000" style="width:3000px"><a href="https://example.com/a">公告</a><a href="tel:95598">电话</a>`,
  )
  expect(body.querySelector('p')!.style).toMatchObject({ textAlign: 'center', color: 'rgb(208, 52, 44)' })
  expect(body.querySelector('li')!.textContent).toBe('1号楼')
  const [notice, phone] = body.querySelectorAll('a')
  // A web address opens in a new window without access to this one. The `tel:` link gets no
  // target, since the phone itself handles it.
  expect([notice!.target, notice!.rel, phone!.target, phone!.protocol]).toEqual(['_blank', 'noopener noreferrer', '', 'tel:'])
  const image = body.querySelector('img')!
  expect(image.loading).toBe('lazy')
  // While the picture loads this gives `false`, which is no number, so the check fails and
  // `waitFor` tries again. Measured earlier, the right edge would say nothing about the 3000px
  // that the markup asks for.
  await vi.waitFor(() => expect(image.complete && image.height).toBeGreaterThan(0))
  expect(image.getBoundingClientRect().right).toBeLessThanOrEqual(innerWidth)
})

test('what colleagues wrote is drawn as text and pictures, whatever the list holds', async () => {
  const text = (text: unknown) => [{ type: 'text', text }]
  // Nodes arrive as data here, not as markup, and may be malformed: children that are a string, a
  // null, a bare text. Styles come as a string or as an object.
  const body = await read([
    {
      name: 'p',
      attrs: { style: 'padding:10px;font-size:28px;position:fixed;background:url(//evil.example)' },
      children: text(`</p><img src=x onerror=${alarm}>`),
    },
    { name: 'script', children: text(alarm) },
    { name: 'p', attrs: { onclick: alarm, style: { color: 'red' } }, children: [{ name: 'script', children: text(alarm) }, ...text('二')] },
    { name: 'img', attrs: { src: `javascript:${alarm}` } },
    { name: 'img', attrs: { src: 'data:image/svg+xml,<svg/>' } },
    { name: 'img', attrs: { src: logo, style: 'display:block;width:100%;', onload: alarm } },
    { name: 'p', children: 'text' },
    null,
    'text',
  ])
  // Nine entries leave four elements. The script node, the pictures with a `javascript:` or SVG
  // data address, the null and the bare text vanish; the paragraph whose children are no list
  // stays, but empty. The first paragraph shows its tags as characters.
  expect([...body.children].map((element) => [element.tagName, element.textContent])).toEqual([
    ['P', `</p><img src=x onerror=${alarm}>`],
    ['P', '二'],
    ['IMG', ''],
    ['P', ''],
  ])
  expect(body.querySelector('p')!.getAttribute('style')).toMatch(/^padding: 10px; font-size: 28px;/)
  expect(body.innerHTML).not.toMatch(/ on\w+="|javascript|fixed|evil/)
})

/** A person who writes a notice; `last` is what the page would publish. */
async function write() {
  // Each list is turned into a string at the moment it is emitted, so later changes to the same
  // list can't alter what was recorded, and a test can compare the exact stored form.
  const published: string[] = []
  const screen = await show(() => h(Composer, { onAction: (list) => published.push(JSON.stringify(list)) }))
  const type = (text: string) => screen.getByRole('textbox').fill(text)
  // Throws as long as nothing has been published; inside `waitFor` that simply means another try.
  const last = () => JSON.parse(published.at(-1)!)
  // Gives the text of each block, or the node's name where it has no children, so a picture reads
  // as `img`. An emptied text stays `''`, because `??` replaces only null and undefined.
  const texts = () => last().map((node: { name: string; children?: [{ text: string }] }) => node.children?.[0].text ?? node.name)
  async function insert(after: string, text: string) {
    await tap(after)
    await tap('插文字')
    await type(text)
    await tap('提交')
  }
  return { screen, published, tap, type, insert, last, texts }
}

test('a notice is stored exactly in the form that its readers know', async () => {
  const { screen, tap, type, published } = await write()
  answerPicker(await picture())
  await tap('请输入内容')
  await tap('删除')
  await tap('改文字')
  await type('停水\n通知')
  await tap('加粗')
  await tap('字号')
  await screen.getByRole('menuitem', { name: '20px' }).click()
  await tap('居中')
  // Deleting the placeholder, typing and the toolbar taps publish nothing; the first list goes out
  // with 提交.
  expect(published).toEqual([])
  await tap('提交')
  // Compared as a string, so the order of keys and the spacing count too. The doubled backslash
  // puts `\n` into the expected JSON as an escape, not as a real line break.
  const paragraph = (style: string) => `{"name":"p","attrs":{"style":"${style}"},"children":[{"type":"text","text":"停水\\n通知"}]}`
  const first = paragraph('padding:10px;font-weight:bold;font-size:20px;text-align:center;')
  expect(published).toEqual([`[${first}]`])

  // The line break in the text counts as a space in the block's accessible name.
  await tap('停水 通知')
  await tap('插图片')
  await screen.getByRole('menuitem', { name: '从相册选择' }).click()
  await vi.waitFor(() => expect(published).toHaveLength(2))
  // The upload chooses the file name, so it is read from the result first and then put into the
  // string that the whole list must equal.
  const stored = JSON.parse(published[1]!)[1].attrs.src
  expect(stored).toMatch(`${$api.baseUrl}/uploads/`)
  const image = `{"name":"img","attrs":{"style":"display:block;width:100%;margin:5px 0;border-radius:10px;","src":"${stored}"}}`
  expect(published[1]).toBe(`[${first},${image}]`)
})

test('texts go in after the chosen block, pictures to the end, and a block can be changed or deleted', async () => {
  const { screen, tap, type, insert, texts, last, published } = await write()
  await insert('请输入内容', '一')
  await insert('一', '三')
  // A new text goes directly behind the chosen block: 一 三 becomes 一 二 三, not 一 三 二.
  await insert('一', '二')
  expect(texts()).toEqual(['一', '二', '三'])

  answerPicker(await picture())
  await tap('二')
  await tap('插图片')
  await screen.getByRole('menuitem', { name: '从相册选择' }).click()
  // Although 二 is the chosen block, the picture lands behind 三.
  await vi.waitFor(() => expect(texts()).toEqual(['一', '二', '三', 'img']))
  await expect.element(screen.getByRole('button', { name: '插图片' })).not.toBeInTheDocument()

  await tap('二')
  await tap('改文字')
  await expect.element(screen.getByRole('textbox')).toHaveValue('二')
  await type('贰')
  await tap('取消')
  expect(texts()).toEqual(['一', '二', '三', 'img'])
  await tap('二')
  await tap('改文字')
  await type('')
  await tap('提交')
  expect(texts()).toEqual(['一', '', '三', 'img'])

  await tap('三')
  await tap('删除')
  expect(texts()).toEqual(['一', '', 'img'])
  await tap('图片')
  // Submitting a text for the picture block turns its `img` node into a paragraph.
  await tap('改文字')
  await tap('提交')
  expect(last().map((node: { name: string }) => node.name)).toEqual(['p', 'p', 'p'])
  // Three inserts, one picture, one changed text, one deletion and the picture turned into text
  // make seven; the cancelled edit adds none.
  expect(published).toHaveLength(7)
})

// A repeated tap on 加粗 takes it off again, while 右对齐 stays on. Underline and strike-through share
// one declaration: in the third row 下划线 replaces 删除线, then the last 删除线 replaces it in turn and so
// ends up behind the italics.
test.each([
  ['加粗 加粗', 'padding:10px;font-size:14px;'],
  ['下划线 删除线', 'padding:10px;font-size:14px;text-decoration: line-through;'],
  ['删除线 下划线 斜体 删除线', 'padding:10px;font-size:14px;font-style:italic;text-decoration: line-through;'],
  ['左对齐 右对齐 加粗 右对齐', 'padding:10px;font-size:14px;font-weight:bold;text-align:right;'],
])('the toolbar taps %s leave one declaration of each kind', async (taps, style) => {
  const { tap, last } = await write()
  await tap('请输入内容')
  await tap('插文字')
  for (const name of taps.split(' ')) await tap(name)
  await tap('提交')
  expect(last()[0].attrs.style).toBe(style)
})

test('every face that can be picked is drawn again, and all other text stays as typed', async () => {
  // Looks like markup, holds an entity and ends in two spaces, so parsing, decoding or trimming
  // would each show in the comparisons below.
  const text = ref('<b>5 &lt; 6</b>  ')
  const screen = await show(() => [h(EmojiText, { text: text.value }), h(Emoji, { onEmotion: (token) => (text.value += token) })])
  for (const name of ['微笑', '流口水', 'OK', 'OK']) await screen.getByRole('button', { name }).click()
  expect(text.value).toBe('<b>5 &lt; 6</b>  #微笑;#流口水;#OK;#OK;')
  const drawn = document.querySelector('.chat-text')!
  await vi.waitFor(() => expect([...drawn.querySelectorAll('img')].map(({ alt }) => alt)).toEqual(['微笑', '流口水', 'OK', 'OK']))
  expect(drawn.textContent).toBe('<b>5 &lt; 6</b>  ')

  expect(faces).toHaveLength(35)
  // Tokens that touch each other must give the faces alone, without empty texts between them.
  expect(splitChatText(faces.map(tokenOf).join(''))).toEqual(faces)
  // Checks the type and not just the answer, since a server may send a page for a path it doesn't
  // know.
  for (const { src } of faces) expect((await fetch(src)).headers.get('content-type')).toBe('image/png')
})

// In `##OK;;` the token is `#OK;`, so one `#` and one `;` stay as text around it. `#笑;` and `#K;`
// are shorter spellings of 大笑 and OK. A token without a face stays as typed, though it may become
// a part of its own.
test.each([
  ['#笑;', ['大笑']],
  ['好#K;！', ['好', 'OK', '！']],
  ['##OK;;', ['#', 'OK', ';']],
  ['#没有; #四个字的; # ; #;', ['#没有;', ' #四个字的; # ; #;']],
  ['', []],
])('the chat text "%s" is read', (text, parts) => {
  const names = splitChatText(text).map((part) => (typeof part === 'string' ? part : part.name))
  expect(names).toEqual(parts)
})

async function attach(props: { max: number; question?: 'long' }, paths: string[] = []) {
  // `path` is what the form would send; `local` is what the tile shows, here a picture that can
  // load.
  const pictures = ref<Picture[]>(paths.map((path) => ({ path, local: logo })))
  const uploading = ref(false)
  const screen = await show(() =>
    h(PictureGrid, {
      ...props,
      modelValue: pictures.value,
      'onUpdate:modelValue': (value) => (pictures.value = value),
      uploading: uploading.value,
      'onUpdate:uploading': (value) => (uploading.value = value!),
    }),
  )
  return { screen, uploading, paths: () => pictures.value.map(({ path }) => path) }
}

test('picked pictures join the form in their order, up to its limit', async () => {
  const { screen, paths, uploading } = await attach({ max: 4 }, ['/a.jpg'])
  const opened = answerPicker(await picture(), await picture(), await picture())
  await screen.getByRole('button', { name: '添加图片' }).click()
  await vi.waitFor(() => expect(paths()).toHaveLength(4))
  // The picture that was there keeps its place, and 1 + 3 uploads reach the limit of 4, after
  // which the add button goes.
  expect(paths()).toEqual(['/a.jpg', ...Array(3).fill(expect.stringMatching(/^\/uploads\//))])
  expect(opened[0]!.multiple).toBe(true)
  expect(uploading.value).toBe(false)
  await expect.element(screen.getByText('4/4')).toBeVisible()
  expect(screen.getByRole('button', { name: '添加图片' }).query()).toBeNull()
})

test('a picture that goes while another is on its way up stays away', async () => {
  const { screen, paths } = await attach({ max: 4 }, ['/a.jpg', '/b.jpg'])
  // Holds the upload back until `arrive` is called, so the deletion surely happens in between.
  const arrive = holdUploads()
  answerPicker(await picture())
  await screen.getByRole('button', { name: '添加图片' }).click()
  await screen.getByRole('button', { name: '删除图片1' }).click()
  await screen.getByRole('button', { name: '确认', exact: true }).click()
  // The deletion must be through before the upload arrives. A grid that appended to the list it
  // saw when the upload began would bring `/a.jpg` back.
  await vi.waitFor(() => expect(paths()).toEqual(['/b.jpg']))
  arrive()
  await vi.waitFor(() => expect(paths()).toEqual(['/b.jpg', expect.stringMatching(/^\/uploads\//)]))
})

test('a cancelled pick and a failed upload leave the form as it was, ready for the next try', async () => {
  const { screen, paths, uploading } = await attach({ max: 4 }, ['/a.jpg'])
  const add = screen.getByRole('button', { name: '添加图片' })
  // No files means that the person closed the picker without choosing.
  answerPicker()
  await add.click()
  await vi.waitFor(() => expect(uploading.value).toBe(false))
  answerPicker(new File(['no picture'], 'a.txt', { type: 'text/plain' }))
  await add.click()
  await expect.element(screen.getByText('不支持这种文件格式')).toBeVisible()
  expect([paths(), uploading.value]).toEqual([['/a.jpg'], false])
  await expect.element(add).toBeVisible()
})

test.each([
  [undefined, '确认删除?', '取消', '确认'],
  ['long', '您确定要删除这张照片吗？', '取消', '删除'],
] as const)('a picture goes after the question of its form (%s)', async (question, text, keep, remove) => {
  const { screen, paths } = await attach({ max: 3, question }, ['/a.jpg', '/b.jpg', '/c.jpg'])
  const mark = screen.getByRole('button', { name: '删除图片2' })
  await mark.click()
  await expect.element(screen.getByText(text)).toBeVisible()
  await screen.getByRole('button', { name: keep, exact: true }).click()
  expect(paths()).toHaveLength(3)
  await mark.click()
  // `exact` matters: 删除 is also the beginning of the marks' names, such as 删除图片2.
  await screen.getByRole('button', { name: remove, exact: true }).click()
  await vi.waitFor(() => expect(paths()).toEqual(['/a.jpg', '/c.jpg']))
})

test('the preview opens at the tapped picture and closes with the back key, or with its page', async () => {
  const { screen } = await attach({ max: 3 }, ['/a.jpg', '/b.jpg', '/c.jpg'])
  openPage('/other' as Route)
  await expect.element(screen.getByText('other page')).toBeVisible()
  await previewImages([logo, logo])
  const preview = () => document.querySelector<HTMLElement>('.van-image-preview')
  await vi.waitFor(() => expect(preview()!.textContent).toContain('1 / 2'))
  history.back()
  // The closed preview stays in the document and is merely hidden, so its visibility is checked,
  // not its absence. The page below must still be the other one: the back key took away the
  // preview alone.
  await vi.waitFor(() => expect(preview()!.checkVisibility()).toBe(false))
  await expect.element(screen.getByText('other page')).toBeVisible()

  back()
  await screen.getByRole('button', { name: '查看图片2' }).click()
  await vi.waitFor(() => expect(preview()!.textContent).toContain('2 / 3'))
  // No back key this time: leaving for another page has to close the preview by itself.
  openPage('/other' as Route)
  await vi.waitFor(() => expect(preview()!.checkVisibility()).toBe(false))
  expect(getComputedStyle(document.body).fontFamily).toContain('HarmonyOS')
})
