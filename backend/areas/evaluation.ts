import type { Core } from '../index'

/** The property's departments and staff, and what residents say of them. */
export function evaluationArea(_core: Core) {
  return {}
}
