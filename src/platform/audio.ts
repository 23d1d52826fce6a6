/** Plays a sound file from its start; sounds that follow each other closely overlap. */
export function playSound(address: string) {
  // Before the first touch a browser refuses to play, which only costs the sound.
  new Audio(address).play().catch(() => undefined)
}
