/** Date texts as the date-time picker writes them: YYYY/MM/DD hh:mm:ss, cut to a granularity. */

type Part = string | number
type Columns = string[][]

const granularities = ['year', 'month', 'day', 'hour', 'minute', 'second']

/**
 * Parses in base 10 and pads to two digits: 7 and '07' both give '07', while a year such as 2024
 * stays as it is.
 */
const withData = (value: Part) => String(parseInt(String(value), 10)).padStart(2, '0')

/**
 * With slashes the text is read as local time; '2024-05-01' with hyphens would count as midnight
 * UTC.
 */
const getTimes = (text: string) => new Date(text.replaceAll('-', '/')).getTime()

function getCurrentTimes() {
  const now = new Date()
  return {
    detail: {
      year: now.getFullYear(),
      month: now.getMonth() + 1,
      day: now.getDate(),
      hour: now.getHours(),
      minute: now.getMinutes(),
      second: now.getSeconds(),
    },
  }
}

/**
 * The number of parts decides the form: [2024, 5, 1] gives '2024/05/01', and with 9 and 30 added
 * '2024/05/01 09:30'.
 */
function format(parts: Part[]) {
  const texts = parts.map(withData)
  const date = texts.slice(0, 3).join('/')
  return texts.length > 3 ? `${date} ${texts.slice(3).join(':')}` : date
}

/**
 * Reverses format() into text parts, but splits the date at slashes only.
 */
function getCurrentStringValue(text: string) {
  const [date = '', time] = text.split(' ')
  return time ? [...date.split('/'), ...time.split(':')] : date.split('/')
}

/**
 * Compares as text, so 5 doesn't find '05'; no match is undefined instead of -1.
 */
const getIndex = (list: Part[], item?: Part) => {
  const index = list.findIndex((entry) => String(entry) === String(item))
  return index < 0 ? undefined : index
}

const getTimeIndex = (columns: Columns, parts: Part[]) => columns.map((column, position) => getIndex(column, parts[position]))

/** The column positions of the value, or of the limit that it lies beyond. */
function getCompare(value: string, start: string, end: string, columns: Columns) {
  const time = getTimes(value)
  // A limit that can't be parsed is NaN, both comparisons fail, and the value stands.
  const within = time < getTimes(start) ? start : time > getTimes(end) ? end : value
  return getTimeIndex(columns, getCurrentStringValue(within))
}

const getChooseArr = (columns: Columns, indexes: number[]) => columns.map((column, position) => column[indexes[position]!])

const getNewArray = <T>(list: T[]) => [...list]

/**
 * Both ends are included, so 0 to 23 gives 24 texts from '00' to '23'; a range that runs backwards
 * is empty.
 */
function getLoopArray(from?: Part, to?: Part) {
  const first = Number(from) || 0
  const last = Number(to) || 1
  return Array.from({ length: Math.max(0, last - first + 1) }, (_, step) => withData(first + step))
}

/**
 * The month has to be two digits, '02' and not '2'. A wrong one is answered with a message instead
 * of an error, so callers must check for an array. 2000 and 2024 are leap years, 1900 isn't.
 */
function getMonthDay(year: Part, month: string): string[] | string {
  if (!/^(0[1-9]|1[0-2])$/.test(month)) return '月份格式不正确，请重新输入！'
  const leap = Number(year) % 400 === 0 || (Number(year) % 4 === 0 && Number(year) % 100 !== 0)
  if (month === '02') return getLoopArray(1, leap ? 29 : 28)
  return getLoopArray(1, ['04', '06', '09', '11'].includes(month) ? 30 : 31)
}

interface Range {
  start: Part
  end: Part
  curyear: Part
  curmonth: string
  fields: string
}

/** One column for each part of the date; a month that doesn't exist has no days. */
function getDateTimes(range: Range): Columns {
  console.debug(range)
  const days = getMonthDay(range.curyear, range.curmonth)
  const columns = [
    getLoopArray(range.start, range.end),
    getLoopArray(1, 12),
    Array.isArray(days) ? days : [],
    getLoopArray(0, 23),
    getLoopArray(0, 59),
    getLoopArray(0, 59),
  ]
  // 'day' has index 2 and keeps three columns; an unknown granularity gives 0, which falls back to
  // all six.
  return columns.slice(0, granularities.indexOf(range.fields) + 1 || columns.length)
}

const error = (text: string) => console.error(text)

export default {
  withData,
  getTimes,
  getCurrentTimes,
  format,
  getCurrentStringValue,
  getCompare,
  getChooseArr,
  getNewArray,
  getLoopArray,
  getMonthDay,
  getDateTimes,
  getIndex,
  getTimeIndex,
  error,
}
