import type { Core } from '../core'
import { staffOnly } from '../rights'

interface Approval {
  /** who decides on it */
  head: number
  /** 0 until somebody has decided */
  status: number
}

/** What the staff ask their heads for. */
export function approvalsArea(core: Core) {
  const approvals: Approval[] = []

  /** What waits for this member of staff. */
  core.get('/api/staff/user/event_count', ({ user }) => {
    staffOnly(user)
    return { approval_count: approvals.filter(({ head, status }) => head === user.uid && status === 0).length }
  })

  return { approvals }
}
