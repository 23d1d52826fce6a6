import { $ajax, $api } from '../common'
import { sameId } from '../common/ids'
import { listOf, recordOf, rowsOf } from '../common/lists'
import { readCarports, readShopUnits, readUnits } from '../common/user'
import type { Bill, PaymentRecord } from '../types/fees'
import type { Paged } from '../types/lists'
import type { ExchangeOrder, HomeDetails, LifeOrder, RepairDetails } from '../types/orders'
import type { Car, Lease } from '../types/parking'
import type { BoundUnit } from '../types/units'
import type { MeterOrder, SmartMeter } from '../types/water'
import { getWithdrawals } from './merchant'

/** Something that costs money or points. */
export interface Costly {
  /** where it shows that it is paid */
  kind: keyof typeof proofs
  /** what tells it from others of its kind; one that isn't known yet stands for any */
  ids: readonly unknown[]
  /** the order that is paid, where a thing can be ordered again: each has one payment */
  order?: unknown
  /** how the user knows it */
  name: string
  /** in yuan, or in points */
  cost: unknown
}

type Id = string
/** What is there now that a payment adds to; nothing where that can't be told. A mark that ends in "?" may also come from something else. */
type Marks = Promise<string[] | undefined>
type Proof = (ids: Id[], thing: Pick<Costly, 'name' | 'cost'>) => Marks

const list = <Row>(url: string, data?: Record<string, unknown>) => listOf($ajax<Row[]>({ url, data }, false))
const record = <T extends object>(url: string, data: Record<string, unknown>) => recordOf($ajax<T>({ url, data }, false))
const page = async <Row>(url: string, data?: Record<string, unknown>) => (await rowsOf($ajax<Paged<Row>>({ url, data: { page: 1, ...data } }, false))).rows

const homeOrder = (id: unknown) => record<HomeDetails>($api.getAppointmentOrderDetails, { id })

const when = (isSo: unknown, mark: string) => (isSo ? [mark] : [])

/** The units that a fee is for, by the fee's type code; heating is for shops. */
const unitsOf: Record<Id, () => Promise<BoundUnit[]>> = { 1: readShopUnits, 2: readCarports, 3: () => readUnits(3), 5: () => readUnits(4), 6: readShopUnits }

/**
 * Where it shows that something is paid, for the case that the answer to a payment gets lost: each proof reads marks, and
 * a payment that came through has left a new one.
 */
export const proofs = {
  /** The day up to which a unit is paid. */
  async unit([fee, hid, zone]) {
    const unit = (await unitsOf[fee!]!()).find((unit) => sameId(unit.hid, hid) && unit.zone === zone)
    const paidUntil = fee === '6' ? unit?.area?.heating_end_at : unit?.area?.end_at
    return unit && when(paidUntil, String(paidUntil))
  },
  /** A paid bill is no longer outstanding. */
  bill: async ([type, id]) => when(!(await list<Bill>($api.getPaymentList, { type })).some((bill) => sameId(bill.id, id)), 'paid'),
  /** Only the words of a record tell which unit it is for. The staff's top-ups stand among the recharges of smart meters. */
  async water(_, { name }) {
    const records = await page<PaymentRecord>($api.getPayHistory, { type: 4 })
    return records.map(({ id, tag, remark, msg }) => `${id}${Number(tag) === 2 && (remark || msg).includes(name) ? '' : '?'}`)
  },
  meter: async ([unit]) =>
    (await list<SmartMeter>($api.getMemberWaterList)).filter(({ housing }) => sameId(housing.id, unit)).map(({ all_num }) => String(all_num)),
  meterPurchase: async (_, { name }) =>
    (await list<MeterOrder>($api.getSystemGoodsSmartWaterDownloadOrder)).filter(({ full }) => full === name).map(({ id }) => String(id)),
  async parking([car, hid]) {
    const cars = await list<Car>($api.carList)
    const times = cars.find(({ id }) => sameId(id, car))?.parking_times ?? []
    return times.filter((time) => sameId(time.hid, hid)).map(({ expire_at }) => String(expire_at))
  },
  lease: async ([space]) => (await list<Lease>($api.carRentalList)).filter(({ zone }) => zone === space).map(({ expire_at }) => String(expire_at)),
  shopOrder: async ([soid]) => when(Number((await record<LifeOrder>($api.getLifeOrderDetails, { soid }))?.status) > 0, 'paid'),
  /** The fee of a housekeeper's visit, and what is left after it. */
  homeOrder: async ([id]) => when(['1', '2', '3', '5'].includes(String((await homeOrder(id))?.status)), 'paid'),
  homeRest: async ([id]) => when(Number((await homeOrder(id))?.is_realpay) === 1, 'paid'),
  repair: async ([id]) => when(Number((await record<RepairDetails>($api.detailRhService, { id }))?.status) > 3, 'paid'),
  exchange: async (_, { name }) =>
    (await page<ExchangeOrder>($api.getScoreExchangeLog)).filter(({ extend }) => extend?.title === name).map(({ id }) => String(id)),
  /** Counted, since they have no ids. Another phone of the shop may have taken another amount. */
  withdrawal: async (_, { cost }) => (await getWithdrawals()).filter(({ price }) => Number(price) === Number(cost)).map((_, index) => String(index)),
} satisfies Record<string, Proof>
