import type { Core } from './core'

/** When something was published, in Unix seconds: so many days ago, at this hour of China, wherever this runs. */
export function daysAgo(core: Core) {
  const today = Math.floor(core.seconds() / 86_400 + 8 / 24)
  return (days: number, hour: number) => (today - days) * 86_400 + (hour - 8) * 3600
}
