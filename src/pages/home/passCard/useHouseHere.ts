import { computed, watch } from 'vue'
import { $alert, $store } from '../../../common'
import { sameId } from '../../../common/ids'
import { usePage } from '../../../platform/pages'
import { isPlaceholder, useBoundUnits } from '../../../composables/useBoundUnits'

/** The user's house in the current estate. Whoever has bound no house at all is led to where houses are bound. */
export function useHouseHere() {
  const { after, replacePage } = usePage()
  const { units, known, failed, load } = useBoundUnits('house')
  const houses = computed(() => units.value.filter((unit) => !isPlaceholder(unit)))
  const house = computed(() => houses.value.findLast(({ hid }) => sameId(hid, $store.user_store.userInfo.housing?.hid)))

  function needHouse() {
    if (!known.value || houses.value.length) return
    $alert('你还没有绑定住宅！')
    after(2000, () => replacePage('/pages/mypage/my_address'))
  }
  watch(known, needHouse, { immediate: true })

  return { house, known, failed, load }
}
