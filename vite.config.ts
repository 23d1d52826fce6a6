import { rmSync } from 'node:fs'
import { resolve } from 'node:path'
import vue from '@vitejs/plugin-vue'
import { playwright } from '@vitest/browser-playwright'
import type { Plugin as PostcssPlugin } from 'postcss'
import { defineConfig, type Plugin } from 'vitest/config'
import packageJson from './package.json' with { type: 'json' }
import { findChromium, person } from './scripts/chromium.mjs'
import { wrongSettings } from './scripts/settings.mjs'
import { loadEnv, runnerImport } from 'vite'

/** Refuses wrong settings, and leaves the stand-in back end's pictures out of a release. */
const release: Plugin = {
  name: 'release',
  apply: 'build',
  configResolved({ env }) {
    const wrong = wrongSettings(env)
    if (wrong.length) throw new Error(`Wrong settings (see .env.example):\n  ${wrong.join('\n  ')}`)
  },
  writeBundle({ dir }) {
    if (!this.environment.config.env.VITE_STAND_INS) rmSync(resolve(dir!, 'static/seed'), { recursive: true })
  },
}

/** Sizes in rpx are 1/750 of the phone's width. */
const rpx: PostcssPlugin = {
  postcssPlugin: 'rpx',
  Declaration(declaration) {
    if (declaration.value.includes('rpx')) {
      declaration.value = declaration.value.replace(/(-?[\d.]+)rpx\b/g, 'calc($1 * var(--rpx))')
    }
  },
}

/** Lets the browser compile a file's functions while it arrives. It reads this in the very first line only. */
const compileEarly: Plugin = {
  name: 'compile-early',
  generateBundle: {
    order: 'post',
    handler(_, bundle) {
      for (const file of Object.values(bundle)) {
        if (file.type === 'chunk') file.code = `//# allFunctionsCalledOnLoad\n${file.code}`
      }
    },
  },
}

/**
 * Fetches the home together with the core for whoever is signed in. It would otherwise be asked for only when the core
 * has run, and wait for the news that its styles have come, which the browser tells late.
 */
const fetchHome: Plugin = {
  name: 'fetch-home',
  transformIndexHtml(_, { bundle = {} }) {
    const home = Object.values(bundle).find((file) => file.type === 'chunk' && file.name === 'home')
    if (home?.type !== 'chunk') return []
    const styles = [...(home.viteMetadata?.importedCss ?? [])]
    const links = [{ rel: 'modulepreload', href: `/${home.fileName}` }, ...styles.map((file) => ({ rel: 'stylesheet', href: `/${file}`, blocking: 'render' }))]
    const children = `if (localStorage.userInfo) for (const link of ${JSON.stringify(links)}) document.head.append(Object.assign(document.createElement('link'), link))`
    return [{ tag: 'script', children, injectTo: 'head' }]
  },
}

const port = Number(process.env.PORT) || 5173

const testing = Boolean(process.env.VITEST)
// Tests run with the development settings and have the back end in their page.
if (testing) Object.assign(process.env, loadEnv('development', process.cwd()))

async function startBackend() {
  const { module, dependencies } = await runnerImport<typeof import('./backend/vite')>('./backend/vite.ts')
  return module.backendPlugin([...dependencies, resolve('backend/vite.ts')])
}
const backend = testing ? [] : await startBackend()

export default defineConfig({
  plugins: [vue(), release, compileEarly, fetchHome, backend],
  define: { __VERSION__: JSON.stringify(packageJson.version) },
  css: { postcss: { plugins: [rpx] } },
  // Several test runs may stand side by side.
  server: { port, strictPort: !testing },
  preview: { port, strictPort: true },
  // Found only when a page first needs them, they would make the development server reload the app.
  optimizeDeps: {
    include: [
      '@noble/ciphers/aes.js',
      'barcode-detector/ponyfill',
      'dompurify',
      'gcoord',
      'hono',
      'jsqr',
      'leaflet',
      'qr',
      ...['date-picker', 'image-preview', 'picker', 'swipe', 'swipe-item', 'time-picker'].map((name) => `vant/es/${name}`),
    ],
  },
  build: {
    target: 'es2022',
    modulePreload: { polyfill: false },
    rolldownOptions: {
      output: {
        // Each file costs the phone time: the app's core comes in one, and the resident's home in another.
        codeSplitting: {
          groups: [
            { name: 'core', test: /src\/main\.ts$/, priority: 2 },
            { name: 'home', test: /src\/pages\/index\/(index|pages\/home_page)\.vue$/, priority: 1 },
          ],
        },
      },
    },
  },
  test: {
    // Vitest prints every rejection that nobody caught; tests/setup.ts judges them.
    onConsoleLog: (text) => !text.startsWith('PromiseRejectionEvent'),
    // A machine that is busy elsewhere may cost a test its time, once.
    retry: 1,
    // Waits end as soon as they can; a busy machine needs these limits.
    testTimeout: 40_000,
    expect: { poll: { timeout: 8000, interval: 10 } },
    projects: [
      {
        extends: true,
        test: {
          name: 'app',
          include: ['tests/*.test.ts'],
          setupFiles: ['tests/setup.ts'],
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            viewport: { width: 390, height: 844 },
            provider: playwright({
              launchOptions: { executablePath: testing ? findChromium() : undefined },
              contextOptions: person,
              actionTimeout: 10_000,
            }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
      {
        // Several phones at once, with the built app: each is a browser of its own, driven from here.
        extends: true,
        test: { name: 'stories', include: ['tests/stories/*.test.ts'], globalSetup: 'tests/stories/build.ts', testTimeout: 180_000 },
      },
    ],
  },
})
