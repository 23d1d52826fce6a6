import type { ListedShop, Shop as ShownShop, ShopCategory } from '../../src/types/shops'
import type { BoundShop } from '../../src/types/user'
import type { Account } from '../accounts'
import { findEstate } from '../estates'
import { pageOf, type Core } from '../core'
import { Refusal } from '../refusal'
import type { Accounts } from './account'

/** A shop with what only its owner and the property know. */
export interface Shop extends BoundShop, Standing {
  /** the merchant; 0 for the shops whose merchants don't use the app */
  uid: number
  /** the category */
  scid: number
}

interface Standing {
  level: string
  orderinfo_count: number
  today_status: number
  /** whether it has special offers */
  special: boolean
}

const newcomer: Standing = { level: '5.0', orderinfo_count: 0, today_status: 1, special: false }

export const categories: ShopCategory[] = [
  { scid: 1, name: '生鲜果蔬', icon: '/static/seed/category/fruit.png' },
  { scid: 2, name: '美食餐饮', icon: '/static/seed/category/food.png' },
  { scid: 3, name: '烘焙甜点', icon: '/static/seed/category/bakery.png' },
  { scid: 4, name: '咖啡茶饮', icon: '/static/seed/category/coffee.png' },
  { scid: 5, name: '便利超市', icon: '/static/seed/category/grocery.png' },
  { scid: 6, name: '鲜花绿植', icon: '/static/seed/category/flowers.png' },
  { scid: 7, name: '洗衣洗鞋', icon: '/static/seed/category/laundry.png' },
  { scid: 8, name: '宠物生活', icon: '/static/seed/category/pets.png' },
  { scid: 9, name: '医药健康', icon: '/static/seed/category/pharmacy.png' },
]

const shop = (scid: number, title: string, picture: string, keywords: string, more: Partial<Shop> = {}): Omit<Shop, 'sid'> => ({
  ...newcomer,
  uid: 0,
  scid,
  title,
  addr: '海棠商业街',
  img: `/static/seed/shop/${picture}.png`,
  status: 1,
  business: '1',
  start_at: '8:00',
  end_at: '21:00',
  hid: '1,2,3,4,6,7',
  keywords,
  delivery_time: 30,
  ...more,
})

const seedShops = [
  shop(2, '老街面馆', 'noodles', '现拉面，浇头实在', { level: '4.8', orderinfo_count: 642, delivery_time: 25, special: true }),
  shop(3, '麦香烘焙坊', 'bakery', '现烤，蛋糕', { uid: 105, level: '4.9', orderinfo_count: 518, special: true }),
  shop(4, '慢时光咖啡', 'coffee', '手冲，下午茶', { level: '4.6', orderinfo_count: 377, delivery_time: 20 }),
  shop(1, '田园鲜蔬', 'greens', '清晨到货，净菜', { level: '4.7', orderinfo_count: 455, special: true }),
  shop(5, '邻里便利店', 'grocery', '24小时，米面粮油', { level: '4.5', orderinfo_count: 893, delivery_time: 15 }),
  shop(6, '花间集鲜花绿植工作室（海棠湾店）', 'flowers', '同城速递，开业花篮，绿植租摆', {
    level: '5',
    orderinfo_count: 126,
    delivery_time: 60,
    special: true,
  }),
  shop(7, '洁净洗衣', 'laundry', '上门取送', { level: '4.3', orderinfo_count: 208, delivery_time: 45, today_status: 0, special: true }),
  shop(8, '爪爪宠物生活馆', 'pets', '洗护，寄养', { level: '4.4', orderinfo_count: 97, delivery_time: 40, business: '0' }),
  shop(9, '康宁大药房', 'pharmacy', '医保定点，夜间送药', { level: '4.9', orderinfo_count: 331, delivery_time: 20 }),
  shop(2, '晨光早餐', 'noodles', '豆浆，包子', { uid: 106, status: 0 }),
]

/** The shops of the estates and their registration. */
export function shopsArea(core: Core, { account: { accounts } }: { account: Accounts }) {
  const owned = accounts.flatMap(({ uid, bind }) => {
    const standing = { ...newcomer, uid, scid: 1, level: '4.8', orderinfo_count: 716, special: true }
    return bind.bind_shop ? [Object.assign(bind.bind_shop, standing)] : []
  })
  const shops: Shop[] = [...owned, ...seedShops.map((shop, index) => ({ ...shop, sid: owned.length + 1 + index }))]
  for (const { uid, bind } of accounts) bind.bind_shop ??= shops.find((shop) => shop.uid === uid) ?? null

  core.get('/api/shop/category/list', () => categories)

  /** The approved shops that serve the user's current estate, the busiest first. */
  const serving = ({ housing }: Account) =>
    shops
      .filter(({ status, hid }) => status === 1 && String(hid).split(',').includes(String(housing.hid)))
      .sort((one, other) => other.orderinfo_count - one.orderinfo_count)

  const listed = ({ sid, title, img, level, orderinfo_count, keywords, delivery_time, business, today_status }: Shop): ListedShop => ({
    sid,
    title,
    img,
    level,
    orderinfo_count,
    keywords: keywords ? keywords.split('，') : [],
    delivery_time,
    business,
    today_status,
  })

  core.get('/api/shop/info/shopHot', ({ user }) => serving(user).slice(0, 8).map(listed))

  core.get('/api/shop/info/shopSpecial', ({ user }) =>
    serving(user)
      .filter(({ special }) => special)
      .map(listed),
  )

  /** The shop with this id, if it is the user's own; whatever a merchant sees or changes goes through here. */
  function ownShop(user: Account, sid: number): Shop {
    const shop = shops.find((each) => each.sid === sid && each.uid === user.uid)
    if (!shop) throw new Refusal('您没有该店铺的管理权限')
    return shop
  }

  core.get('/api/shop/info/my', ({ user }) => shops.filter(({ uid }) => uid === user.uid))

  core.post('/api/shop/info/verify', ({ user, params }) => {
    if (params.text('id_cart').length !== 18) throw new Refusal('身份证号码不正确')
    for (const photo of ['id_img_front', 'id_img_side', 'license']) params.text(photo)
    const hid = params.text('hid')
    if (!hid.split(',').every((estate) => findEstate(Number(estate)))) throw new Refusal('请选择所属小区')
    const scid = params.number('scid')
    if (!categories.some((category) => category.scid === scid)) throw new Refusal('请选择店铺分类')
    const shop: Shop = {
      ...newcomer,
      sid: shops.length + 1,
      uid: user.uid,
      scid,
      title: params.text('title'),
      addr: params.text('addr'),
      img: params.text('img'),
      status: 0,
      business: '0',
      start_at: params.text('start_at'),
      end_at: params.text('end_at'),
      hid,
      keywords: '',
      delivery_time: 30,
    }
    shops.push(shop)
    user.bind.bind_shop ??= shop
    return shop
  })

  core.post('/api/shop/info/edit_shop', ({ user, params }) => {
    const shop = ownShop(user, params.number('sid'))
    const business = params.text('business')
    if (business !== '0' && business !== '1') throw new Refusal('请选择商铺运营状态')
    const hids = params.list('hid')
    if (!hids.length || !hids.every((hid) => findEstate(Number(hid)))) throw new Refusal('请选择服务小区')
    const keywords = params.text('keywords', '')
    const labels = keywords.split('，')
    if (labels.length > 3 || labels.some((label) => label.length > 3)) throw new Refusal('标签字数不能超过3个')
    const [delivery_time, start_price] = [params.number('delivery_time', 0, '配送时间'), params.money('start_price', '起步价', 0)]
    if (delivery_time < 0 || start_price < 0) throw new Refusal('起步价和配送时间不能小于0')
    Object.assign(shop, {
      title: params.text('title'),
      addr: params.text('addr'),
      img: params.text('img'),
      start_at: params.text('start_at'),
      end_at: params.text('end_at'),
      phone: params.text('phone', ''),
      business,
      hid: hids.join(','),
      keywords,
      delivery_time,
      start_price,
    })
  })

  /** A shop that residents can buy from. */
  function findShop(sid: number): Shop {
    const shop = shops.find((each) => each.sid === sid && each.status === 1)
    if (!shop) throw new Refusal('店铺不存在或已下架')
    return shop
  }

  /** Where customers call the shop: its own phone, else its merchant's. */
  const phoneOf = ({ sid, uid, phone }: Shop) => phone || (accounts.find((account) => account.uid === uid)?.phone ?? `0${7550000 + sid * 137}`)

  core.get('/api/shop/info/shop_info', ({ params }): ShownShop => {
    const shop = findShop(params.number('sid'))
    const { hid, addr, start_at, end_at } = shop
    return { ...listed(shop), hid, addr, start_at, end_at, linkuser: { phone: phoneOf(shop) } }
  })

  core.get('/api/life/info/get_catshop', ({ user, params }) => {
    const found = serving(user).filter(({ scid }) => scid === params.number('scid'))
    return pageOf(found.map(listed), params.number('page', 1), params.number('page_size', 6))
  })

  return { shops, listed, serving, findShop, ownShop, phoneOf }
}
