import { ref } from 'vue'
import { $alert, RequestFailed } from '../common'

/** The line above a form that keeps saying what the toast has said. */
export function useTips() {
  const tips = ref('')

  function tell(toast: string, line = toast) {
    $alert(toast)
    tips.value = line
  }

  /** Waits for a request. A refusal that the server sends with an empty list is one for the form to show. */
  async function showRefusal<T>(request: Promise<T>, before = ''): Promise<T> {
    try {
      return await request
    } catch (failure) {
      if (failure instanceof RequestFailed && failure.hasEmptyList && failure.reply?.status === 400) tell(before + failure.reply.message)
      throw failure
    }
  }

  return { tips, tell, showRefusal }
}

export type Tips = ReturnType<typeof useTips>
