import { computed } from 'vue'
import { sameId } from '../common/ids'
import { getCategories, getGoods } from '../estate/merchant'
import { useAnswer } from './useAnswer'

/** What the merchant's shop sells, by category. With `all` it has what is off the shelf, too. */
export function useOwnGoods({ all = false } = {}) {
  const categories = useAnswer(getCategories, { idle: true })
  const goods = useAnswer(() => getGoods(all), { idle: true })

  async function load() {
    await categories.load()
    await goods.load()
  }
  void load()

  /** Goods without a category stand nowhere. */
  const shelves = computed(() =>
    (categories.answer.value ?? []).map((category) => ({ ...category, goods: (goods.answer.value ?? []).filter(({ gcid }) => sameId(gcid, category.gcid)) })),
  )
  const failed = computed(() => categories.failed.value || goods.failed.value)
  const isEmpty = computed(() => Boolean(goods.answer.value && !shelves.value.length))
  const isAwaited = computed(() => !goods.answer.value)
  return { shelves, isEmpty, isAwaited, goods: goods.answer, failed, load }
}
