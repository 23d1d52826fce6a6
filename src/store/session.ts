import { sameId } from '../common/ids'
import { Quiet } from '../common/quiet'
import { payment } from '../platform/cashier'
import { closeNotifications } from '../platform/notify'
import { closeOverlays } from '../platform/overlays'
import { stopPlaying } from '../platform/player'
import { pushClientKey } from '../platform/push'
import { scan } from '../platform/scanner'
import { storage } from '../platform/storage'
import type { User } from '../types/user'
import { forgetUser, state, storedUser } from './state'

/**
 * The signed-in user stands in the phone's storage and in the store; these functions keep the two alike. The storage
 * doesn't get the ID number and the real name: they are read anew at each start.
 */

/** Tries to pay whose end nobody knows; see `useChargeOnce`. They name their user, and outlast a session. */
export const openTriesKey = 'openTries'
/** What stays when everything else of a user goes. */
const lasting = [pushClientKey, openTriesKey]

let session = Symbol()

/**
 * Holds on to the present session. The result throws once somebody has signed in or out since, which ends the task:
 * nothing of an ended session may go on in the next one. Requests and uploads do so by themselves.
 */
export function holdSession(): () => void {
  const mine = session
  return () => {
    if (mine !== session) throw new Quiet('the session has ended')
  }
}

/** Runs a step later, unless the session has ended by then. */
export function laterInSession(delay: number, step: () => void) {
  const mine = session
  setTimeout(() => mine === session && step(), delay)
}

/** Something that each session has of its own, such as what was learned of the user: made anew at its first use there. */
export function perSession<T>(make: () => T): () => T {
  let owner: symbol | undefined
  let value: T
  return () => {
    if (owner !== session) value = make()
    owner = session
    return value
  }
}

export function saveUser(user: Partial<User>) {
  const { uid } = storedUser()
  if (!sameId(user.uid, uid)) {
    session = Symbol()
    // The one before hasn't signed out.
    if (uid) leave()
  }
  if (user.uid) forgetTraces(user.uid)
  const { extend: _, ...kept } = user
  storage.set('userInfo', kept)
  state.user_store.userInfo = user
}

/** Searches, spaces looked at, orders to open: whoever signs in again finds them, and nobody else does. */
function forgetTraces(uid: number) {
  const owner = storage.get<number>('tracesOf')
  if (sameId(owner, uid)) return
  if (owner) storage.clear(...lasting, 'showLeadPage')
  storage.set('tracesOf', uid)
}

let changes = 0
/** Grows with each change of the record. An answer that is older than the last one would take it back. */
export const userChanges = () => changes

/** Takes over fields as the server has told them. With nobody signed in there is no record, and the answer is false. */
export function mergeUser(fields: Partial<User>): boolean {
  if (!storage.get('userInfo')) return false
  saveUser({ ...storedUser(), ...state.user_store.userInfo, ...fields })
  return true
}

/** Changes fields of the record, as the user's own doing has just changed them on the server. */
export function patchUser(fields: Partial<User>): boolean {
  changes++
  return mergeUser(fields)
}

/** Changes what the user has bound; a house leaves the shop alone, and the other way round. */
export const patchBind = (fields: Partial<User['bind']>) => patchUser({ bind: { ...(state.user_store.userInfo.bind ?? storedUser().bind!), ...fields } })

/** Forgets the user; what the phone keeps for itself stays. */
export function signOut() {
  storage.remove('userInfo')
  leave()
}

/** Ends the session on this phone: nothing of the user stays in the storage, in the store or on screen. */
export function endSession() {
  storage.clear(...lasting)
  leave()
}

function leave() {
  session = Symbol()
  storage.remove('outboxes')
  forgetUser()
  closeOverlays()
  payment.value?.end({ paid: false, reason: 'unknown' })
  scan.value?.end(null)
  closeNotifications()
  stopPlaying()
}
