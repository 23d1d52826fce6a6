/** What every page and component works with. */
import { toast } from '../platform/overlays'
import { $store } from '../store'
import type { PushContent } from '../store/state'

export { $api } from './api'
export { $ajax, RequestFailed, type Reply } from './request'
export { $Uploader, type Uploaded } from './uploader'
export { $store }

/** Switches the loading overlay of the pages that place it. */
export const $loading = (flag?: unknown) => $store.commit('switch_loading', flag)

export const $changePushStatus = (payload: { status: boolean; content: PushContent }) => $store.commit('change_push_status', payload)

/** Tells the user the result of an action; an empty text shows nothing. */
export function $alert(text?: string | null) {
  if (text) toast(text)
}
