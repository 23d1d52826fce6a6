import { newAccount, seedAccounts, type Account } from '../accounts'
import { about, privacyAgreement, serviceAgreement } from '../agreements'
import { Answer, type Core } from '../core'
import type { Params } from '../params'
import { people, phoneOfNeighbour } from '../people'
import { Refusal } from '../refusal'

export type Accounts = ReturnType<typeof accountArea>

/** The sign-in pages show what these say beside the form; the app passes a refusal on to its page only with a list. */
const refuse = (message: string): never => {
  throw new Refusal(message, 400, [])
}

/** Signing in, registering and the user's own record. */
export function accountArea(core: Core) {
  const accounts = seedAccounts()
  /** By kind and phone: "pwd 13800000001". */
  const codes = new Map<string, { code: string; until: number }>()

  const byPhone = (phone: string) => accounts.find((account) => account.phone === phone)

  /** A user, or one of the neighbours and service desks whom nobody signs in as. */
  const personOf = (uid: number) => [...accounts, ...people].find((person) => person.uid === uid)
  /** Somebody as they stand beside what they have written. */
  const authorOf = (uid: number) => {
    const { nickname = '', face = '' } = personOf(uid) ?? {}
    return { uid, nickname, face }
  }
  /** Whom to call about what somebody has ordered. */
  const contactOf = (uid: number) => ({
    nickname: personOf(uid)?.nickname ?? '',
    phone: accounts.find((account) => account.uid === uid)?.phone ?? phoneOfNeighbour(uid),
  })

  /** The record that the app keeps, with the token of the session it belongs to. */
  function recordOf({ password: _, ...user }: Account, token: string) {
    return { ...structuredClone(user), api_token: token }
  }

  function signIn(phone: string) {
    const account = byPhone(phone) ?? refuse('该手机号还没有注册')
    return recordOf(account, core.openSession(account))
  }

  /** A code is good for five minutes and for one use. */
  function spendCode(phone: string, kind: string, code: string) {
    const key = `${kind} ${phone}`
    const sent = codes.get(key)
    if (sent?.code !== code || sent.until < core.now()) refuse('验证码不正确或已过期')
    codes.delete(key)
  }

  const checkPassword = (password: string) => (/^.{6,16}$/.test(password) ? password : refuse('请输入6-16位密码'))

  function sendCode(phone: string, kind: string) {
    if (!/^1[3-9]\d{9}$/.test(phone)) refuse('手机号码不正确')
    if (kind === 'reg' && byPhone(phone)) refuse('该手机号已经注册，请直接登录')
    if (kind === 'pwd' && !byPhone(phone)) refuse('该手机号还没有注册')
    const code = String(crypto.getRandomValues(new Uint32Array(1))[0]! % 10_000).padStart(4, '0')
    codes.set(`${kind} ${phone}`, { code, until: core.now() + 300_000 })
    core.log(`SMS to ${phone}: ${code}`)
    return new Answer('短信发送成功')
  }
  core.open('POST', '/api/member/user/send_code', ({ params }) => sendCode(params.text('phone'), params.text('type')))

  core.open('POST', '/api/member/user/code_login', ({ params }) => {
    const phone = params.text('phone')
    spendCode(phone, 'pwd', params.text('code', ''))
    return signIn(phone)
  })

  core.open('POST', '/api/member/user/login', ({ params }) => {
    const phone = params.text('phone')
    if (byPhone(phone)?.password !== params.text('password')) refuse('手机号或密码不正确')
    return signIn(phone)
  })

  function register(params: Params) {
    const phone = params.text('phone')
    const password = checkPassword(params.text('password'))
    spendCode(phone, 'reg', params.text('code', ''))
    if (byPhone(phone)) refuse('该手机号已经注册，请直接登录')
    const account: Account = {
      ...newAccount,
      uid: Math.max(...accounts.map(({ uid }) => uid)) + 1,
      phone,
      password,
      nickname: `邻居${phone.slice(-4)}`,
      bind: { bind_shop: null, bind_housing: 0 },
    }
    accounts.push(account)
    return account
  }
  core.open('POST', '/api/member/user/reg', ({ params }) => signIn(register(params).phone))

  core.open('POST', '/api/member/user/find_password', ({ params }) => {
    const phone = params.text('phone')
    const password = checkPassword(params.text('password'))
    spendCode(phone, 'pwd', params.text('code', ''))
    const account = byPhone(phone) ?? refuse('该手机号还没有注册')
    account.password = password
    return new Answer('密码修改成功，请重新登录')
  })

  core.post('/api/member/user/change_password', ({ user, params }) => {
    if (params.text('old_password') !== user.password) refuse('原密码不正确')
    if (params.text('password') !== params.text('password_confirmation')) refuse('两次输入密码不一致')
    user.password = checkPassword(params.text('password'))
    return new Answer('密码修改成功')
  })

  core.get('/api/member/user/my_info', ({ user, token }) => recordOf(user, token))

  /** Changes what is sent of the profile; the position comes this way too. An e-mail address needs its code. */
  core.post('/api/member/user/set_info', ({ user, token, params }) => {
    for (const field of ['face', 'nickname', 'sign'] as const) {
      if (field in params.all) user[field] = params.text(field, '')
    }
    if (params.has('sex')) user.sex = params.number('sex')
    if (params.has('birthday')) {
      user.birthday = params.text('birthday')
      user.age = Math.max(0, Math.floor((core.now() - Date.parse(user.birthday)) / (365.2425 * 86_400_000)))
    }
    return new Answer('修改成功', recordOf(user, token))
  })

  core.get('/api/member/user/login_out', ({ token }) => void core.sessions.delete(token))

  core.open('GET', '/api/system/webset/service_agreement', () => serviceAgreement)
  core.open('GET', '/api/system/webset/privacy_agreement', () => privacyAgreement)
  core.open('GET', '/api/system/webset/about', () => ({ content: about }))

  return { accounts, byPhone, personOf, authorOf, contactOf, recordOf, signIn, sendCode, register, codes }
}
