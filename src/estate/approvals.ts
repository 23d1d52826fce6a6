import { $ajax, $api } from '../common'
import { certain } from '../common/certain'
import { rowsOf } from '../common/lists'
import { formatTimeBase, withTime } from '../common/time'
import type { Paged } from '../types/lists'
import type { Approval } from '../types/staff'
import { approval as codes, approvalStates } from './codes'

export type Line = [label: string, value: string | number | undefined]

interface Kind {
  code: number
  name: string
  /** What its card is called. */
  title: string
  /** What the card says, and what the page of the whole application does. */
  lines: (approval: Approval) => Line[]
  details: (approval: Approval) => Line[]
}

const period = ({ start_at, end_at }: Approval): Line[] => [
  ['开始时间', start_at],
  ['结束时间', end_at],
]

/** The kinds of applications, in the order of their tabs. */
export const approvalKinds: Kind[] = [
  {
    code: codes.leave,
    name: '请假',
    title: '请假单',
    lines: (row) => [['请假类型', row.leave_text], ...period(row)],
    details: (row) => [...period(row), ['请假类型', row.leave_text], ['请假事由', row.reason]],
  },
  {
    code: codes.trip,
    name: '出差',
    title: '出差单',
    lines: (row) => [['出差地点', `${row.start_city}-${row.end_city}`], ['交通工具', `${row.vehicle_text}-${row.drive_type_text}`], ...period(row)],
    details: (row) => [...period(row), ['交通工具', row.vehicle_text], ['单程往返', row.drive_type_text], ['请假事由', row.reason]],
  },
  {
    code: codes.expense,
    name: '报销',
    title: '报销单',
    lines: (row) => [
      ['报销类型', row.fee_type],
      ['报销金额', `${row.amount}元`],
    ],
    details: (row) => [
      ['报销类型', row.fee_type],
      ['报销金额', row.amount],
      ['报销原因', row.reason],
    ],
  },
]

export const approvalKind = (type: number | string) => approvalKinds.find(({ code }) => code === Number(type))

/** The colours of the states, by their place in `approvalStates`. */
const colours = ['var(--warm)', 'var(--accent-ink)', 'var(--danger)']
export const stateColour = (state: number | string) => colours[typeof state === 'number' ? state : approvalStates.findIndex((text) => text === state)]

const day = (seconds?: number | string) => (seconds ? formatTimeBase(Number(seconds) * 1000, 'Y-M-D') : '')

/** An application with times to read. */
export const readApproval = (approval: Approval): Approval => ({ ...withTime(approval), start_at: day(approval.start_at), end_at: day(approval.end_at) })

/** Sends applications of a kind; `name` tells the user which one has arrived. The newest comes first in the list. */
export const application = <Form extends { reason: string }>(url: string, type: number, name: (form: Form) => string) =>
  certain((data: Form) => $ajax({ url, method: 'POST', data }), {
    async like({ reason }) {
      const data = { type: String(type), status: '', page: 1, page_size: 20 }
      const { rows } = await rowsOf($ajax<Paged<Approval>>({ url: $api.getApprovalList, data }))
      return rows.filter((row) => row.reason === reason)
    },
    name,
  })
