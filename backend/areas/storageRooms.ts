import type { Core } from '../index'

/** Storage rooms and their fee. */
export function storageRoomsArea(_core: Core) {
  return {}
}
