import { shallowRef } from 'vue'
import { storage } from '../../platform/storage'
import type { Space } from '../../types/parking'

/** The parking spaces that the user has looked at, kept on the phone. One that is seen again keeps its place. */
export function useSeenSpaces() {
  const seen = shallowRef(storage.get<Space[]>('carHistory') ?? [])

  function remember(space: Space) {
    const isKnown = seen.value.some(({ zone }) => zone === space.zone)
    seen.value = isKnown ? seen.value.map((each) => (each.zone === space.zone ? space : each)) : [...seen.value, space]
    storage.set('carHistory', seen.value)
  }

  return { seen, remember }
}
