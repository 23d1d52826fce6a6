import { $alert, type Reply } from '../common'
import { passes, type Check } from '../common/checks'
import { once } from '../common/once'
import { usePage } from '../platform/pages'
import { useLeave } from './useLeave'

interface FormSend<T, A extends unknown[]> {
  /** What must hold before anything is sent; the first that fails is told. */
  checks?: (...args: NoInfer<A>) => Check[]
  /** How a failed check is told, where the form says it in its own place, too. */
  tell?: (toast: string, line?: string) => void
  /** With `certain` (`common/certain`) it stands though its answer gets lost. */
  request: (...args: A) => Promise<Reply<T>>
  /** What the success says; the place, too, to refresh what other pages show. */
  done: string | ((reply: Reply<T>) => string | null | undefined)
  /** how long the success shows before the page goes, in ms */
  stay?: number
  /** Where the page goes after that: back, unless the form says otherwise. */
  leave?: () => void
}

/**
 * One send of a form: one request in flight, and none after the success, until the page has left. After a refusal
 * the form stays as it is, for another try.
 *
 *   const save = useFormSend({
 *     checks: () => [[!form.content, '请输入内容']],
 *     request: () => addFeedback({ ...form }),     // const addFeedback = certain(…)
 *     done: '提交成功',
 *   })
 */
export function useFormSend<T = unknown, A extends unknown[] = []>({ checks, tell, request, done, stay = 1500, leave }: FormSend<T, A>) {
  const { back } = usePage()
  const leaveAfter = useLeave()
  let sent = false

  return once(async (...args: A) => {
    if (sent || !passes(checks?.(...args) ?? [], tell)) return
    const reply = await request(...args)
    sent = true
    $alert(typeof done === 'string' ? done : done(reply))
    leaveAfter(stay, leave ?? back)
  })
}
