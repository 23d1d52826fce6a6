/**
 * The phone's key-value storage. Values are kept as JSON; one that can't be read counts as missing. What a full storage
 * doesn't take lasts as long as the app runs.
 */
const unsaved = new Map<string, string>()

export const storage = {
  get<T>(key: string): T | undefined {
    const text = unsaved.get(key) ?? localStorage.getItem(key)
    if (text === null) return undefined
    try {
      return JSON.parse(text) as T
    } catch {
      return undefined
    }
  },
  set(key: string, value: unknown) {
    const text = JSON.stringify(value)
    unsaved.delete(key)
    try {
      localStorage.setItem(key, text)
    } catch {
      // The older value would be a wrong one at the next start.
      localStorage.removeItem(key)
      unsaved.set(key, text)
    }
  },
  remove(key: string) {
    unsaved.delete(key)
    localStorage.removeItem(key)
  },
  /** Forgets everything but these keys. */
  clear(...kept: string[]) {
    const values = kept.map((key) => [key, storage.get(key)] as const)
    unsaved.clear()
    localStorage.clear()
    for (const [key, value] of values) if (value !== undefined) storage.set(key, value)
  },
}
