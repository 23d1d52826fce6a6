import type { Component } from 'vue'
import { $api } from '../../../common'
import ReportTask from './ReportTask.vue'
import RepairTask from './RepairTask.vue'
import ShopTask from './ShopTask.vue'
import PointsTask from './PointsTask.vue'
import VisitTask from './VisitTask.vue'
import WaterTask from './WaterTask.vue'

type Data = Record<string, unknown>

export interface TaskSource {
  url: string
  data?: Data
  /** The newest rows of a page stand at its end. */
  reversed?: true
  /** It takes no parameters and comes at once. */
  whole?: true
}

/** A task's fields that the lists work with; the cards know the rest (`types/tasks`). */
export type TaskRow = { id?: number; soid?: number; hcid?: number | string; status?: number | string; tag?: number | string }

/** What differs between the residents' orders for those who carry them out. */
export interface TaskKind {
  /** draws an open task or, with `mine`, one of the worker's own */
  card: Component
  /** the field that tells one task from another */
  key: 'id' | 'soid'
  open: TaskSource
  mine: TaskSource
  /** by which state the own tasks can be filtered; the first is all of them */
  states: readonly (readonly [name: string, status?: number])[]
  grab: string
  /** The button that ends a task in this state. */
  finish?: { text: string; at: number; url: string }
  /** How a head gives the task to a worker. */
  assign?: { workers: string; url: string; as: 'worker_uid' | 'delivery_uid' }
}

export const taskKinds = {
  report: {
    card: ReportTask,
    key: 'id',
    open: { url: $api.getAllRepairsList },
    mine: { url: $api.getRepairsList },
    states: [['全部'], ['处理中', 2], ['已完成', 3]],
    grab: $api.addRepair,
    finish: { text: '确认完成', at: 2, url: $api.addRepairFinished },
    assign: { workers: $api.getAllRepairsUser, url: $api.addRepairTaskConfirm, as: 'worker_uid' },
  },
  repair: {
    card: RepairTask,
    key: 'id',
    open: { url: $api.getHomeTaskList },
    mine: { url: $api.getHomeMineList },
    states: [['全部'], ['待上门', 2], ['待支付', 3], ['已支付', 4], ['已完成', 5], ['已评论', 6]],
    grab: $api.postHomeTaskById,
    assign: { workers: $api.getAllRepairsUser, url: $api.getHomeMineAssign, as: 'worker_uid' },
  },
  shop: {
    card: ShopTask,
    key: 'soid',
    open: { url: $api.getLifeOrderList, data: { status: 2 }, reversed: true },
    mine: { url: $api.getLifeOrderApplyList },
    states: [['全部'], ['配送中', 3], ['已送达', 4]],
    grab: $api.addLifeOrderApply,
    finish: { text: '确认送达', at: 3, url: $api.addLifeOrderApplyFinish },
    assign: { workers: $api.getDeliveryPerson, url: $api.addDeliveryTask, as: 'delivery_uid' },
  },
  points: {
    card: PointsTask,
    key: 'id',
    open: { url: $api.getScoreOrderList, data: { status: 1 } },
    mine: { url: $api.getScoreOrderList, data: { is_my: 1 } },
    states: [['全部'], ['配送中', 2], ['已送达', 3]],
    grab: $api.addScoreOrderApply,
    finish: { text: '确认送达', at: 2, url: $api.addScoreOrderFinish },
    assign: { workers: $api.getDeliveryPerson, url: $api.addDeliveryTask, as: 'delivery_uid' },
  },
  visit: {
    card: VisitTask,
    key: 'id',
    open: { url: $api.getHomeApplyList },
    mine: { url: $api.getHomeList },
    states: [['全部'], ['待确认', 2], ['已完成', 3]],
    grab: $api.addHomeApply,
    finish: { text: '确认完成', at: 2, url: $api.addHomeOrderFinish },
    assign: { workers: $api.getHousePerson, url: $api.addHouseTask, as: 'worker_uid' },
  },
  water: {
    card: WaterTask,
    key: 'id',
    open: { url: $api.getWaterList },
    mine: { url: $api.getTaskWater, whole: true, reversed: true },
    states: [['全部']],
    grab: $api.postWaterQd,
    finish: { text: '点击完成', at: 2, url: $api.postWater },
  },
} as const satisfies Record<string, TaskKind>

/** The tasks of a department. Two of them have two kinds, between which the bottom navigation chooses. */
export function kindOf(department: number, orderType: string): keyof typeof taskKinds | undefined {
  if (department === 2) return 'visit'
  if (department === 6) return orderType === 'home' ? 'repair' : 'report'
  if (department === 10) return orderType === 'life' ? 'shop' : 'points'
  return department === 17 ? 'water' : undefined
}
