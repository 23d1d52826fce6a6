import { computed, ref, watch, type Ref } from 'vue'
import { $store } from '../../common'
import type { HeaderOption } from '../../components/header/header-nav.vue'
import { usePage } from '../../platform/pages'

/** The title bar of the shell as the selected tab wants it; the phone's status bar follows. */
export function useHeader(tab: Ref<string>) {
  const { onScroll, scrollTop, setStatusBar } = usePage()

  /** Over the mine tab's picture the title bar is clear; over what scrolls up under it, it takes the picture's colour. */
  const hasScrolled = ref(false)
  onScroll(() => (hasScrolled.value = scrollTop() > 24))
  watch(tab, (code) => setStatusBar(code === 'my' ? 'light' : 'dark'), { immediate: true })

  const houseName = computed(() => $store.user_store.userInfo.housing?.name ?? '')
  return computed<HeaderOption>(() => {
    switch (tab.value) {
      case 'home':
        return { leftIconImageUrl: '/static/grid_icon/icon_dingwei.png', leftText: houseName.value, leftTextStyle: 'houseName' }
      case 'order':
        return { searchHeader: true, placeholder: '搜索店铺、商品名称' }
      case 'my':
        return { fontColor: '#ffffff', bgColor: hasScrolled.value ? '#00855e' : 'transparent', rightIcon: 'icon-set' }
      case 'publish':
        return { title: '消息' }
      default:
        return { title: '首页' }
    }
  })
}
