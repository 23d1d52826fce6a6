import { computed } from 'vue'
import { $alert, $store } from '../../common'
import { estateRules } from '../../estate/estates'
import { readCars } from '../../common/user'
import { useBoundUnits } from '../../composables/useBoundUnits'
import { showBusy } from '../../platform/overlays'
import { usePage, type Query } from '../../platform/pages'
import { hasDiscount } from '../../store/modules/home'

interface Tile {
  caption: string
  picture: string
  discount?: boolean
  tap: () => unknown
}

/** The fees of the current estate as tiles, each with its way to the page where it is paid. */
export function useFeeTiles() {
  const { options, openPage, after } = usePage()
  const estate = computed(() => estateRules($store.user_store.userInfo.housing?.hid))

  void $store.dispatch('is_show_discount')
  void $store.dispatch('get_bind_car_addr_list')
  const houses = useBoundUnits('house', { fresh: true })
  const shops = useBoundUnits('shop', { fresh: true })

  /** Whether the user has bound such a unit. An empty list may be behind, so it is read anew; without an answer nothing follows. */
  async function hasBound({ units, load }: typeof houses) {
    if (units.value.length) return true
    const busy = showBusy('加载中', true)
    await load().finally(busy.hide)
    return units.value.length > 0
  }

  /** Whether the estate has a discount on a fee, as the table stood when the page opened. */
  const { discount } = $store.home_store
  const discounts = {
    house: hasDiscount(discount, 'housing_property_fee'),
    shop: hasDiscount(discount, 'business_property_fee'),
    carport: hasDiscount(discount, 'parking_property_fee'),
    parking: hasDiscount(discount, 'parking_fee'),
  }

  let resting = false
  /** A tap on the house or shop tile rests both for a second. */
  const rested = (pay: () => unknown) => () => {
    if (resting) return
    resting = true
    setTimeout(() => (resting = false), 1000)
    return pay()
  }

  /** Opens the page of a fee, or sends whoever has bound no such unit to bind one. */
  async function payOrBind(bound: typeof houses, kind: string, pay: () => void, bind?: Query) {
    if (await hasBound(bound)) return pay()
    $alert(`对不起,您暂未绑定${kind},请绑定${kind}后进行缴纳${kind}物业费。`)
    after(500, () => openPage('/pages/mypage/my_address', bind))
  }

  const payHouse = rested(() => {
    // A coupon that the user came here to spend goes on to the payment.
    const { disCountVid } = options
    return payOrBind(houses, '住宅', () => openPage('/pages/charge/house_charge2', { disCountVid }))
  })

  const payShop = rested(() => payOrBind(shops, '商铺', () => openPage('/pages/charge/store_charge2'), { current: 1 }))

  /** A merchant, who comes with a method, pays for the shop's water. */
  async function payWater() {
    if (!options.method) openPage('/pages/home/payment_water')
    else if (await hasBound(shops)) openPage('/pages/home/payment_water', { shopWater: 'shop' })
    else openPage('/pages/mypage/bind_shop_addr', { shop: 'shop' })
  }

  async function payParking() {
    const cars = await readCars()
    openPage(cars.length ? '/pages/home/pay_car_list' : '/pages/mypage/car_index')
  }

  return computed((): Tile[] => [
    { caption: '住宅物业', picture: 'zzwyfx', discount: discounts.house, tap: payHouse },
    { caption: '商铺物业', picture: 'scoreWyf', discount: discounts.shop, tap: payShop },
    { caption: estate.value.carportFee, picture: 'carKuwyfei', discount: discounts.carport, tap: () => openPage('/pages/home/purchased_park') },
    { caption: '水费', picture: 'waterF', tap: payWater },
    ...(estate.value.hasRentals
      ? [
          { caption: '车位租赁', picture: 'cwzlx', discount: discounts.carport, tap: () => openPage('/pages/home/carRental') },
          { caption: '储藏间', picture: 'chucj', tap: () => openPage('/pages/home/storageRoom') },
        ]
      : [{ caption: '停车租赁', picture: 'portZl', discount: discounts.parking, tap: payParking }]),
    ...(estate.value.hasHeating ? [{ caption: '采暖费', picture: 'heating', tap: () => openPage('/pages/charge/heating_charge') }] : []),
  ])
}
