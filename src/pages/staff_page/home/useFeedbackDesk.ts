import { computed, ref, type ComputedRef } from 'vue'
import { $ajax, $alert, $api, RequestFailed } from '../../../common'
import { certain } from '../../../common/certain'
import { passes } from '../../../common/checks'
import { sameId } from '../../../common/ids'
import { findRow } from '../../../common/lists'
import { once } from '../../../common/once'
import { formatTime } from '../../../common/time'
import { usePagedList, type PagedRows } from '../../../composables/usePagedList'
import { onEvent } from '../../../platform/events'
import type { Feedback } from '../../../types/field'
import type { Paged } from '../../../types/lists'

const fetchPage = (page: number) => $ajax<Paged<Feedback>>({ url: $api.GetStaffSecurityFeedbackList, data: { page } }, false)

/** What the server says of one item now; it may have moved to another page. */
const find = (id: Feedback['id']) => findRow(fetchPage, (row) => sameId(row.id, id), 'untilEmpty')

/** The residents' feedback: the server hands it out in one list, the desk shows it in two. */
export function useFeedbackDesk() {
  const list = usePagedList<Feedback>(fetchPage, {
    paging: 'untilEmpty',
    read: (item) => ({ ...item, updated_at: formatTime(item.updated_at) }),
  })
  void list.reload()
  onEvent('feedbackNews', () => list.reload())

  /** Its rows stay the same array while a page brings none for it, so that an empty tab doesn't fetch the whole past. */
  function tab(status: 0 | 1): PagedRows<Feedback> {
    const rows: ComputedRef<Feedback[]> = computed((old?: Feedback[]) => {
      const own = list.rows.value.filter((item) => Number(item.status) === status)
      return old?.length === own.length && own.every((item, index) => item === old[index]) ? old : own
    })
    const empty = computed(() => !rows.value.length && !list.more.value && (list.empty.value || list.rows.value.length > 0))
    return { ...list, rows, empty }
  }

  const isOpen = ref(false)
  const chosen = ref<Feedback>()
  const remark = ref('')

  function fnOpenDealWithAdvice(item: Feedback) {
    // What was written to one resident is not for the next.
    if (!sameId(item.id, chosen.value?.id ?? '')) remark.value = ''
    chosen.value = item
    isOpen.value = true
  }

  const handle = certain(
    (data: { id: Feedback['id']; remark: string }) => $ajax({ url: $api.PostStaffSecurityHandleFeedback, method: 'POST', data }),
    // Perhaps by a colleague: the list doesn't say whose words the resident got.
    async ({ id }) => Number((await find(id))?.status) === 1,
    '该反馈已处理',
  )
  const fnSendAdviceBtn = once(async () => {
    const id = chosen.value?.id ?? ''
    const checked = passes([
      [id === '', '反馈ID未获取到，请重新点击获取。'],
      [!remark.value, '请输入反馈内容后提交'],
    ])
    if (!checked) return
    try {
      $alert((await handle({ id, remark: remark.value })).message)
    } catch (failure) {
      // Refused, perhaps since a colleague has answered.
      if (!(failure instanceof RequestFailed) || failure.isUnknown || Number((await find(id))?.status) !== 1) throw failure
    }
    isOpen.value = false
    for (const item of list.rows.value) if (sameId(item.id, id)) item.status = 1
  })

  return { list, pending: tab(0), handled: tab(1), isOpen, remark, fnOpenDealWithAdvice, fnSendAdviceBtn }
}
