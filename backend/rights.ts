import type { DepartmentCode } from '../src/estate/codes'
import type { Account } from './accounts'
import { Refusal } from './refusal'

interface Post {
  /** any of them; all when left out */
  departments?: DepartmentCode[]
  /** the lowest level that will do, such as `levels.head`; a smaller one is higher */
  level?: number
}

export const isStaff = ({ type, oid, job }: Account, { departments, level }: Post = {}) =>
  type === 3 && (!departments || departments.some((code) => code === oid)) && (level === undefined || (job ?? Infinity) <= level)

/** Refuses everybody else: `staffOnly(user, { departments: [10], level: levels.head })`. */
export function staffOnly(user: Account, post?: Post) {
  if (!isStaff(user, post)) throw new Refusal('您没有权限进行此操作')
}
