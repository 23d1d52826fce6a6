import { sameId } from '../common/ids'
import type { BoundUnit } from '../types/units'

/** What differs between estates: how they let people pay, and what they call things. */

export interface PeriodChoice {
  title: string
  /** `value` counts months */
  list: { title: string; value: number }[]
  /** the entry that is chosen at first */
  start: number
}

/** How most fees are paid, and those of storage rooms in every estate. */
export const months: PeriodChoice = {
  title: '缴费月数',
  list: [
    { title: '一个月', value: 1 },
    { title: '一季度', value: 3 },
    { title: '半年', value: 6 },
    { title: '一年', value: 12 },
  ],
  start: 1,
}

const years: PeriodChoice = {
  title: '缴费年数',
  list: [
    { title: '一年', value: 12 },
    { title: '两年', value: 24 },
    { title: '三年', value: 36 },
  ],
  start: 0,
}

const halfYears: PeriodChoice = { ...years, list: [months.list[2]!, months.list[3]!] }

/** What coupons do for a fee. */
export interface CouponRule {
  /** which of the user's coupons fit */
  tag: number
  /** the share of the price that any of them takes off */
  rate: number
  discount_name: string
  /** how the coupon is called at first, once one was chosen, and from the next quote on */
  names: { first: string; chosen?: string; quoted?: string }
}

/** The coupons of most property fees; the rule wants the name of the fee's discount. */
export const propertyCoupons = { tag: 1, rate: 0.02, names: { first: '9.8折优惠券', chosen: '9.8折' } }

const garageCoupons: CouponRule = {
  ...propertyCoupons,
  discount_name: 'parking_property_fee',
  names: { first: '9.8折优惠券', quoted: '98折优惠券' },
}

const spaceCoupons: CouponRule = {
  tag: 3,
  rate: 0.05,
  discount_name: 'parking_server_fee',
  names: { first: '9.5折优惠券', quoted: '95折优惠券' },
}

const usual = {
  housePeriods: months,
  shopPeriods: months,
  carportPeriods: months,
  sharedFee: '公摊费',
  carport: '车库',
  carportFee: '车库物业费',
  carportCoupons: garageCoupons,
  /** Parking spaces are let, and storage rooms have a fee. */
  hasRentals: false,
  hasHeating: false,
  /** Water is bought for an amount of money, and not by the cubic metre. */
  sellsWaterByAmount: false,
}

const special: Record<number, Partial<typeof usual>> = {
  1: { housePeriods: years, shopPeriods: halfYears, carportPeriods: years, sharedFee: '公摊电费' },
  2: { carport: '车位', carportFee: '车位服务费', carportCoupons: spaceCoupons, hasRentals: true },
  3: { housePeriods: years },
  4: { hasHeating: true, sellsWaterByAmount: true },
}

/** The rules of an estate; its id may be a number or its text. */
export const estateRules = (hid: unknown) => ({ ...usual, ...special[Number(hid)] })

/** Whether somebody has bound this number in this estate. */
export const isPlace = (unit: Pick<BoundUnit, 'hid' | 'zone'>, hid: unknown, zone: string) => sameId(unit.hid, hid) && unit.zone.trim() === zone.trim()
