import type { Core } from './core'

/** When something was published, in Unix seconds: so many days ago, at this hour of China, wherever this runs. */
export function daysAgo(core: Core) {
  const today = Math.floor(core.seconds() / 86_400 + 8 / 24)
  return (days: number, hour: number) => (today - days) * 86_400 + (hour - 8) * 3600
}

const inChina = (seconds: number) => new Date((seconds + 8 * 3600) * 1000).toISOString()

/** A time of day in China, such as "18:05", and the same with its seconds. */
export const clockOf = (seconds: number) => inChina(seconds).slice(11, 16)
export const timeOf = (seconds: number) => inChina(seconds).slice(11, 19)

/** The date in China, such as "2024-03-08"; the instant of a date and time there, and the one in which such a day begins. */
export const dateOf = (seconds: number) => inChina(seconds).slice(0, 10)
export const fromChina = (date: string, time: string) => Date.parse(`${date}T${time}+08:00`) / 1000
export const dayBegins = (date: string) => fromChina(date, '00:00:00')

/** The date so many days after another. */
export const dayAfter = (day: string, days = 1) => new Date(Date.parse(day) + days * 86_400_000).toISOString().slice(0, 10)
