import type { Core } from '../index'

/** Entry passes and their review. */
export function passesArea(_core: Core) {
  return {}
}
