import { chromium } from 'playwright'
import { build, createServer, preview } from 'vite'
import { findChromium, person } from './chromium.mjs'

/** A phone in Chromium, 390 × 844 unless said otherwise. */
export async function openPhone(options = {}) {
  const browser = await chromium.launch({ executablePath: findChromium(), args: ['--disable-quic', '--disable-sync'] })
  const context = await browser.newContext({
    viewport: { width: 390, height: 844 },
    deviceScaleFactor: 2,
    isMobile: true,
    ...person,
    ...options,
  })
  return { browser, context }
}

const quiet = { logLevel: 'error' }

/** The production build with the development settings, served together with the stand-in back end. */
export async function serveBuild(outDir, port) {
  await build({ ...quiet, mode: 'development', build: { outDir, emptyOutDir: true } })
  // A phone keeps the app's files.
  const headers = { 'cache-control': 'max-age=3600' }
  const server = await preview({ ...quiet, mode: 'development', build: { outDir }, preview: { port, strictPort: true, headers } })
  return { address: `http://localhost:${port}`, close: () => server.close() }
}

export async function serveSource(port) {
  const server = await createServer({ ...quiet, server: { port, strictPort: true, hmr: false } })
  await server.listen()
  return { address: `http://localhost:${port}`, close: () => server.close() }
}
