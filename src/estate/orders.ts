/** What the state of an order is called, and what the resident may do about it. One table for each kind of order. */
import { $ajax, $alert, $api } from '../common'
import type { HomeOrder, ExchangeOrder, LifeOrder, RepairOrder } from '../types/orders'
import { modal } from '../common/ask'
import { recordOf } from '../common/lists'
import { yuan } from '../common/money'
import { RequestFailed } from '../common/request'
import { readUser } from '../common/user'

export interface OrderState<Action extends string = string> {
  text: string
  /** the line under it on the order's own page */
  tip?: string
  can?: readonly Action[]
}

type States<Action extends string> = Record<string, OrderState<Action>>

const is = (flag: unknown, value: number) => flag !== null && flag !== '' && Number(flag) === value

/** A code that the app doesn't know has no text and allows nothing. */
function read<Action extends string>(states: States<Action>, status: unknown, allowed: (action: Action) => boolean = () => true) {
  const { text = '', tip = '', can = [] } = states[String(status)] ?? {}
  return { text, tip, can: can.filter(allowed) }
}

// ---- local shops

export type LifeAction = 'cancel' | 'pay' | 'callCourier' | 'callShop' | 'evaluate'

const lifeStates: States<LifeAction> = {
  '-1': { text: '已取消', tip: '您的订单已取消' },
  0: { text: '待支付', tip: '请尽快支付哦~', can: ['cancel', 'pay'] },
  1: { text: '待接单', tip: '等待商家接单中', can: ['cancel'] },
  2: { text: '待配送', tip: '等待配送员接单中' },
  3: { text: '配送中', tip: '您的订单正在配送中', can: ['callCourier', 'callShop'] },
  4: { text: '已送达', tip: '感谢您的支持，期待下次与您相见', can: ['evaluate'] },
}

export const lifeState = ({ status, is_evaluate }: Pick<LifeOrder, 'status' | 'is_evaluate'>) =>
  read(lifeStates, status, (action) => action !== 'evaluate' || !is(is_evaluate, 1))

// ---- housekeeping

export type HomeAction = 'cancel' | 'pay' | 'payRest' | 'confirm' | 'callWorker' | 'evaluate'

const homeStates: States<HomeAction> = {
  0: { text: '待支付', tip: '请尽快支付哦~', can: ['cancel', 'pay'] },
  1: { text: '待接单', tip: '等待家政人员接单中', can: ['cancel'] },
  2: { text: '待上门', tip: '等待家政人员上门中', can: ['callWorker'] },
  3: { text: '已完成', tip: '感谢您的支持，期待下次与您相见', can: ['evaluate'] },
  4: { text: '已取消', tip: '您的订单已取消' },
  5: { text: '服务中', tip: '家政人员服务中', can: ['payRest', 'confirm'] },
}

/** The final amount is agreed to first and paid then. */
export const homeState = ({ status, is_confirm, is_realpay, is_evaluate }: Pick<HomeOrder, 'status' | 'is_confirm' | 'is_realpay' | 'is_evaluate'>) =>
  read(homeStates, status, (action) => {
    if (action === 'evaluate') return !is(is_evaluate, 1)
    if (action === 'payRest') return is(is_confirm, 1) && is(is_realpay, 0)
    return action !== 'confirm' || is(is_confirm, 0)
  })

export const homeCategories: Record<string, string> = { 6: '卫生清洁', 7: '擦窗', 8: '电器清洗' }

// ---- repairs at home

export type RepairAction = 'cancel' | 'pay' | 'evaluate'

/** `text` is what the order's own page says; the card puts some of them otherwise. */
const repairStates: States<RepairAction> = {
  0: { text: '已取消', tip: '维修订单已取消' },
  1: { text: '未接单', tip: '等待维修人员接单中', can: ['cancel'] },
  2: { text: '已接单', tip: '维修人员已接单', can: ['cancel'] },
  3: { text: '待支付', tip: '请尽快支付哦~', can: ['pay'] },
  4: { text: '已支付' },
  5: { text: '已完成', tip: '感谢您的支持，期待下次与您相见', can: ['evaluate'] },
  6: { text: '已评论' },
}
const repairCardTexts: Record<string, string> = { 2: '待上门', 3: '已确认金额' }

export const repairState = ({ status }: Pick<RepairOrder, 'status'>) => {
  const state = read(repairStates, status)
  return { ...state, cardText: repairCardTexts[String(status)] ?? state.text }
}

/** Before the worker has set the price there is only the one of the catalogue. */
export function repairPrice({ status, price, reference_price, extra }: Pick<RepairOrder, 'status' | 'price' | 'reference_price' | 'extra'>) {
  if (Number(status) >= 3) return `￥${yuan(price)}起`
  return reference_price === '面议' ? '面议' : `￥${yuan(extra?.reference_price)}起`
}

// ---- points

export type ExchangeAction = 'callWorker' | 'evaluate'

const exchangeStates: States<ExchangeAction> = {
  1: { text: '待配送', tip: '等待配送员接单中' },
  2: { text: '配送中', tip: '您的订单正在配送中', can: ['callWorker'] },
  3: { text: '已完成', tip: '感谢您的支持，期待下次与您相见', can: ['evaluate'] },
}

export const exchangeState = ({ status, is_evaluate, stype }: Pick<ExchangeOrder, 'status' | 'is_evaluate' | 'stype'>) =>
  read(exchangeStates, status, (action) => action !== 'evaluate' || (!is(is_evaluate, 1) && is(stype, 1)))

/** What was got is a coupon or a thing; only a coupon has one of these kinds. */
export const voucherOf = ({ extend }: Pick<ExchangeOrder, 'extend'>) => ([1, 2].includes(Number(extend?.type)) ? extend : null)

// ---- evaluating

/** Whether the order that the address answers has been evaluated; a repair tells it by its state. */
export async function isEvaluated(url: string, data: Record<string, unknown>) {
  const order = await recordOf($ajax<{ status: unknown; is_evaluate?: unknown } | null>({ url, data }))
  return url === $api.detailRhService ? is(order?.status, 6) : is(order?.is_evaluate, 1)
}

// ---- cancelling

/**
 * Asks whether to cancel, and cancels. `changed` runs whatever the end: after a refusal the order has gone on
 * meanwhile, and without an answer it may be cancelled all the same.
 */
export async function cancelOrder(request: { url: string; data: Record<string, unknown> }, changed: () => unknown, question = '确定取消订单吗？') {
  if ((await modal({ content: question })) !== 'confirm') return
  try {
    $alert((await $ajax({ ...request, method: 'POST' })).message)
  } catch (failure) {
    if (failure instanceof RequestFailed) {
      void readUser()
      void changed()
    }
    throw failure
  }
  // What the balance had paid is back in it.
  void readUser()
  await changed()
}
