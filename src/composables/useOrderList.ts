import { shallowRef } from 'vue'
import { $ajax } from '../common'
import { rowsOf } from '../common/lists'
import type { Paged } from '../types/lists'
import { useOrderChanges, type OrderFlag } from './useOrderChanges'
import { usePagedList } from './usePagedList'

export interface OrderTab<Order> {
  name: string
  /** the status code that the server filters by; without one it sends all orders */
  code?: number
  /** which of those stay in the list */
  keep?: (order: Order) => boolean
}

export interface OrderListOptions<Order> {
  url: string
  tabs: readonly OrderTab<Order>[]
  /** what pages raise when such orders have changed */
  flag: OrderFlag
  /** the field that tells one order from another, when it isn't `id` */
  id?: keyof Order & string
}

/**
 * The user's orders of one kind, by pages and filtered by tabs. They load at once, and again whenever the flag rises, with
 * the tab kept. Pulling down and reaching the bottom of the page belong to them.
 */
export function useOrderList<Order>({ url, tabs, flag, id }: OrderListOptions<Order>) {
  const tab = shallowRef(tabs[0]!)

  async function load(page: number) {
    const { code, keep = () => true } = tab.value
    const { rows, more } = await rowsOf($ajax<Paged<Order>>({ url, data: { page, status: code } }))
    return { status: 200, message: '', data: { data: rows.filter(keep), next_page_url: more ? 'next' : null } }
  }

  const list = usePagedList<Order>(load, { id })

  function choose(chosen: OrderTab<Order>) {
    tab.value = chosen
    return list.reload({ clear: true })
  }

  useOrderChanges(flag, () => list.reload())
  void list.reload()
  return { ...list, tabs, choose }
}
