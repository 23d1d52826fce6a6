import { ref, shallowRef } from 'vue'
import { $loading, $store } from '../../common'
import { sameId } from '../../common/ids'
import { isOfShop, loadShelves, type Shelf } from '../../estate/shops'
import { storage } from '../../platform/storage'

/** What a shop offers, with the goods `sgid` that the user comes for in front of their category. */
export function useShelves(sid: string, sgid?: string) {
  const list = shallowRef<Shelf[]>([])
  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  /** The category with the wanted goods, once they are there. */
  const wantedIn = ref(-1)
  let loading: Promise<void> | null = null

  async function load() {
    // What is on screen stays there until all of the new list has come.
    if (state.value === 'ready') return take(await loadShelves(sid))
    state.value = 'loading'
    $loading(true)
    try {
      take(await loadShelves(sid, (shelves) => (list.value = shelves), list.value))
      state.value = 'ready'
    } catch (failure) {
      // What has come stays, and the next try asks for the rest.
      take(list.value)
      state.value = 'failed'
      throw failure
    } finally {
      $loading()
    }
  }

  /** Loads the list; while it is on its way, nobody asks a second time. */
  const initPage = () => (loading ??= load().finally(() => (loading = null)))

  function take(shelves: Shelf[]) {
    list.value = sgid ? shelves.map(withWantedFirst) : shelves
    wantedIn.value = sgid ? shelves.findLastIndex(({ children }) => children.some(isWanted)) : -1
  }

  const isWanted = (goods: { sgid: unknown }) => sameId(goods.sgid, sgid)
  function withWantedFirst(shelf: Shelf): Shelf {
    const children = [...shelf.children.filter(isWanted), ...shelf.children.filter((goods) => !isWanted(goods))]
    return { ...shelf, children, cartNumChildren: children.map(({ cart_num }) => cart_num) }
  }

  /** After an order, the payment page has left a fresh list. */
  function takeKept() {
    if (Number($store.life_store.changeLifeGoos) !== 1) return
    $store.life_store.changeLifeGoos = 0
    const kept = storage.get<unknown>('liftGlist')
    if (isOfShop(kept, sid)) take(kept)
  }

  return { list, state, wantedIn, isWanted, initPage, takeKept }
}
