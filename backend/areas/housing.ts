import type { BoundUnit, UnitArea } from '../../src/types/units'
import type { Account } from '../accounts'
import { Answer, type Core } from '../core'
import { estateName, estates, findEstate } from '../estates'
import type { Params } from '../params'
import { Refusal } from '../refusal'

/** The kinds of bound units. Whoever shops on a commercial street binds the estate alone. */
export const kinds = { estate: 0, shop: 1, carport: 2, house: 3, storage: 4 } as const

/** A bound unit with its owner. Who binds the same place sees the same `area`, so a payment counts for all. */
export interface Unit extends BoundUnit {
  uid: number
  area: UnitArea | null
}

const noHouse = '0-0-0-000'

type Seed = [uid: number, type: number, hid: number, zone: string, paidUntil: string, more?: Partial<UnitArea>]

const seeds: Seed[] = [
  [101, kinds.house, 1, '3-2-1201', '2026-06-30'],
  [101, kinds.house, 2, '5-1-802', '2025-12-31'],
  [101, kinds.shop, 4, '1-1-106', '2025-12-31', { heating_end_at: '2026-03-31' }],
  [101, kinds.carport, 1, 'B1-086', '2026-03-31', { shop_name: '京A·82K36' }],
  [101, kinds.carport, 2, 'A-215', '2026-01-31'],
  [101, kinds.storage, 2, 'C-032', '2025-12-31'],
  [102, kinds.house, 1, '7-1-302', '2026-12-31'],
  [103, kinds.house, 1, '2-3-501', '2026-06-30'],
  [103, kinds.shop, 1, '1-1-101', '2026-03-31'],
]

/** What they called themselves when binding. */
const names: Record<number, string> = { 101: '林晓月', 102: '周建国', 103: '陈记鲜果' }

/** The usual floor area of each kind, in m². */
const areas = { [kinds.shop]: 56, [kinds.carport]: 13.2, [kinds.house]: 98.5, [kinds.storage]: 8 } as Record<number, number>

function fullAddress(type: number, hid: number, zone: string) {
  if (type === kinds.estate) return estateName(hid)
  const [building, unit, room] = zone.split('-')
  return estateName(hid) + (type === kinds.house ? `${building}栋${unit}单元${room}室` : ` ${zone}`)
}

/** Which estates, houses, shops, garages and storage rooms each user has bound, and the estate that is current. */
export function housingArea(core: Core) {
  const units: Unit[] = []
  let lastId = 0

  const ofUser = (uid: number, ...types: number[]) => units.filter((unit) => unit.uid === uid && (!types.length || types.includes(unit.type)))
  /** The bindings of one place; every fee call names its place this way. */
  const at = (type: number, hid: number, zone: string) => units.filter((unit) => unit.type === type && unit.hid === hid && unit.zone === zone)

  /** What a binding says of its place. */
  function describe(type: number, hid: number, zone: string, area?: Partial<UnitArea>) {
    // What is new to the property's books is paid up to the end of last month.
    const today = new Date(core.now())
    const end_at = new Date(Date.UTC(today.getFullYear(), today.getMonth(), 0)).toISOString().slice(0, 10)
    return {
      type,
      hid,
      zone,
      full: fullAddress(type, hid, zone),
      housing: { hid, name: estateName(hid) },
      area: areas[type] ? (at(type, hid, zone)[0]?.area ?? { id: ++lastId, type, area: areas[type], end_at, ...area }) : null,
      updated_at: core.seconds(),
    }
  }

  function add(uid: number, type: number, hid: number, zone: string, name = '', area?: Partial<UnitArea>) {
    units.push({ id: ++lastId, uid, name, created_at: core.seconds(), ...describe(type, hid, zone, area) })
  }

  for (const [uid, type, hid, zone, end_at, more] of seeds) add(uid, type, hid, zone, names[uid], { end_at, ...more })

  /** Nobody binds the same place twice. */
  function checkFree({ uid }: Account, type: number, hid: number, zone: string) {
    if (!findEstate(hid)) throw new Refusal('请选择所在小区')
    if (at(type, hid, zone).some((unit) => unit.uid === uid)) throw new Refusal('您已经绑定过了')
  }

  /** The user's estates, the current one first. */
  function estatesOf({ uid, housing }: Account) {
    const hids = new Set(ofUser(uid).map(({ hid }) => hid))
    return [...hids].sort((a, b) => Number(b === housing.hid) - Number(a === housing.hid)).map((hid) => ({ hid, name: estateName(hid) }))
  }

  /** Makes an estate where the user has just bound a home the current one. */
  function moveIn(user: Account, hid: number, name: string) {
    user.housing = { hid, name: estateName(hid) }
    user.bind.bind_housing = 1
    if (name) user.nickname = name
    return new Answer('绑定成功')
  }

  function unbind(user: Account, id: number) {
    const index = units.findIndex((unit) => unit.id === id && unit.uid === user.uid)
    if (index < 0) throw new Refusal('没有找到这条绑定')
    units.splice(index, 1)
    user.bind.bind_housing = ofUser(user.uid, kinds.estate, kinds.house).length ? 1 : 0
    const left = estatesOf(user)
    if (!left.some(({ hid }) => hid === user.housing.hid)) user.housing = left[0] ?? { hid: 0, name: '' }
  }

  core.get('/api/member/user_housing/housing', () => estates)

  core.get('/api/member/user_housing/bind_list', ({ user, params }) => {
    const type = params.number('type', -1)
    if (type === kinds.house) return ofUser(user.uid, kinds.estate, kinds.house)
    return type < 0 ? ofUser(user.uid, kinds.shop, kinds.house, kinds.storage) : ofUser(user.uid, type)
  })

  core.post('/api/member/user_housing/bind', ({ user, params }) => {
    const [hid, zone] = [params.number('hid'), params.text('zone', '')]
    const [, building, unit] = /^(\d+)-(\d+)-\d+$/.exec(zone)?.map(Number) ?? []
    const estate = findEstate(hid)
    if (!building || !unit || (estate && (building > estate.dong || unit > estate.unit))) throw new Refusal('请选择正确的楼牌号')
    checkFree(user, kinds.house, hid, zone)
    add(user.uid, kinds.house, hid, zone, params.text('name', ''))
    return moveIn(user, hid, params.text('name', ''))
  })

  core.post('/api/member/user_housing/change_type', ({ user, params }) => {
    const hid = params.number('hid')
    checkFree(user, kinds.estate, hid, noHouse)
    add(user.uid, kinds.estate, hid, noHouse, params.text('name', ''))
    return moveIn(user, hid, params.text('name', ''))
  })

  core.post('/api/member/user_housing/bind_del', ({ user, params }) => unbind(user, params.number('id')))

  core.get('/api/member/user_housing/change_list', ({ user }) => estatesOf(user))

  core.post('/api/member/user_housing/change', ({ user, params }) => {
    const hid = params.number('hid')
    if (!estatesOf(user).some((estate) => estate.hid === hid)) throw new Refusal('您还没有绑定这个小区')
    user.housing = { hid, name: estateName(hid) }
    return new Answer('切换成功')
  })

  // ---- shop addresses, garages and storage rooms: the user types their number

  /** Binds the number that the user typed, or changes the one of a binding that is there. */
  function bindNumber(type: number, user: Account, params: Params) {
    const [hid, zone, id] = [params.number('hid'), params.text('zone', '').trim(), params.number('id', 0)]
    if (!zone) throw new Refusal('请输入编号')
    const old = ofUser(user.uid, type).find((unit) => unit.id === id)
    if (id && !old) throw new Refusal('没有找到这条绑定')
    if (old?.hid !== hid || old.zone !== zone) checkFree(user, type, hid, zone)
    if (old) Object.assign(old, describe(type, hid, zone))
    else add(user.uid, type, hid, zone)
    return new Answer(old ? '修改成功' : '绑定成功')
  }

  core.get('/api/shop/info/bind_housing_list', ({ user }) => ofUser(user.uid, kinds.shop))
  core.post('/api/shop/info/bind_housing', ({ user, params }) => bindNumber(kinds.shop, user, params))
  core.post('/api/shop/info/bind_del', ({ user, params }) => unbind(user, params.number('id')))
  core.get('/api/member/user_carport/list', ({ user }) => ofUser(user.uid, kinds.carport))
  core.post('/api/member/user_carport/bind', ({ user, params }) => bindNumber(kinds.carport, user, params))
  core.post('/api/member/user_carport/del', ({ user, params }) => unbind(user, params.number('id')))
  core.post('/api/member/user_housing/bind_store', ({ user, params }) => bindNumber(kinds.storage, user, params))

  return { units, ofUser, at, add, estatesOf }
}
