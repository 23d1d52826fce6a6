import type { Core } from '../core'
import { seedGoods, type StockedGoods } from '../goods'
import { Refusal } from '../refusal'

/** What the shops sell: their categories, goods and stock. */
export function catalogueArea(core: Core) {
  const { categories, goods } = seedGoods()

  /** A shop's categories, in the order that it gave them. */
  const categoriesOf = (sid: number) => categories.filter((each) => each.sid === sid).sort((one, other) => Number(other.sort) - Number(one.sort))

  /** What is on a shop's shelves, in one category or in all. */
  const offered = (sid: number, gcid = 0) => goods.filter((each) => each.sid === sid && each.status === 1 && (!gcid || each.gcid === gcid))

  /** What one costs with these values of its specs, before any reduction. */
  const priceWith = (goods: StockedGoods, attr_val_id: string) => goods.price + attr_val_id.split(',').reduce((sum, id) => sum + (goods.extra[Number(id)] ?? 0), 0)

  /** The values of each group, one and no more, as the shop calls them. */
  function readSpecs({ specs }: StockedGoods, attr_val_id: string) {
    const ids = attr_val_id ? attr_val_id.split(',').map(Number) : []
    const values = specs.flatMap(({ attrval }) => attrval.filter(({ val_id }) => ids.includes(val_id)))
    const groups = new Set(values.map(({ attr_key_id }) => attr_key_id))
    if (ids.length !== specs.length || groups.size !== specs.length) throw new Refusal('请选择规格')
    return values.sort((one, other) => one.val_id - other.val_id)
  }

  core.post('/api/shop/info/getGoodsCat', ({ params }) => categoriesOf(params.number('sid')))

  return { categories, goods, categoriesOf, offered, priceWith, readSpecs }
}
