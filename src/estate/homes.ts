import { nextTick } from 'vue'
import { patchBind, patchUser } from '../store/session'
import { $ajax, $api, $store } from '../common'
import { certain } from '../common/certain'
import { sameId } from '../common/ids'
import { readUnits } from '../common/user'
import { isPlace } from './estates'

/** After the user's houses have changed: the resident's home chooses the current estate anew. It listens while its first tab is selected. */
export function housesChanged() {
  $store.footer_store.now_page_index = 0
  void nextTick(() => ($store.home_store.change_bind_house = true))
}

type Home = { hid: number; zone?: string }

const residents = certain(
  (data: Home) => $ajax({ url: $api.bindHouse, method: 'POST', data }),
  async ({ hid, zone = '' }) => (await getHomes()).some((home) => isPlace(home, hid, zone)),
  '绑定成功',
)
const others = certain(
  (data: Home) => $ajax({ url: $api.postUserHousingChangeType, method: 'POST', data }),
  async ({ hid }) => (await getHomes()).some((home) => sameId(home.hid, hid) && Number(home.type) === 0),
  '绑定成功',
)

/** The houses, and the estates that are bound without one. */
const getHomes = () => readUnits(3)

/** Binds a home in the estate, which becomes the current one. Somebody who is no resident there only says so. */
export async function bindHome(estate: { hid: number; name: string }, isResident: boolean, form: object) {
  const reply = await (isResident ? residents : others)({ hid: estate.hid, ...form })
  patchBind({ bind_housing: 1 })
  patchUser({ housing: estate })
  $store.user_store.changeHouse++
  housesChanged()
  return reply
}
