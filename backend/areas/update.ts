import type { Core } from '../core'

/** The app's version check. Change `answer` to offer an update. */
export function updateArea(core: Core) {
  const area = { answer: { update: false, wgtUrl: '', is_full: false, pkg_url: '', content: '' } }
  core.open('GET', '/api/system/webset/check_bag', () => area.answer)
  return area
}
