/*
 * Joins the modules' mutations and actions into two flat tables and puts `commit` and `dispatch`
 * on the shared state object itself, so pages and modules work on the same fields. Names must
 * differ across modules, since a later spread replaces an earlier entry of the same name.
 */
import { chatActions, chatMutations } from './modules/chat'
import { footerMutations } from './modules/footer'
import { friendActions, friendMutations } from './modules/friend'
import { homeActions, homeMutations } from './modules/home'
import { rootMutations } from './modules/root'
import { userActions, userMutations } from './modules/user'
import { state } from './state'

const mutations = {
  ...rootMutations,
  ...footerMutations,
  ...friendMutations,
  ...userMutations,
  ...homeMutations,
  ...chatMutations,
}

const actions = { ...friendActions, ...userActions, ...homeActions, ...chatActions }

type Table = Record<string, (payload: never) => unknown>
type Payload<T extends Table, N extends keyof T> = Parameters<T[N]>

/** The one store: its fields, and its mutations and actions by name. Pages may write the fields directly. */
export const $store = Object.assign(state, {
  // Gives nothing back, so nobody can wait here for the async ones among `rootMutations`.
  commit<N extends keyof typeof mutations>(name: N, ...payload: Payload<typeof mutations, N>) {
    void (mutations[name] as (...payload: unknown[]) => unknown)(...payload)
  },
  // A plain result is wrapped too, so that each action can be awaited.
  dispatch<N extends keyof typeof actions>(name: N, ...payload: Payload<typeof actions, N>): Promise<void> {
    return Promise.resolve((actions[name] as (...payload: unknown[]) => unknown)(...payload)) as Promise<void>
  },
})
