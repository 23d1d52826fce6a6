import { shallowRef } from 'vue'

/** Stands in for the phone's code scanner: the camera where the browser can read codes, else a field to type the code. */

/** Named as the phone's scanner names them. */
export type CodeType = 'CODE_128' | 'QR_CODE' | 'EAN_13' | (string & {})

export interface ScannedCode {
  type: CodeType
  text: string
}

export interface Scan {
  /** what a typed code counts as */
  expected: CodeType
  end: (code: ScannedCode | null) => void
}

/** The scan that is open; components/ScannerSheet draws it. */
export const scan = shallowRef<Scan | null>(null)

/** Opens the scanner; answers the first code in sight, or null when the user goes back. */
export function scanCode(expected: CodeType = 'QR_CODE'): Promise<ScannedCode | null> {
  scan.value?.end(null)
  return new Promise((resolve) => {
    scan.value = {
      expected,
      end: (code) => {
        scan.value = null
        resolve(code)
      },
    }
  })
}

/** Not in every browser, and not yet in TypeScript's own types. */
interface Detector {
  detect(source: HTMLVideoElement): Promise<{ format: string; rawValue: string }[]>
}
type DetectorClass = new () => Detector

/**
 * Shows the camera in `video` and answers the first code in sight. Rejects where there is no camera or nothing that
 * reads codes. The signal puts the camera to rest, at whatever point.
 */
export async function readCamera(video: HTMLVideoElement, signal: AbortSignal): Promise<ScannedCode> {
  const { BarcodeDetector } = window as { BarcodeDetector?: DetectorClass }
  if (!BarcodeDetector || !navigator.mediaDevices) throw new Error('nothing reads codes here')
  const detector = new BarcodeDetector()
  const stream = await navigator.mediaDevices.getUserMedia({ video: { facingMode: 'environment' } })
  const rest = () => stream.getTracks().forEach((track) => track.stop())
  signal.addEventListener('abort', rest)
  if (signal.aborted) rest()

  video.srcObject = stream
  await video.play()
  while (!signal.aborted) {
    const [code] = await detector.detect(video).catch(() => [])
    if (code && !signal.aborted) return { type: code.format.toUpperCase(), text: code.rawValue }
    await new Promise((resolve) => setTimeout(resolve, 150))
  }
  throw new Error('closed')
}
