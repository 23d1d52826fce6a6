import type { Promotion } from '../../src/types/shops'
import { Answer, pageOf, type Core } from '../core'
import type { Params } from '../params'
import { Refusal } from '../refusal'
import type { catalogueArea } from './catalogue'
import type { shopsArea } from './shops'

interface Neighbours {
  shops: ReturnType<typeof shopsArea>
  catalogue: ReturnType<typeof catalogueArea>
}

/** What merchants take off their goods. A change holds at once for all goods that take part. */
export function promotionsArea(core: Core, { shops: { ownShop }, catalogue: { promotions } }: Neighbours) {
  core.get('/api/shop/info/activity_list', ({ user, params }) => {
    const { sid } = ownShop(user, params.number('sid'))
    return pageOf(promotions.filter((each) => each.sid === sid).reverse(), params.number('page', 1))
  })

  /** Only the values of its own kind have to be sound; the others are kept as they come. */
  function read(params: Params): Promotion {
    const type = params.number('type')
    const value = (name: string) => params.text(name, '')
    const fields = {
      title: value('title').slice(0, 30),
      type,
      reduct_num: value('reduct_num'),
      reduct_val: value('reduct_val'),
      dicount_val: value('dicount_val'),
    }
    if (type === 1) {
      const [from, off] = [params.money('reduct_num', '满减门槛'), params.money('reduct_val', '满减金额')]
      if (off <= 0 || off > from) throw new Refusal('满减金额须大于0，且不能超过满减门槛')
    } else if (type === 2) {
      const rate = params.number('dicount_val', undefined, '折扣')
      if (rate <= 0 || rate > 10) throw new Refusal('折扣须大于0折，且不能大于10折')
    } else throw new Refusal('请选择活动类型')
    return fields
  }

  /** Without an id the promotion is new. */
  core.post('/api/shop/info/add_activity', ({ user, params }) => {
    const { sid } = ownShop(user, params.number('sid'))
    const fields = read(params)
    if (params.has('aid')) {
      const known = promotions.find((each) => each.sid === sid && each.aid === params.number('aid'))
      if (!known) throw new Refusal('活动不存在')
      Object.assign(known, fields)
    } else {
      promotions.push({ ...fields, aid: Math.max(500, ...promotions.map(({ aid }) => aid)) + 1, sid })
    }
    return new Answer('提交成功')
  })
}
