import type { Core } from '../index'

/** Housekeeping services, their bookings and orders. */
export function housekeepingArea(_core: Core) {
  return {}
}
