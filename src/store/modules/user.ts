/*
 * Keeps the user's record and the bound houses, shops and car spaces in the shared state. The
 * three list actions fetch first and then pass the result to a mutation that replaces the former
 * list, so a rejected fetch changes nothing.
 */
import { $api } from '../../common/api'
import { listOf } from '../../common/lists'
import { formatTime } from '../../common/time'
import { $ajax } from '../../common/request'
import { readShopUnits, readUnits, readUser } from '../../common/user'
import type { BoundUnit } from '../../types/units'
import type { User } from '../../types/user'
import { state } from '../state'

export const userMutations = {
  set_bind_house_list(list: BoundUnit[]) {
    // Copies each house, so the list passed in keeps its raw times; a missing time stays as it is
    // and isn't formatted.
    state.user_store.all_bind_house_list = list.map((house) => ({
      ...house,
      created_at: house.created_at && formatTime(house.created_at),
      updated_at: house.updated_at && formatTime(house.updated_at),
    }))
  },
  set_bind_shop_addr_list(list: BoundUnit[]) {
    state.user_store.all_shop_addr_list = list
  },
  set_bind_car_addr_list(list: BoundUnit[]) {
    state.user_store.all_car_addr_list = list
  },
  set_user_info(user: Partial<User>) {
    state.user_store.userInfo = user
  },
}

export const userActions = {
  async get_bind_house_list() {
    userMutations.set_bind_house_list(await readUnits(3))
  },
  async get_bind_shop_addr_list() {
    userMutations.set_bind_shop_addr_list(await readShopUnits())
  },
  async get_bind_car_addr_list() {
    const data = await listOf($ajax<BoundUnit[]>({ url: $api.carportList }))
    userMutations.set_bind_car_addr_list(data)
  },
  async get_user_info() {
    // The result is dropped and no mutation is called here, unlike in the list actions.
    await readUser()
  },
}
