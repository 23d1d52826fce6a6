import type { Core } from '../index'

/** The neighbourhood's posts and their comments. */
export function forumArea(_core: Core) {
  return {}
}
