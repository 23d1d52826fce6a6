import type { Backend } from '../backend'
import type { wire } from '../src/platform/wire'

/** The phone's live connection to the back end in this page. */
export function createLine(backend: Backend) {
  let cut = () => {}
  let say: (text: string) => void = () => {}
  const line = {
    /** How many openings the app has tried. */
    openings: 0,
    /** While false, openings go unanswered. */
    answers: true,
    /** While false, what the phone sends gets lost on a connection that seems open. */
    hears: true,
    /** Cuts the connection, as seen from the phone. */
    drop: () => cut(),
    /** Brings the phone any text, whatever the back end would send. */
    say: (text: string) => say(text),

    connect: ((_, events) => {
      line.openings++
      let state: 'opening' | 'open' | 'closed' = 'opening'
      const later = (report: () => void) =>
        queueMicrotask(() => {
          if (state !== 'closed') report()
        })
      const phone = backend.live.connect((text) => later(() => events.message(text)))
      say = events.message
      const close = () => {
        state = 'closed'
        phone.close()
      }
      cut = () => {
        phone.close()
        events.error()
        if (state !== 'closed') events.close()
      }
      if (line.answers) {
        later(() => {
          state = 'open'
          events.open()
        })
      }
      return {
        isAlive: () => state !== 'closed',
        send(text) {
          if (state === 'open' && line.hears) phone.receive(text)
          return state === 'open'
        },
        close,
      }
    }) satisfies typeof wire.connectSocket,
  }
  return line
}
