/** Times as people read them. */

export function formatNumber(value: number | string): string {
  const text = String(value)
  return text.length < 2 ? `0${text}` : text
}

const dayOf = (date: Date) => date.toDateString()
const clock = (date: Date) => `${formatNumber(date.getHours())}:${formatNumber(date.getMinutes())}`

/** A server time (Unix seconds) as people say it: just now, minutes ago, today, yesterday or the date. */
export function formatTime(seconds: number | string): string {
  const now = new Date()
  const time = new Date(Number(seconds) * 1000)
  const age = Math.floor(now.getTime() / 1000) - Number(seconds)
  if (age < 60) return '刚刚'
  if (age < 3600) return `${Math.floor(age / 60)}分钟前`
  if (dayOf(time) === dayOf(now)) return `今天${clock(time)}`
  if (dayOf(time) === dayOf(new Date(now.getTime() - 86_400_000))) return `昨天${clock(time)}`
  const date = `${formatNumber(time.getMonth() + 1)}月${formatNumber(time.getDate())}日 ${clock(time)}`
  return time.getFullYear() === now.getFullYear() ? date : `${time.getFullYear()}年${date}`
}

/** A record whose time is one to read. */
export const withTime = <T extends { created_at: string | number }>(record: T): T => ({ ...record, created_at: formatTime(record.created_at) })

/** An instant in milliseconds by a pattern such as "Y-M-D h:m:s"; each letter counts once. */
export function formatTimeBase(milliseconds: number, pattern: string): string {
  const time = new Date(milliseconds)
  return pattern
    .replace('Y', String(time.getFullYear()))
    .replace('M', formatNumber(time.getMonth() + 1))
    .replace('D', formatNumber(time.getDate()))
    .replace('h', formatNumber(time.getHours()))
    .replace('m', formatNumber(time.getMinutes()))
    .replace('s', formatNumber(time.getSeconds()))
}
