import type { Core } from '../index'

/** The points mall: goods, exchange and the log of points. */
export function pointsArea(_core: Core) {
  return {}
}
