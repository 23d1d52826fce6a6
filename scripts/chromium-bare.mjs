import { spawn } from 'node:child_process'
import { createInterface } from 'node:readline'
import { WebSocket } from 'ws'
import { findChromium } from './chromium.mjs'

/**
 * Chromium with no more of its inspector switched on than a measurement needs. Playwright watches the network,
 * and that makes each request of a page collect the call stack that it came from. `profile` is a folder to fill.
 */
export async function openBareChromium(profile) {
  const flags = ['--headless=new', '--remote-debugging-port=0', '--no-first-run', '--disable-sync', '--disable-quic']
  flags.push('--disable-background-networking', '--disable-component-update', '--disable-gpu')
  flags.push(`--user-data-dir=${profile}`)
  if (process.getuid?.() === 0) flags.push('--no-sandbox')
  const browser = spawn(findChromium(), flags, { stdio: ['ignore', 'ignore', 'pipe'] })
  const address = await new Promise((resolve) => {
    createInterface(browser.stderr).on('line', (line) => {
      const found = line.match(/DevTools listening on (\S+)/)
      if (found) resolve(found[1])
    })
  })

  const socket = new WebSocket(address)
  await new Promise((resolve) => socket.once('open', resolve))
  const answers = new Map()
  socket.on('message', (text) => {
    const { id, result, error } = JSON.parse(text)
    answers.get(id)?.(result ?? Promise.reject(new Error(error?.message)))
  })
  let last = 0
  const send = (method, params = {}, sessionId) =>
    new Promise((resolve) => {
      answers.set(++last, resolve)
      socket.send(JSON.stringify({ id: last, method, params, sessionId }))
    })

  return {
    close: () => browser.kill(),
    /** A phone-sized page with empty storage, on a processor slowed 4 times. */
    async newPage() {
      const { browserContextId } = await send('Target.createBrowserContext')
      const { targetId } = await send('Target.createTarget', { url: 'about:blank', browserContextId })
      const { sessionId } = await send('Target.attachToTarget', { targetId, flatten: true })
      const call = (method, params) => send(method, params, sessionId)
      await call('Emulation.setDeviceMetricsOverride', { width: 390, height: 844, deviceScaleFactor: 2, mobile: true })
      await call('Emulation.setCPUThrottlingRate', { rate: 4 })
      await call('Page.enable')
      return {
        /** Runs this in the page before its own scripts. */
        begin: (source) => call('Page.addScriptToEvaluateOnNewDocument', { source }),
        async open(url) {
          // Only the page in front draws.
          await call('Page.bringToFront')
          await call('Page.navigate', { url })
        },
        async read(expression) {
          const { result } = await call('Runtime.evaluate', { expression, awaitPromise: true, returnByValue: true })
          return result.value
        },
        close: () => send('Target.disposeBrowserContext', { browserContextId }),
      }
    },
  }
}
