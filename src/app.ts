import { createApp } from 'vue'
import App from './App.vue'
import { RequestFailed } from './common/request'
import { entryPage, pageLoaders, pages } from './pages'
import { watchNetwork } from './platform/device'
import { startPages } from './platform/pages'
import { state } from './store/state'
import './styles/base.css'
import './styles/kit.css'

/** Starts the app in an element; returns how to end it. */
export function startApp(element: Element): () => void {
  addEventListener('unhandledrejection', passRequestFailures)
  const stopNetwork = watchNetwork((online) => (state.user_store.hasNetwork = !online))
  const stopPages = startPages({ table: pages, loaders: pageLoaders, entry: entryPage })

  const app = createApp(App)
  app.config.errorHandler = (error) => {
    if (!(error instanceof RequestFailed)) console.error(error)
  }
  app.mount(element)

  return () => {
    app.unmount()
    stopPages()
    stopNetwork()
    removeEventListener('unhandledrejection', passRequestFailures)
  }
}

/** The request function has already told the user. */
function passRequestFailures(event: PromiseRejectionEvent) {
  if (event.reason instanceof RequestFailed) event.preventDefault()
}
