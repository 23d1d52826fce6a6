import type { Core } from '../index'

/** Friendships and requests for them. */
export function friendsArea(_core: Core) {
  return {}
}
