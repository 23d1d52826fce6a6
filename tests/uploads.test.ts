/*
 * Drives $Uploader from the pick to the stored file, then the file server and the transfer
 * functions beneath it. The start helper signs in and writes picks, uploads and ends into one
 * list, steps, so that a test can check their order as well as their number. Uploads still reach
 * the backend unless a test replaces wire.upload, which is why results are read back from what was
 * stored. A pick is prepared with answerPicker before the uploader is called.
 */
import { effectScope } from 'vue'
import { expect, onTestFinished, test, vi } from 'vitest'
import { $Uploader, $api } from '../src/common'
import { Quiet } from '../src/common/quiet'
import { onEvent } from '../src/platform/events'
import { overlays } from '../src/platform/overlays'
import { pickPictures } from '../src/platform/pickers'
import { wire } from '../src/platform/wire'
import { launch } from './launch'
import { answerPicker, picture } from './pick'

/** Signed in, with a note of what the uploader does, in its order. */
async function start() {
  const app = await launch({ as: 'resident' })
  const steps: string[] = []
  // No component is being set up here, so the listeners are registered in a scope of their own,
  // which is stopped when the test ends.
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  scope.run(() => {
    onEvent<string[]>('localImgUrl', (paths) => steps.push(`picked ${paths.length}`))
    onEvent('isUpLoadToFalse', () => steps.push('ended'))
  })
  // The real function is kept and called after the note, so counting uploads doesn't prevent them.
  const { upload } = wire
  wire.upload = (form) => {
    steps.push('upload')
    return upload(form)
  }
  return { ...app, steps, stored: async (path: string) => (await app.backend.app.request(path)).blob() }
}

test('several pictures come from the album and are stored one after another, in their order', async () => {
  const { backend, steps, stored } = await start()
  // Four files answer a request for three, and the last must be dropped. Each has its own width,
  // so the order can be read from the stored pictures.
  const opened = answerPicker(await picture(10, 30), await picture(20, 30), await picture(30, 30), await picture(40, 30))
  const { img_urls, path_arr, status } = await new $Uploader().choose_and_upload(3, { del_local: 2, empty: 0, none: null })
  expect(opened).toEqual([{ accept: 'image/*', multiple: true, camera: false }])
  expect(steps).toEqual(['picked 3', 'upload', 'upload', 'upload'])
  expect(status).toBe('')
  expect(path_arr).toHaveLength(3)
  const widths = await Promise.all(img_urls.map(async (path) => (await createImageBitmap(await stored(path))).width))
  expect(widths).toEqual([10, 20, 30])
  // Extra fields arrive as text: 2 becomes '2', 0 stays '0' instead of vanishing, and null becomes
  // empty. The last request carries the name of the third picture.
  expect(backend.calls.at(-1)?.params).toMatchObject({ del_local: '2', empty: '0', none: '', name: path_arr[2] })
})

test('a single picture may come from the camera', async () => {
  const { screen } = await start()
  const opened = answerPicker(await picture())
  // For one picture a menu asks for the source first, so the promise can't be awaited until the
  // menu item has been clicked.
  const done = new $Uploader().choose_and_upload(1)
  await screen.getByRole('menuitem', { name: '拍照' }).click()
  expect((await done).img_urls).toEqual([expect.stringMatching(/^\/uploads\/.+\.jpg$/)])
  expect(opened).toEqual([{ accept: 'image/*', multiple: false, camera: true }])
})

/** As phones write it: the camera's own rows, and a note that they stand on their side. */
async function onItsSide(photo: File) {
  // Letters in the list become their character codes, so text and plain numbers can stand side by
  // side.
  const note = [0xff, 0xe1, 0, 34, ...'Exif\0\0MM\0*'].map((item) => (typeof item === 'string' ? item.charCodeAt(0) : item))
  const entry = [0, 0, 0, 8, 0, 1, 0x01, 0x12, 0, 3, 0, 0, 0, 1, 0, 6, 0, 0, 0, 0, 0, 0]
  // The note goes in after the first two bytes and the rest follows unchanged. The pixels stay 400
  // by 300; only a reader that heeds the note sees 300 by 400.
  return new File([photo.slice(0, 2), new Uint8Array([...note, ...entry]), photo.slice(2)], 'IMG', { type: photo.type })
}

// The large photo shrinks by 0.48 on both sides, 4000 to 1920 and 3000 to 1440. The screenshot
// keeps its height of 6000, so 1920 is no plain limit for the longer side. An opaque PNG is stored
// as JPEG, while the colour with a fourth digit, its alpha, keeps the PNG format.
test.each([
  ['a large photo becomes smaller', () => picture(4000, 3000), '1920x1440 image/jpeg'],
  ['a photo that was taken upright stays upright', async () => onItsSide(await picture(400, 300)), '300x400 image/jpeg'],
  ['a long screenshot stays legible', () => picture(1080, 6000, { type: 'image/png' }), '1080x6000 image/jpeg'],
  ['transparency stays', () => picture(40, 30, { type: 'image/png', colour: '#3a78' }), '40x30 image/png'],
])('%s', async (_, make, expected) => {
  const { stored } = await start()
  const file = await stored(await new $Uploader().upload_one(URL.createObjectURL(await make())))
  const { width, height } = await createImageBitmap(file)
  expect(`${width}x${height} ${file.type}`).toBe(expected)
})

test('a cancelled pick ends the marks of the pages and uploads nothing', async () => {
  const { screen, steps } = await start()
  answerPicker()
  await expect(new $Uploader().choose_and_upload(4)).rejects.toBeInstanceOf(Quiet)
  expect(steps).toEqual(['ended'])

  // choose on its own resolves to undefined when the menu is dismissed, where choose_and_upload
  // rejects with Quiet. Both report the end once.
  const dismissed = new $Uploader().choose(1)
  await screen.getByRole('button', { name: '取消' }).click()
  expect(await dismissed).toBeUndefined()
  expect(steps).toEqual(['ended', 'ended'])
})

test('a web view that does not tell of a cancelled pick is noticed by the next touch', async () => {
  const { steps } = await start()
  // The click does nothing, so the input reports neither a change nor a cancel.
  const click = vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(() => undefined)
  const popover = Object.getOwnPropertyDescriptor(HTMLElement.prototype, 'popover')!
  // Without this property the pick takes the next touch as a cancel. A later test leaves it in
  // place, and there the same touch must not end the pick.
  Reflect.deleteProperty(HTMLElement.prototype, 'popover')
  onTestFinished(() => {
    click.mockRestore()
    Object.defineProperty(HTMLElement.prototype, 'popover', popover)
  })
  const pick = new $Uploader().choose(2)
  document.body.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
  expect(await pick).toBeUndefined()
  expect(steps).toEqual(['ended'])
})

test.each([
  ['a refusal', { refuse: '今天不能再上传了' }, '今天不能再上传了'],
  ['an answer that cannot be read', { http: 502, body: '<html>' }, '上传失败,请重试！'],
])('%s ends the batch and says so', async (_, fault, text) => {
  const { backend, steps } = await start()
  answerPicker(await picture(), await picture(), await picture())
  // Faults are used up one per request, in order: the first lets its picture through and the
  // second hits the next one. The third picture is then never sent.
  backend.fail($api.imgUpload, { status: 200 })
  backend.fail($api.imgUpload, fault)
  await expect(new $Uploader().choose_and_upload(3)).rejects.toBeInstanceOf(Quiet)
  expect(overlays.toast).toBe(text)
  expect(overlays.busy).toEqual([])
  expect(steps).toEqual(['picked 3', 'upload', 'upload', 'ended'])
})

test('a lost connection and a file that has gone are told', async () => {
  const { steps } = await start()
  // An error without a message of its own leads to the general text.
  wire.upload = () => Promise.reject(new Error())
  await expect(new $Uploader().upload_one(URL.createObjectURL(await picture()))).rejects.toBeInstanceOf(Quiet)
  expect(overlays.toast).toBe('上传失败,请重试！')

  const gone = URL.createObjectURL(await picture())
  // Once revoked, the address no longer leads to the file, so reading it fails before wire.upload
  // is reached.
  URL.revokeObjectURL(gone)
  await expect(new $Uploader().upload_one(gone)).rejects.toBeInstanceOf(Quiet)
  // The dot asks for at least one more character after the fixed text.
  expect(overlays.toast).toMatch(/^图片上传错误./)
  expect(steps).toEqual(['ended', 'ended'])
})

test('the progress shows without holding taps off, until everything has left', async () => {
  await start()
  const seen: unknown[] = []
  const { upload } = wire
  wire.upload = (form) => {
    for (const done of [0, 1, 2, 3]) {
      form.onProgress(done, 3)
      // An entry that held taps off would be noted as masked and fail the comparison below.
      seen.push(overlays.busy.map(({ text, mask }) => (mask ? 'masked' : text)))
    }
    return upload(form)
  }
  await new $Uploader().upload_one(URL.createObjectURL(await picture()))
  // Percentages are rounded down, as two of three gives 66 and not 67. At three of three the
  // message is already gone, before the answer has come.
  expect(seen).toEqual([['已上传0%,请稍后...'], ['已上传33%,请稍后...'], ['已上传66%,请稍后...'], []])
})

/** Something that plays for this long. */
function recording(seconds: number) {
  // One second takes 8000 bytes after the head, so 11 seconds make 88000 bytes and 11.5 make
  // 92000. The sizes in the head have to agree with that, as players take the duration from them.
  const rate = 8000
  const head = new DataView(new ArrayBuffer(44))
  const write = (at: number, text: string) => [...text].forEach((letter, i) => head.setUint8(at + i, letter.charCodeAt(0)))
  write(0, 'RIFF')
  head.setUint32(4, 36 + seconds * rate, true)
  write(8, 'WAVEfmt ')
  for (const [at, value] of [
    [16, 16],
    [24, rate],
    [28, rate],
    [40, seconds * rate],
  ] as const)
    head.setUint32(at, value, true)
  for (const [at, value] of [
    [20, 1],
    [22, 1],
    [32, 1],
    [34, 8],
  ] as const)
    head.setUint16(at, value, true)
  write(36, 'data')
  return new File([head, new Uint8Array(seconds * rate).fill(128)], 'video', { type: 'audio/wav' })
}

test('a video may be one second longer than asked', async () => {
  const { screen, steps } = await start()
  const pick = async (seconds: number) => {
    answerPicker(recording(seconds))
    const picked = new $Uploader().choose_video()
    await screen.getByRole('menuitem', { name: '从相册选择' }).click()
    return picked
  }
  const video = await pick(11)
  expect(video).toMatchObject({ localUrl: { tempFilePath: expect.stringMatching(/^blob:/) }, httpUrl: expect.stringMatching(/^\/uploads/) })
  // The limit is 10 and one second is let pass: 11 is stored and 11.5 is refused before anything
  // is sent, which leaves a single upload in steps.
  await expect(pick(11.5)).rejects.toBeInstanceOf(Quiet)
  expect(overlays.toast).toBe('视频长度不能大于10秒!')
  expect(steps).toEqual(['upload'])
})

test('the file server keeps only what it knows to be harmless', async () => {
  const { backend, steps } = await start()
  // The name promises a picture, but the type and the content are those of a page, and the name
  // must not decide.
  const page = new File(['<script>alert(1)</script>'], 'a.png', { type: 'text/html' })
  await expect(new $Uploader().upload_one(URL.createObjectURL(page))).rejects.toMatchObject({ reply: { message: '不支持这种文件格式' } })
  // Without sessions the backend no longer knows the user, so even a proper picture is refused.
  backend.sessions.clear()
  await expect(new $Uploader().upload_one(URL.createObjectURL(await picture()))).rejects.toMatchObject({ reply: { status: 401 } })
  expect(steps.filter((step) => step === 'ended')).toHaveLength(2)
})

// Both ends of a range are included and the last byte is number 9. An end of 99 is cut to 9, and
// -2 means the last two bytes. A start of 10 lies past the end and gives 416, while the reversed
// range is ignored and the whole file comes with 200.
test.each([
  ['bytes=0-1', 206, '01', 'bytes 0-1/10'],
  ['bytes=7-', 206, '789', 'bytes 7-9/10'],
  ['bytes=-2', 206, '89', 'bytes 8-9/10'],
  ['bytes=8-99', 206, '89', 'bytes 8-9/10'],
  ['bytes=10-', 416, '', 'bytes */10'],
  ['bytes=5-4', 200, '0123456789', null],
])('the file server answers a player that asks for %s', async (range, status, text, part) => {
  const { backend } = await start()
  backend.files.files.set('/uploads/x.mp4', new Blob(['0123456789'], { type: 'audio/mp4' }))
  const reply = await backend.app.request('/uploads/x.mp4', { headers: { range } })
  expect([reply.status, await reply.text(), reply.headers.get('content-range')]).toEqual([status, text, part])
})

test('a touch while the phone still converts what was picked doesn’t end the pick', async () => {
  const click = vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(() => undefined)
  onTestFinished(() => click.mockRestore())
  const picked = pickPictures(2)
  await vi.waitFor(() => expect(click).toHaveBeenCalled())
  // The mock keeps the this of each call, which is the input that was clicked.
  const input = click.mock.contexts[0] as HTMLInputElement
  document.body.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
  // A FileList can't be constructed directly, so a DataTransfer supplies one.
  const transfer = new DataTransfer()
  transfer.items.add(await picture())
  input.files = transfer.files
  input.dispatchEvent(new Event('change'))
  expect(await picked).toHaveLength(1)
})

test('files travel with their progress', async () => {
  const body = new FormData()
  body.append('file', new Blob([new Uint8Array(200_000)]))
  const seen: number[] = []
  const onProgress = (done: number, total: number) => void seen.push(done / total)
  const transfer = { url: '/static/logo.png', headers: {}, timeout: 5000, onProgress }
  // Whatever status comes back will do, since the address is only that of a static file; what
  // counts is that the body left with its progress.
  expect((await wire.upload({ ...transfer, body })).status).toBeGreaterThan(0)
  expect(seen.at(-1)).toBe(1)
  // Emptied in place, because onProgress goes on writing to this same array.
  seen.splice(0)
  expect(await wire.download(transfer)).toBe(200)
  expect(seen.at(-1)).toBe(1)
  // Nothing is expected to listen on this port. A missing answer must reject, whereas an answer
  // resolves to its status.
  await expect(wire.download({ ...transfer, url: 'http://localhost:1/' })).rejects.toBeDefined()
})
