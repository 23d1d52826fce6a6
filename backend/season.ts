import { dayAfter } from './days'

/** The heating season runs from November to March; the fee counts its months only. */

/** The first heating day that isn't paid. A place that has never paid starts with the season of today, or the next. */
export function nextHeatingDay(paidUntil: string | undefined, now: number) {
  const today = new Date(now)
  const lastEnd = `${today.getUTCFullYear() - (today.getUTCMonth() < 3 ? 1 : 0)}-03-31`
  const next = dayAfter(paidUntil ?? lastEnd)
  const [year, month] = next.split('-').map(Number)
  return month! > 3 && month! < 11 ? `${year}-11-01` : next
}

/** The months from that day to the end of its season: 5 in November, 1 in March. */
export const heatingMonthsFrom = (day: string) => ((15 - Number(day.slice(5, 7))) % 12) + 1
