import fastifyStatic from '@fastify/static'
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify'
import { createGzip } from 'node:zlib'
import { Readable } from 'node:stream'

export const isGatewayPath = (url: string) => /^\/(api|ws)\//.test(url)

/** Only browsers that go to an address name HTML. */
export const asksForPage = (request: FastifyRequest) =>
  !!request.headers.accept?.includes('text/html')

/** Serves the built client: its files, and for every address within it the page itself. */
export async function serveClient(app: FastifyInstance, folder: string) {
  await app.register(fastifyStatic, {
    root: folder,
    cacheControl: false,
    setHeaders: (response, path) => {
      // Names under assets/ change with their content.
      const lasting = /[\\/]assets[\\/]/.test(path)
      response.setHeader(
        'cache-control',
        lasting ? 'public, max-age=31536000, immutable' : 'no-cache',
      )
    },
  })

  app.addHook('onSend', async (request, reply, payload) => {
    const text = /^text\/|javascript|json|svg/.test(String(reply.getHeader('content-type')))
    const accepted = /\bgzip\b/.test(request.headers['accept-encoding'] ?? '')
    if (!(payload instanceof Readable) || !text || !accepted) return payload
    reply.removeHeader('content-length').removeHeader('accept-ranges')
    reply.header('content-encoding', 'gzip').header('vary', 'accept-encoding')
    return payload.pipe(createGzip())
  })
}

/** Addresses within the client get its page; unknown files and gateway paths do not. */
export function answerUnknownPath(request: FastifyRequest, reply: FastifyReply, client: boolean) {
  const path = request.url.split('?')[0] ?? ''
  const isFile = path.slice(path.lastIndexOf('/')).includes('.')
  const takesPage = asksForPage(request) || (request.headers.accept ?? '*/*') === '*/*'
  const reads = request.method === 'GET' || request.method === 'HEAD'
  if (client && reads && takesPage && !isFile && !isGatewayPath(path)) {
    return reply.sendFile('index.html')
  }
  return reply.code(404).send({ detail: 'Not found' })
}
