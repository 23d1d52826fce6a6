import { $store } from '../common'
import { modal } from '../common/ask'
import { once } from '../common/once'
import { usePage, type Route } from '../platform/pages'

/** The ways from one role's home to another's, for users who have several. Each opens at its first tab. */
export function useShells() {
  const { isTop, openPage, relaunch } = usePage()

  function openShell(shell: Route) {
    if (!isTop.value) return
    $store.footer_store.now_page_index = 0
    relaunch(shell)
  }

  const toResident = once(async () => {
    if ((await modal({ content: '请问确认跳转到用户端吗?' })) !== 'confirm') return
    if (Number($store.user_store.userInfo.bind?.bind_housing)) openShell('/pages/index/index')
    else openPage('/pages/login/bind_house')
  })

  return { openShell, toResident }
}
