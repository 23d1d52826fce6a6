/*
 * Checks the gate pass from the application form to the code shown at the gate. The tests fill in
 * the form with a prepared picture, change the check that the simulated backend keeps, and follow
 * the app from form to result to code. The code is read back from the screen as an image, so the
 * test compares what a scanner would get with the record. Other tests cover records that give no
 * code, uploads still under way and users without a fitting house.
 */
import jsQR from 'jsqr'
import { expect, test, vi } from 'vitest'
import { $api } from '../src/common'
import { back, openPage, stack } from '../src/platform/pages'
import { launch } from './launch'
import { answerPicker, holdUploads, picture } from './pick'
import { sent } from './rows'

const top = () => stack.at(-1)!

/** What a scanner reads from the code on screen. */
async function scan() {
  // Rejecting while there is no code makes waitFor try again until the page has drawn one.
  const svg = await vi.waitFor(() => document.querySelector('.qr') ?? Promise.reject(new Error('no code')))
  const image = new Image()
  // The width and height give the picture a fixed size of its own, large enough for even the
  // densest code to be read. Encoding keeps characters such as # from cutting the data address
  // short.
  image.src = `data:image/svg+xml,${encodeURIComponent(new XMLSerializer().serializeToString(svg).replace('<svg', '<svg width="900" height="900"'))}`
  // Drawing before the image is decoded would leave the canvas empty.
  await image.decode()
  const context = new OffscreenCanvas(900, 900).getContext('2d')!
  context.drawImage(image, 0, 0)
  const code = jsQR(context.getImageData(0, 0, 900, 900).data, 900, 900)
  return { text: code?.data, modes: code?.chunks.map(({ type }) => type) }
}

/**
 * A pass as the page receives it, in JSON. Status 1 means approved, so a case has to ask for
 * anything else.
 */
const record = (remark: string, status: number | string = 1) => JSON.stringify({ id: 7, time: '1577203200', status, remark, gate: { name: '南门' } })

// A code holds at most 2953 bytes, but length counts characters. The two characters of 南门 take 6
// bytes, so 2 is added and 6 taken off. The empty record has 72 characters, which leaves 2953 - 72
// + 2 - 6 = 2877 for x, and together with its 76 bytes that fills the code exactly.
test.each([
  ['a short record', record('')],
  ['characters that mean something in an address', record('材料齐全 & 通过=100% + #1')],
  ['a status that comes as a text', record('', '1')],
  ['a long record', record('请保持通行证有效。'.repeat(40))],
  ['the longest that a code can hold', record('x'.repeat(2953 - record('').length + '南门'.length - 6))],
])('the gate reads %s', async (_, params) => {
  await launch({ as: 'resident', at: '/pages/home/pass_prove', query: { params } })
  // The text must come back unchanged and as a single byte segment, also when it holds Chinese
  // characters.
  expect(await scan()).toEqual({ text: params, modes: ['byte'] })
})

// The word null is valid JSON but no record. The last remark alone has 1000 characters of 3 bytes
// each, 3000 in all, which is beyond the 2953 of the largest code.
test.each([
  ['without a record', undefined, '没有读到有效的通行证'],
  ['with a broken one', '{"id":7,"sta', '没有读到有效的通行证'],
  ['with one that is no pass', 'null', '没有读到有效的通行证'],
  ['with one that was not approved', record('', 2), '没有读到有效的通行证'],
  ['with one that no code can hold', record('很长'.repeat(500)), '通行证内容过长'],
])('%s there is no code', async (_, params, words) => {
  const { screen } = await launch({ as: 'resident', at: '/pages/home/pass_prove', query: { params } })
  await expect.element(screen.getByText(words)).toBeVisible()
  expect(document.querySelector('.qr')).toBeNull()
})

test('from the application over a refusal to the code', async () => {
  const { screen, backend } = await launch({
    as: 'resident',
    at: '/pages/home/passCard/pass_card',
    given: ({ housing }) => housing.add(101, 3, 1, '9-1-901'),
  })
  // Of two houses in the estate the later one counts.
  await expect.element(screen.getByText('海棠湾9栋1单元901室')).toBeVisible()
  const submit = screen.getByRole('button', { name: '提交审核' })
  await submit.click()
  await expect.element(screen.getByText('请上传房产证图片')).toBeVisible()

  answerPicker(await picture())
  const upload = async (index: number) => {
    await screen.getByRole('button', { name: '添加图片' }).nth(index).click()
    await screen.getByRole('menuitem', { name: '拍照' }).click()
  }
  await screen.getByRole('radio', { name: '工作' }).click()
  // The second field goes first: a filled field loses its add button, so filling the first one
  // would shift the numbers.
  await upload(1)
  await upload(0)
  await expect.element(screen.getByRole('button', { name: '添加图片' })).not.toBeInTheDocument()
  await screen.getByRole('button', { name: '删除图片1' }).first().click()
  await upload(0)
  await expect.element(screen.getByRole('button', { name: '添加图片' })).not.toBeInTheDocument()
  await screen.getByRole('radiogroup', { name: '有无外出史' }).getByRole('radio', { name: '有' }).click()
  await expect.element(screen.getByRole('radiogroup', { name: '有无发热史' }).getByRole('radio', { name: '无' })).toBeChecked()

  // Faked only from here on, to control the delay between the success message and the next page.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await submit.click()
  await expect.element(screen.getByText('提交成功！')).toBeVisible()
  await submit.click()
  expect(sent(backend, $api.applyPassCheck)).toHaveLength(2)
  // In the histories 1 stands for 有 and 2 for 无, so only the one changed above is 1. Each picture
  // field must hold one path without a comma, so the deleted picture may not linger. The house is
  // the one added last.
  expect(backend.passes.applications[0]).toMatchObject({
    phone: '13800000001',
    property_img: expect.stringMatching(/^\/uploads\/[^,]+$/),
    work_img: expect.stringMatching(/^\/uploads\/[^,]+$/),
    touch_history: 2,
    out_history: 1,
    fever_history: 2,
    type: 2,
    user_housing_id: backend.housing.at(3, 1, '9-1-901')[0]!.id,
  })
  await vi.advanceTimersByTimeAsync(2000)
  vi.useRealTimers()
  expect(top().path).toBe('pages/home/passCard/pass_card_result')
  await expect.element(screen.getByText('审核中')).toBeVisible()

  // This is the backend's own record, so changing it changes the answer to the next request.
  const check = backend.passes.checks.get(101)!
  Object.assign(check, { status: 2, remark: '照片不清楚' })
  await screen.getByRole('button', { name: '刷新一下' }).click()
  await expect.element(screen.getByText('照片不清楚')).toBeVisible()
  await screen.getByRole('button', { name: '修改认证' }).click()
  expect(top().path).toBe('pages/home/passCard/pass_card')
  back()

  Object.assign(check, { status: 1 })
  openPage('/pages/home/passCard/pass_card_result')
  // Once the pass is approved, the result page leads on to the code by itself.
  await vi.waitFor(() => expect(top().path).toBe('pages/home/pass_prove'))
  expect((await scan()).text).toBe(JSON.stringify(check))
  back()
  // Going back from the code has to end on the result page and not lead to the code again.
  await expect.element(screen.getByText('审核成功')).toBeVisible()
})

test('the form can be sent after its type changed while a picture was on its way', async () => {
  const { screen, backend } = await launch({ as: 'resident', at: '/pages/home/passCard/pass_card' })
  // Keeps uploads waiting until arrive() is called, so the type can be changed in between.
  const arrive = holdUploads()
  answerPicker(await picture())
  await screen.getByRole('radio', { name: '工作' }).click()
  await screen.getByRole('button', { name: '添加图片' }).nth(1).click()
  await screen.getByRole('menuitem', { name: '拍照' }).click()
  await screen.getByRole('radio', { name: '采购' }).click()
  const submit = screen.getByRole('button', { name: '提交审核' })
  await submit.click()
  await expect.element(screen.getByText('图片上传中，请稍后', { exact: true }).last()).toBeVisible()
  arrive()
  // The form refuses to be sent until the upload is through, and that moment isn't known, so each
  // try taps again. The picture chosen under 工作 must still be sent, though the type is now 1.
  await vi.waitFor(async () => {
    ;(submit.element() as HTMLElement).click()
    expect(sent(backend, $api.applyPassCheck)[0]).toMatchObject({ type: 1, work_img: expect.stringMatching(/^\/uploads\//) })
  })
})

test('a pass that could not be read is asked for again', async () => {
  const { screen } = await launch({
    as: 'resident',
    at: '/pages/home/passCard/pass_card_result',
    // A check with status 0 is waiting on the backend, but the first request for it fails.
    // Reloading has to find it.
    given: ({ passes, fail }) => {
      passes.checks.set(101, { id: 1, time: 1, status: 0, remark: '' })
      fail($api.getApplyPassCheck, { http: 500 })
    },
  })
  await screen.getByRole('button', { name: '重新加载' }).click()
  await expect.element(screen.getByText('审核中')).toBeVisible()
})

test('who has no house in the current estate sends nothing', async () => {
  const { screen, backend } = await launch({
    as: 'resident',
    at: '/pages/home/passCard/pass_card',
    // Moves the current estate to one where the resident has no house, although there are houses
    // elsewhere.
    given: ({ account }) => (account.byPhone('13800000001')!.housing = { hid: 3, name: '青禾苑' }),
  })
  await screen.getByRole('button', { name: '提交审核' }).click()
  await expect.element(screen.getByText('您在当前小区还没有绑定住宅')).toBeVisible()
  expect(sent(backend, $api.applyPassCheck)).toEqual([])
})

test('who has no house at all is sent to bind one', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const { screen } = await launch({ as: 'newcomer', at: '/pages/home/passCard/pass_card' })
  await expect.element(screen.getByText('你还没有绑定住宅！')).toBeVisible()
  // The message stays for two seconds before the page for binding a house opens.
  await vi.advanceTimersByTimeAsync(2000)
  expect(top().path).toBe('pages/mypage/my_address')
})
