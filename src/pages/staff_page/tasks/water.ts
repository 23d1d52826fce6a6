import type { WaterTask } from '../../../types/tasks'

/** The address stands before the last "充" of the server's text. */
export const waterAddress = ({ remark }: Pick<WaterTask, 'remark'>) => {
  const end = (remark ?? '').lastIndexOf('充')
  return end < 0 ? '' : remark!.slice(0, end)
}
