import type { User } from '../src/types/user'
import { estateName } from './estates'

/** Everybody who has an account, with what only the server knows of them. */
export interface Account extends Omit<User, 'api_token'> {
  password: string
}

const base = {
  password: 'halvora1',
  extend: null,
  sign: '',
  sex: 1,
  age: '1988-05-20',
  email: '',
  balance: '0.00',
  score: 0,
  is_audited: 0,
}

const estate = (hid: number) => ({ hid, name: estateName(hid) })

export const seedAccounts = (): Account[] => [
  {
    ...base,
    uid: 101,
    phone: '13800000001',
    type: 1,
    nickname: '林晓月',
    face: '/static/seed/avatar/1.jpg',
    sign: '慢慢来，比较快',
    sex: 2,
    bind: { bind_shop: null, bind_housing: 1 },
    housing: estate(1),
    is_audited: 1,
    extend: { real_name: '林晓月', id_card: '110101198805201234' },
    balance: '268.50',
    score: 1280,
  },
  {
    ...base,
    uid: 102,
    phone: '13800000002',
    type: 3,
    nickname: '周建国',
    face: '/static/seed/avatar/2.jpg',
    bind: { bind_shop: null, bind_housing: 1 },
    housing: estate(1),
    oid: 6,
    job: 3,
    jobtxt: '维修主管',
    company: '海棠物业',
  },
  {
    ...base,
    uid: 103,
    phone: '13800000003',
    type: 1,
    nickname: '陈记鲜果',
    face: '/static/seed/avatar/3.jpg',
    bind: { bind_shop: { sid: 1 }, bind_housing: 1 },
    housing: estate(1),
    is_audited: 1,
    balance: '1520.00',
  },
  {
    ...base,
    uid: 104,
    phone: '13800000004',
    type: 1,
    nickname: '新邻居',
    face: '',
    bind: { bind_shop: null, bind_housing: 0 },
    housing: { hid: 0, name: '' },
  },
]

export const roles = { resident: '13800000001', staff: '13800000002', merchant: '13800000003', newcomer: '13800000004' } as const
export type Role = keyof typeof roles
