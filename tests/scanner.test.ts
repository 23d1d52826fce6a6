/*
 * Tests scanCode with a drawn camera picture, with pictures from the album and with typed input
 * when the camera is refused. Each test sets up its camera before scanning, then awaits the
 * promise of scanCode, which gives the type and the text of the code.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { scanCode } from '../src/platform/scanner'
import { drawCodes, showCamera } from './camera'
import { launch } from './launch'
import { told } from './person'
import { answerPicker } from './pick'

const pass = '{"id":7,"time":1577203200}'

// In the last row both codes are in view, and only makes the scanner pass over the barcode.
test.each([
  { sees: { qr: pass }, only: undefined, code: { type: 'QR_CODE', text: pass } },
  { sees: { barcode: true }, only: undefined, code: { type: 'CODE_39', text: '12' } },
  { sees: { qr: pass, barcode: true }, only: 'QR_CODE', code: { type: 'QR_CODE', text: pass } },
])('the camera sees $sees and answers $code.type', async ({ sees, only, code }) => {
  showCamera(sees)
  await launch()
  expect(await scanCode({ only })).toEqual(code)
  // Holds both for a hidden video and for one that has been removed, where the optional call gives
  // undefined.
  await vi.waitFor(() => expect(document.querySelector('video')?.checkVisibility()).not.toBe(true))
})

test('a picture of the album is read where that is allowed, and one without a code leaves the scanner open', async () => {
  showCamera({})
  const { screen } = await launch()
  const file = async (qr?: string) =>
    new File([await new Promise<Blob>((resolve) => drawCodes({ qr }).toBlob((blob) => resolve(blob!)))], 'a.png', { type: 'image/png' })
  // One promise covers both pictures: the first has no code and must leave it open, the second
  // settles it.
  const code = scanCode({ album: true })
  const button = screen.getByRole('button', { name: '从相册选择' })
  answerPicker(await file())
  await button.click()
  await told('图片中没有可识别的编码')
  answerPicker(await file(pass))
  await button.click()
  expect(await code).toEqual({ type: 'QR_CODE', text: pass })

  void scanCode()
  // Waits for the scanner to be there first; otherwise the missing button would prove nothing.
  await expect.element(screen.getByText('将条形码或二维码放入框内')).toBeVisible()
  await expect.element(button).not.toBeInTheDocument()
})

test('without a camera the code is typed', async () => {
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValueOnce(new Error('refused'))
  const { screen } = await launch()
  // The typed option also becomes the type of the answer, as typed text doesn't show one.
  const code = scanCode({ typed: 'CODE_128' })
  await screen.getByRole('textbox', { name: '编码' }).fill('730000010021')
  await screen.getByRole('button', { name: '确定' }).click()
  expect(await code).toEqual({ type: 'CODE_128', text: '730000010021' })
})

test('what stands nowhere in print can’t be typed', async () => {
  vi.stubEnv('VITE_STAND_INS', '')
  // Registered right away, so the setting is undone even when the test fails.
  onTestFinished(() => void vi.unstubAllEnvs())
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValueOnce(new Error('refused'))
  const { screen } = await launch()
  void scanCode({ album: true })
  await expect.element(screen.getByText('此设备无法扫码')).toBeVisible()
  await expect.element(screen.getByRole('textbox')).not.toBeInTheDocument()
  await expect.element(screen.getByRole('button', { name: '从相册选择' })).toBeVisible()
})
