import type { Core } from '../index'

/** Complaints and suggestions of the residents, and their answers. */
export function complaintsArea(_core: Core) {
  return {}
}
