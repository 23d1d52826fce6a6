/*
 * Reads the categories of the merchant's goods and adds, changes and removes them. Each action
 * checks the name or asks first, awaits a request wrapped in certain, then calls goodsChanged.
 * Edits and removals also patch the loaded list without reading it again, while an addition leaves
 * the page. A rejected request ends the action before any of that.
 */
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
  // An emptied field is '' and goes out as 0; other values pass unchanged.
  const sortOf = ({ sort }: Fields) => (sort === '' ? 0 : sort)

  type Sent = Fields & { gcid: GoodsCategory['gcid'] | '' }
  const send = (data: Sent) => askAsShop($api.postShopInfoChangeCat, data)
  // Reads the list anew and returns the ids of the rows that match what was sent. Names are
  // compared trimmed and sorts as numbers, so 'Tea ' with '3' matches 'Tea' with 3. An empty gcid
  // matches any id.
  const like = async ({ gcid, gcname, sort }: Sent) =>
    (await getCategories())
      .filter((each) => each.gcname.trim() === gcname.trim() && Number(each.sort) === Number(sort) && (!gcid || sameId(each.gcid, gcid)))
      .map(({ gcid }) => ({ id: gcid }))
  // A new category has no id to look for, so it is found by name and sort, and a found id replaces
  // the ''.
  const sendNew = certain(send, { like, change: ({ id }, data) => ({ ...data, gcid: id }) }, '操作成功')
  const sendChange = certain(send, async (data) => (await like(data)).length > 0, '操作成功')

  const add = once(async (fields: Fields) => {
    if (!isNamed(fields)) return
    const { message } = await sendNew({ ...fields, sort: sortOf(fields), gcid: '' })
    $alert(message)
    goodsChanged()
    back()
  })

  /** The row changes where it stands; its new place shows when the page is opened again. */
  const edit = once(async (gcid: GoodsCategory['gcid'], fields: Fields) => {
    if (!isNamed(fields)) return
    const changed = { ...fields, sort: sortOf(fields) }
    await sendChange({ ...changed, gcid })
    list.value = (list.value ?? []).map((row) => (sameId(row.gcid, gcid) ? { ...row, ...changed } : row))
    goodsChanged()
  })

  // The check holds when no row of a fresh list has this id, so an empty list passes too.
  const sendRemoval = certain(
    (gcid: GoodsCategory['gcid']) => askAsShop($api.postShopInfoDeleteCat, { gcid }),
    async (gcid) => (await getCategories()).every((each) => !sameId(each.gcid, gcid)),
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
