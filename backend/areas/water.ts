import type { Core } from '../index'

/** Water top-ups and smart water meters. */
export function waterArea(_core: Core) {
  return {}
}
