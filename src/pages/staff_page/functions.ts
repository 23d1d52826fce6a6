/*
 * Maps numeric codes to the functions of the staff grid and builds the cells that one post may
 * see. A user record first goes through `postOf`, which gives the plain numbers that the rules
 * compare. `gridOf` then drops the entries whose `isFor` rejects the post and works out name and
 * icon path for the rest. It leaves `opens` and `refusal` unread, so a cell carries neither its
 * route nor its refusal text, and its code is the link back to the entry.
 */
import type { GridCell } from '../../components/icon-grid/GridCells.vue'
import { levels } from '../../estate/codes'
import type { Route } from '../../platform/pages'
import type { User } from '../../types/user'

/** Department and level, as numbers. */
interface Post {
  oid: number
  job: number
}

/**
 * The rules compare with `===`, so an `oid` of '10' must become 10 here. A missing `oid` becomes
 * NaN, which equals no department; a missing or null `job` counts as an employee's.
 */
export const postOf = ({ oid, job }: Partial<User>): Post => ({ oid: Number(oid), job: Number(job ?? levels.employee) })

interface WorkFunction {
  name: string | ((post: Post) => string)
  icon: string
  opens: Route | ((post: Post) => Route)
  /** whose work it is; everybody's when left out */
  isFor?: (post: Post) => boolean
  /** what somebody else is told, whose post has changed since the grid was drawn */
  refusal?: string
}

/**
 * A smaller `job` is a higher rank. Heads themselves pass both this test and the next, so they see
 * the entries of both groups.
 */
const isHead = ({ job }: Post) => job <= levels.head
const isBelowManager = ({ job }: Post) => job >= levels.head
const of =
  (department: number) =>
  ({ oid }: Post) =>
    oid === department
const isSecurity = of(10)
const headsOnly = { isFor: isHead, refusal: '该功能仅限于部长及以上人员使用' }

/** What the staff do in the office and in the field, by the codes that order the grid. */
export const functions: Record<number, WorkFunction> = {
  100: {
    // The comparison is strict: a head still punches, and only ranks above get the settings.
    // `opens` below repeats the condition, and the two must change together or the label would
    // lead to the other page.
    name: ({ job }) => (job < levels.head ? '打卡设置' : '上班打卡'),
    icon: 'icon_daka',
    opens: ({ job }) => (job < levels.head ? '/pages/staff_page/home/punk_setting' : '/pages/staff_page/home/punch_card'),
  },
  101: { name: '发票报销', icon: 'icon_fapiao', opens: '/pages/staff_page/home/invoice_reimburse', isFor: isBelowManager },
  102: { name: '申请出差', icon: 'icon_chuchai', opens: '/pages/staff_page/home/business_trip', isFor: isBelowManager },
  103: { name: '申请请假', icon: 'icon_qingjia', opens: '/pages/staff_page/home/apply_vacation', isFor: isBelowManager },
  104: { name: '提交周报', icon: 'icon_zhoubao', opens: '/pages/staff_page/home/weekly_report', isFor: isBelowManager },
  105: { name: '提交月报', icon: 'icon_yuebao', opens: '/pages/staff_page/home/monthly_report', isFor: isBelowManager },
  107: { name: '组织架构', icon: 'icon_jiagou', opens: '/pages/staff_page/home/organization' },
  200: { name: '公告管理', icon: 'gg', opens: '/pages/staff_page/home/ggManage/ggManage' },
  201: { name: '处理审批', icon: 'icon_approval', opens: '/pages/staff_page/home/dealwith_approval', ...headsOnly },
  202: { name: '我的审批', icon: 'icon_myapproval', opens: '/pages/staff_page/home/my_approval', isFor: isBelowManager },
  203: { name: '员工报告', icon: 'icon_report', opens: '/pages/staff_page/home/employee_report', ...headsOnly },
  204: { name: '车牌查询', icon: 'car_pai', opens: '/pages/staff_page/home/find_contact' },
  205: { name: '公共报修', icon: 'baoxiu', opens: '/pages/home/public_repair', isFor: isSecurity },
  206: { name: '客服中心', icon: 'icon_kefu', opens: '/pages/staff_page/home/adviceback_list', isFor: of(11), refusal: '该功能仅限于客服账号使用' },
  207: { name: '设备巡检', icon: 'icon_rank_dimension', opens: '/pages/staff_page/home/rankDimension/rank_dimension_list', isFor: isSecurity },
  208: { name: '车辆黑名单', icon: 'icon_car_black_list', opens: '/pages/staff_page/home/car_black_list', isFor: isSecurity },
  209: { name: '打卡记录', icon: 'punk_card', opens: '/pages/staff_page/home/staffList/staffList', isFor: (post) => post.oid === 7 || isHead(post) },
  210: { name: '票据核销', icon: 'piaoju', opens: '/pages/staff_page/home/receipt_check', isFor: of(4) },
  211: { name: '进出扫码', icon: 'saoma', opens: '/pages/staff_page/home/saoma/saoma', isFor: isSecurity },
}

/** The cells of the grid that somebody sees, by their codes. */
export function gridOf(post: Post): Record<string, GridCell> {
  // `?? true` lets in only entries without `isFor`; a rule that answers false stays false.
  const own = Object.entries(functions).filter(([, { isFor }]) => isFor?.(post) ?? true)
  return Object.fromEntries(
    own.map(([code, { name, icon }]) => [code, { name: typeof name === 'string' ? name : name(post), icon: `/static/staff/icon/${icon}.png` }]),
  )
}
