import { ref, watch } from 'vue'
import { $ajax, $alert, $api, RequestFailed, type Reply } from '../../common'
import { isSure } from '../../common/ask'
import { certain } from '../../common/certain'
import { sameId } from '../../common/ids'
import { findRow, rowsOf } from '../../common/lists'
import { useMoved } from '../../composables/useMoved'
import { usePagedList } from '../../composables/usePagedList'
import { shopOrder } from '../../estate/codes'
import { askAsShop, readAsShop } from '../../estate/merchant'
import { onEvent } from '../../platform/events'
import type { Paged } from '../../types/lists'
import type { ShopOrder } from '../../types/orders'

const ask = (status: number | '', page: number, page_size = 20) => readAsShop<Paged<ShopOrder>>($api.postShopInfoGetOrders, { status, page, page_size })

/** What the server says of an order now. No call answers a single one. */
const find = (soid: ShopOrder['soid']) =>
  findRow(
    (before) => ask('', before, 100),
    (row) => sameId(row.soid, soid),
    'offset',
  )

/** The order board: five lists, which load when they are chosen and when a notice concerns them, and what is done to their orders. */
export function useOrderBoard() {
  /** What has become of orders here. It counts more than a list that was asked for before. */
  const changes: Partial<ShopOrder>[] = []

  async function read(status: number | '', before: number): Promise<Reply<Paged<ShopOrder>>> {
    const known = changes.length
    const { rows } = await rowsOf(ask(status, before), 'offset')
    for (const change of changes.slice(known)) Object.assign(rows.find(({ soid }) => sameId(soid, change.soid)) ?? {}, change)
    return { status: 200, message: '', data: rows.filter((row) => status === '' || Number(row.status) === status) }
  }

  const tab = (name: string, status: number | '') => ({
    name,
    status,
    list: usePagedList<ShopOrder>((before) => read(status, before), { id: 'soid', paging: 'offset' }),
  })
  const tabs = [
    tab('待接单', shopOrder.paid),
    tab('待配送', shopOrder.accepted),
    tab('配送中', shopOrder.delivering),
    tab('已送达', shopOrder.delivered),
    tab('全部', ''),
  ] as const
  const [waiting, accepted, delivering, delivered, all] = tabs

  const current = ref(0)
  watch(current, (index) => void tabs[index]!.list.reload(), { immediate: true })

  /** The last tab lists every order; whoever has scrolled on in it stays there. */
  function refresh(...concerned: (typeof tabs)[number][]) {
    const isConcerned = (tab: (typeof tabs)[number]) => concerned.includes(tab) || (tab === all && tabs[current.value] === all)
    for (const tab of tabs.filter(isConcerned)) void tab.list.reload()
  }
  const refreshShown = () => refresh(tabs[current.value]!)
  onEvent('missedOrders', refreshShown)
  onEvent('pushAndUpdateOrderList', () => refresh(waiting))
  onEvent('pushAndUpdateOrderList2', () => refresh(accepted, delivering))
  onEvent('pushAndUpdateOrderList3', () => refresh(delivering, delivered))
  onEvent('changeTabBarToDelivery', () => (current.value = tabs.indexOf(delivering)))

  /** Takes over what has become of an order, wherever it is listed. A list that it has left closes the gap. */
  function update({ soid }: ShopOrder, fields: Partial<ShopOrder>) {
    changes.push({ ...fields, soid })
    for (const { status, list } of tabs) {
      const row = list.rows.value.find((each) => sameId(each.soid, soid))
      if (!row) continue
      if (status !== '' && 'status' in fields && Number(fields.status) !== status) list.remove(row)
      else Object.assign(row, fields)
    }
  }

  const { moved, move, follow } = useMoved()
  for (const { list } of tabs) follow(list)

  async function look(order: ShopOrder) {
    const now = await find(order.soid)
    if (now) update(order, now)
  }

  /** A refusal means that the order has gone on meanwhile: then the list shows an old state. */
  async function change(order: ShopOrder, send: (order: ShopOrder) => Promise<unknown>, fields: Partial<ShopOrder>) {
    try {
      await send(order)
    } catch (failure) {
      if (failure instanceof RequestFailed && failure.reply) void look(order)
      throw failure
    }
    update(order, fields)
    // Its buttons go, and what stands below moves up.
    move()
  }

  const sendAccept = certain(
    ({ soid }: ShopOrder) => askAsShop($api.postShopInfoChangeOrder, { soid, status: shopOrder.accepted }, true),
    // A courier may have taken it by now.
    async ({ soid }) => Number((await find(soid))?.status) >= shopOrder.accepted,
  )
  const sendCancel = certain(
    ({ soid }: ShopOrder) => $ajax({ url: $api.PostPaymentBack, method: 'POST', data: { soid } }),
    async ({ soid }) => Number((await find(soid))?.status) === shopOrder.cancelled,
  )
  const sendReady = certain(
    ({ soid }: ShopOrder) => $ajax({ url: $api.postAlready, method: 'POST', data: { soid } }, false),
    async ({ soid }) => Number((await find(soid))?.is_ready) === 1,
  )

  const actions = {
    async accept(order: ShopOrder) {
      await change(order, sendAccept, { status: shopOrder.accepted })
      $alert('接单成功！')
    },
    async cancel(order: ShopOrder) {
      if (!(await isSure('确认取消订单吗？'))) return
      await change(order, sendCancel, { status: shopOrder.cancelled })
      $alert('取消订单成功！')
    },
    ready: (order: ShopOrder) => change(order, sendReady, { is_ready: 1 }),
  }

  return { tabs, current, moved, actions }
}
