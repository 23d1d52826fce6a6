import { ref } from 'vue'
import type { Picture } from '../../../composables/usePictures'
import { perSession } from '../../../store/session'

const makeDraft = () => ({ explain: ref(''), pictures: ref<Picture[]>([]) })
const drafts = perSession(() => new Map<string, ReturnType<typeof makeDraft>>())

/** What the worker has written of a repair so far. A new task may call them away from its page. */
export function draftOf(id: string) {
  const draft = drafts().get(id) ?? makeDraft()
  drafts().set(id, draft)
  return draft
}
