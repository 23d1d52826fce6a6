import { cents } from './money'
import { Refusal } from './refusal'

/** The parameters of one call; reading one that is missing or malformed refuses the call. */
export class Params {
  constructor(readonly all: Record<string, unknown>) {}

  has(name: string): boolean {
    const value = this.all[name]
    return value !== undefined && value !== null && value !== '' && value !== 'null'
  }

  text(name: string, fallback?: string): string {
    if (this.has(name)) return String(this.all[name])
    if (fallback !== undefined) return fallback
    throw new Refusal(`缺少参数 ${name}`)
  }

  /** `title` is what the app calls a number that people type: a refusal says it to them. */
  number(name: string, fallback?: number, title = `参数 ${name} `): number {
    if (!this.has(name) && fallback !== undefined) return fallback
    const value = Number(this.text(name))
    if (!Number.isFinite(value)) throw new Refusal(`${title}不正确`)
    return value
  }

  /** An amount in yuan: nobody can pay a part of a cent. */
  money(name: string, title: string, fallback?: number): number {
    const value = this.number(name, fallback, title)
    if (cents(value) !== value) throw new Refusal(`${title}最多两位小数`)
    return value
  }

  flag(name: string): boolean {
    return this.has(name) && !['0', 'false'].includes(this.text(name))
  }

  /** A list arrives as JSON in a body and as its text in an address. */
  list<T = string>(name: string): T[] {
    const value = this.all[name]
    if (Array.isArray(value)) return value as T[]
    if (!this.has(name)) return []
    const text = this.text(name)
    return text.startsWith('[') ? (JSON.parse(text) as T[]) : (text.split(',') as T[])
  }
}
