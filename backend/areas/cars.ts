import type { Core } from '../index'

interface Car {
  id: number
  uid: number
  /** the plate */
  num: string
  /** the monthly parking that is paid, one for each estate; `expire_at` in Unix seconds */
  parking_times: { hid: number; housing_name: string; expire_at: number }[]
}

/** The users' cars. */
export function carsArea(core: Core) {
  const cars: Car[] = [{ id: 1, uid: 101, num: '京A82K36', parking_times: [] }]

  core.get('/api/member/car/list', ({ user }) => cars.filter(({ uid }) => uid === user.uid))

  return { cars }
}
