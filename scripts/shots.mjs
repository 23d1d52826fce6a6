/**
 * Pictures of the app's pages at phone size, into shots/.
 *   npm run shots                                     every page, as whom it is for, with a record where it needs one
 *   npm run shots -- --width 320 --answers empty      the same on a small phone, with nothing in the lists
 *   npm run shots -- --height 2000 pages/home/payment pages/home/vote_details?vid=2
 *   npm run shots -- kit/bars                         a page of the kit (src/kit)
 *   npm run shots -- --as staff --width 360 pages/staff_page/index
 * --as a role of backend/accounts.ts, or nobody; --answers empty, failed, or slow for a page that
 * still waits for them; --wait ms; --url serves from a running app.
 * As whom a page opens otherwise, and with what, stands in shot-ways.mjs.
 */
import { mkdirSync, readFileSync } from 'node:fs'
import { parseArgs } from 'node:util'
import { globSync } from 'tinyglobby'
import { runnerImport } from 'vite'
import { openPhone, serveSource } from './browser.mjs'
import { ways } from './shot-ways.mjs'

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    as: { type: 'string' },
    width: { type: 'string', default: '390' },
    height: { type: 'string', default: '844' },
    answers: { type: 'string', default: 'filled' },
    wait: { type: 'string', default: '700' },
    url: { type: 'string' },
  },
})

const { roles } = (await runnerImport('./backend/accounts.ts')).module
const table = readFileSync('src/pages.ts', 'utf8')
const built = globSync('src/pages/**/*.vue')
  .map((file) => file.slice(4, -4))
  .filter((path) => table.includes(`'${path}'`))
const wanted = positionals.length ? positionals : built.toSorted()

/** Whose page it is, its address, and what opens it from the page below. */
function wayTo(path) {
  const usual = /^pages\/staff_page/.test(path) ? 'staff' : /^pages\/business_page/.test(path) ? 'merchant' : 'resident'
  const { as = usual, below, tap, tabs, ...record } = ways[path] ?? {}
  const query = new URLSearchParams(record).toString()
  return { path, as: values.as ?? as, address: below ?? (query ? `${path}?${query}` : path), tap, tabs }
}

const server = values.url ? { address: values.url, close: () => undefined } : await serveSource(5300 + (process.pid % 600))

/** Lists without a row, or a server that answers nothing properly, for what a page asks once somebody is signed in. */
const others = {
  failed: (route) => route.fulfill({ status: 500, body: '' }),
  /** The picture is taken before they come. */
  slow: (route) => (route.request().url().includes('/my_info') ? route.continue() : undefined),
  async empty(route) {
    const response = await route.fetch()
    const answer = await response.json().catch(() => null)
    if (Array.isArray(answer?.data)) answer.data = []
    else if (Array.isArray(answer?.data?.data)) Object.assign(answer.data, { data: [], next_page_url: null })
    await route.fulfill({ response, json: answer })
  },
}

/** A phone on which somebody has signed in, through the app's own request function and before the app starts. */
async function phoneOf(role) {
  const { browser, context } = await openPhone({ viewport: { width: Number(values.width), height: Number(values.height) } })
  const page = await context.newPage()
  page.on('pageerror', (error) => console.log(`  ! ${error.message}`))
  page.on('console', (message) => message.type() === 'error' && console.log(`  ! ${message.text()}`))
  // Without a page that names its icon, the browser would look for one and report that there is none.
  await page.route('**/signing-in', (route) => route.fulfill({ contentType: 'text/html', body: '<link rel="icon" href="/static/logo.png" />' }))
  await page.goto(`${server.address}/signing-in`)
  if (roles[role]) {
    await page.evaluate(
      async ([phone]) => {
        const { $ajax } = await import('/src/common/request.ts')
        const { $api } = await import('/src/common/api.ts')
        const { data } = await $ajax({ url: $api.login, method: 'POST', data: { phone, password: 'halvora1' } })
        localStorage.setItem('userInfo', JSON.stringify(data))
        localStorage.setItem('showLeadPage', JSON.stringify(true))
      },
      [roles[role]],
    )
  }
  if (others[values.answers]) await context.route('**/api/**', others[values.answers])
  return { browser, page }
}

const answers = values.answers === 'filled' ? '' : `-${values.answers}`
async function settle(page) {
  // With answers that don't come, the network never rests.
  await page.waitForLoadState(values.answers === 'slow' ? 'load' : 'networkidle').catch(() => undefined)
  await page.waitForTimeout(Number(values.wait))
}
async function picture(page, name) {
  const file = `shots/${name.replace(/^pages\//, '').replace(/[^\w-]+/g, '_')}-${values.width}${answers}.png`
  await page.screenshot({ path: file })
  console.log(file)
}

async function press(page, steps) {
  for (const step of steps) {
    const target = page.locator(step).filter({ visible: true }).first()
    // The loading indicator holds a finger off.
    await (values.answers === 'slow' ? target.dispatchEvent('click', {}, { timeout: 3000 }) : target.click({ timeout: 3000 }))
    await settle(page)
  }
}

async function shoot(page, { path, address, tap, tabs = [] }) {
  await page.goto('about:blank')
  // The kit's pages have an entry of their own.
  await page.goto(`${server.address}/${/^kit\b/.test(path) ? 'kit.html' : ''}#/${address}`)
  await settle(page)
  if (tap) await press(page, tap)
  if (!page.url().includes(path)) console.log(`  ! ${path} didn't open`)
  await picture(page, path)
  for (const [index, steps] of tabs.entries()) {
    await press(page, steps)
    await picture(page, `${path}_${index + 2}`)
  }
}

mkdirSync('shots', { recursive: true })
const all = wanted.map(wayTo)
for (const role of new Set(all.map(({ as }) => as))) {
  const { browser, page } = await phoneOf(role)
  for (const way of all.filter(({ as }) => as === role)) await shoot(page, way).catch((error) => console.log(`  ! ${way.path}: ${error.message}`))
  await browser.close()
}
await server.close()
process.exit(0)
