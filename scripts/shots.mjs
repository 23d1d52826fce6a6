/**
 * Pictures of the app's pages at phone size, into shots/.
 *   npm run shots                                     every page that is built
 *   npm run shots -- pages/home/payment pages/login/login?phone=1
 *   npm run shots -- kit/bars                         a page of the kit (src/kit)
 *   npm run shots -- --as staff --width 360 pages/staff_page/index
 * --as resident (default), any other role of backend/accounts.ts, or nobody; --wait ms; --url serves from a running app.
 */
import { mkdirSync, readFileSync } from 'node:fs'
import { parseArgs } from 'node:util'
import { globSync } from 'tinyglobby'
import { runnerImport } from 'vite'
import { openPhone, serveSource } from './browser.mjs'

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    as: { type: 'string', default: 'resident' },
    width: { type: 'string', default: '390' },
    wait: { type: 'string', default: '700' },
    url: { type: 'string' },
  },
})

const { roles } = (await runnerImport('./backend/accounts.ts')).module
const table = readFileSync('src/pages.ts', 'utf8')
const built = globSync('src/pages/**/*.vue').map((file) => file.slice(4, -4)).filter((path) => table.includes(`'${path}'`))
const wanted = positionals.length ? positionals : built

const server = values.url ? { address: values.url, close: () => undefined } : await serveSource(5300 + (process.pid % 600))
const { browser, context } = await openPhone({ viewport: { width: Number(values.width), height: 844 } })
const page = await context.newPage()
page.on('pageerror', (error) => console.log(`  ! ${error.message}`))
page.on('console', (message) => message.type() === 'error' && console.log(`  ! ${message.text()}`))

// Signs in through the app's own request function, before the app starts.
await page.goto(`${server.address}/static/logo.png`)
if (roles[values.as]) {
  await page.evaluate(async ([phone]) => {
    const { $ajax } = await import('/src/common/request.ts')
    const { $api } = await import('/src/common/api.ts')
    const { data } = await $ajax({ url: $api.login, method: 'POST', data: { phone, password: 'halvora1' } })
    localStorage.setItem('userInfo', JSON.stringify(data))
    localStorage.setItem('showLeadPage', JSON.stringify(true))
  }, [roles[values.as]])
}

mkdirSync('shots', { recursive: true })
for (const path of wanted) {
  await page.goto('about:blank')
  // The kit's pages have an entry of their own.
  await page.goto(`${server.address}/${/^kit\b/.test(path) ? 'kit.html' : ''}#/${path}`)
  await page.waitForLoadState('networkidle').catch(() => undefined)
  await page.waitForTimeout(Number(values.wait))
  const file = `shots/${path.replace(/^pages\//, '').replace(/[^\w-]+/g, '_')}-${values.width}.png`
  await page.screenshot({ path: file })
  console.log(file)
}
await browser.close()
await server.close()
process.exit(0)
