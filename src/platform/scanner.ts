import { shallowRef } from 'vue'

/** The code scanner: the camera, a picture of the album, and as the last way a field to type the code. */

/** Named as the phone's scanner names them. */
export type CodeType = 'CODE_128' | 'QR_CODE' | 'EAN_13' | (string & {})

export interface ScannedCode {
  type: CodeType
  text: string
}

interface ScanOptions {
  /** reads this kind and passes over all others */
  only?: CodeType
  /** offers the album's pictures too */
  album?: boolean
  /** what a typed code counts as, where it stands in print */
  typed?: CodeType
}

export interface Scan extends ScanOptions {
  end: (code: ScannedCode | null) => void
}

/** The scan that is open; components/frame/ScannerSheet draws it. */
export const scan = shallowRef<Scan | null>(null)

/** Opens the scanner; answers the first code in sight, or null when the user goes back. */
export function scanCode(options: ScanOptions = {}): Promise<ScannedCode | null> {
  scan.value?.end(null)
  return new Promise((resolve) => {
    scan.value = {
      ...options,
      end: (code) => {
        scan.value = null
        resolve(code)
      },
    }
  })
}

/** Not in every browser, and not yet in TypeScript's own types. */
interface Detector {
  detect(source: HTMLVideoElement | ImageBitmap): Promise<{ format: string; rawValue: string }[]>
}
interface DetectorClass {
  new (options?: { formats: string[] }): Detector
  getSupportedFormats(): Promise<readonly string[]>
}

/** Some browsers have a reader that reads nothing. */
async function makeDetector(only?: CodeType): Promise<Detector> {
  const formats = only && [only.toLowerCase()]
  const { BarcodeDetector: Own } = window as { BarcodeDetector?: DetectorClass }
  const known = (await Own?.getSupportedFormats().catch(() => [])) ?? []
  const Reader = known.includes(formats?.[0] ?? 'code_128') ? Own! : ((await (await import('./codeReader')).loadReader()) as unknown as DetectorClass)
  return formats ? new Reader({ formats }) : new Reader()
}

async function firstCode(detector: Detector, source: HTMLVideoElement | ImageBitmap): Promise<ScannedCode | null> {
  const [code] = await detector.detect(source).catch(() => [])
  return code ? { type: code.format.toUpperCase(), text: code.rawValue } : null
}

/**
 * Shows the camera in `video` and answers the first code in sight. Rejects where there is no camera or nothing that
 * reads codes. The signal puts the camera to rest, at whatever point.
 */
export async function readCamera(video: HTMLVideoElement, signal: AbortSignal, only?: CodeType): Promise<ScannedCode> {
  if (!navigator.mediaDevices) throw new Error('no camera')
  const coming = makeDetector(only)
  // The camera's refusal may come first.
  coming.catch(() => undefined)
  const stream = await navigator.mediaDevices.getUserMedia({ video: { facingMode: 'environment', width: { ideal: 1280 } } })
  const rest = () => stream.getTracks().forEach((track) => track.stop())
  signal.addEventListener('abort', rest)
  if (signal.aborted) rest()

  try {
    video.srcObject = stream
    await video.play()
    const detector = await coming
    while (!signal.aborted) {
      const code = await firstCode(detector, video)
      if (code && !signal.aborted) return code
      await new Promise((resolve) => setTimeout(resolve, 100))
    }
    throw new Error('closed')
  } finally {
    rest()
  }
}

/** The first code in a picture, or null. */
export async function readPicture(picture: Blob, only?: CodeType): Promise<ScannedCode | null> {
  const detector = await makeDetector(only)
  const bitmap = await createImageBitmap(picture, { imageOrientation: 'from-image' })
  return firstCode(detector, bitmap).finally(() => bitmap.close())
}
