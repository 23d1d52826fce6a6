import { getRequestListener } from '@hono/node-server'
import type { Connect, Plugin } from 'vite'
import { seedAccounts } from './accounts'
import { createBackend } from './index'

/** Serves the stand-in back end from the address of the app, in development and in the preview of a build. */
export function backendPlugin(): Plugin {
  const backend = createBackend({ log: (line) => console.log(`  ${line}`) })
  const listener = getRequestListener((request) => backend.app.fetch(request), { overrideGlobalObjects: false })
  const mount = (middlewares: Connect.Server) => {
    middlewares.use((request, response, next) => {
      if (request.url?.startsWith('/api/')) void listener(request, response)
      else next()
    })
  }

  return {
    name: 'backend',
    configureServer(server) {
      mount(server.middlewares)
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
    configurePreviewServer: ({ middlewares }) => mount(middlewares),
  }
}
