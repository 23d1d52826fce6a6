import { afterEach, vi } from 'vitest'
import { closeApp } from './launch'

// As patient as the limits in vite.config.ts.
const { waitFor } = vi
vi.waitFor = (callback, options = 8000) => waitFor(callback, options)

afterEach(() => {
  closeApp()
  vi.useRealTimers()
})
