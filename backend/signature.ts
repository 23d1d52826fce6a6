import { cbc } from '@noble/ciphers/aes.js'

/** The pair that the app's development build signs with. */
export const developmentKeys = { key: '0123456789abcdef', iv: 'fedcba9876543210' }

const utf8 = new TextEncoder()

/**
 * What a signature has to hold for these parameters: `{name:value,…}` by name, without any quotes.
 * A request signs an empty text as null; an upload signs every empty value so.
 */
function canonical(parameters: Record<string, unknown>, isEmpty: (value: unknown) => boolean): string {
  const members = Object.keys(parameters)
    .sort()
    .filter((name) => parameters[name] !== undefined)
    .map((name) => `${name}:${isEmpty(parameters[name]) ? 'null' : JSON.stringify(parameters[name])}`)
  return `{${members.join(',')}}`.replaceAll('"', '')
}

/** Opens a signature and compares what it holds with what arrived. */
export function isSigned(access: string, parameters: Record<string, unknown>, kind: 'request' | 'upload' = 'request'): boolean {
  const isEmpty = kind === 'upload' ? (value: unknown) => !value || value === '0' || value === 'false' : (value: unknown) => value === ''
  try {
    const secret = Uint8Array.from(atob(access), (letter) => letter.charCodeAt(0))
    const plain = cbc(utf8.encode(developmentKeys.key), utf8.encode(developmentKeys.iv)).decrypt(secret)
    return new TextDecoder().decode(plain) === canonical(parameters, isEmpty)
  } catch {
    return false
  }
}
