/**
 * An iPhone plays what no tap has asked for only with players that have been started in a tap. So the first tap starts
 * some, with nothing to play yet.
 */
let players: HTMLAudioElement[] = []
addEventListener('click', () => (players = Array.from({ length: 3 }, startedPlayer)), { capture: true, once: true })

function startedPlayer() {
  const player = new Audio()
  play(player)
  player.pause()
  return player
}

/** Plays a sound file from its start; sounds that follow each other closely overlap. */
export function playSound(address: string) {
  // One whose sound couldn't be fetched doesn't count as paused.
  const player = players.find(({ paused, error }) => paused || error) ?? new Audio()
  player.src = address
  play(player)
}

// Before the first touch a browser refuses to play, which only costs the sound.
const play = (player: HTMLAudioElement) => void player.play().catch(() => undefined)
