/*
 * Keeps the devices of an estate and the log of their patrols in memory, with the latest entry
 * first. Staff of department 10 list the devices of their estate and report a state by device
 * number, which adds to the log; reading a device's log also asks for the level of a head.
 */
import { deviceStates, levels } from '../../src/estate/codes'
import type { Device } from '../../src/types/field'
import { pageOf, type Core } from '../core'
import { Refusal } from '../refusal'
import { staffOnly } from '../rights'
import type { Accounts } from './account'

const seeds = [
  '3栋客梯',
  '3栋消防栓',
  '5栋客梯',
  '5栋配电箱',
  '8栋客梯',
  '8栋消防栓',
  '9栋客梯',
  '9栋配电箱',
  '12栋客梯',
  '12栋消防栓',
  '南门道闸',
  '北门道闸',
  '南门人脸机',
  '地库排风机',
  '地库集水泵',
  '二次供水泵',
  '中心花园监控',
  '儿童乐园监控',
  '消防控制柜',
  '发电机房',
]

interface Log {
  id: number
  device: Device
  status: number
  uid: number
  created_at: number
}

/** The estate's devices, and the patrols that look after them. */
export function devicesArea(core: Core, { account: { contactOf } }: { account: Accounts }) {
  const devices = seeds.map((title, index): Device => ({ id: index + 1, title, num: `SB${1001 + index}`, hid: 1 }))
  const logs: Log[] = []
  const add = (device: Device, status: number, uid: number, created_at = core.seconds()) =>
    void logs.unshift({ id: logs.length + 1, device, status, uid, created_at })

  // Every device has been looked at once a day, by those on duty.
  for (let day = 13; day > 0; day--) {
    // Days run from 13 down to 1 because add puts each entry in front, so the oldest must come
    // first. A state other than 0 appears where id plus day is a multiple of 17: device 4 on day
    // 13 gets 2, device 5 on day 12 gets 1. Checks within a day are 240 seconds apart.
    for (const device of devices) add(device, (device.id + day) % 17 ? 0 : 1 + (day % 2), day % 2 ? 306 : 304, core.seconds() - day * 86_400 + device.id * 240)
  }

  core.get('/api/staff/housing_device/list', ({ user, params }) => {
    staffOnly(user, { departments: [10] })
    return pageOf(
      devices.filter(({ hid }) => hid === user.housing.hid),
      params.number('page', 1),
    )
  })

  core.get('/api/staff/housing_device/log', ({ user, params }) => {
    staffOnly(user, { departments: [10], level: levels.head })
    const own = logs.filter(({ device }) => device.num === params.text('num') && device.hid === user.housing.hid)
    // The log is spread after the device, so id is that of the entry.
    return pageOf(
      own.map(({ device, uid, ...log }) => ({ ...device, ...log, user: contactOf(uid) })),
      params.number('page', 1),
    )
  })

  core.post('/api/staff/housing_device/index', ({ user, params }) => {
    staffOnly(user, { departments: [10] })
    // Both must match, and a missing hid becomes 0, which no device has.
    const device = devices.find(({ num, hid }) => num === params.text('num', '') && hid === params.number('hid', 0))
    const status = params.number('status')
    if (!device) throw new Refusal('没有找到该设备')
    if (!(status in deviceStates)) throw new Refusal('设备状态不正确')
    // Somebody whose phone got no answer sends the same again.
    const last = logs.find((log) => log.device === device && log.uid === user.uid)
    // logs has the newest first, so last is this user's latest entry for the device. The same
    // state 20 seconds later is dropped without a refusal; a different state, or the same after
    // more than 60 seconds, is logged.
    if (!last || last.status !== status || core.seconds() - last.created_at > 60) add(device, status, user.uid)
  })

  /** What the codes on the devices say: /dev/devices */
  core.dev('devices', () => devices.map(({ title, num, hid }) => `https://halvora.example/device?hid=${hid}&num=${num}&title=${title}`).join('\n'))

  return { devices, logs }
}
