/*
 * Keeps the users' cars in one array in memory and lets each user list, add, change and remove
 * their own. Changing and removing both go through `own`, which searches only that user's cars, so
 * somebody else's id is refused just like an unknown one.
 */
import { isPlate } from '../../src/estate/plate'
import type { Account } from '../accounts'
import { Answer, type Core } from '../core'
import { estateName } from '../estates'
import { Refusal } from '../refusal'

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
  const paid = (hid: number, days: number) => ({ hid, housing_name: estateName(hid), expire_at: core.seconds() + days * 86_400 })
  const cars: Car[] = [
    { id: 1, uid: 101, num: '京A82K36', parking_times: [paid(1, 46), paid(3, 12)] },
    { id: 2, uid: 101, num: '京AD06218', parking_times: [] },
    { id: 3, uid: 102, num: '京N5T207', parking_times: [] },
  ]
  // Counts up only, so the id of a removed car isn't given out again.
  let lastId = cars.length

  const ofUser = ({ uid }: Account) => cars.filter((car) => car.uid === uid)

  /** The user's own car, or a refusal. */
  function own(user: Account, id: number) {
    const car = ofUser(user).find((each) => each.id === id)
    if (!car) throw new Refusal('没有找到这辆车')
    return car
  }

  core.get('/api/member/car/list', ({ user }) => ofUser(user))

  core.post('/api/member/car/bind', ({ user, params }) => {
    const num = params.text('num')
    // With an id this changes that car, without one it adds a new one.
    const old = params.has('id') ? own(user, params.number('id')) : undefined
    if (!isPlate(num)) throw new Refusal('请填写正确的车牌号')
    // Leaving out `old` lets a car be saved again with the same plate. Only the user's own cars
    // are compared, so two users may both have one plate.
    if (ofUser(user).some((car) => car !== old && car.num === num)) throw new Refusal('您已经绑定过这辆车了')
    if (old) old.num = num
    else cars.push({ id: ++lastId, uid: user.uid, num, parking_times: [] })
    return new Answer(old ? '修改成功' : '绑定成功')
  })

  // `own` throws when there is no such car, so `indexOf` can't give -1 here, with which `splice`
  // would remove the last car.
  core.post('/api/member/car/del', ({ user, params }) => void cars.splice(cars.indexOf(own(user, params.number('id'))), 1))

  return { cars, ofUser, own }
}
