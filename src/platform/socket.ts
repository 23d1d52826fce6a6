/** The phone's WebSocket client. */

export interface SocketEvents {
  open: () => void
  message: (text: string) => void
  error: () => void
  close: () => void
}

export interface SocketLink {
  /** Open, or still opening. */
  isAlive: () => boolean
  /** Says whether the text left. */
  send: (text: string) => boolean
  /** After this call the connection reports nothing any more. */
  close: () => void
}

const openingTime = 60_000

/** Starts an opening; throws when the address can't be opened at all. */
export function connectSocket(address: string, events: SocketEvents): SocketLink {
  const socket = new WebSocket(address)
  // A socket that is closed while it opens reports an error.
  const timer = setTimeout(() => socket.close(), openingTime)
  socket.onopen = () => {
    clearTimeout(timer)
    events.open()
  }
  socket.onmessage = ({ data }) => events.message(String(data))
  socket.onerror = events.error
  socket.onclose = events.close
  return {
    isAlive: () => socket.readyState <= WebSocket.OPEN,
    send(text) {
      if (socket.readyState !== WebSocket.OPEN) return false
      socket.send(text)
      return true
    },
    close() {
      clearTimeout(timer)
      socket.onopen = socket.onmessage = socket.onerror = socket.onclose = null
      socket.close()
    },
  }
}
