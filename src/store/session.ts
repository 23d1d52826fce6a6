import { storage } from '../platform/storage'
import type { User } from '../types/user'
import { forgetUser, state, storedUser } from './state'

/** The signed-in user stands in the phone's storage and in the store; these keep the two alike. */
export function saveUser(user: Partial<User>) {
  storage.set('userInfo', user)
  state.user_store.userInfo = user
}

export function patchUser(fields: Partial<User>) {
  saveUser({ ...storedUser(), ...fields })
}

/** Ends the session on this phone: nothing of the user stays in the storage or the store. */
export function endSession() {
  storage.clear()
  forgetUser()
}
