import { page } from 'vitest/browser'
import { createBackend, type Backend } from '../backend'
import { roles, type Role } from '../backend/accounts'
import { startApp } from '../src/app'
import { overlays } from '../src/platform/overlays'
import { openPage, type Query, type Route } from '../src/platform/pages'
import { wire } from '../src/platform/wire'
import { saveUser } from '../src/store/session'
import { forgetUser } from '../src/store/state'

let stop: (() => void) | undefined
const network = { ...wire }

export function closeApp() {
  stop?.()
  stop = undefined
  Object.assign(wire, network)
  localStorage.clear()
  forgetUser()
  overlays.toast = ''
  overlays.busy.splice(0)
  overlays.dialogs.splice(0)
  overlays.sheet = null
  history.replaceState('base', '', '#')
}

/** Stands in for the network: the app's requests go to the back end in this page. */
function connect(backend: Backend) {
  wire.request = async ({ url, timeout, ...init }) => {
    const response = await Promise.race([
      Promise.resolve(backend.app.request(url, init)),
      new Promise<never>((_, reject) => setTimeout(() => reject(new Error('no answer')), timeout)),
    ])
    return { status: response.status, text: await response.text() }
  }
}

interface LaunchOptions {
  as?: Role
  /** Opened above the entry page, as a link in the app would open it. */
  at?: Route
  query?: Query
  /** Changes the back end's state before the app starts. */
  given?: (backend: Backend) => void
}

/** Starts the whole app, for a person with a phone. */
export async function launch({ as, at, query, given }: LaunchOptions = {}) {
  closeApp()
  const backend = createBackend()
  given?.(backend)
  connect(backend)
  if (as) saveUser(backend.account.signIn(roles[as]))

  const element = document.createElement('div')
  element.style.height = '100%'
  document.body.append(element)
  const end = startApp(element)
  stop = () => {
    end()
    element.remove()
  }
  if (at) openPage(at, query)
  return { backend, screen: page }
}
