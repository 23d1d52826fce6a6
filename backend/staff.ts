import { levels, type DepartmentCode } from '../src/estate/codes'
import type { StaffMember } from '../src/types/staff'
import type { Account } from './accounts'
import type { Worker } from './people'

interface Member {
  uid: number
  oid: DepartmentCode
  job: number
  jobtxt: string
  nickname: string
  sex: 1 | 2
}

const member = (uid: number, oid: DepartmentCode, job: number, jobtxt: string, nickname: string, sex: 1 | 2): Member => ({
  uid,
  oid,
  job,
  jobtxt,
  nickname,
  sex,
})

/** Everybody who works for the property, by department. The first of each has most to say there. */
export const members: Member[] = [
  member(102, 6, levels.head, '维修部长', '周建国', 1),
  member(265, 6, levels.employee, '维修员', '李大力', 1),
  member(266, 6, levels.employee, '维修员', '孙小军', 1),
  member(224, 2, levels.head, '家政部长', '吴秀兰', 2),
  member(225, 2, levels.employee, '家政调度员', '郑月', 2),
  member(226, 2, 6, '保洁员', '何桂花', 2),
  member(227, 2, 7, '家电清洗员', '冯志强', 1),
  member(228, 2, 8, '收纳师', '蒋小燕', 2),
  member(244, 4, levels.head, '财务部长', '沈明', 1),
  member(245, 4, levels.employee, '出纳', '韩雪', 2),
  member(273, 7, levels.manager, '物业经理', '高远', 1),
  member(275, 7, levels.employee, '行政专员', '许静', 2),
  member(304, 10, levels.head, '秩序部长', '马超', 1),
  member(305, 10, levels.employee, '配送员', '赵小飞', 1),
  member(306, 10, levels.employee, '门岗', '钱卫国', 1),
  member(314, 11, levels.head, '客服部长', '宋佳', 2),
  member(315, 11, levels.employee, '客服专员', '唐果', 2),
  member(374, 17, levels.head, '水务部长', '江波', 1),
  member(375, 17, levels.employee, '水务员', '田水生', 1),
]

/** The phone ends in the uid; the head of the repairs keeps the number that developers know. */
export const phoneOf = ({ uid }: { uid: number }) => `13800000${String(uid === 102 ? 2 : uid).padStart(3, '0')}`

/** A member as the residents' orders name who carries them out. */
export const workerOf = (uid: number): Worker => ({ uid, nickname: members.find((member) => member.uid === uid)!.nickname, phone: phoneOf({ uid }) })

/** Who stands above somebody, the nearest first: the head of the department, then the manager. */
export function headsOf(uid: number): number[] {
  const own = members.find((member) => member.uid === uid)
  const above = members.filter(({ job }) => own && job <= levels.head && job < own.job)
  const head = above.find(({ oid }) => oid === own!.oid) ?? above.find(({ job }) => job === levels.manager)
  return head ? [head.uid, ...headsOf(head.uid)] : []
}

/** What colleagues see of somebody. */
export const memberOf = ({ uid, nickname, face, phone, jobtxt = '' }: Account): StaffMember => ({ uid, nickname, face, phone, jobtxt })
