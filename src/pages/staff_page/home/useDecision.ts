/*
 * Holds one stored application and sends the user's approval or refusal of it. `postApproval` asks
 * for confirmation, puts the choice into `decision` and calls `send`, whose request and check both
 * read that variable. After a success, or a refusal that turns out to come from an earlier
 * decision, `follow` updates the page and raises the events for others.
 */
import { ref } from 'vue'
import { $ajax, $api, RequestFailed } from '../../../common'
import { certain } from '../../../common/certain'
import { modal } from '../../../common/ask'
import { sameId } from '../../../common/ids'
import { findRow } from '../../../common/lists'
import { once } from '../../../common/once'
import { useFormSend } from '../../../composables/useFormSend'
import { readApproval } from '../../../estate/approvals'
import { getEventCount } from '../../../estate/notices'
import { raise } from '../../../platform/events'
import { storage } from '../../../platform/storage'
import type { Paged } from '../../../types/lists'
import type { Approval } from '../../../types/staff'

/** An application that is the user's to decide, as its list has left it, until somebody decides. */
export function useDecision() {
  const approval = ref(storage.get<Approval>('approvalData'))
  const remark = ref('')

  /** The application as the server has it now. */
  function find({ id, type }: Approval) {
    const ask = (page: number) =>
      $ajax<Paged<Approval>>({ url: $api.getApprovalDealwithList, data: { type: String(type), status: '', page, page_size: 20 } }, false)
    return findRow(ask, (row) => sameId(row.id, id), 'untilEmpty')
  }

  /** Shows the decision, here and wherever the application is listed or counted. */
  function follow(decided: Approval) {
    approval.value = decided
    raise('dealwithApprovalChangeStatus', { id: decided.id, status: Number(decided.status), changeType: decided.type })
    raise('updateListToDealwithApproval', { refresh: true })
    void getEventCount()
  }

  // Shared by the request, its check and `done`, so it has to be set before `send` runs.
  let decision = 0
  const send = useFormSend({
    request: certain(
      () => $ajax({ url: $api.PostApprovalHandle, method: 'POST', data: { id: approval.value!.id, status: decision, remark: remark.value } }),
      async () => {
        const now = await find(approval.value!)
        // A row that wasn't found gives NaN, which matches neither 1 nor 2. The remark is compared
        // too, so the same decision with other words doesn't count as this one.
        return Number(now?.status) === decision && (now!.remark ?? '') === remark.value
      },
    ),
    done() {
      // An empty remark keeps the one that the application already had.
      follow({ ...approval.value!, status: decision, remark: remark.value || approval.value!.remark })
      return '审批成功'
    },
    stay: 1000,
  })

  const postApproval = once(async (status: 1 | 2) => {
    const content = status === 1 ? '您确定通过审批吗？' : '您确定拒绝审批吗？'
    if ((await modal({ content, cancelText: '确定' })) === 'cancel') return
    decision = status
    try {
      await send()
    } catch (failure) {
      if (failure instanceof RequestFailed && !failure.isUnknown) {
        // It may have been decided on another phone.
        const now = await find(approval.value!)
        // A missing row (NaN) or status 0 is falsy and changes nothing here; 1 or 2 is shown as
        // the decision.
        if (Number(now?.status)) follow(readApproval(now!))
      }
      // Thrown on even when the page now shows the other decision, since this user's own request
      // did not succeed.
      throw failure
    }
  })

  return { approval, remark, postApproval }
}
