import { getRequestListener } from '@hono/node-server'
import type { Connect, Plugin, PreviewServer, ViteDevServer } from 'vite'
import { WebSocketServer } from 'ws'
import { seedAccounts } from './accounts'
import { createBackend } from './index'
import { Params } from './params'

/** Serves the stand-in back end from the address of the app, in development and in the preview of a build. */
export function backendPlugin(): Plugin {
  const backend = createBackend({ log: (line) => console.log(`  ${line}`) })
  const listener = getRequestListener((request) => backend.app.fetch(request), { overrideGlobalObjects: false })
  const mount = (middlewares: Connect.Server) => {
    middlewares.use((request, response, next) => {
      if (/^\/(api|uploads|cashier)\//.test(request.url ?? '')) void listener(request, response)
      else next()
    })
  }

  const sockets = new WebSocketServer({ noServer: true })
  sockets.on('connection', (socket) => {
    const phone = backend.live.connect((text) => socket.send(text))
    socket.on('message', (data) => phone.receive(String(data)))
    socket.on('close', phone.close)
    socket.on('error', () => undefined)
  })
  /** Vite's own socket lives on the same server. */
  const mountSocket = ({ httpServer }: ViteDevServer | PreviewServer) => {
    httpServer?.on('upgrade', (request, stream, head) => {
      if (!request.url?.startsWith('/socket/')) return
      sockets.handleUpgrade(request, stream, head, (socket) => sockets.emit('connection', socket))
    })
  }

  /** The developer's switches, such as /dev/push?uid=101. */
  const runSwitch: Connect.SimpleHandleFunction = (request, response) => {
    const { pathname, searchParams } = new URL(request.url!, 'http://dev')
    const handler = backend.switches.get(pathname.slice(1))
    response.setHeader('content-type', 'text/plain; charset=utf-8')
    try {
      response.end(`${handler ? handler(new Params(Object.fromEntries(searchParams))) : `Switches: ${[...backend.switches.keys()].join(', ')}`}\n`)
    } catch (error) {
      response.end(`${(error as Error).message}\n`)
    }
  }

  return {
    name: 'backend',
    configureServer(server) {
      mount(server.middlewares)
      mountSocket(server)
      server.middlewares.use('/dev', runSwitch)
      const printUrls = server.printUrls.bind(server)
      server.printUrls = () => {
        printUrls()
        console.log('\n  Accounts, all with the password halvora1:')
        for (const { phone, nickname, type, bind } of seedAccounts()) {
          const role = type === 3 ? 'staff' : bind.bind_shop ? 'merchant' : bind.bind_housing ? 'resident' : 'member without a house'
          console.log(`  ${phone}  ${role} (${nickname})`)
        }
        console.log()
      }
    },
    configurePreviewServer(server) {
      mount(server.middlewares)
      mountSocket(server)
    },
  }
}
