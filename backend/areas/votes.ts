import type { Core } from '../index'

/** Votes, with one ballot a person. */
export function votesArea(_core: Core) {
  return {}
}
