import { reactive, ref } from 'vue'
import { $ajax, $api } from '../../../common'
import { certain } from '../../../common/certain'
import { fileUrl } from '../../../common/files'
import { sameId } from '../../../common/ids'
import { useFormSend } from '../../../composables/useFormSend'
import { usePictures } from '../../../composables/usePictures'
import { getOwnShops, isOpen, servedEstates } from '../../../estate/merchant'
import { patchBind } from '../../../store/session'
import { storedUser } from '../../../store/state'
import type { BoundShop } from '../../../types/user'

/** The form for the merchant's shop; it starts with what the phone knows of it, and the phone takes over what was saved. */
export function useShopProfile() {
  const { bind, phone } = storedUser()
  const shop: Partial<BoundShop> = bind?.bind_shop ?? {}

  const form = reactive({
    title: shop.title ?? '',
    addr: shop.addr ?? '',
    phone: shop.phone || phone || '',
    start_at: shop.start_at ?? '',
    end_at: shop.end_at ?? '',
    start_price: shop.start_price ?? 5,
    delivery_time: shop.delivery_time ?? '',
    business: isOpen({ business: shop.business ?? 0 }) ? 1 : 0,
  })
  const hids = ref(servedEstates({ hid: shop.hid ?? '' }))

  const { pictures, uploading, paths, arriving } = usePictures()
  if (shop.img) pictures.value = [{ path: shop.img, local: fileUrl(shop.img) }]

  const parts = shop.keywords ? shop.keywords.split('，') : []
  const labels = reactive(['', '', ''].map((none, index) => (parts.length > 3 ? none : (parts[index] ?? none))))

  const profile = () => ({
    ...form,
    sid: shop.sid!,
    img: paths.value.join(''),
    hid: hids.value.map(String),
    keywords: labels.filter(Boolean).join('，'),
  })

  const fnChangeShopData = useFormSend({
    checks: () => [
      [!shop.sid, '商铺ID获取失败，请重新打开页面。'],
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
        const saved = (await getOwnShops()).find(({ sid }) => sameId(sid, shop.sid))
        return saved && Object.entries(profile()).every(([name, value]) => String(saved[name as keyof BoundShop] ?? '') === String(value))
      },
    ),
    done() {
      patchBind({ bind_shop: { ...(shop as BoundShop), ...profile() } })
      return '提交成功'
    },
    stay: 0,
  })

  return { form, hids, pictures, uploading, labels, fnChangeShopData }
}
