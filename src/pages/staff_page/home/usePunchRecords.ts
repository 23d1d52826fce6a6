import { levels } from '../../../estate/codes'
import { usePage } from '../../../platform/pages'
import { storedUser } from '../../../store/state'

/** The title bar's way to the punches: heads choose whose, all others see their own. */
export function usePunchRecords() {
  const { openPage, onBarButton } = usePage()
  onBarButton(() => {
    const { uid, job } = storedUser()
    if (Number(job) <= levels.head) openPage('/pages/staff_page/home/staffList/staffList')
    else openPage('/pages/staff_page/home/card_record', { uid })
  })
}
