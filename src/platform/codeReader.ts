import { BarcodeDetector, prepareZXingModule } from 'barcode-detector/ponyfill'
// It belongs to barcode-detector, which names its version.
import reader from 'zxing-wasm/reader/zxing_reader.wasm?url'

/** Reads codes where the browser can't. It comes with the first scan; its file is the app's own, not a stranger's. */
export async function loadReader() {
  await prepareZXingModule({ overrides: { locateFile: () => reader }, fireImmediately: true })
  return BarcodeDetector
}
