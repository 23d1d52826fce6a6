/*
 * Builds the accounts that the server begins with: five written out by hand, then one for each
 * entry of `members`. Each starts as a spread of `newAccount` and overrides what differs, so that
 * spread has to come first. The account area calls `seedAccounts` once, looks people up by phone
 * in the array it gets, and pushes new registrations, built on the same defaults, onto it.
 */
import type { BoundShop, User } from '../src/types/user'
import { estateName } from './estates'
import { members, phoneOf } from './staff'

/** Everybody who has an account, with what only the server knows of them. */
export interface Account extends Omit<User, 'api_token'> {
  /**
   * Stays on the server: `recordOf` in the account area takes it out before a record goes to the
   * app.
   */
  password: string
}

/** What every new member starts with. */
export const newAccount = {
  type: 1,
  password: 'halvora1',
  extend: null,
  sign: '',
  sex: 1,
  age: 0,
  birthday: '',
  email: '',
  balance: '0.00',
  score: 0,
  is_audited: 0,
  face: '',
  housing: { hid: 0, name: '' },
}

/**
 * Holds nothing but strings and numbers, so the spread in `seedAccounts` copies it fully and a
 * change to the account's shop leaves this object as it is.
 */
const fruitShop: BoundShop = {
  sid: 1,
  title: '陈记鲜果',
  addr: '海棠湾1-1-101',
  img: '/static/seed/shop/fruit.png',
  status: 1,
  business: '1',
  start_at: '8:00',
  end_at: '21:30',
  hid: '1,2,6',
  keywords: '新鲜，现摘，切果盘',
  delivery_time: 30,
  start_price: 15,
  phone: '021-55557001',
}

const estate = (hid: number) => ({ hid, name: estateName(hid) })

/** The pictures that suit men and women of the staff. */
const faces = { 1: [2, 13, 11, 7, 10, 9], 2: [1, 12, 14, 5, 8, 6] }

/**
 * For the staff, age and birthday come from the same term so that they stay in step: index 4 gives
 * (4 * 7) % 25 = 3, hence age 31 and a birthday in 1995. Their faces repeat after six: index 7
 * takes position 1, picture 13 for sex 1 and 12 for sex 2. The spread of `newAccount` is shallow,
 * so uid 104, which names no housing, holds the very object that stands in the defaults.
 */
export const seedAccounts = (): Account[] => [
  {
    ...newAccount,
    uid: 101,
    phone: '13800000001',
    nickname: '林晓月',
    face: '/static/seed/avatar/1.jpg',
    sign: '慢慢来，比较快',
    sex: 2,
    age: 37,
    birthday: '1988-05-20',
    bind: { bind_shop: null, bind_housing: 1 },
    housing: estate(1),
    is_audited: 1,
    extend: { real_name: '林晓月', id_card: '110101198805201234' },
    balance: '268.50',
    score: 1280,
  },
  {
    ...newAccount,
    uid: 103,
    phone: '13800000003',
    nickname: '陈记鲜果',
    age: 39,
    birthday: '1986-08-02',
    face: '/static/seed/avatar/3.jpg',
    bind: { bind_shop: { ...fruitShop }, bind_housing: 1 },
    housing: estate(1),
    is_audited: 1,
    balance: '1520.00',
  },
  {
    ...newAccount,
    uid: 104,
    phone: '13800000004',
    nickname: '新邻居',
    bind: { bind_shop: null, bind_housing: 0 },
  },
  {
    ...newAccount,
    uid: 105,
    phone: '13800000005',
    nickname: '麦香烘焙坊',
    age: 45,
    birthday: '1981-04-18',
    face: '/static/seed/avatar/13.jpg',
    bind: { bind_shop: null, bind_housing: 1 },
    housing: estate(1),
    is_audited: 1,
  },
  {
    ...newAccount,
    uid: 106,
    phone: '13800000006',
    nickname: '晨光早餐',
    age: 41,
    birthday: '1985-03-09',
    face: '/static/seed/avatar/7.jpg',
    bind: { bind_shop: null, bind_housing: 1 },
    housing: estate(1),
    is_audited: 1,
  },
  ...members.map(
    ({ nickname, sex, ...post }, index): Account => ({
      ...newAccount,
      ...post,
      type: 3,
      phone: phoneOf(post),
      nickname,
      sex,
      age: 28 + ((index * 7) % 25),
      birthday: `${1998 - ((index * 7) % 25)}-03-12`,
      face: `/static/seed/avatar/${faces[sex][index % 6]}.jpg`,
      bind: { bind_shop: null, bind_housing: 1 },
      housing: estate(1),
      company: '海棠物业',
    }),
  ),
]

/** Who a developer or a test may be; everybody of the staff stands in `staff.ts`. */
export const roles = {
  resident: '13800000001',
  merchant: '13800000003',
  baker: '13800000005',
  /** a merchant whose shop is under review */
  applicant: '13800000006',
  newcomer: '13800000004',
  /** the head of the repairs */
  staff: '13800000002',
  repairer: '13800000265',
  housekeepingHead: '13800000224',
  cleaner: '13800000226',
  accountant: '13800000245',
  manager: '13800000273',
  clerk: '13800000275',
  courierHead: '13800000304',
  courier: '13800000305',
  gatekeeper: '13800000306',
  serviceDesk: '13800000315',
  waterman: '13800000375',
} as const
/**
 * Follows the keys of `roles`, so a new role needs only its line there.
 */
export type Role = keyof typeof roles
