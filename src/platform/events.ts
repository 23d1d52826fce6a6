import { onScopeDispose } from 'vue'

/** The app-wide bus: any part of the app raises a named event, any other hears it. */
type Listener = (payload: never) => void
const listeners = new Map<string, Set<Listener>>()

export function raise(name: string, payload?: unknown) {
  for (const listener of [...(listeners.get(name) ?? [])]) listener(payload as never)
}

/** Hears an event until the surrounding component closes. */
export function onEvent<T = void>(name: string, listener: (payload: T) => void) {
  const all = listeners.get(name) ?? new Set()
  listeners.set(name, all.add(listener as Listener))
  onScopeDispose(() => all.delete(listener as Listener))
}
