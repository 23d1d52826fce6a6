import { $ajax, $alert, $api, $store } from '../../common'
import { certain } from '../../common/certain'
import { sameId } from '../../common/ids'
import { listOf } from '../../common/lists'
import { once } from '../../common/once'
import { readUser } from '../../common/user'
import { actionSheet } from '../../platform/overlays'
import { usePage } from '../../platform/pages'
import { patchUser } from '../../store/session'

type Estate = { hid: number; name: string }

/** The estate that the resident's home is about: the user chooses it, and it follows the bound houses. */
export function useEstate() {
  const { isTop } = usePage()
  const { user_store } = $store

  const getEstates = () => listOf($ajax<Estate[] | null>({ url: $api.getHouseChangeList }, false))

  const send = certain(
    (hid: number) => $ajax({ url: $api.addHouseChange, method: 'POST', data: { hid } }),
    async (hid) => (await readUser()) && sameId(user_store.userInfo.housing?.hid, hid),
    '切换成功',
  )

  async function changeEstate({ hid, name }: Estate) {
    const { message } = await send(hid)
    patchUser({ housing: { hid, name } })
    user_store.changeHouse++
    $alert(message)
    // Staff and shops may have another record in another estate.
    await readUser()
  }

  const chooseEstate = once(async () => {
    const estates = await getEstates()
    if (estates.length < 2 || !isTop.value) return
    const chosen = estates[await actionSheet(estates.map(({ name }) => name))]
    if (chosen) await changeEstate(chosen)
  })

  /** After the user has bound or removed a house, the first estate becomes the current one. Answers whether there are others. */
  async function followHouses(): Promise<boolean> {
    const estates = await getEstates()
    const isCurrent = ({ name }: Estate) => name === user_store.userInfo.housing?.name
    if (!estates[0] || estates.every(isCurrent)) return false
    if (!isCurrent(estates[0])) await changeEstate(estates[0])
    return true
  }

  return { chooseEstate, followHouses }
}
