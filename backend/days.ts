import type { Core } from './core'

/** When something was published, in Unix seconds: so many days ago, at this hour of China, wherever this runs. */
export function daysAgo(core: Core) {
  const today = Math.floor(core.seconds() / 86_400 + 8 / 24)
  return (days: number, hour: number) => (today - days) * 86_400 + (hour - 8) * 3600
}

const inChina = (seconds: number) => new Date((seconds + 8 * 3600) * 1000).toISOString()

/** A time of day in China, such as "18:05". */
export const clockOf = (seconds: number) => inChina(seconds).slice(11, 16)

/** The date in China, such as "2024-03-08", and the second in which such a day begins there. */
export const dateOf = (seconds: number) => inChina(seconds).slice(0, 10)
export const dayBegins = (date: string) => Date.parse(`${date}T00:00:00+08:00`) / 1000
