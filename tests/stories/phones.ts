import { chromium, type Browser, type Locator, type Page } from 'playwright'
import { preview } from 'vite'
import { test as base, inject } from 'vitest'
import { createBackend, type Backend } from '../../backend'
import { roles, type Role } from '../../backend/accounts'
import { backendPlugin } from '../../backend/vite'
import { findChromium, person } from '../../scripts/chromium.mjs'

type Text = string | RegExp

/** What somebody sees and does on a phone, or in a part of its screen. Each step waits until it can be done. */
class Screen {
  constructor(protected readonly place: Page | Locator) {}

  tap = (name: Text) =>
    this.place
      .getByRole('button', { name, exact: true })
      .or(this.place.getByRole('tab', { name, exact: true }))
      .click()
  choose = (name: Text) => this.place.getByRole('menuitem', { name, exact: true }).click()
  write = (field: Text, text: string) => this.place.getByRole('textbox', { name: field, exact: true }).fill(text)
  sees = (text: Text) => this.place.getByText(text, { exact: true }).filter({ visible: true }).first().waitFor()
  /** The card that says this. Those of a tab at the side can't be reached. */
  card = (text: Text) => new Screen(this.place.locator('article:not([inert] *)').filter({ hasText: text, visible: true }))
  /** Waits until a form has closed by itself, which only a success does. */
  hasSent = (button: Text) => this.place.getByRole('button', { name: button, exact: true }).waitFor({ state: 'hidden' })
  open = () => (this.place as Locator).click()
}

export class Phone extends Screen {
  constructor(readonly page: Page) {
    super(page)
    // Only a busy machine needs so long.
    page.setDefaultTimeout(20_000)
  }

  back = () => this.page.goBack()

  /** Takes a picture from the album. */
  async addPicture(path: string) {
    await this.page.getByRole('button', { name: '添加图片' }).first().click()
    const [album] = await Promise.all([this.page.waitForEvent('filechooser'), this.choose('从相册选择')])
    await album.setFiles(path)
    await this.page.getByRole('button', { name: '查看图片1' }).waitFor()
  }

  /** Holds the screen of another phone before this one's camera. */
  async lookAt(other: Phone) {
    const screen = (await other.page.screenshot()).toString('base64')
    await this.page.evaluate(async (source) => {
      const image = new Image()
      image.src = `data:image/png;base64,${source}`
      await image.decode()
      const canvas = Object.assign(document.createElement('canvas'), { width: image.width, height: image.height })
      // A still picture sends no frames by itself.
      setInterval(() => canvas.getContext('2d')!.drawImage(image, 0, 0), 50)
      navigator.mediaDevices.getUserMedia = async () => canvas.captureStream(20)
    }, screen)
  }
}

interface Estate {
  browser: Browser
  backend: Backend
  address: string
  phone: (as: Role) => Promise<Phone>
}

/** Every story has an estate of its own, and hands out phones to its people: `async ({ phone }) => { const resident = await phone('resident') … }` */
export const test = base.extend<Estate>({
  browser: [
    async ({}, use) => {
      const browser = await chromium.launch({ executablePath: findChromium(), args: ['--disable-quic', '--disable-sync'] })
      await use(browser)
      await browser.close()
    },
    { scope: 'file' },
  ],

  backend: async ({}, use) => use(createBackend()),

  address: async ({ backend }, use) => {
    const server = await preview({
      configFile: false,
      logLevel: 'error',
      plugins: [backendPlugin([], backend)],
      build: { outDir: inject('app') },
      preview: { port: 0 },
    })
    await use(server.resolvedUrls!.local[0]!)
    await server.close()
  },

  phone: async ({ browser, backend, address, task }, use) => {
    const errors: Error[] = []
    const { origin } = new URL(address)

    await use(async (as) => {
      const stored = { userInfo: backend.account.signIn(roles[as]), showLeadPage: true }
      const localStorage = Object.entries(stored).map(([name, value]) => ({ name, value: JSON.stringify(value) }))
      const context = await browser.newContext({
        ...person,
        viewport: { width: 390, height: 844 },
        isMobile: true,
        storageState: { cookies: [], origins: [{ origin, localStorage }] },
      })
      const page = await context.newPage()
      page.on('pageerror', (error) => errors.push(error))
      await page.goto(address)
      return new Phone(page)
    })

    for (const [index, context] of browser.contexts().entries()) {
      // What each phone showed at the end tells more than the step that failed.
      if (task.result?.errors?.length) await context.pages()[0]?.screenshot({ path: `shots/story-${index + 1}.png` })
      await context.close()
    }
    if (errors.length) throw new AggregateError(errors, errors.join('\n'))
  },
})
