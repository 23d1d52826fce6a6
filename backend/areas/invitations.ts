/*
 * Records who registered through whose link and gives the inviter points when the invitee pays.
 * The registration form adds an invitee with a score of 0, the payment hook fills the score in,
 * and the share list reads it back with the totals. The two forms sit directly on the app and turn
 * refusals into JSON themselves.
 */
import type { Core } from '../core'
import { Params } from '../params'
import { Refusal } from '../refusal'
import registrationPage from '../registration.html?raw'
import type { Accounts } from './account'
import type { paymentsArea } from './payments'
import type { pointsArea } from './points'

interface Neighbours {
  account: Accounts
  payments: ReturnType<typeof paymentsArea>
  points: ReturnType<typeof pointsArea>
}

interface Invitee {
  uid: number
  /** who has shared the link */
  by: number
  phone: string
  /** what the inviter has got for the invitee's first payment */
  help_score: number
}

/** Who has come through whose link, and the web page that the link leads to. */
export function invitationsArea(core: Core, { account, payments, points }: Neighbours) {
  const invitees: Invitee[] = [
    { uid: 911, by: 101, phone: '13812345621', help_score: 709 },
    { uid: 914, by: 101, phone: '15987654307', help_score: 0 },
    { uid: 918, by: 101, phone: '18655558862', help_score: 150 },
  ]

  payments.whenPaid(({ user, amount, rewardsInviter }) => {
    const invitee = invitees.find(({ uid }) => uid === user.uid)
    const inviter = account.accounts.find(({ uid }) => uid === invitee?.by)
    // A score other than 0 means the reward has been given, so it comes once per invitee. An
    // amount of 150.4 gives 150 points; one that rounds to 0 leaves the reward open for a later
    // payment.
    if (!rewardsInviter || !invitee || !inviter || invitee.help_score) return
    invitee.help_score = Math.round(amount)
    points.change(inviter, invitee.help_score, '邀请好友缴费')
  })

  core.get('/api/member/share/index', ({ user }) => {
    // The inviter sees phone numbers with the middle four digits masked: 13800001234 becomes
    // 138****1234.
    const children = invitees
      .filter(({ by }) => by === user.uid)
      .map(({ uid, phone, help_score }) => ({ uid, phone: phone.replace(/^(...)....(.*)/, '$1****$2'), help_score }))
    return { shareCount: children.length, totalScore: children.reduce((sum, { help_score }) => sum + help_score, 0), children }
  })

  core.app.get('/regist/regist.html', (context) => context.html(registrationPage))

  /** The page's forms: nobody is signed in there, and it has no keys to sign with. */
  const form = (path: string, handler: (params: Params) => void) =>
    core.app.post(path, async (context) => {
      try {
        handler(new Params(await context.req.json()))
        return context.json({ status: 200, message: '' })
      } catch (error) {
        // A refusal travels as a status in the JSON body; other errors go on to the app.
        if (error instanceof Refusal) return context.json({ status: error.status, message: error.message })
        throw error
      }
    })
  form('/regist/code', (params) => void account.sendCode(params.text('phone', ''), 'reg'))
  form('/regist/submit', (params) => {
    // Comes first because a refused registration throws, and then no invitee may be recorded.
    const { uid, phone } = account.register(params)
    const by = params.number('uid', 0)
    // With a missing or unknown inviter the registration still stands, only without an invitee.
    if (account.accounts.some((inviter) => inviter.uid === by)) invitees.push({ uid, by, phone, help_score: 0 })
  })

  return { invitees }
}
