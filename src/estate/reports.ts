import { $api } from '../common/api'

const words = (name: string, now: string, next: string, url: string) => ({
  name,
  /** where it is filed */
  url,
  /** What is written in it, in its order. */
  fields: { content: `${now}完成工作`, summary: `${now}工作总结`, plan: `${next}工作计划`, help_or_support: '需协调与帮助', remark: '备注' },
})

/** What the staff report: 1 each week, 2 each month. */
export const reportKinds = {
  1: words('周报', '本周', '下周', $api.PostStaffReportWeek),
  2: words('月报', '本月', '下月', $api.PostStaffReportMonth),
}
export type ReportKind = keyof typeof reportKinds

/** As an address names it. */
export const reportKindOf = (type: unknown): ReportKind => (Number(type) === 1 ? 1 : 2)
