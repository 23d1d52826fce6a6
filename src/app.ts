/*
 * Brings up what surrounds the Vue app, then mounts it, and hands back one function that undoes
 * this in reverse order. The pages start before the mount, because the choice whether to read the
 * user's record here depends on which page is on top. Network changes go into the shared state,
 * and coming back online connects the socket again. A Quiet error means that an action was simply
 * dropped, so neither Vue's handler nor the rejection listener lets it be reported.
 */
import { createApp } from 'vue'
import App from './App.vue'
import { startMessages } from './estate/messages'
import { Quiet } from './common/quiet'
import { initWebSoket, startSocket } from './common/socket'
import { readUser } from './common/user'
import { entryPage, moreLoaders, pageLoaders, pages } from './pages'
import { clearBadge, lockPortrait, watchBackground, watchNetwork } from './platform/device'
import { fitToKeyboard } from './platform/keyboard'
import { startPages, topPage, type PageSetup } from './platform/pages'
import { state, storedUser } from './store/state'
import './styles/base.css'
import './styles/kit.css'

const ownPages: PageSetup = { table: pages, loaders: pageLoaders, moreLoaders, entry: entryPage }

/** Starts the app in an element; returns how to end it. */
export function startApp(element: Element, pageSetup = ownPages): () => void {
  addEventListener('unhandledrejection', passQuiet)
  lockPortrait()
  const stopSocket = startSocket()
  startMessages()
  const stopNetwork = watchNetwork((online) => {
    state.user_store.hasNetwork = !online
    if (online) initWebSoket()
  })
  const stopBackground = watchBackground(clearBadge)
  const stopKeyboard = fitToKeyboard()
  const stopPages = startPages(pageSetup)
  // The entry page reads the record itself.
  if (topPage()?.path !== pageSetup.entry && storedUser().uid) void readUser()

  const app = createApp(App)
  app.config.errorHandler = (error) => {
    if (!(error instanceof Quiet)) reportError(error)
  }
  app.mount(element)

  return () => {
    app.unmount()
    stopPages()
    stopKeyboard()
    stopBackground()
    stopNetwork()
    stopSocket()
    removeEventListener('unhandledrejection', passQuiet)
  }
}

function passQuiet(event: PromiseRejectionEvent) {
  // preventDefault keeps the browser from logging the rejection; any other reason passes through
  // untouched.
  if (event.reason instanceof Quiet) event.preventDefault()
}
