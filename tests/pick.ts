import { onTestFinished, vi } from 'vitest'
import { wire } from '../src/platform/wire'

/** Answers the phone's file pickers for the rest of the test; no files means that the person goes back. */
export function answerPicker(...files: File[]) {
  const opened: { accept: string; multiple: boolean; camera: boolean }[] = []
  const click = vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(function (this: HTMLInputElement) {
    opened.push({ accept: this.accept, multiple: this.multiple, camera: this.hasAttribute('capture') })
    const transfer = new DataTransfer()
    files.forEach((file) => transfer.items.add(file))
    this.files = transfer.files
    this.dispatchEvent(new Event(files.length ? 'change' : 'cancel'))
  })
  onTestFinished(() => click.mockRestore())
  return opened
}

/** A picture in one colour, as a phone's camera or a screenshot brings it. */
export async function picture(width = 40, height = 30, { type = 'image/jpeg', colour = '#3a7' } = {}) {
  const context = new OffscreenCanvas(width, height).getContext('2d')!
  context.fillStyle = colour
  context.fillRect(0, 0, width, height)
  return new File([await context.canvas.convertToBlob({ type })], 'IMG_0001', { type })
}

/** Keeps pictures on their way up until the test lets them arrive. */
export function holdUploads() {
  const { upload } = wire
  let arrive!: () => void
  const gate = new Promise<void>((resolve) => (arrive = resolve))
  wire.upload = (form) => gate.then(() => upload(form))
  return arrive
}
