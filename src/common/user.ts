/** The user's record on the server, and how the app's own follows it. */
import { mergeUser, patchUser, userChanges } from '../store/session'
import { storedUser } from '../store/state'
import type { Car } from '../types/parking'
import type { BoundUnit } from '../types/units'
import type { User } from '../types/user'
import { $api } from './api'
import { listOf, recordOf } from './lists'
import { $ajax, type AjaxOptions, type Reply } from './request'

/** Takes over a record that the server has sent; only a whole one counts. */
function take(user: User | null, merge = mergeUser): boolean {
  if (!user?.uid) return false
  return merge({ ...user, api_token: user.api_token || storedUser().api_token })
}

let asked = 0
/** The newest question whose answer has been taken over. */
let taken = 0

/**
 * Reads the record anew. An answer that the user's own change or a newer answer has overtaken is dropped. The result
 * tells whether the app has the record as it is now.
 */
export async function readUser(request: AjaxOptions = { url: $api.getMyInfo }, showLoading = false): Promise<boolean> {
  const before = userChanges()
  const mine = ++asked
  const user = await recordOf($ajax<User | null>(request, showLoading))
  if (mine < taken) return true
  if (before !== userChanges() || !take(user)) return false
  taken = mine
  return true
}

/** Changes fields of the profile. The server answers the whole record, which the app takes over. */
export async function changeUser(data: Record<string, unknown>, showLoading = true): Promise<Reply<User | null>> {
  const reply = await $ajax<User | null>({ url: $api.updateUserInfo, method: 'POST', data }, showLoading)
  take(await recordOf(Promise.resolve(reply)), patchUser)
  return reply
}

/** The units that the user has bound: of one type, or all. Pages reach them by `useBoundUnits`. */
export const readUnits = (type?: number) => listOf($ajax<BoundUnit[]>({ url: $api.houseBindList, data: { type } }, false))

/** The user's shops as places, the cars, and the garages and parking spaces. */
export const readShopUnits = () => listOf($ajax<BoundUnit[]>({ url: $api.getShopAddrLisr }, false))
export const readCars = () => listOf($ajax<Car[]>({ url: $api.carList }, false))
export const readCarports = () => listOf($ajax<BoundUnit[]>({ url: $api.carportList }, false))
