import { usePage } from '../platform/pages'
import { footerMutations } from '../store/modules/footer'
import type { User } from '../types/user'

type Role = Partial<Pick<User, 'type' | 'bind'>>

/** The shell of a user's role. Types come as numbers or as their text: 1 member, 3 staff, 4 a member without checks. */
export function shellOf({ type, bind }: Role) {
  if (Number(type) === 3) return { route: '/pages/staff_page/index', menu: 'menu_6' } as const
  if (Number(type) === 1 && bind?.bind_shop) return { route: '/pages/business_page/index', menu: 'menu_4' } as const
  return { route: '/pages/index/index', menu: 'menu_5' } as const
}

/**
 * Opens the home of the user's role: at the start of the app, or after signing in by SMS or password.
 * The result tells whether this user has one.
 */
export function useRoleRouting(from: 'start' | 'sms' | 'password') {
  const { openPage, replacePage, relaunch } = usePage()

  return function routeByRole(user: Role): boolean {
    const type = Number(user.type)
    if (![1, 3, 4].includes(type)) return false
    const { route, menu } = shellOf(user)
    // At the start the shells write their menus themselves.
    if (from !== 'start' || type === 4) footerMutations[menu]()

    const house = user.bind?.bind_housing
    if (type === 1 && !user.bind?.bind_shop && house !== 1) {
      if (house === 0) openPage('/pages/login/bind_house', from === 'start' ? { page: 'splash' } : {})
      return house === 0
    }
    if (type === 3 && from === 'sms') replacePage(route)
    else relaunch(route)
    return true
  }
}
