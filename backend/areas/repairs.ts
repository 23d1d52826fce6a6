import type { Core } from '../index'

/** In-home repairs and repair reports. */
export function repairsArea(_core: Core) {
  return {}
}
