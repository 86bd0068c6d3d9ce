import { fileURLToPath } from 'node:url'
import { createServer } from 'vite'
import { createGateway } from '../gateway/createGateway'

// The page with instant reload and the gateway behind it, on one address.
const port = Number(process.env.PORT ?? 5173)
const host = '127.0.0.1'
const gateway = await createGateway({
  clientAddress: `http://${host}:${port}`,
  dataFile: fileURLToPath(new URL('../.gateway/state.json', import.meta.url)),
})

const vite = await createServer({
  server: {
    host,
    port,
    strictPort: true,
    proxy: {
      '/api/': gateway.url,
      '/ws/': { target: gateway.url, ws: true },
      '^/health(\\?|$)': {
        target: gateway.url,
        // The client has a page of the same address.
        bypass: ({ headers, url }) => (headers.accept?.includes('text/html') ? url : undefined),
      },
    },
  },
})
await vite.listen()
vite.printUrls()

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => {
    void Promise.all([vite.close(), gateway.close()]).then(() => process.exit(0))
  })
}
