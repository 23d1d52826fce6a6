import type { Coupon } from '../../src/types/coupons'
import type { Account } from '../accounts'
import type { Core } from '../core'
import { Refusal } from '../refusal'

export interface OwnedCoupon {
  id: number
  uid: number
  used: boolean
  /** the last moment of its validity, in milliseconds */
  until: number
  extend: Coupon['extend']
}

const half = { type: 2, price: 50, condition: 0, tag: 5 }
const off98 = { type: 2, price: 98, condition: 0, tag: '1,2' }
const off95 = { type: 2, price: 95, condition: 0, tag: '2,3' }
const off = (price: string, condition: number) => ({ type: 1, price, condition, tag: 5 })

/** The coupons of all users: which there are, what each can be spent on, and spending them. */
export function couponsArea(core: Core) {
  const coupons: OwnedCoupon[] = []

  function give(uid: number, extend: Coupon['extend'], days = 90): OwnedCoupon {
    const until = new Date(core.now() + days * 86_400_000).setHours(23, 59, 59, 0)
    const coupon = { id: 3001 + coupons.length, uid, used: false, until, extend }
    coupons.push(coupon)
    return coupon
  }

  give(101, off98, 62)
  give(101, off95, 41)
  give(101, off('10.00', 100), 75)
  give(101, off('30.00', 260), 20)
  give(101, half, 12)
  give(101, off('20.00', 150), 33).used = true
  give(101, off98, 8).used = true
  give(101, off95, -6)
  give(102, off98, 30)

  const isDue = (coupon: OwnedCoupon) => coupon.until < core.now()

  /** Whether a coupon can be spent on a fee (by its usage tag) of this price; what isn't named isn't asked for. */
  function fits(coupon: OwnedCoupon, tag?: number, price?: number) {
    const { type, condition, tag: tags } = coupon.extend
    if (coupon.used || isDue(coupon)) return false
    if (tag !== undefined && !String(tags).split(',').includes(String(tag))) return false
    return price === undefined || type !== 1 || price >= condition
  }

  const ofUser = (user: Account) => coupons.filter(({ uid }) => uid === user.uid)

  /** The user's coupons that a fee of this tag and price can take. */
  const usable = (user: Account, tag: number, price?: number) => ofUser(user).filter((coupon) => fits(coupon, tag, price))

  /** Spends a coupon; one that has been spent or has expired since refuses the payment. */
  function use(id: number) {
    const coupon = coupons.find((each) => each.id === id)
    if (!coupon || !fits(coupon)) throw new Refusal('优惠券已使用或已过期')
    coupon.used = true
  }

  core.get('/api/member/user/get_vouchers', ({ user, params }): Coupon[] => {
    const tag = params.has('tag') ? params.number('tag') : undefined
    const price = params.has('price') ? params.number('price') : undefined
    return ofUser(user).map((coupon) => ({
      id: coupon.id,
      status: coupon.used ? 1 : 0,
      is_due: isDue(coupon) ? 1 : 0,
      is_can: fits(coupon, tag, price) ? 1 : 0,
      expire_at: new Date(coupon.until).toLocaleDateString('sv'),
      extend: coupon.extend,
    }))
  })

  return { coupons, give, usable, use }
}
