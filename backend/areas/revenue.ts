import { shopOrder } from '../../src/estate/codes'
import type { PayoutAccount, Revenue, Withdrawal } from '../../src/types/merchant'
import type { Account } from '../accounts'
import { Answer, type Core } from '../core'
import { dateOf, dayBegins } from '../days'
import { cents } from '../money'
import type { Params } from '../params'
import { Refusal } from '../refusal'
import type { shopOrdersArea } from './shopOrders'
import type { shopsArea } from './shops'

interface Neighbours {
  shops: ReturnType<typeof shopsArea>
  shopOrders: ReturnType<typeof shopOrdersArea>
}

const paidOut = 1
const day = 86_400

/** What the shops earn, and how it gets to their merchants. */
export function revenueArea(core: Core, { shops: { ownShop }, shopOrders: { orders, incomeOf } }: Neighbours) {
  /** the shop's default account first */
  const accounts: Omit<PayoutAccount, 'withdraw'>[] = [
    { id: '1', sid: 1, realname: '陈志强', account: '13800000003', type: 1 },
    { id: '2', sid: 1, realname: '陈志强', account: '6222020200112233445', type: 3, bank: '中国工商银行' },
  ]
  let lastId = accounts.length
  const withdrawals: (Withdrawal & { sid: number })[] = [
    { id: 1, sid: 1, price: '120.00', status: paidOut, remark: '', updated_at: core.seconds() - 9 * day },
    { id: 2, sid: 1, price: '86.50', status: paidOut, remark: '已转入支付宝', updated_at: core.seconds() - 3 * day },
    { id: 3, sid: 1, price: '50.00', status: 0, remark: '', updated_at: core.seconds() - 0.2 * day },
  ]

  const sum = (amounts: number[]) => cents(amounts.reduce((all, amount) => all + amount, 0))
  const shopOf = (user: Account, params: Params) => ownShop(user, params.number('sid')).sid

  /** An order earns something once the shop has taken it: until then it may be cancelled, and its money goes back. */
  const earning = (sid: number) => orders.filter((order) => order.sid === sid && order.status >= shopOrder.accepted)
  const withdrawn = (sid: number, status?: number) =>
    sum(withdrawals.filter((each) => each.sid === sid && (status === undefined || each.status === status)).map(({ price }) => Number(price)))
  const balanceOf = (sid: number) => cents(sum(earning(sid).map(incomeOf)) - withdrawn(sid))

  // ---- income

  function startOf(date: string) {
    const seconds = dayBegins(date)
    if (!Number.isFinite(seconds)) throw new Refusal('日期不正确')
    return seconds
  }

  core.get('/api/shop/info/today_order', ({ user, params }): Revenue => {
    const sid = shopOf(user, params)
    const today = dateOf(core.seconds())
    const [from, to] = [startOf(params.text('datetimes', today)), startOf(params.text('endtimes', today)) + day]
    const isWithin = (seconds: number) => seconds >= from && seconds < to
    const taken = earning(sid).filter(({ created_at }) => isWithin(created_at))
    const refunds = withdrawals
      .filter((each) => each.sid === sid && each.status === paidOut && isWithin(each.updated_at))
      .map(({ id, price, updated_at }) => ({ id, price, created_at: updated_at }))
    return { today_order_price: sum(taken.map(incomeOf)).toFixed(2), today_order_num: taken.length, refunds: refunds.reverse() }
  })

  // ---- withdrawals

  core.post('/api/shop/info/shopWallet', ({ user, params }) => balanceOf(shopOf(user, params)).toFixed(2))

  core.get('/api/shop/info/cashLog', ({ user, params }) => {
    const own = shopOf(user, params)
    return withdrawals.filter(({ sid }) => sid === own).reverse()
  })

  core.post('/api/shop/info/cashApply', ({ user, params }) => {
    const sid = shopOf(user, params)
    const price = params.number('price', 0, '提现金额')
    if (price <= 0 || cents(price) !== price) throw new Refusal('请输入正确的提现金额')
    if (price > balanceOf(sid)) throw new Refusal('提现金额不得大于可提现金额')
    if (!accounts.some((each) => each.sid === sid && each.id === params.text('id', ''))) throw new Refusal('请选择提现账号')
    withdrawals.push({ id: withdrawals.length + 1, sid, price: price.toFixed(2), status: 0, remark: '', updated_at: core.seconds() })
    return new Answer('提现申请已提交，请等待审核')
  })

  core.dev('pay-out', () => {
    const waiting = withdrawals.filter(({ status }) => status !== paidOut)
    for (const each of waiting) Object.assign(each, { status: paidOut, updated_at: core.seconds() })
    return `${waiting.length} withdrawals paid out`
  })

  // ---- the accounts that they are paid to

  core.get('/api/shop/info/account_list', ({ user, params }): PayoutAccount[] | null => {
    const sid = shopOf(user, params)
    const withdraw = [{ total_price: withdrawn(sid, paidOut).toFixed(2) }]
    const own = accounts.filter((each) => each.sid === sid)
    return own.length ? own.map((each) => ({ ...each, withdraw })) : null
  })

  /** With an id the account goes, which needs the login password; without one it is new. */
  core.post('/api/shop/info/change_account', ({ user, params }) => {
    const sid = shopOf(user, params)
    if (params.has('id')) {
      const index = accounts.findIndex((each) => each.sid === sid && each.id === params.text('id'))
      if (index < 0) throw new Refusal('没有找到该账号')
      if (params.text('password', '') !== user.password) throw new Refusal('登录密码不正确')
      accounts.splice(index, 1)
      return new Answer('解绑成功')
    }
    const type = params.number('type')
    if (type !== 1 && type !== 2) throw new Refusal('请选择账号类型')
    const realname = params.text('realname', '').trim()
    const account = params.text('account', '').trim()
    if (!realname || !account) throw new Refusal('请填写账号信息')
    if (accounts.some((each) => each.sid === sid && Number(each.type) === type && each.account === account)) throw new Refusal('该账号已绑定')
    const profile = type === 2 ? { img: params.text('img', ''), nickname: params.text('nickname', '') } : {}
    accounts.push({ id: String(++lastId), sid, realname, account, type, ...profile })
    return new Answer('绑定成功')
  })

  return { accounts, withdrawals, balanceOf }
}
