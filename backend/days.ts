import type { Core } from './core'

/** When something was published, in Unix seconds: so many days ago, at this hour of China, wherever this runs. */
export function daysAgo(core: Core) {
  const today = Math.floor(core.seconds() / 86_400 + 8 / 24)
  return (days: number, hour: number) => (today - days) * 86_400 + (hour - 8) * 3600
}

/** A time of day in China, such as "18:05". */
export const clockOf = (seconds: number) => new Date((seconds + 8 * 3600) * 1000).toISOString().slice(11, 16)
