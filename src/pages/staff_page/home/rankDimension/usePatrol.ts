import { reactive, ref } from 'vue'
import { $ajax, $alert, $api, $store } from '../../../../common'
import { once } from '../../../../common/once'
import { levels } from '../../../../estate/codes'
import { usePage } from '../../../../platform/pages'
import { scanCode } from '../../../../platform/scanner'

/** Heads read what patrols have found; everybody else goes on patrol. */
export const readsLogs = () => Number($store.user_store.userInfo.job) === levels.head

/**
 * What the code on a device says, as it stands there: `false` for what it doesn't name. Null when the text is none.
 * The server knows the codes by these values, so nothing is decoded.
 */
export function readDeviceCode(text: string) {
  const query = text.split('?')[1]
  if (query === undefined) return null
  const pairs = query.split('&').map((pair) => pair.split('='))
  const valueOf = (name: string) => {
    const pair = pairs.find(([key]) => key === name)
    return pair ? pair[1] : false
  }
  return { hid: valueOf('hid'), num: valueOf('num'), title: valueOf('title') }
}

/** Recording a patrol, by the button in the title bar: the device's code, then its state. */
export function usePatrol(recorded: () => unknown) {
  const { setBarButton, onBarButton } = usePage()
  if (!readsLogs()) setBarButton('巡逻')

  const showPop = ref(false)
  /** The state stays as it was chosen last: a round finds most devices alike. */
  const submitParam = reactive<{ hid?: unknown; num?: unknown; title?: unknown; status: number }>({ hid: 0, num: 0, title: 0, status: 0 })

  onBarButton(async () => {
    const code = await scanCode({ album: true })
    const device = code && readDeviceCode(code.text)
    if (device) {
      Object.assign(submitParam, device)
      showPop.value = true
    } else if (code) $alert('这不是设备二维码，请重新扫描')
  })

  const submitAction = once(async () => {
    await $ajax({ url: $api.addHouseDeviceLog, method: 'POST', data: { ...submitParam } })
    showPop.value = false
    await recorded()
  })

  return { showPop, submitParam, submitAction }
}
