import encodeQR from 'qr'
import { onTestFinished, vi } from 'vitest'

/** Bars of Code 39 for "*12*": wide and narrow ones, each second one white. */
const bars = ['nWnnWnWnn', 'WnnWnnnnW', 'nnWWnnnnW', 'nWnnWnWnn'].join('n')

/** A picture of codes as a camera sees them. */
export function drawCodes({ qr, barcode }: { qr?: string; barcode?: boolean }): HTMLCanvasElement {
  const canvas = Object.assign(document.createElement('canvas'), { width: 900, height: 700 })
  const context = canvas.getContext('2d')!
  context.fillStyle = '#fff'
  context.fillRect(0, 0, 900, 700)
  context.fillStyle = '#000'
  if (barcode) {
    let x = 60
    for (const [at, bar] of [...bars].entries()) {
      const width = bar === 'W' ? 12 : 4
      if (at % 2 === 0) context.fillRect(x, 20, width, 120)
      x += width
    }
  }
  if (qr) {
    const cells = encodeQR(qr, 'raw', { border: 4 })
    const size = Math.floor(500 / cells.length)
    for (const [y, line] of cells.entries()) for (const [x, dark] of line.entries()) if (dark) context.fillRect(200 + x * size, 180 + y * size, size, size)
  }
  return canvas
}

/** Holds codes before the phone's camera for the rest of the test. */
export function showCamera(codes: Parameters<typeof drawCodes>[0]) {
  const canvas = drawCodes(codes)
  const stream = canvas.captureStream(20)
  // A still picture sends no frames by itself.
  const context = canvas.getContext('2d')!
  const timer = setInterval(() => context.fillRect(0, 0, 1, 1), 40)
  const camera = vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(async () => stream.clone())
  onTestFinished(() => {
    clearInterval(timer)
    camera.mockRestore()
  })
}
