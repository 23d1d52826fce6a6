/** Builds for production, starts the built app and waits for its first screen. */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { openPhone, serveBuild } from './browser.mjs'

const folder = mkdtempSync(join(tmpdir(), 'halvora-'))
/**
 * The process id spreads the port over 5900 to 5989, so that runs side by side seldom meet.
 */
const server = await serveBuild(folder, 5900 + (process.pid % 90))
const { browser, context } = await openPhone()
const page = await context.newPage()
const errors = []
page.on('pageerror', (error) => errors.push(error.message))

try {
  await page.goto(server.address)
  // Any visible character will do, so the check doesn't depend on what the first screen says.
  await page.locator('.frame').getByText(/\S/).first().waitFor({ timeout: 15_000 })
  if (errors.length) throw new Error(errors.join('\n'))
  console.log('The built app shows its first screen.')
} finally {
  await browser.close()
  await server.close()
  rmSync(folder, { recursive: true, force: true })
}
// Reached only on success: an error from the try block still ends the script with a failure.
process.exit(0)
