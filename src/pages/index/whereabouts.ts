import { $api } from '../../common'
import { getPermission } from '../../common/ask'
import { readUser } from '../../common/user'
import { locate } from '../../platform/location'
import { usePage } from '../../platform/pages'
import { holdSession } from '../../store/session'
import { storedUser } from '../../store/state'

/** Tells the server where the user is, whenever the page shows. */
export function useWhereabouts() {
  // A refusal is told once, and not after every return from another page.
  let mayAsk = true
  usePage().onShow(async () => {
    const stillSignedIn = holdSession()
    if (mayAsk) mayAsk = await getPermission('position')
    const position = await locate().catch(() => null)
    stillSignedIn()
    if (!position || !storedUser().uid) return
    // The user sees nothing of this change, so the answer is no more than a look at the record.
    const data = { lng: String(position.lng), lat: String(position.lat) }
    await readUser({ url: $api.updateUserInfo, method: 'POST', data })
  })
}
