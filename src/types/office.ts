import type { StaffMember } from './staff'

/** What a member of staff has done in a week or a month. */
export interface Report {
  id: number | string
  /** the work done */
  content: string
  summary: string
  /** what comes next */
  plan: string
  help_or_support: string
  remark: string
  /** the paths of its pictures, joined with "," */
  img: string
  /** Unix seconds; its list makes a text of it, which the details page then shows */
  created_at: number | string
  /** the author; only where heads read it */
  user?: StaffMember | null
}

/** A department with everybody in it. */
export interface StaffedDepartment {
  oid: number
  oname: string
  child_list: { uid: number; nickname: string; face: string; phone: string; job: string }[] | null
}

/** A question and its answer, for the staff to learn from. */
export interface StudyEntry {
  id: number
  title: string
  created_at: number | string
  /** HTML; not in lists */
  content: string
}

export interface Payslip {
  id: number
  /** the month, as the server writes it */
  date: string
  /** what is paid in all */
  count: number | string
  /** the days of attendance due, and those attended */
  should_day: number
  reality_day: number
  seniority: number | string
  station: number | string
  perf: number | string
  check: number | string
  present: number | string
  subsidy: number | string
  withhold: number | string
  social: number | string
  accumulation: number | string
  tax: number | string
}

export interface HonourLevel {
  honor_name?: string
  /** the points at which it is reached */
  worker_num: number
}

export interface Honours {
  /** the member's points */
  workerNum: number
  curHonor: HonourLevel
  /** at the top of the ladder there is none, or one without a name */
  nextHonor?: Partial<HonourLevel> | null
  honors?: HonourLevel[] | null
  /** how many have reached the member's level */
  honorCount: number
}
