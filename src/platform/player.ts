/** Plays recordings, one at a time. */
let playing: HTMLAudioElement | null = null

export const stopPlaying = () => void playing?.dispatchEvent(new Event('replaced'))

/** Plays a file in place of the one that plays. Resolves at its end or when another takes its place; rejects when it can't be played. */
export function playRecording(address: string): Promise<void> {
  stopPlaying()
  const audio = (playing = new Audio(address))
  return new Promise<void>((resolve, reject) => {
    audio.onended = () => resolve()
    audio.addEventListener('replaced', () => resolve())
    audio.onerror = () => reject(new Error('not playable'))
    audio.play().catch(reject)
  }).finally(() => {
    audio.pause()
    if (playing === audio) playing = null
  })
}
