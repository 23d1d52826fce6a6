import type { Core } from '../index'

/** The heating fee of a unit. */
export function heatingArea(_core: Core) {
  return {}
}
