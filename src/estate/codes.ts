/** Codes that the app and the back end both know. Nothing is imported here, so both can read it. */

/** The departments of the property's staff: a user's `oid`. */
export const departments = {
  2: '家政服务部',
  4: '财务部',
  6: '工程维修部',
  7: '行政人事部',
  10: '秩序维护部',
  11: '客服中心',
  17: '水务部',
} as const
export type DepartmentCode = keyof typeof departments

/**
 * How high somebody stands there: a user's `job`. A smaller level is higher. The housekeepers have the levels 6 to 8, by
 * the category of services that they do.
 */
export const levels = { manager: 3, head: 4, employee: 5 } as const

/** How far an order of a local shop is. */
export const shopOrder = { cancelled: -1, unpaid: 0, paid: 1, accepted: 2, delivering: 3, delivered: 4 } as const
