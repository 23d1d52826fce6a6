import { storage } from '../platform/storage'
import type { User } from '../types/user'
import { forgetUser, state, storedUser } from './state'

/** The signed-in user stands in the phone's storage and in the store; these keep the two alike. */
export function saveUser(user: Partial<User>) {
  storage.set('userInfo', user)
  state.user_store.userInfo = user
}

/** Changes fields of the record. With nobody signed in there is none to change, and the answer is false. */
export function patchUser(fields: Partial<User>): boolean {
  if (!storage.get('userInfo')) return false
  saveUser({ ...storedUser(), ...fields })
  return true
}

/** Changes what the user has bound; a house leaves the shop alone, and the other way round. */
export const patchBind = (fields: Partial<User['bind']>) => patchUser({ bind: { ...storedUser().bind!, ...fields } })

/** Forgets the user; what the phone keeps for itself stays. */
export function signOut() {
  storage.remove('userInfo')
  forgetUser()
}

/** Ends the session on this phone: nothing of the user stays in the storage or the store. */
export function endSession() {
  storage.clear()
  forgetUser()
}
