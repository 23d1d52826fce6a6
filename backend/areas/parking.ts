import type { Core } from '../index'

/** Monthly parking and leased spaces. */
export function parkingArea(_core: Core) {
  return {}
}
