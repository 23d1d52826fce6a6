/** The app's one connection for live messages. It lasts as long as the app and comes back after every loss. */
import { ref, watch } from 'vue'
import type { SocketEvents, SocketLink } from '../platform/socket'
import { wire } from '../platform/wire'
import { chatActions } from '../store/modules/chat'
import { state, storedUser } from '../store/state'
import { $api } from './api'

const retryDelay = 5000

/** How often the connection has opened. Whoever watches this asks again for what was missed meanwhile. */
export const openings = ref(0)

/** The present connection. Only one whose login was answered takes messages from the user; it is `known` then. */
export const line = ref<'down' | 'open' | 'known'>('down')
/** The server has answered a login. */
export const takeLogin = () => void (line.value = 'known')

let link: SocketLink | null = null
let retry: ReturnType<typeof setTimeout> | undefined
let handlers: Partial<SocketEvents> = {}

/** Sets the one handler of an event. It stays when its page closes, until another takes its place. */
export function onSocket<E extends keyof SocketEvents>(event: E, handler: SocketEvents[E]) {
  handlers[event] = handler
}

/** Opens the connection anew, at once, in place of the present one. */
export function initWebSoket() {
  drop()
  try {
    link = wire.connectSocket($api.soketUrl, {
      open() {
        line.value = 'open'
        if (storedUser().uid && !sendLogin()) return lose('error')
        openings.value++
        handlers.open?.()
      },
      message: (text) => handlers.message?.(text),
      error: () => lose('error'),
      close: () => lose('close'),
    })
  } catch (error) {
    console.debug('WebSocket连接打开失败，需要联系技术检查是否断开服务器连接。', error)
    lose('close')
  }
}

/** For a page whose message didn't leave: tries again at once, or joins the opening that is under way. */
export function initConnectWebSoket() {
  if (!link?.isAlive()) initWebSoket()
}

function drop() {
  clearTimeout(retry)
  link?.close()
  link = null
  line.value = 'down'
}

/** One opening follows a loss, though an error is followed by a close. */
function lose(event: 'error' | 'close') {
  drop()
  retry = setTimeout(initWebSoket, retryDelay)
  if (event === 'error') chatActions.send_websoket_failure()
  handlers[event]?.()
}

/** Sends one message; says whether it left. */
export function sendSocket(message: { type: string; [field: string]: unknown }): boolean {
  const sent = link?.send(JSON.stringify(message)) ?? false
  if (!sent) console.debug('WebSocket发送信息失败，请检查！', message.type)
  return sent
}

/** Makes the stored user known and proves it, whom the server then sends the counts of unread messages. */
export function sendLogin() {
  const { uid, api_token } = storedUser()
  return sendSocket({ uid, type: 'login', api_token })
}

/** Sends one chat message from the user; says whether it left. */
export const sendMessage = (to_uid: number | string, content_type: string, content: string) =>
  sendSocket({ from_uid: storedUser().uid, to_uid, type: 'chat', content_type, content })

/** Starts the app's care for its connection, which the network opens; returns how to end it. */
export function startSocket(): () => void {
  openings.value = 0
  // The server goes on sending to the user of the last login, so a sign-out needs a connection without one.
  const unwatch = watch(
    () => state.user_store.userInfo.uid,
    (_, before) => {
      if (before && link) initWebSoket()
    },
    { flush: 'sync' },
  )
  return () => {
    unwatch()
    drop()
    handlers = {}
  }
}
