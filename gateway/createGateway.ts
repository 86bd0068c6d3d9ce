/*
 * Assembles one HTTP and WebSocket server from the separate areas and returns handles for steering
 * and inspecting it. The areas share a single context with users, market, clock and token check. A
 * request is first logged, then possibly struck by a fault, then handled by its area, and once
 * answered, users.changed() is called. Hooks, parsers and the WebSocket plugin are set up before
 * the routes, and listening comes last.
 */
import websocket from '@fastify/websocket'
import fastify, { type FastifyInstance } from 'fastify'
import type { AddressInfo, Socket } from 'node:net'
import { accounts } from './areas/accounts'
import { analysis } from './areas/analysis'
import { assistant } from './areas/assistant'
import { auth } from './areas/auth'
import { autoTrading } from './areas/autoTrading'
import { backtests } from './areas/backtests'
import { briefings } from './areas/briefings'
import { brokers } from './areas/brokers'
import { calendar } from './areas/calendar'
import { dashboard } from './areas/dashboard'
import { logs } from './areas/logs'
import { market } from './areas/market'
import { movers } from './areas/movers'
import { news } from './areas/news'
import { opportunities } from './areas/opportunities'
import { optimizer } from './areas/optimizer'
import { pipeline } from './areas/pipeline'
import { predictions } from './areas/predictions'
import { registry } from './areas/registry'
import { signals } from './areas/signals'
import { strategies } from './areas/strategies'
import { strategyChat } from './areas/strategyChat'
import { system } from './areas/system'
import { ticks } from './areas/ticks'
import { trading } from './areas/trading'
import { answerUnknownPath, isGatewayPath, serveClient } from './client'
import { bearerToken, createTokenCheck, type GatewayContext } from './context'
import { sendError } from './errors'
import { createFaults } from './faults'
import { createMarket } from './market/createMarket'
import { createUsers } from './users'
import { createUserSockets } from './userSockets'

export interface GatewayOptions {
  /** 0 takes any free port. */
  port?: number
  host?: string
  /** The built client to serve; without it there is the API alone. */
  clientFolder?: string
  /** Where the client is found when something else serves it. */
  clientAddress?: string
  /** Where users and their data are kept; without it they end with the gateway. */
  dataFile?: string
  /** Another seed, another market. */
  seed?: number
  /**
   * Tests pass their own clock to move time without waiting.
   */
  now?: () => number
  /**
   * One day when left out.
   */
  accessTokenLifetimeMs?: number
}

export interface LoggedRequest {
  method: string
  /**
   * Without the query, which keeps the tokens in WebSocket addresses out of the log.
   */
  path: string
  time: number
  /** E-mail of the signed-in user. */
  user?: string
}

/**
 * Areas that only add routes. auth, logs and ticks are called separately, because the gateway
 * hands on what they return.
 */
const areas = [
  market,
  movers,
  news,
  calendar,
  analysis,
  briefings,
  brokers,
  accounts,
  trading,
  autoTrading,
  pipeline,
  predictions,
  dashboard,
  registry,
  strategies,
  backtests,
  signals,
  opportunities,
  strategyChat,
  assistant,
  optimizer,
  system,
]
const REQUESTS_KEPT = 2000
/**
 * 8 MiB; Fastify refuses larger bodies with 413.
 */
const BODY_LIMIT = 8 * 1024 * 1024

/**
 * Works only while the server listens, as address() gives null before that.
 */
const portOf = (app: FastifyInstance) => (app.server.address() as AddressInfo).port
const addressOf = (app: FastifyInstance, host: string) => `http://${host}:${portOf(app)}`

export async function createGateway(options: GatewayOptions = {}) {
  const { port = 0, host = '127.0.0.1', clientFolder, dataFile, seed = 1, now = Date.now } = options
  const users = createUsers(dataFile, now)
  const userOfToken = createTokenCheck(users)
  const context: GatewayContext = {
    users,
    userSockets: createUserSockets(),
    market: createMarket(seed, now),
    seed,
    now,
    accessTokenLifetimeMs: options.accessTokenLifetimeMs ?? 86_400_000,
    // A function, because with port 0 the address is unknown until the server listens.
    clientAddress: () => options.clientAddress ?? addressOf(app, host),
    userOfToken,
    requireUser: (request) => userOfToken(bearerToken(request)),
  }

  const app = fastify({
    bodyLimit: BODY_LIMIT,
    // Errors that arise before a route is found, such as a malformed address, bypass the error
    // handler; this gives them the same form.
    frameworkErrors: (error, request, reply) => void sendError(error, request, reply),
  })
  app.setErrorHandler(sendError)
  app.setNotFoundHandler((request, reply) => answerUnknownPath(request, reply, !!clientFolder))

  // A refused or unanswered upgrade leaves a connection that nobody else would close.
  const connections = new Set<Socket>()
  app.server.on('connection', (connection: Socket) => {
    connections.add(connection)
    connection.once('close', () => connections.delete(connection))
  })

  const requests: LoggedRequest[] = []
  app.addHook('onRequest', (request, _reply, done) => {
    const path = request.url.split('?')[0] ?? ''
    if (isGatewayPath(path)) {
      // Only names the user and refuses nothing: an expired token still counts here, and a token
      // in the query is not looked at.
      const user = users.readToken('access', bearerToken(request))?.user.email
      requests.push({ method: request.method, path, time: now(), ...(user && { user }) })
      if (requests.length > REQUESTS_KEPT) requests.shift()
    }
    done()
  })
  // Comes after the logging hook, so that requests lost to a fault are logged too.
  const faults = createFaults(app)
  // Areas change users' data in place; whatever a request has changed is saved after it.
  app.addHook('onResponse', (request, _reply, done) => {
    if (isGatewayPath(request.url)) users.changed()
    done()
  })

  // Refuses bodies that try to set __proto__ or constructor.prototype.
  const parseJson = app.getDefaultJsonParser('error', 'error')
  app.addContentTypeParser('application/json', { parseAs: 'string' }, (request, body, done) => {
    // Requests without content may still be marked as JSON.
    if (body === '') done(null, undefined)
    else void parseJson(request, body as string, done)
  })
  // The sign-in sends a form: username=a&password=b becomes an object with these two fields. If a
  // name is repeated, its last value wins.
  app.addContentTypeParser(
    'application/x-www-form-urlencoded',
    { parseAs: 'string' },
    (_request, body, done) => done(null, Object.fromEntries(new URLSearchParams(body as string))),
  )

  // Awaited before any area adds routes, because the plugin has to see WebSocket routes as they
  // are added. Messages may hold up to 65,536 bytes.
  await app.register(websocket, { options: { maxPayload: 64 * 1024 } })
  if (clientFolder) await serveClient(app, clientFolder)

  const { lastResetToken } = auth(app, context)
  const { frontendLogs } = logs(app, context)
  const tickControls = ticks(app, context)
  for (const area of areas) area(app, context)

  await app.listen({ port, host })

  return {
    url: addressOf(app, host),
    port: portOf(app),
    async close() {
      // app.close() stops new connections but waits for open ones, and a hanging request would
      // keep it waiting forever. So they are destroyed before its promise is awaited, and users
      // are flushed last, when no request can change them any more.
      const closed = app.close()
      connections.forEach((connection) => connection.destroy())
      await closed
      users.flush()
    },
    market: context.market,
    users,
    faults,
    ticks: tickControls,
    requests,
    frontendLogs,
    lastResetToken,
  }
}

export type Gateway = Awaited<ReturnType<typeof createGateway>>
