/**
 * An iPhone plays what no tap has asked for only on an element that was played in a tap before. So the first tap starts
 * this one, with nothing to play yet.
 */
let started: HTMLAudioElement | undefined
addEventListener('click', () => play((started = new Audio())), { capture: true, once: true })

/** Plays a sound file from its start; sounds that follow each other closely overlap. */
export function playSound(address: string) {
  const isFree = started && (started.paused || !started.currentTime)
  const audio = isFree ? started! : new Audio()
  audio.src = address
  play(audio)
}

// Before the first touch a browser refuses to play, which only costs the sound.
const play = (audio: HTMLAudioElement) => void audio.play().catch(() => undefined)
