/*
 * Checks the shared helpers for time, money, form input and comparison, then the question dialog.
 * The helper tests are tables of inputs with the expected result in the last column, and they run
 * without an app. Only the last test calls launch, because its two questions need real buttons to
 * tap.
 */
import { expect, test, vi } from 'vitest'
import { modal } from '../src/common/ask'
import { regMobile, validate } from '../src/common/checks'
import { sameValue } from '../src/common/ids'
import { roundNum } from '../src/common/money'
import { formatTime, formatTimeBase } from '../src/common/time'
import { launch } from './launch'

/**
 * Reads the text as local time and gives whole seconds, the unit formatTime takes. formatTimeBase
 * takes milliseconds, hence the factor 1000 where it is tested.
 */
const at = (text: string) => new Date(text).getTime() / 1000

// Each row is now, time, text. A time in the future reads like the present one, and minutes are
// cut off, so 59:59 is still 59. Below an hour the minutes win over the calendar: 23:50 seen at
// 00:20 is 30 minutes ago, not yesterday.
test.each([
  ['2024-03-05 12:00:30', '2024-03-05 12:00:00', '刚刚'],
  ['2024-03-05 12:00:00', '2024-03-06 12:00:00', '刚刚'],
  ['2024-03-05 12:01:00', '2024-03-05 12:00:00', '1分钟前'],
  ['2024-03-05 12:59:59', '2024-03-05 12:00:00', '59分钟前'],
  ['2024-03-05 13:00:00', '2024-03-05 12:00:00', '今天12:00'],
  ['2024-03-05 00:20:00', '2024-03-04 23:50:00', '30分钟前'],
  ['2024-03-01 00:20:00', '2024-02-29 22:05:00', '昨天22:05'],
  ['2024-01-01 09:00:00', '2023-12-31 07:00:00', '昨天07:00'],
  ['2024-01-01 09:00:00', '2023-12-30 22:15:00', '2023年12月30日 22:15'],
  ['2024-06-01 09:00:00', '2024-03-05 09:07:00', '03月05日 09:07'],
])('at %s the time %s reads %s', (now, time, text) => {
  // Only Date is faked, so real timers go on running.
  vi.useFakeTimers({ now: new Date(now), toFake: ['Date'] })
  expect(formatTime(at(time))).toBe(text)
})

test('a pattern replaces each letter once', () => {
  const time = at('2024-03-05 09:07:03') * 1000
  expect(['Y-M-D h:m:s', 'Y/M/D h:m', 'm:s', 'YY', '-'].map((pattern) => formatTimeBase(time, pattern))).toEqual([
    '2024-03-05 09:07:03',
    '2024/03/05 09:07',
    '07:03',
    '2024Y',
    '-',
  ])
})

// The numbers show binary fractions at work: 2.675 * 100 comes out as 267.5 and goes up, 0.285 *
// 100 as 28.499999999999996 and goes down. Text with two decimals stays text.
test.each([
  [0.1 + 0.2, 0.3],
  [2.675, 2.68],
  [0.285, 0.28],
  [99.995, 100],
  [-0.125, -0.12],
  ['12.50', '12.50'],
  [3, 3],
  ['1.23456', 1.23],
  ['1.234x', null],
  ['1.23.4', '1.23.4'],
])('%s rounds to %s', (value, rounded) => expect(roundNum(value)).toBe(rounded))

// Amounts compare by number, but a leading zero counts: a phone number without it is another
// number.
test.each([
  [5, '5.00', true],
  ['5.50', 5.5, true],
  ['', 0, true],
  ['5.05', '5.5', false],
  ['50', '5', false],
  ['02155557001', '2155557001', false],
])('whether %s and %s mean the same: %s', (one, other, same) => expect(sameValue(one, other)).toBe(same))

test.each([
  [regMobile, '13800000001', true],
  [regMobile, '12800000001', false],
  [regMobile, '138000000012', false],
  [regMobile, '+8613800000001', false],
  [(value: string) => validate('idCard', value), '11010119880520123X', true],
  [(value: string) => validate('idCard', value), '11010119880520123x', false],
  [(value: string) => validate('idCard', value), '110101880520123', true],
  [(value: string) => validate('idCard', value), '010101880520123', false],
  [(value: string) => validate('idCard', value), '11010119881320123X', false],
  [(value: string) => validate('password', value), '  abcde ', false],
  [(value: string) => validate('password', value), 'abcdef', true],
])('check %#: %s', (check, value, passes) => expect(check(value)).toBe(passes))

test('the left button of a question confirms', async () => {
  const { screen } = await launch()
  const first = modal({ content: '确定删除吗?' })
  const second = modal({ title: '退出', cancelText: '退出登录' })
  await screen.getByRole('button', { name: '确认' }).click()
  expect(await first).toBe('confirm')
  await expect.element(screen.getByRole('button', { name: '退出登录' })).toBeVisible()
  await screen.getByRole('button', { name: '取消' }).click()
  expect(await second).toBe('cancel')
})
