import { shellOf, type Role } from '../estate/roles'
import { usePage } from '../platform/pages'
import { footerMutations } from '../store/modules/footer'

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
