import type { Core } from '../index'

/** Carts and orders of the local shops. */
export function shopOrdersArea(_core: Core) {
  return {}
}
