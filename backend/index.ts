/*
 * Assembles the back end by passing one core through a chain of area factories. Each `with` runs
 * its factory at once, hands it the core and the areas made so far, and returns a new builder
 * whose type has grown by that name; `backend` at the end merges the core with them all. The order
 * of the chain is therefore a rule: an area that needs another must come after it. Each backend
 * has a core of its own, so sessions, faults and clock are shared among its areas but not with a
 * second backend.
 */
import { accountArea } from './areas/account'
import { approvalsArea } from './areas/approvals'
import { attendanceArea } from './areas/attendance'
import { carsArea } from './areas/cars'
import { cartsArea } from './areas/carts'
import { catalogueArea } from './areas/catalogue'
import { communityArea } from './areas/community'
import { complaintsArea } from './areas/complaints'
import { contactsArea } from './areas/contacts'
import { couponsArea } from './areas/coupons'
import { customerServiceArea } from './areas/customerService'
import { devicesArea } from './areas/devices'
import { discountsArea } from './areas/discounts'
import { evaluationArea } from './areas/evaluation'
import { feesArea } from './areas/fees'
import { festivalArea } from './areas/festival'
import { filesArea } from './areas/files'
import { forumArea } from './areas/forum'
import { friendsArea } from './areas/friends'
import { housekeepingArea } from './areas/housekeeping'
import { housingArea } from './areas/housing'
import { invitationsArea } from './areas/invitations'
import { liveArea } from './areas/live'
import { lotteryArea } from './areas/lottery'
import { parkingArea } from './areas/parking'
import { passesArea } from './areas/passes'
import { paymentsArea } from './areas/payments'
import { personnelArea } from './areas/personnel'
import { pointsArea } from './areas/points'
import { profileArea } from './areas/profile'
import { promotionsArea } from './areas/promotions'
import { receiptsArea } from './areas/receipts'
import { repairsArea } from './areas/repairs'
import { reportsArea } from './areas/reports'
import { revenueArea } from './areas/revenue'
import { shopOrdersArea } from './areas/shopOrders'
import { shopsArea } from './areas/shops'
import { signInsArea } from './areas/signIns'
import { studyArea } from './areas/study'
import { systemMessagesArea } from './areas/systemMessages'
import { tasksArea } from './areas/tasks'
import { updateArea } from './areas/update'
import { vehiclesArea } from './areas/vehicles'
import { votesArea } from './areas/votes'
import { walletArea } from './areas/wallet'
import { waterArea } from './areas/water'
import { createCore, type Core, type Hosting } from './core'

/**
 * Follows from the chain itself: a further `with` line adds its name and its factory's return
 * type, with no interface to keep in step.
 */
export type Backend = ReturnType<typeof createBackend>

/**
 * A stand-in for the estate's back end: typed state in memory, one file and one line for each area. An area gets the
 * core, and whatever it needs of the areas above it.
 */
export const createBackend = (host: Hosting = { log: () => undefined }) =>
  stand(createCore(host), {})
    .with('account', accountArea)
    .with('profile', profileArea)
    .with('live', liveArea)
    .with('files', filesArea)
    .with('approvals', approvalsArea)
    .with('attendance', attendanceArea)
    .with('coupons', couponsArea)
    .with('payments', paymentsArea)
    .with('lottery', lotteryArea)
    .with('festival', festivalArea)
    .with('update', updateArea)
    .with('housing', housingArea)
    .with('discounts', discountsArea)
    .with('fees', feesArea)
    .with('wallet', walletArea)
    .with('water', waterArea)
    .with('cars', carsArea)
    .with('parking', parkingArea)
    .with('shops', shopsArea)
    .with('catalogue', catalogueArea)
    .with('promotions', promotionsArea)
    .with('carts', cartsArea)
    .with('shopOrders', shopOrdersArea)
    .with('revenue', revenueArea)
    .with('housekeeping', housekeepingArea)
    .with('repairs', repairsArea)
    .with('community', communityArea)
    .with('votes', votesArea)
    .with('passes', passesArea)
    .with('devices', devicesArea)
    .with('vehicles', vehiclesArea)
    .with('receipts', receiptsArea)
    .with('evaluation', evaluationArea)
    .with('personnel', personnelArea)
    .with('reports', reportsArea)
    .with('study', studyArea)
    .with('complaints', complaintsArea)
    .with('contacts', contactsArea)
    .with('points', pointsArea)
    .with('tasks', tasksArea)
    .with('signIns', signInsArea)
    .with('invitations', invitationsArea)
    .with('customerService', customerServiceArea)
    .with('friends', friendsArea)
    .with('forum', forumArea)
    .with('systemMessages', systemMessagesArea).backend

/**
 * One step of the chain. It leaves `areas` untouched and passes on a larger copy, so an earlier
 * step keeps the set it had. The type grows alike: from `{}` by one `Record<Name, Area>` for each
 * step.
 */
function stand<Areas extends object>(core: Core, areas: Areas) {
  // The merge is shallow, so `backend.sessions` is the very map the areas use. Areas are spread
  // last: one named like a member of the core, such as `calls`, would replace it here, while the
  // areas would still see the core's own. The core's functions survive the copying because they
  // refer to `core` and its closure, not to `this`.
  return {
    backend: { ...core, ...areas },
    // The factory runs before the next step exists, so it cannot see itself or later areas. The
    // cast is needed because TypeScript does not tie a computed key to the literal type `Name`.
    with: <Name extends string, Area>(name: Name, area: (core: Core, areas: Areas) => Area) =>
      stand(core, { ...areas, [name]: area(core, areas) } as Areas & Record<Name, Area>),
  }
}
