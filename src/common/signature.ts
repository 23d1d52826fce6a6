import { cbc } from '@noble/ciphers/aes.js'

const bytes = (text: string) => new TextEncoder().encode(text)

/** The time that goes into every signed record: Unix time in whole seconds. */
export const timestamp = () => Math.floor(Date.now() / 1000)

function encrypt(record: Record<string, unknown>): string {
  const sorted = Object.fromEntries(
    Object.keys(record)
      .sort()
      .map((name) => [name, record[name]]),
  )
  const text = JSON.stringify(sorted).replaceAll('"', '')
  const secret = cbc(bytes(import.meta.env.VITE_SIGN_KEY), bytes(import.meta.env.VITE_SIGN_IV)).encrypt(bytes(text))
  return btoa(Array.from(secret, (byte) => String.fromCharCode(byte)).join(''))
}

/** The `access` header of a request with these parameters. */
export function sign(parameters: Record<string, unknown>): string {
  return encrypt(mapValues(parameters, (value) => (value === '' ? 'null' : value)))
}

/** Uploads sign every empty value as null, and the file as an empty record. */
export function signUpload(fields: Record<string, unknown>): string {
  return encrypt(mapValues({ ...fields, file: {} }, (value) => value || 'null'))
}

function mapValues(record: Record<string, unknown>, change: (value: unknown) => unknown) {
  return Object.fromEntries(Object.entries(record).map(([name, value]) => [name, change(value)]))
}
