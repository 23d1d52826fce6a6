import vue from '@vitejs/plugin-vue'
import { playwright } from '@vitest/browser-playwright'
import type { Plugin as PostcssPlugin } from 'postcss'
import { defineConfig, type Plugin } from 'vitest/config'
import { findChromium } from './scripts/chromium.mjs'
import { loadEnv, runnerImport } from 'vite'

const settings = ['VITE_API_URL', 'VITE_FILE_URL', 'VITE_SOCKET_URL', 'VITE_SIGN_KEY', 'VITE_SIGN_IV']

/** A build without one of its settings would only fail on people's phones. */
const needSettings: Plugin = {
  name: 'need-settings',
  configResolved({ env }) {
    const missing = settings.filter((name) => !env[name])
    if (missing.length) throw new Error(`Missing setting: ${missing.join(', ')} (see .env.example)`)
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

const port = Number(process.env.PORT) || 5173

const testing = Boolean(process.env.VITEST)
// Tests run with the development settings and have the back end in their page.
if (testing) Object.assign(process.env, loadEnv('development', process.cwd()))

const backend = testing ? [] : (await runnerImport<typeof import('./backend/vite')>('./backend/vite.ts')).module.backendPlugin()

export default defineConfig({
  plugins: [vue(), needSettings, backend],
  css: { postcss: { plugins: [rpx] } },
  server: { port, strictPort: true },
  preview: { port, strictPort: true },
  build: { target: 'es2022' },
  test: {
    include: ['tests/**/*.test.ts'],
    setupFiles: ['tests/setup.ts'],
    browser: {
      enabled: true,
      headless: true,
      screenshotFailures: false,
      viewport: { width: 390, height: 844 },
      provider: playwright({
        launchOptions: { executablePath: testing ? findChromium() : undefined },
        contextOptions: { reducedMotion: 'reduce', hasTouch: true, locale: 'zh-CN', timezoneId: 'Asia/Shanghai' },
        actionTimeout: 3000,
      }),
      instances: [{ browser: 'chromium' }],
    },
  },
})
