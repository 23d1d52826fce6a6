import { page } from 'vitest/browser'
import { defineComponent, type Component } from 'vue'
import { createBackend, type Backend } from '../backend'
import { roles, type Role } from '../backend/accounts'
import { startApp } from '../src/app'
import { payment } from '../src/platform/cashier'
import { overlays } from '../src/platform/overlays'
import { openPage, type PageSetup, type Query, type Route, type WindowOptions } from '../src/platform/pages'
import { wire } from '../src/platform/wire'
import { saveUser } from '../src/store/session'
import { forgetUser } from '../src/store/state'
import { createLine } from './line'
import { hush } from './person'

let stop: (() => void) | undefined
const network = { ...wire }

/** Steps that the browser has yet to take in its history; they would close what the next start opens. */
let steps = 0
const realSetTimeout = setTimeout
for (const way of ['back', 'go'] as const) {
  const step = history[way].bind(history)
  history[way] = (by?: number) => {
    steps++
    step(by)
  }
}
addEventListener('popstate', () => (steps = Math.max(0, steps - 1)))
async function allStepsTaken() {
  for (let tries = 0; tries < 30 && steps > 0; tries++) await new Promise((resolve) => realSetTimeout(resolve, 10))
  steps = 0
}

export async function closeApp() {
  stop?.()
  stop = undefined
  await allStepsTaken()
  Object.assign(wire, network)
  localStorage.clear()
  forgetUser()
  hush()
  overlays.busy.splice(0)
  // Whoever still waits for an answer must end too, or the next test finds it running.
  for (const dialog of [...overlays.dialogs]) dialog.answer(null)
  overlays.sheet?.answer(-1)
  payment.value = null
  history.replaceState(0, '', '#')
}

/** Stands in for the network: the app's requests go to the back end in this page. */
function connect(backend: Backend) {
  const send = async ({ url, timeout, ...init }: { url: string; timeout: number } & RequestInit) => {
    const response = await Promise.race([
      Promise.resolve(backend.app.request(url, init)),
      new Promise<never>((_, reject) => setTimeout(() => reject(new Error('no answer')), timeout)),
    ])
    return { status: response.status, text: await response.text() }
  }
  wire.request = send
  wire.upload = ({ onProgress, ...form }) => {
    onProgress(100, 100)
    return send({ ...form, method: 'POST' })
  }
}

interface LaunchOptions {
  as?: Role
  /** Opened above the entry page, as a link in the app would open it. */
  at?: Route
  query?: Query
  /** Changes the back end's state before the app starts. */
  given?: (backend: Backend) => void
  pages?: PageSetup
  /** What stands in the browser's address when the app starts. */
  address?: string
  /** What the browser has kept with that address, where the app is loaded anew. */
  entryState?: number
}

/** Starts the whole app, for a person with a phone. */
export async function launch({ as, at, query, given, pages, address, entryState }: LaunchOptions = {}) {
  await closeApp()
  const backend = createBackend()
  given?.(backend)
  connect(backend)
  const line = createLine(backend)
  wire.connectSocket = line.connect
  if (as) saveUser(backend.account.signIn(roles[as]))

  if (address) history.replaceState(entryState ?? null, '', address)

  const element = document.createElement('div')
  element.style.height = '100%'
  document.body.append(element)
  const end = startApp(element, pages)
  stop = () => {
    end()
    element.remove()
  }
  if (at) openPage(at, query)
  return { backend, line, screen: page }
}

type PageSource = Component | (() => () => unknown)

/** Starts the app with pages of our own, to see what the page stack or a component does in them. The first one opens. */
export async function launchWith(pages: Record<string, PageSource>, table: Record<string, WindowOptions> = {}) {
  const names = Object.keys(pages)
  const loaders = Object.fromEntries(names.map((path) => [path, async () => ({ default: defineComponent(pages[path] as never) })]))
  const options = Object.fromEntries(names.map((path) => [path, table[path] ?? {}]))
  return (await launch({ pages: { loaders, entry: names[0]!, table: options } })).screen
}
