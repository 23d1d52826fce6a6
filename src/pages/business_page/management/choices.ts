import { ref, watch, type Ref } from 'vue'
import { $ajax, $alert, $api } from '../../../common'
import { certain } from '../../../common/certain'
import { once } from '../../../common/once'
import { useLeave } from '../../../composables/useLeave'
import { askAsShop, getGoodsDetails, goodsChanged } from '../../../estate/merchant'
import { usePage } from '../../../platform/pages'
import type { GoodsDetails } from '../../../types/shops'

/** What changes of goods as soon as it is chosen. The choice shows at once, and goes back when the server doesn't take it. */
export function useGoodsChoices(goods: Ref<GoodsDetails | null>) {
  const { back } = usePage()
  const leaveAfter = useLeave()
  /** the promotion that the goods take part in, 0 for none */
  const aid = ref(0)
  /** 1 on the shelf, 0 off it, -1 until it is known */
  const status = ref(-1)
  watch(goods, (found) => {
    if (!found) return
    aid.value = Number(found.aid)
    status.value = Number(found.status)
  })

  const read = () => getGoodsDetails(goods.value?.sgid)
  const sendPromotion = certain(
    (chosen: number) => askAsShop($api.PostShopAddActivityGoods, { sgid: goods.value?.sgid, aid: chosen }, true),
    async (chosen) => Number((await read())?.aid) === chosen,
  )
  const sendStatus = certain(
    (chosen: number) => $ajax({ url: $api.postShopInfoChangeStatus, method: 'POST', data: { sgid: goods.value?.sgid, status: chosen } }, false),
    async (chosen) => Number((await read())?.status) === chosen,
  )

  async function choose<T>(shown: Ref<number>, chosen: number, send: (chosen: number) => Promise<T>): Promise<T> {
    const before = shown.value
    shown.value = chosen
    try {
      return await send(chosen)
    } catch (failure) {
      shown.value = before
      throw failure
    }
  }

  const changePromotion = once(async (chosen: number) => {
    await choose(aid, chosen, sendPromotion)
    $alert('修改成功！')
  })

  const changeShelf = once(async (chosen: number) => {
    const { message } = await choose(status, chosen, sendStatus)
    $alert(message)
    goodsChanged()
    leaveAfter(1000, back)
  })

  return { aid, status, changePromotion, changeShelf }
}
