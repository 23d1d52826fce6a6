import { seedAccounts, type Account } from '../accounts'
import type { Core } from '../index'
import { Refusal } from '../refusal'

/** Signing in and the user's own record. */
export function accountArea(core: Core) {
  const accounts = seedAccounts()

  const byPhone = (phone: string) => accounts.find((account) => account.phone === phone)

  /** The record that the app keeps, with the token of the session it belongs to. */
  function recordOf({ password: _, ...user }: Account, token: string) {
    return { ...user, api_token: token }
  }

  function signIn(phone: string) {
    const account = byPhone(phone)
    if (!account) throw new Refusal('该手机号还没有注册')
    return recordOf(account, core.openSession(account))
  }

  core.open('POST', '/api/member/user/login', ({ params }) => {
    const phone = params.text('phone')
    if (byPhone(phone)?.password !== params.text('password')) throw new Refusal('手机号或密码不正确')
    return signIn(phone)
  })

  core.get('/api/member/user/my_info', ({ user, token }) => recordOf(user, token))

  core.get('/api/member/user/login_out', ({ token }) => void core.sessions.delete(token))

  return { accounts, byPhone, recordOf, signIn }
}
