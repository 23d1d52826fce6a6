import type { RepairTask } from '../../../types/tasks'

/** What the worker calls the states of a repair at home; one that nobody has taken has no name. */
export const repairStates: Record<number, string | undefined> = { 0: '已取消', 2: '待上门', 3: '待支付', 4: '已支付', 5: '已完成', 6: '已评论' }

export const repairName = ({ extra }: Pick<RepairTask, 'extra'>) => (extra ? `${extra.repair_category_name} - ${extra.repair_name}` : '')
