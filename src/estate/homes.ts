import { nextTick } from 'vue'
import { patchBind, patchUser } from '../store/session'
import { $ajax, $api, $store } from '../common'

/** After the user's houses have changed: the resident's home chooses the current estate anew. It listens while its first tab is selected. */
export function housesChanged() {
  $store.footer_store.now_page_index = 0
  void nextTick(() => ($store.home_store.change_bind_house = true))
}

/** Binds a home in the estate, which becomes the current one. Somebody who is no resident there only says so. */
export async function bindHome(estate: { hid: number; name: string }, isResident: boolean, form: object) {
  const url = isResident ? $api.bindHouse : $api.postUserHousingChangeType
  const reply = await $ajax({ url, method: 'POST', data: { hid: estate.hid, ...form } })
  patchBind({ bind_housing: 1 })
  patchUser({ housing: estate })
  $store.user_store.changeHouse++
  housesChanged()
  return reply
}
