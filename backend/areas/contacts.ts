/*
 * Serves two fixed phone lists: the numbers of the property office, and those of the platform,
 * joined by uid with the entries in people.
 */
import type { Contact, PlatformContact } from '../../src/types/community'
import type { Core } from '../core'
import { people } from '../people'

const office: Contact[] = [
  { name: '物业服务中心（24小时）', phone: '021-55550100' },
  { name: '工程维修', phone: '021-55550101' },
  { name: '秩序值班室', phone: '021-55550102' },
  { name: '电梯应急救援', phone: '021-55550103' },
  { name: '居委会', phone: '021-55550110' },
  { name: '社区卫生服务站', phone: '021-55550120' },
  { name: '燃气抢修', phone: '021-55550130' },
]

const platform: [uid: number, name: string, phone: string][] = [
  [904, '平台客服', '400-555-0188'],
  [905, '缴费咨询', '400-555-0189'],
]

/** The phone lists of the estates. The platform's people can be written to, so they are among those who chat. */
export function contactsArea(core: Core) {
  // The entry from people is spread last, so it wins wherever both have a field.
  const area = {
    office,
    platform: platform.map(([uid, name, phone]): PlatformContact => ({ name, phone, ...people.find((person) => person.uid === uid)! })),
  }
  // An account without an estate, whose hid is 0, gets an empty list.
  core.get('/api/system/property_phone/index', ({ user }) => (user.housing.hid ? area.office : []))
  core.get('/api/staff/customer_service/get_platform', () => area.platform)
  return area
}
