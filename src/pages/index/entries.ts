import { $alert, $store } from '../../common'
import { modal } from '../../common/ask'
import { once } from '../../common/once'
import { useShells } from '../../composables/useShells'
import { getOwnShops } from '../../estate/merchant'
import { usePage } from '../../platform/pages'
import { patchBind } from '../../store/session'

/** The ways on from the mine tab: to the user's own pages, and into the app of a merchant or of the staff. */
export function useEntries() {
  const { openPage } = usePage()
  const { openShell } = useShells()
  const isStaff = Number($store.user_store.userInfo.type) === 3

  const entry = (name: string, icon: string, open: () => unknown) => ({ name, icon: `/static/my_page/${icon}.png`, open })

  const openShop = once(async () => {
    const [shop] = await getOwnShops()
    if (shop) {
      patchBind({ bind_shop: shop })
      openShell('/pages/business_page/index')
    } else if ((await modal({ content: '您还未绑定店铺,确认绑定?' })) === 'confirm') {
      openPage('/pages/login/bind_shop')
    }
  })

  async function toMerchant() {
    if ((await modal({ content: '请问确认跳转到商家端吗?' })) === 'confirm') await openShop()
  }
  async function toStaff() {
    if ((await modal({ content: '请问确认跳转到工作端吗?' })) === 'confirm') openShell('/pages/staff_page/index')
  }

  const orders = [
    entry('我的订单', 'life', () => openPage('/pages/mypage/order_list')),
    entry('积分商城', 'point', () => openPage('/pages/home/integral_mall')),
    entry('门禁管理', 'door_manager', () => $alert('功能开发中')),
  ]
  const functions = [
    entry('我的账单', 'bill', () => openPage('/pages/mypage/my_bill')),
    entry('我的店铺', 'shop', toMerchant),
    entry('实名认证', 'ID', () => openPage('/pages/mypage/real_name_auth')),
    entry('我的收藏', 'collection', () => openPage('/pages/mypage/my_collection')),
    entry('紧急联系人', 'eConnect', () => openPage('/pages/mypage/emergencyContact')),
    entry('关注我们', 'foloow_us', () => openPage('/pages/mypage/follow_us')),
    entry('关于我们', 'about_us', () => openPage('/pages/mypage/about_us', { type: 'about' })),
    ...(isStaff ? [entry('我的工作台', 'my_work', toStaff)] : []),
  ]
  return { orders, functions }
}
