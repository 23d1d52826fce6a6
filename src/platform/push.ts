import { storage } from './storage'

export const pushClientKey = 'pushClientId'

/** The id by which the push service knows this installation; empty where there is no such service. */
export function pushClientId(): string {
  if (!import.meta.env.VITE_STAND_INS) return ''
  const known = storage.get<string>(pushClientKey)
  if (known) return known
  const id = Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) => byte.toString(16).padStart(2, '0')).join('')
  storage.set(pushClientKey, id)
  return id
}
