import { isIos, openOutside } from '../platform/device'
import { toast } from '../platform/overlays'
import { wire } from '../platform/wire'
import { state, storedUser } from '../store/state'
import { $api } from './api'
import { once } from './once'
import { modal } from './ask'
import { $ajax } from './request'
import { sign, timestamp } from './signature'

interface Update {
  update: boolean
  /** the package of the app's own pages and scripts; without one no update is offered */
  wgtUrl: string
  /** whether the phone has to install the whole app, from `pkg_url` */
  is_full: boolean
  pkg_url: string
  content: string
}

/** Asks the server for a newer version and installs it. With the flag, an app that is up to date says so. */
export async function checkUpdate(tellUpToDate = false) {
  const { data } = await $ajax<Update | null>({ url: $api.updateApp, data: { version: __VERSION__, is_ios: isIos } }, false)
  if (data?.update && data.wgtUrl) await offer(data)
  else if (tellUpToDate) toast('已是最新版本！', 3000)
}

/** Two pages may find the same update at the same time. */
const offer = once(async ({ is_full, pkg_url, wgtUrl, content }: Update) => {
  // Both buttons go on; the question only says what is about to happen.
  await modal({ title: '更新提示', content, cancelText: '确认', confirmText: '我知道了' })
  if (!isSafe(is_full ? pkg_url : wgtUrl)) toast('更新地址不安全，无法更新', 3000)
  else if (is_full) openOutside(pkg_url)
  else await install(wgtUrl)
})

async function install(address: string) {
  const seconds = timestamp()
  // The package may lie on a server that isn't ours.
  const token = new URL(address).origin === new URL($api.ajax_url).origin ? storedUser().api_token : ''
  const status = await wire
    .download({
      url: `${address}?timestamp=${seconds}`,
      headers: { 'api-token': token ?? '', access: sign({ timestamp: seconds }) },
      timeout: 60_000,
      onProgress: showProgress,
    })
    .catch(() => 0)
  if (status === 200) {
    // A browser has no package to install: it loads the app anew.
    setTimeout(() => wire.restart(), 2000)
  } else {
    showProgress(0, 0)
    toast('新版本下载失败，请稍后重试', 3000)
  }
}

function showProgress(done: number, total: number) {
  const progress = total ? Math.floor((done / total) * 100) : 0
  state.user_store.downFileInfo = {
    progress,
    totalBytesWritten: done,
    totalBytesExpectedToWrite: total,
    isdown: done > 0 && progress < 100,
  }
}

/** Only an encrypted connection proves whose code it brings; this machine itself is safe too. */
const isSafe = (address: string) => /^(https:\/\/|http:\/\/localhost(:\d+)?(\/|$))/i.test(address)
