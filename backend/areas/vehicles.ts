/*
 * Keeps a blacklist of number plates and finds the owner of a car for the staff. The blacklist
 * lives in memory with the newest entry in front, and both reading and adding ask for department
 * 10, while the search is open to the staff at large. The search goes from the plate to the car,
 * from the car's uid to the account and its contacts, and by the staff member's own hid to the
 * car's right to park.
 */
import { isPlate } from '../../src/estate/plate'
import type { BlackListEntry, PlateOwner } from '../../src/types/field'
import { Answer, type Core } from '../core'
import { Refusal } from '../refusal'
import { staffOnly } from '../rights'
import type { Accounts } from './account'
import type { carsArea } from './cars'
import { leasing, type parkingArea } from './parking'
import type { profileArea } from './profile'

interface Needs {
  account: Accounts
  cars: ReturnType<typeof carsArea>
  parking: ReturnType<typeof parkingArea>
  profile: ReturnType<typeof profileArea>
}

/** What the staff know of cars: whose they are, and which may not come in. */
export function vehiclesArea(core: Core, { account: { accounts }, cars: { cars }, parking: { spaces }, profile: { contacts } }: Needs) {
  const blackList: BlackListEntry[] = [
    { id: 3, license_plate: '京B7720K', remark: '多次占用消防通道，劝离无效', created_at: core.seconds() - 5 * 3600 },
    { id: 2, license_plate: '津AF31907', remark: '', created_at: core.seconds() - 9 * 86_400 },
    { id: 1, license_plate: '冀R0T668', remark: '撞坏南门道闸后驶离，未赔付', created_at: core.seconds() - 70 * 86_400 },
  ]

  core.get('/api/staff/user/blacklist_list', ({ user }) => {
    staffOnly(user, { departments: [10] })
    return blackList
  })

  core.post('/api/staff/user/blacklist', ({ user, params }) => {
    staffOnly(user, { departments: [10] })
    const license_plate = params.text('num')
    if (!isPlate(license_plate)) throw new Refusal('请填写正确的车牌号')
    if (blackList.some((entry) => entry.license_plate === license_plate)) throw new Refusal('该车牌已在黑名单中')
    // The next id is the length plus one, which stays unique as long as entries are only added:
    // after the three at the start comes 4.
    blackList.unshift({ id: blackList.length + 1, license_plate, remark: params.text('remark', ''), created_at: core.seconds() })
    return new Answer('添加成功')
  })

  core.get('/api/member/user/find', ({ user: staff, params }): PlateOwner => {
    staffOnly(staff)
    const car = cars.find(({ num }) => num === params.text('num'))
    // Without a car the uid is undefined and matches no account, so one refusal covers both cases.
    const owner = accounts.find(({ uid }) => uid === car?.uid)
    if (!car || !owner) throw new Refusal('没有找到该车辆')
    // Leases are looked at only when the staff member belongs to the hid that has them. Otherwise
    // this is false, which the choice below treats like no lease.
    const lease = staff.housing.hid === leasing && spaces.find((space) => space.lease?.plates.includes(car.num))?.lease
    const paid = car.parking_times.find(({ hid }) => hid === staff.housing.hid)
    const { nickname, phone, housing, uid } = owner
    // A paid time goes before a lease: a car with both is type 2, with a lease alone type 4, with
    // neither type 1 and no end. The end is passed on and not compared with the present time.
    return {
      carInfo: paid ? { type: 2, expire_at: paid.expire_at } : lease ? { type: 4, expire_at: lease.expire_at } : { type: 1, expire_at: null },
      user: {
        nickname,
        phone,
        housing,
        emergency: contacts.filter((contact) => contact.uid === uid).map((contact) => ({ username: contact.username, phone: contact.phone })),
      },
    }
  })

  return { blackList }
}
