import { isIos } from './device'
import { actionSheet } from './overlays'

/**
 * Pictures and videos from the phone's album and camera. What was picked gets a local address:
 * an <img> or <video> shows it, and `readLocalFile` reads it for the upload.
 */

export interface PickedVideo {
  tempFilePath: string
  /** in seconds; 0 when the phone can't tell */
  duration: number
  size: number
}

/** One picture comes from the album or the camera, several come from the album. Nothing picked gives an empty list. */
export async function pickPictures(count: number): Promise<string[]> {
  const files = await pick('image/*', { several: count > 1, camera: count > 1 ? '' : '拍照' })
  return files.slice(0, count).map((file) => URL.createObjectURL(file))
}

export async function pickVideo(): Promise<PickedVideo | null> {
  const [file] = await pick('video/*', { several: false, camera: '拍摄' })
  if (!file) return null
  const tempFilePath = URL.createObjectURL(file)
  return { tempFilePath, duration: await durationOf(tempFilePath), size: file.size }
}

/** A picture of the album as it is, or nothing. */
export const pickFromAlbum = async (): Promise<File | undefined> => (await openPicker('image/*', false, false))[0]

async function pick(accept: string, { several, camera }: { several: boolean; camera: string }): Promise<File[]> {
  // iOS asks by itself where the file shall come from.
  const source = camera && !isIos ? await actionSheet([camera, '从相册选择']) : 1
  return source < 0 ? [] : openPicker(accept, several, source === 0)
}

function openPicker(accept: string, several: boolean, camera: boolean): Promise<File[]> {
  return new Promise((resolve) => {
    const input = Object.assign(document.createElement('input'), { type: 'file', accept, multiple: several, hidden: true })
    if (camera) input.setAttribute('capture', 'environment')
    const end = () => {
      removeEventListener('pointerdown', end, true)
      input.remove()
      resolve([...(input.files ?? [])])
    }
    input.addEventListener('change', end)
    input.addEventListener('cancel', end)
    // Older web views, which have no popovers either, don't tell of a cancelled pick; a touch on the page does. Elsewhere
    // it means nothing: an iPhone still converts what was picked while its page is back.
    if (!('popover' in input)) addEventListener('pointerdown', end, true)
    document.body.append(input)
    input.click()
  })
}

function durationOf(address: string): Promise<number> {
  const video = Object.assign(document.createElement('video'), { preload: 'metadata', src: address })
  return new Promise((resolve) => {
    video.onloadedmetadata = () => resolve(Number.isFinite(video.duration) ? video.duration : 0)
    video.onerror = () => resolve(0)
  })
}

/** The file at a local address as it goes out: pictures are made smaller first. Rejects when the file has gone. */
export async function readLocalFile(address: string): Promise<Blob> {
  const file = await (await fetch(address)).blob()
  return file.type.startsWith('image/') && file.type !== 'image/gif' ? compress(file) : file
}

async function compress(picture: Blob): Promise<Blob> {
  const bitmap = await createImageBitmap(picture, { imageOrientation: 'from-image' }).catch(() => null)
  // What the phone can't read goes out as it is; the server judges it.
  if (!bitmap) return picture
  const { width, height } = bitmap
  // The longest side comes down to 1920 px, but a long screenshot keeps its width, or nobody could read it.
  const scale = Math.min(1, Math.max(1920 / Math.max(width, height), 1080 / Math.min(width, height)))
  const canvas = document.createElement('canvas')
  canvas.width = Math.round(width * scale)
  canvas.height = Math.round(height * scale)
  const context = canvas.getContext('2d')!
  context.drawImage(bitmap, 0, 0, canvas.width, canvas.height)
  bitmap.close()
  if (picture.type !== 'image/jpeg' && isTransparent(context)) return picture
  return new Promise((resolve) => canvas.toBlob((jpeg) => resolve(jpeg ?? picture), 'image/jpeg', 0.82))
}

function isTransparent(context: CanvasRenderingContext2D): boolean {
  const { data } = context.getImageData(0, 0, context.canvas.width, context.canvas.height)
  for (let alpha = 3; alpha < data.length; alpha += 4) if (data[alpha]! < 255) return true
  return false
}
