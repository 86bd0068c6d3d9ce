import type { FastifyInstance, FastifyRequest } from 'fastify'
import { GatewayError } from './errors'
import type { Market } from './market/createMarket'
import type { User, Users } from './users'
import type { UserSockets } from './userSockets'

/** What every area of the gateway works with. */
export interface GatewayContext {
  users: Users
  /** Where users hear at once of what becomes of their things. */
  userSockets: UserSockets
  market: Market
  /** Whatever is made up follows from it and from the clock. */
  seed: number
  /** The gateway's clock; areas take the time from nowhere else. */
  now: () => number
  accessTokenLifetimeMs: number
  /** Where users find the client, for links that reach them by mail. */
  clientAddress: () => string
  /** The signed-in user of a request; refuses the request when there is none. */
  requireUser: (request: FastifyRequest) => User
  /** The user whom an access token stands for; throws the refusal otherwise. */
  userOfToken: (token: string) => User
}

/** One area of the gateway: adds its routes to `app`. */
export type Area<Controls = void> = (app: FastifyInstance, gateway: GatewayContext) => Controls

export function bearerToken(request: FastifyRequest): string {
  return /^Bearer (.+)$/i.exec(request.headers.authorization ?? '')?.[1] ?? ''
}

/** Clients tell from these texts whether to renew their token, so the words matter. */
export function createTokenCheck(users: Users) {
  return (token: string): User => {
    if (!token) throw new GatewayError(401, 'Not authenticated')
    const found = users.readToken('access', token)
    if (!found) throw new GatewayError(401, 'Could not validate credentials')
    if (found.expired) throw new GatewayError(401, 'Token has expired')
    return found.user
  }
}
