/** The phone's microphone. */

/** Every phone plays the first; the others are what some browsers can write. */
const formats = ['audio/mp4;codecs=mp4a.40.2', 'audio/webm;codecs=opus', 'audio/mp4']

export interface Recording {
  /** Ends it; resolves with the local address of the file, or rejects when recording failed. */
  stop: () => Promise<string>
}

/** Starts a recording; rejects when the microphone was refused or is missing. */
export async function startRecording(): Promise<Recording> {
  // Absent on pages that weren't loaded safely.
  if (!navigator.mediaDevices) throw new Error('no microphone')
  const stream = await navigator.mediaDevices.getUserMedia({ audio: true })
  const release = () => stream.getTracks().forEach((track) => track.stop())
  try {
    const recorder = new MediaRecorder(stream, { mimeType: formats.find((format) => MediaRecorder.isTypeSupported(format)) })
    const parts: Blob[] = []
    recorder.ondataavailable = ({ data }) => parts.push(data)
    const ended = new Promise<string>((resolve, reject) => {
      recorder.onstop = () => resolve(URL.createObjectURL(new Blob(parts, { type: recorder.mimeType })))
      recorder.onerror = () => reject(new Error('recording failed'))
    }).finally(release)
    // It may fail before anybody waits for its end.
    ended.catch(() => undefined)
    recorder.start()
    return {
      stop() {
        if (recorder.state !== 'inactive') recorder.stop()
        return ended
      },
    }
  } catch (error) {
    release()
    throw error
  }
}
