/** Small functions that many pages share: times, money, checks and the app's questions. */
import { playSound } from '../platform/audio'
import { isIos } from '../platform/device'
import { mayLocate } from '../platform/location'
import { askDialog } from '../platform/overlays'
import { Quiet } from './quiet'

export { payType } from './pay'
export { sendMessage } from './socket'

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

/** Rounds a value with more decimals than wanted; any other comes back as it is, a text that is no number as null. */
export function roundNum<T extends number | string>(value: T, decimals = 2): T | number | null {
  const fraction = String(value).split('.')[1]
  if (fraction === undefined || fraction.length <= decimals) return value
  const number = Number(value)
  if (Number.isNaN(number)) return null
  const scale = 10 ** decimals
  return Math.round(number * scale) / scale
}

export const regMobile = (text: string | number) => /^1[3-9][0-9]{9}$/.test(String(text))

const month = '(0[0-9]|10|11|12)'
const day = '([012][0-9]|30|31)'
const idCard = new RegExp(`^([1-9][0-9]{7}${month}${day}[0-9]{3}|[1-9][0-9]{5}[1-9][0-9]{3}${month}${day}[0-9]{3}[0-9X])$`)

export function validate(kind: string, value: string): boolean {
  if (kind === 'idCard') return idCard.test(value)
  if (kind === 'password') return value.trim().length >= 6
  return true
}

interface ModalOptions {
  title?: string
  content?: string
  /** the left button, which confirms */
  cancelText?: string
  /** the right button, which cancels */
  confirmText?: string
}

/** Asks a question; the left button confirms. The back key gives no answer: the code behind `await` doesn't run. */
export async function modal(options: ModalOptions): Promise<'confirm' | 'cancel'> {
  const button = await askDialog({
    title: options.title || '提示',
    content: options.content ?? '',
    left: options.cancelText || '确认',
    right: options.confirmText || '取消',
  })
  if (!button) throw new Quiet('not answered')
  return button === 'left' ? 'confirm' : 'cancel'
}

export function tipsModal(content: string, showCancel = false) {
  void askDialog({ title: '提示', content, left: showCancel ? '取消' : undefined, right: '确定' })
}

/** Whether the app may use the phone's position; a refusal is told to the user, who can grant it in the settings. */
export async function getPermission(_kind: 'position', content = '未获得地址授权，前往设置？', showCancel = false): Promise<boolean> {
  const granted = await mayLocate()
  // A web page can't open the browser's settings for the user.
  if (!granted) void askDialog({ title: '', content, left: showCancel ? '取消' : undefined, right: '确定' })
  return granted
}

const sounds = [
  'payment',
  'new_order',
  'no_water',
  'new_delivery',
  'delivery_take',
  'new_housewifery_order',
  'house_real_money',
  'payment_shop',
  'payment_car',
  'payment_house',
  'nb_water_take',
  'nb_water',
  'feedback',
  'repair_order',
  'charge_water',
  'assigned_repair',
  'approval',
] as const
export type Sound = (typeof sounds)[number]

/** Plays the notification sound of this name; any other name is silent. */
export function playAudio(kind: Sound) {
  if (sounds.includes(kind)) playSound(`/static/mp3/${kind}.mp3`)
}

/** On iOS the app icon's badge goes when the app does. */
export function clearBadge() {
  if (isIos && 'clearAppBadge' in navigator) void navigator.clearAppBadge()
}
