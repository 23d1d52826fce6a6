/*
 * Joins the back end to Vite's own server, so that pages, calls, map tiles and sockets share one
 * address. Requests that aren't meant for it pass on to Vite. Calls, sockets, switches and the
 * page's clock all use the same `backend`, so what a switch changes there is what the app meets
 * next. The preview gets calls, tiles and sockets, but neither the switches nor the list of
 * accounts.
 */
import { getRequestListener } from '@hono/node-server'
import { normalizePath, type Connect, type Plugin, type PreviewServer, type ViteDevServer } from 'vite'
import { WebSocketServer } from 'ws'
import type { Account } from './accounts'
import { createBackend } from './index'
import { Params } from './params'
import { drawTile } from './tiles'

/**
 * The shop is asked about before the house, so somebody with both is listed as a merchant.
 */
function describe({ phone, uid, nickname, type, bind, jobtxt }: Account) {
  const role = type === 3 ? jobtxt : bind.bind_shop ? 'merchant' : bind.bind_housing ? 'resident' : 'member without a house'
  return `${phone}  uid ${uid}  ${role} (${nickname})`
}

/**
 * Serves the stand-in back end from the address of the app, in development and in the preview of a build. A change to
 * one of its `files` starts the development server anew, and with it the state.
 */
export function backendPlugin(files: string[], backend = createBackend({ log: (line) => console.log(`  ${line}`) })): Plugin {
  // By default the library replaces the global Request and Response, which would reach everything
  // else in Vite's process.
  const listener = getRequestListener((request) => backend.app.fetch(request), { overrideGlobalObjects: false })
  const mount = (middlewares: Connect.Server) => {
    middlewares.use((request, response, next) => {
      // The slash after the name is needed: /api/x goes to the back end, while /apiary stays with
      // Vite.
      if (/^\/(api|uploads|cashier|regist)\//.test(request.url ?? '')) void listener(request, response)
      else next()
    })
    // Connect takes the prefix off, so `drawTile` sees an address that begins with the zoom.
    middlewares.use('/tiles', serveTiles)
  }

  const serveTiles: Connect.NextHandleFunction = (request, response, next) => {
    const tile = drawTile(request.url ?? '')
    if (tile) response.setHeader('content-type', 'image/svg+xml').end(tile)
    else next()
  }

  const sockets = new WebSocketServer({ noServer: true })
  sockets.on('connection', (socket) => {
    const phone = backend.live.connect((text) => socket.send(text))
    socket.on('message', (data) => phone.receive(String(data)))
    socket.on('close', phone.close)
    // An error event that nobody listens to is thrown and would end the server.
    socket.on('error', () => undefined)
  })
  /** Vite's own socket lives on the same server. */
  const mountSocket = ({ httpServer }: ViteDevServer | PreviewServer) => {
    httpServer?.on('upgrade', (request, stream, head) => {
      // Returning leaves the stream untouched for Vite, whose hot reload listens to the same
      // event.
      if (!request.url?.startsWith('/socket/')) return
      // With `noServer`, ws doesn't announce the connection itself; without this emit the handler
      // above would never run.
      sockets.handleUpgrade(request, stream, head, (socket) => sockets.emit('connection', socket))
    })
  }

  const overview = () =>
    [
      'Switches:',
      ...[...backend.switches.keys()].map((name) => `  /dev/${name}`),
      '',
      'Accounts, all with the password halvora1:',
      ...backend.account.accounts.map((account) => `  ${describe(account)}`),
    ].join('\n')

  /** The developer's switches, such as /dev/push?uid=101. */
  const runSwitch: Connect.SimpleHandleFunction = (request, response) => {
    const { pathname, searchParams } = new URL(request.url!, 'http://dev')
    // /dev/push?uid=101 looks up "push". Plain /dev looks up an empty name, finds no handler and
    // gets the overview, as does a mistyped switch.
    const handler = backend.switches.get(pathname.slice(1))
    response.setHeader('content-type', 'text/plain; charset=utf-8')
    try {
      response.end(`${handler ? handler(new Params(Object.fromEntries(searchParams))) : overview()}\n`)
    } catch (error) {
      // A refusal from `Params`, such as a missing uid, is shown as text for the developer; the
      // status stays 200.
      response.end(`${(error as Error).message}\n`)
    }
  }

  return {
    name: 'backend',
    // With the campaign's time moved, the phone's clock goes by that too.
    transformIndexHtml: () => {
      const shift = backend.festival.phoneShift()
      return shift ? [{ tag: 'script', children: `{ const { now } = Date; Date.now = () => now() + ${shift} }`, injectTo: 'head-prepend' }] : []
    },
    configResolved: (config) => void config.configFileDependencies.push(...files.map(normalizePath)),
    configureServer(server) {
      // Mounted here and not in a returned function, these run before Vite's own middlewares,
      // whose fallback would answer with the page.
      mount(server.middlewares)
      mountSocket(server)
      server.middlewares.use('/dev', runSwitch)
      const printUrls = server.printUrls.bind(server)
      server.printUrls = () => {
        printUrls()
        console.log('\n  Accounts, all with the password halvora1:')
        // Keeps the start short: 102 is listed, staff from 224 upwards are not.
        for (const account of backend.account.accounts) if (account.uid < 200) console.log(`  ${describe(account)}`)
        console.log('  All departments of the staff, and the switches for developers, stand at /dev')
        console.log()
      }
    },
    configurePreviewServer(server) {
      mount(server.middlewares)
      mountSocket(server)
    },
  }
}
