/*
 * Writes the loading flag, the push status and two fetched values to the shared state. The two
 * mutations that fetch are async, so their fields change only after the answer has come.
 */
import { $api } from '../../common/api'
import { $ajax } from '../../common/request'
import { state, type PushContent } from '../state'

export const rootMutations = {
  switch_loading(flag?: unknown) {
    state.loading = Boolean(flag)
  },
  change_push_status({ status, content }: { status: boolean; content: PushContent }) {
    state.push_status = status
    state.pushContent = content
  },
  async getChoujiangB() {
    const { data } = await $ajax({ url: $api.choujiangBi })
    state.choujiangB = data
  },
  async actChange() {
    const { data } = await $ajax<{ is_lottery: number } | null>({ url: $api.getChange })
    if (data) state.actChange = data.is_lottery
  },
}
