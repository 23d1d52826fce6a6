/*
 * Loads the merchant's own shop, spreads it over the form, the served estates, the cover picture
 * and the labels, and sends all of them back as one record. The watcher fills the fields whenever
 * a shop arrives; profile() gathers them again for the request, for the check against the server
 * and for the stored user's shop. A save therefore needs a loaded shop.
 */
import { reactive, ref, watch } from 'vue'
import { $ajax, $api } from '../../../common'
import { certain } from '../../../common/certain'
import { fileUrl } from '../../../common/files'
import { sameId } from '../../../common/ids'
import { useAnswer } from '../../../composables/useAnswer'
import { useFormSend } from '../../../composables/useFormSend'
import { usePictures } from '../../../composables/usePictures'
import { getOwnShops, isOpen, ownSid, servedEstates } from '../../../estate/merchant'
import { patchBind } from '../../../store/session'
import { storedUser } from '../../../store/state'
import type { BoundShop } from '../../../types/user'

/** The form for the merchant's shop. A save changes all of it, so it starts with the shop as it is now; the phone takes over what was saved. */
export function useShopProfile() {
  const { answer: shop, failed, load } = useAnswer(async () => (await getOwnShops()).find(({ sid }) => sameId(sid, ownSid())) ?? null)

  const form = reactive({
    title: '',
    addr: '',
    phone: '',
    start_at: '',
    end_at: '',
    start_price: 5 as number | string,
    delivery_time: '' as number | string,
    business: 0,
  })
  const hids = ref<number[]>([])
  const { pictures, uploading, paths, arriving } = usePictures()
  const labels = reactive(['', '', ''])

  // Without a phone of its own the shop gets the user's. A missing start_price becomes 5, but null
  // stays null. More than three keywords leave the labels untouched.
  watch(shop, (found) => {
    if (!found) return
    const { title, addr, start_at, end_at, start_price = 5, delivery_time, img, keywords } = found
    const phone = found.phone || storedUser().phone || ''
    Object.assign(form, { title, addr, phone, start_at, end_at, start_price, delivery_time, business: isOpen(found) ? 1 : 0 })
    hids.value = servedEstates(found)
    pictures.value = img ? [{ path: img, local: fileUrl(img) }] : []
    const parts = keywords ? keywords.split('，') : []
    if (parts.length <= 3) Object.assign(labels, parts)
  })

  // Empty labels drop out: 'A', '' and 'C' are sent as 'A，C'. Reads shop.value without a guard, so
  // it must not run before the shop is there.
  const profile = () => ({
    ...form,
    sid: shop.value!.sid,
    img: paths.value.join(''),
    hid: hids.value.map(String),
    keywords: labels.filter(Boolean).join('，'),
  })

  const fnChangeShopData = useFormSend({
    checks: () => [
      [labels.some((label) => label.length > 3), '标签字数不能超过3个'],
      [!form.title, '请输入商铺名称后进行提交'],
      [!form.addr, '请输入商铺地址后进行提交'],
      arriving(),
      [!paths.value.length, '请上传商铺封面后进行提交'],
      [!hids.value.length, '请选择服务小区'],
    ],
    request: certain(
      () => $ajax({ url: $api.postShopInfoEditShop, method: 'POST', data: profile() }),
      async () => {
        // Compares every sent field with a fresh read as text, so 5 equals '5', a missing or null
        // field equals '', and the estates '3' and '7' equal '3,7' in that order only.
        const saved = (await getOwnShops()).find(({ sid }) => sameId(sid, shop.value!.sid))
        return saved && Object.entries(profile()).every(([name, value]) => String(saved[name as keyof BoundShop] ?? '') === String(value))
      },
    ),
    done() {
      patchBind({ bind_shop: { ...shop.value!, ...profile() } })
      return '提交成功'
    },
    stay: 0,
  })

  return { shop, failed, load, form, hids, pictures, uploading, labels, fnChangeShopData }
}
