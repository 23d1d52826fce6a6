import { $ajax, $api, $store } from '../common'
import { once } from '../common/once'
import { isIos } from '../platform/device'
import { usePage } from '../platform/pages'
import { pushClientId } from '../platform/push'
import { saveUser } from '../store/session'
import type { User } from '../types/user'
import { useRoleRouting } from './useRoleRouting'
import { useTips } from './useTips'

/** How signing in and registering name this phone. */
export const thisPhone = () => ({ cid: pushClientId(), client: isIos ? 'ios' : 'android' })

/** Whose phone and password these are: tells whether a registration or a new password has arrived whose answer got lost. */
export async function ownerOf({ phone, password }: { phone: string; password: string }) {
  const { data } = await $ajax<User | null>({ url: $api.login, method: 'POST', data: { phone, password, ...thisPhone() }, quiet: true })
  return data?.uid ? data : null
}

/** Signs in by SMS code or password and opens the home of the user's role. */
export function useSignIn(by: 'sms' | 'password') {
  const { isTop } = usePage()
  const routeByRole = useRoleRouting(by)
  const tips = useTips()

  const signIn = once(async (proof: { phone: string; code: string } | { phone: string; password: string }) => {
    const url = by === 'sms' ? $api.codeLogin : $api.login
    const request = $ajax<User | null>({ url, method: 'POST', data: { ...proof, ...thisPhone() } })
    const { data } = await tips.showRefusal(request, '登录失败：')
    // Whoever has gone back meanwhile doesn't want to be signed in.
    if (!isTop.value) return
    if (!data?.uid) return tips.tell('登录失败，请稍后重试')
    tips.tips.value = ''
    saveUser(data)
    $store.footer_store.now_page_index = 0
    routeByRole(data)
  })

  return { ...tips, signIn }
}
