import { shallowRef, toRaw } from 'vue'
import { $alert } from '../../common'
import { fileUrl } from '../../common/files'
import { playRecording } from '../../platform/player'
import type { ChatMessage } from '../../types/chat'

/** What plays; it goes on when its chat closes. */
const playing = shallowRef<{ message: ChatMessage }>()
export const isPlaying = (message: ChatMessage) => playing.value?.message === toRaw(message)

/** The file and the length in seconds, from "/uploads/5.mp4@3000". */
export function voiceOf({ content }: ChatMessage) {
  const [soundUrl = '', length] = content.split('@')
  return { soundUrl, soundTime: Math.abs(Math.round(Number(length) / 1000)) || 0 }
}

export async function playSound(message: ChatMessage) {
  // A second tap plays the same message anew.
  const mine = (playing.value = { message: toRaw(message) })
  try {
    await playRecording(fileUrl(voiceOf(message).soundUrl))
  } catch {
    $alert('语音播放失败')
  }
  if (playing.value === mine) playing.value = undefined
}
