import { $alert, $api } from '../../../common'
import { isSure } from '../../../common/ask'
import { certain } from '../../../common/certain'
import { sameId } from '../../../common/ids'
import { once } from '../../../common/once'
import { useAnswer } from '../../../composables/useAnswer'
import { askAsShop, getCategories, goodsChanged } from '../../../estate/merchant'
import { usePage } from '../../../platform/pages'
import type { GoodsCategory } from '../../../types/shops'

export type Fields = Pick<GoodsCategory, 'gcname' | 'sort'>

/** The categories of the merchant's goods and what is done to them. The goods tab hears of every change. */
export function useCategories() {
  const { back } = usePage()
  const { answer: list, failed, load } = useAnswer(getCategories)

  const isNamed = ({ gcname }: Fields) => {
    if (!gcname) $alert('请输入新的分类名')
    return Boolean(gcname)
  }
  const sortOf = ({ sort }: Fields) => (sort === '' ? 0 : sort)
  const isLike = (one: Fields, other: Fields) => one.gcname.trim() === other.gcname.trim() && Number(one.sort) === Number(other.sort)
  const isKnown = ({ gcid }: GoodsCategory) => Boolean(list.value?.some((each) => sameId(each.gcid, gcid)))

  const send = certain(
    (data: Fields & { gcid: GoodsCategory['gcid'] | '' }) => askAsShop($api.postShopInfoChangeCat, data),
    async (_, data) => (await getCategories()).some((each) => isLike(each, data) && (data.gcid ? sameId(each.gcid, data.gcid) : !isKnown(each))),
    '操作成功',
  )

  const add = once(async (fields: Fields) => {
    if (!isNamed(fields)) return
    const { message } = await send({ ...fields, sort: sortOf(fields), gcid: '' })
    $alert(message)
    goodsChanged()
    back()
  })

  /** The row changes where it stands; its new place shows when the page is opened again. */
  const edit = once(async (gcid: GoodsCategory['gcid'], fields: Fields) => {
    if (!isNamed(fields)) return
    const changed = { ...fields, sort: sortOf(fields) }
    await send({ ...changed, gcid })
    list.value = (list.value ?? []).map((row) => (sameId(row.gcid, gcid) ? { ...row, ...changed } : row))
    goodsChanged()
  })

  const sendRemoval = certain(
    (gcid: GoodsCategory['gcid']) => askAsShop($api.postShopInfoDeleteCat, { gcid }),
    async (_, gcid) => (await getCategories()).every((each) => !sameId(each.gcid, gcid)),
    '删除成功',
  )
  const remove = once(async ({ gcid }: GoodsCategory) => {
    if (!(await isSure('你是否确认删除该分类'))) return
    const { message } = await sendRemoval(gcid)
    $alert(message)
    list.value = (list.value ?? []).filter((row) => !sameId(row.gcid, gcid))
    goodsChanged()
  })

  return { list, failed, load, add, edit, remove }
}
