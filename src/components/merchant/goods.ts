/*
 * Runs the form in which a merchant creates goods or edits existing ones. The details given by the
 * caller are copied into editable text fields, a category id and a picture list, and saving turns
 * these back into one request. New and existing goods post to the same address and differ in the
 * `sgid` they carry. The stock gets special care, since it can change on the server while the form
 * is open.
 */
import { computed, reactive, ref, watch } from 'vue'
import { $ajax, $api, type Reply } from '../../common'
import { certain } from '../../common/certain'
import { fileUrl } from '../../common/files'
import { sameId } from '../../common/ids'
import { splitsCents } from '../../common/money'
import { useFormSend } from '../../composables/useFormSend'
import { usePictures } from '../../composables/usePictures'
import { getCategories, getGoods, getGoodsDetails, goodsChanged, ownSid } from '../../estate/merchant'
import type { GoodsCategory, GoodsDetails } from '../../types/shops'

export const waitForPictures = '上传图片中,请等待上传完成后再提交'

/** The merchant's form for goods: new ones when `goods` answers nothing, else those, which are null until they have come. */
export function useGoodsForm(goods: () => GoodsDetails | null | undefined) {
  // Read once at setup, so the mode stays fixed: undefined means new goods, while null means
  // existing ones that are still loading.
  const isNew = goods() === undefined
  const form = reactive({ title: '', original_price: '', price: '', num: '', packet_fee: '' })
  const { pictures, uploading, paths } = usePictures()

  // ---- the category

  const categories = ref<GoodsCategory[]>([])
  const gcid = ref<GoodsCategory['gcid']>()
  // Stays undefined until the categories have loaded, even when `gcid` is already set, and the
  // form can't be sent until then.
  const category = computed(() => categories.value.find((each) => sameId(each.gcid, gcid.value)))
  const loadCategories = async () => void (categories.value = await getCategories())
  void loadCategories()

  watch(
    goods,
    (found) => {
      if (!found) return
      // Everything becomes text, because the checks call `trim()` and `keepsStock` compares
      // strings. A missing value becomes an empty field.
      for (const name of Object.keys(form) as (keyof typeof form)[]) form[name] = String(found[name] ?? '')
      gcid.value = found.gcid
      pictures.value = (found.goods_img ?? []).map((path) => ({ path, local: fileUrl(path) }))
    },
    { immediate: true },
  )

  // ---- saving

  const isBelowZero = (text: string) => !(Number(text) >= 0)
  /** An empty stock is what the field promises for new goods. */
  const stock = () => Number(form.num || (isNew ? 9999 : 0))
  /** Customers buy while the form is open: a stock that the merchant leaves alone stays what it is by then. */
  const keepsStock = () => !isNew && form.num === String(goods()?.num ?? '')

  type Sent = Omit<typeof form, 'num'> & { sgid?: unknown; sid?: unknown; gcid: unknown; goods_img: string; num: unknown }
  const send = (data: Sent) => $ajax({ url: $api.postShopInfoChangeGoods, method: 'POST', data })
  const add = certain(send, {
    // Prices are compared as numbers, so "5.00" matches "5"; the title has to match exactly.
    like: async ({ title, price }) =>
      (await getGoods()).filter((each) => each.title === title && Number(each.price) === Number(price)).map(({ sgid }) => ({ id: sgid })),
    change: ({ id }, data) => ({ ...data, sgid: id }),
  })
  const change = certain(send, async ({ sgid, title, gcid, goods_img, num, ...prices }) => {
    const saved = await getGoodsDetails(sgid)
    // The pictures match only in the same order, joined by commas as in `request`. An untouched
    // stock isn't compared, as a sale may have changed it again.
    return (
      saved &&
      saved.title === title &&
      sameId(saved.gcid, gcid) &&
      saved.goods_img?.join() === goods_img &&
      (['original_price', 'price', 'packet_fee'] as const).every((name) => Number(saved[name]) === Number(prices[name])) &&
      (keepsStock() || Number(saved.num) === Number(num))
    )
  })

  const fnSaveGoodsDetails = useFormSend({
    // The tests for empty prices have to stay: `Number('')` is 0, which `isBelowZero` lets
    // through.
    checks: () => [
      [!isNew && !goods()?.sgid, '商品ID获取失败，请刷新页面后重试'],
      [!category.value, '请选择商品分类'],
      [!form.title.trim(), '请输入商品名称'],
      [!form.original_price.trim(), '请输入商品价格'],
      [isBelowZero(form.original_price), '请输入商品价格不小于0的价格'],
      [!form.price.trim(), '请输入商品价格'],
      [isBelowZero(form.price), '请输入商品价格，不可小于0'],
      [[form.original_price, form.price, form.packet_fee].some(splitsCents), '价格最多两位小数'],
      [!(stock() >= 0), '请输入商品库存，不可小于0'],
      [uploading.value, waitForPictures],
      [!paths.value.length, '请至少上传一张商品图片'],
    ],
    async request() {
      // If the form opened with 10 and two have been sold since, an untouched field sends 8. A
      // fresh 0 is kept too, because `??` falls back to `stock()` only when no number was read.
      const left = keepsStock() ? (await getGoodsDetails(goods()?.sgid))?.num : undefined
      const data = { ...form, num: left ?? stock(), gcid: gcid.value, goods_img: paths.value.join(',') }
      return isNew ? add({ sid: ownSid(), sgid: '', ...data }) : change({ sgid: goods()?.sgid, ...data })
    },
    done({ message }: Reply) {
      goodsChanged()
      return isNew ? message : '修改商品属性成功'
    },
    stay: 1000,
  })

  return { form, pictures, uploading, categories, category, gcid, loadCategories, fnSaveGoodsDetails }
}
