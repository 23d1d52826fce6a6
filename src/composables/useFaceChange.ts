import { $alert, $Uploader } from '../common'
import { once } from '../common/once'
import { changeUser } from '../common/user'

/** Lets the user pick another picture of themselves. The one that was stored last isn't sent again. */
export function useFaceChange() {
  let stored = ''
  return once(async () => {
    const [face] = (await new $Uploader().choose_and_upload(1)).img_urls
    if (!face || face === stored) return
    const { message } = await changeUser({ face }, false)
    stored = face
    $alert(message)
  })
}
