import type { ShellType } from '../store/menus'
import type { User } from '../types/user'

export type Role = Partial<Pick<User, 'type' | 'bind'>>

const shells = {
  staff: { role: 'staff', route: '/pages/staff_page/index', menu: 'menu_6' },
  business: { role: 'business', route: '/pages/business_page/index', menu: 'menu_4' },
  user: { role: 'user', route: '/pages/index/index', menu: 'menu_5' },
} as const satisfies Record<ShellType, { role: ShellType; route: string; menu: string }>

/** The shell of a user's role. Types come as numbers or as their text: 1 member, 3 staff, 4 a member without checks. */
export function shellOf({ type, bind }: Role) {
  if (Number(type) === 3) return shells.staff
  return Number(type) === 1 && bind?.bind_shop ? shells.business : shells.user
}
