import type { Core } from '../index'

/** The phone lists of the estates. */
export function contactsArea(_core: Core) {
  return {}
}
