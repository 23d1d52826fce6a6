import { afterEach, vi } from 'vitest'
import { closeApp } from './launch'

afterEach(() => {
  closeApp()
  vi.useRealTimers()
})
