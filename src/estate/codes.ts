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

/** What the staff ask their heads for. */
export const approval = { leave: 1, trip: 2, expense: 3 } as const

/** How far an application is: its `status` is the place here. */
export const approvalStates = ['待审批', '审批通过', '审批驳回'] as const

/** What its form offers. The first three are sent as the place in the list, from 1; an expense as its text. */
export const leaveTypes = ['年假', '事假', '病假', '调休', '产假', '陪产假', '婚假', '例假', '丧假', '哺乳假'] as const
export const vehicles = ['飞机', '火车', '汽车', '其他'] as const
export const journeys = ['单程', '往还'] as const
export const expenseTypes = [
  '办公费',
  '维修费',
  '招待费',
  '通信费',
  '水电费',
  '垃圾',
  '清运费',
  '差旅费',
  '工资',
  '社保费',
  '福利费',
  '绿化',
  '养护费',
  '电梯保养费及其他',
] as const

/** What a patrol finds a device to be, by its `status`. */
export const deviceStates = ['正常', '异常', '维修', '报废'] as const

/** On which terms a car parks in the estate. */
export const carKinds: Record<number | string, string> = { 1: '临时车', 2: '月租车', 3: '固定车', 4: '车位车' }

/** The shifts of a punch rule, by its `type`; the second has four punches a day, the others two. */
export const shifts = ['两班打卡制', '四班打卡制', '早晚轮班打卡制'] as const
