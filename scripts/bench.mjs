/**
 * How quick the production build is: the first launch, the everyday one (signed in, files cached) and opening a page,
 * each beside an empty Vue page measured in the same run on a processor slowed 4 times, and the compressed size of
 * what the first screen loads.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'
import { build, preview } from 'vite'
import { openPhone, serveBuild } from './browser.mjs'
import { openBareChromium } from './chromium-bare.mjs'

/**
 * An odd count, so that median() finds a true middle: of 15 sorted values it takes index 7, with
 * seven on either side.
 */
const runs = 15
const root = process.cwd()
mkdirSync(join(root, 'node_modules/.tmp'), { recursive: true })
/**
 * The folder has to lie below the project: the empty page imports 'vue' by its bare name, which is
 * looked up in the node_modules of the folders above it.
 */
const folder = mkdtempSync(join(root, 'node_modules/.tmp/bench-'))

async function serveEmptyPage(port) {
  const source = join(folder, 'empty')
  mkdirSync(source)
  writeFileSync(join(source, 'index.html'), '<!doctype html><div id="app"></div><script type="module" src="./main.js"></script>')
  writeFileSync(join(source, 'main.js'), "import { createApp, h } from 'vue'\ncreateApp({ render: () => h('p', { class: 'frame' }, 'x') }).mount('#app')\n")
  // configFile: false keeps the project's own Vite settings and plugins out of the page that
  // serves as the yardstick. The build and the preview share these options, so the preview serves
  // the folder just built.
  const options = { configFile: false, logLevel: 'error', root: source, build: { outDir: join(folder, 'empty-dist') } }
  await build(options)
  const server = await preview({ ...options, preview: { port, strictPort: true } })
  return { address: `http://localhost:${port}`, close: () => server.close() }
}

/**
 * toSorted leaves the caller's list in its order. With an even count this takes the upper of the
 * two middle values.
 */
const median = (values) => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]

const pause = (time) => new Promise((resolve) => setTimeout(resolve, time))

/** Notes when the first words in this place have been drawn. The launch screen has none. */
function watchFirstWords(place) {
  // The function is sent to the page as source text, so it may use nothing from this module but
  // its argument. A frame callback runs before that frame is painted; the second frame and the
  // timeout after it put the reading behind the drawing. performance.now() counts from the start
  // of the navigation, so the noted value is already the launch time.
  const look = () => {
    if (!document.querySelector(place)?.textContent.trim()) requestAnimationFrame(look)
    else requestAnimationFrame(() => setTimeout(() => (window.firstWords = performance.now())))
  }
  requestAnimationFrame(look)
}

async function untilFirstWords(page, address) {
  await page.open(address)
  let time
  while (!time) {
    // Polling every 100 ms does not blur the result, since the page itself has noted the time.
    await pause(100)
    time = await page.read('window.firstWords')
  }
  return time
}

async function launchTime(address) {
  const page = await chromium.newPage()
  // Has to be registered before the page is opened, as it only reaches documents created later.
  // The new page has a browser context of its own, so nothing is cached from the run before.
  await page.begin(`(${watchFirstWords})('.frame')`)
  const time = await untilFirstWords(page, address)
  await page.close()
  return time
}

/** A phone that has had the page open a few times, with this in its storage. */
async function usedPhone(address, place, stored = {}) {
  const page = await chromium.newPage()
  // These scripts also run in about:blank, where touching localStorage throws; hence the look at
  // the protocol.
  await page.begin(`if (location.protocol === 'http:') Object.assign(localStorage, ${JSON.stringify(stored)})`)
  await page.begin(`(${watchFirstWords})(${JSON.stringify(place)})`)
  const launch = async () => {
    // Going through about:blank makes each launch load a new document, in which window.firstWords
    // is unset again.
    await page.open('about:blank')
    return untilFirstWords(page, address)
  }
  // The browser keeps compiled code from the third launch on.
  for (let run = 0; run < 4; run++) {
    // The times of these four launches are dropped; they only bring the phone to its everyday
    // state.
    await launch()
    await pause(1000)
  }
  return { launch, close: page.close }
}

/** Signs in, and answers what the phone then keeps. */
async function signIn(address, number) {
  const { browser, context } = await openPhone()
  const page = await context.newPage()
  await page.goto(`${address}/#/pages/login/login`)
  await page.getByPlaceholder('手机').fill(number)
  await page.getByPlaceholder('密码').fill('halvora1')
  await page.getByRole('button', { name: '登录', exact: true }).click()
  // Text in a tab shows that the sign-in has gone through. Reading the storage before that could
  // miss what it writes.
  await page.locator('.tab').getByText(/\S/).first().waitFor()
  // The spread turns the storage into a plain object, which can be handed from the page to this
  // script.
  const stored = await page.evaluate(() => ({ ...localStorage, showLeadPage: 'true' }))
  await browser.close()
  return stored
}

/** From the change of address to the frame in which the new page's words stand; its code has been fetched before. */
function openOnce(hash) {
  return new Promise((resolve) => {
    const before = document.querySelector('.frame')
    const start = performance.now()
    location.hash = hash
    const look = () => {
      // The old page may still stand in the document beside the new one, so the last frame is
      // taken and compared with the one noted before the change.
      const now = [...document.querySelectorAll('.frame')].at(-1)
      if (now !== before && now?.querySelector('.scroll')?.textContent.trim()) resolve(performance.now() - start)
      else requestAnimationFrame(look)
    }
    requestAnimationFrame(look)
  })
}

async function openingTime(address, route, stored) {
  const page = await chromium.newPage()
  await page.begin(`if (location.protocol === 'http:') Object.assign(localStorage, ${JSON.stringify(stored)})`)
  const times = []
  await page.open(address)
  await pause(2000)
  // Run 0 only fetches the page's code and is not counted, which leaves 15 times out of 16
  // openings. The run number makes each address differ from the last; setting the same hash again
  // would open nothing.
  for (let run = 0; run <= runs; run++) {
    const time = await page.read(`(${openOnce})('${route}?run=${run}')`)
    if (run) times.push(time)
    await pause(150)
  }
  await page.close()
  return median(times)
}

/** Scripts and styles that the first screen asks for before anything is touched. */
async function firstLoad(address, outDir) {
  const { browser, context } = await openPhone()
  const page = await context.newPage()
  const files = new Set()
  page.on('requestfinished', (request) => {
    if (['script', 'stylesheet'].includes(request.resourceType())) files.add(new URL(request.url()).pathname)
  })
  // Work that the page puts off until it is idle never starts, so files fetched ahead that way
  // stay out of the sum.
  await page.addInitScript(() => (window.requestIdleCallback = () => 0))
  await page.goto(address, { waitUntil: 'networkidle' })
  await browser.close()
  // Each file is compressed by itself, as it would be sent. The set holds paths without their
  // queries, so a file asked for twice counts once.
  return [...files].reduce((sum, file) => sum + gzipSync(readFileSync(join(outDir, file))).length, 0)
}

const outDir = join(folder, 'dist')
const app = await serveBuild(outDir, 5911)
const empty = await serveEmptyPage(5912)
const chromium = await openBareChromium(join(folder, 'profile'))

const launches = { app: [], empty: [] }
// The two pages take turns, so that a machine growing slower or faster during the run affects both
// alike.
for (let run = 0; run < runs; run++) {
  launches.empty.push(await launchTime(empty.address))
  launches.app.push(await launchTime(app.address))
}
const [resident, staff, merchant] = [
  await signIn(app.address, '13800000001'),
  await signIn(app.address, '13800000002'),
  await signIn(app.address, '13800000003'),
]
const everyday = { app: [], empty: [] }
const phones = {
  empty: await usedPhone(empty.address, '.frame'),
  app: await usedPhone(app.address, '.tab', resident),
}
for (let run = 0; run < runs; run++) {
  everyday.empty.push(await phones.empty.launch())
  everyday.app.push(await phones.app.launch())
}
// Both phones are closed before the openings are timed, so that they take no processor time from
// them.
await Promise.all([phones.empty.close(), phones.app.close()])
const openings = []
for (const [route, stored] of [
  ['pages/home/payment', resident],
  ['pages/staff_page/home/apply_vacation', staff],
  ['pages/staff_page/home/dealwith_approval', staff],
  ['pages/business_page/management/goods_create', merchant],
  ['pages/business_page/personal/wallet', merchant],
]) {
  openings.push([route, await openingTime(app.address, `#/${route}`, stored)])
}
const bytes = await firstLoad(app.address, outDir)
const base = median(launches.empty)

console.log(`An empty Vue page shows after ${base.toFixed(0)} ms.`)
console.log(`Launch to the first screen: ${(median(launches.app) / base).toFixed(2)} times that`)
console.log(
  `Everyday start to the home: ${(median(everyday.app) / median(everyday.empty)).toFixed(2)} times an empty page's, ${median(everyday.app).toFixed(0)} ms (aim: 2)`,
)
console.log('Opening a page (aim: 50 ms):')
for (const [route, time] of openings) console.log(`  ${time.toFixed(0)} ms  ${route}`)
console.log(`First load: ${(bytes / 1000).toFixed(1)} kB gzip of scripts and styles (aim: 70 kB)`)

// The browser goes first, because its profile lies in the folder that is removed below. Its files
// may be held a moment longer, hence the retries.
chromium.close()
await Promise.all([app.close(), empty.close()])
rmSync(folder, { recursive: true, force: true, maxRetries: 10 })
process.exit(0)
