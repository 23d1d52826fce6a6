import { $store } from '../store'
import type { Bill } from '../types/fees'
import { yuan } from '../common/money'

/** The percent of a bill's amount that is paid; undefined while bills have no discount. */
export const billPercent = () => $store.home_store.discount.property_fee?.data?.property_fee

/** Bills are for a shop (1), a garage (2) or a house (3). */
export type BillType = 1 | 2 | 3

export interface BillRow {
  title: string
  value?: string | number
  /** the amount before its discount */
  before?: string
  /** what stands there without a value */
  placeholder?: string
}

/** What is paid leads, with the whole amount beside it where that is more. */
function amountRow(title: string, money: Bill['money'], percent?: number): BillRow {
  const full = `￥${yuan(money)}`
  if (percent === undefined) return { title, value: full }
  return { title, value: `￥${yuan((Number(money) * percent) / 100)}`, before: full }
}

/** The rows of each kind of bill, in their groups: the first one is the amount. */
export const billRows: Record<BillType, (bill: Bill) => BillRow[][]> = {
  1: ({ full, money, time_begin, time_end }) => [
    [amountRow('总计', money)],
    [
      { title: '缴费区间', value: `${time_begin}至${time_end}`, placeholder: '请输入缴费区间' },
      { title: '住宅地址', value: full, placeholder: '请输入住宅地址' },
      { title: '联系人', value: $store.user_store.userInfo.nickname, placeholder: '请输入联系人' },
      { title: '联系电话', value: $store.user_store.userInfo.phone, placeholder: '请输入联系电话' },
    ],
  ],
  2: ({ zone, money, time_begin, time_end, remark }) => [
    [amountRow('物业金额', money)],
    [
      { title: '车库地址', value: zone, placeholder: '请输入车库地址' },
      { title: '账单周期', value: `${time_begin}至${time_end}`, placeholder: '账单周期' },
      { title: '账单备注', value: remark, placeholder: '账单备注' },
    ],
  ],
  3: ({ full, money, num, remark }) => [
    // Only houses may pay less than what their bill says.
    [amountRow('物业金额', money, billPercent())],
    [
      { title: '住宅地址', value: full },
      { title: '缴纳月数', value: `${num}月` },
      { title: '账单备注', value: remark },
    ],
  ],
}
