/*
 * Gives the strategy routes a client of their own with a limit of 60 seconds, plus a health query.
 * Requests get the bearer token on the way out, and failures are converted, logged and passed on.
 */
import type { AxiosInstance } from 'axios'
import { API_BASE_URL } from '@/core/config'
import type { HealthReply } from '@/core/types/health'
import { addBearerToken, createClient, toRequestError } from './client'
import { createGateway } from './gateway'
import { createStrategyRoutes } from './strategyRoutes'

/** For runs that a screen waits for: a failure reaches it at once, whatever its reason. */
export function createStrategyServiceClient(): AxiosInstance {
  const client = createClient(API_BASE_URL, 60_000)
  client.interceptors.request.use((request) => addBearerToken(request))
  // The error must be rejected again: a plain return would hand it to the caller as a successful
  // reply.
  client.interceptors.response.use(undefined, (cause) => {
    const error = toRequestError(cause)
    const { url = '' } = (error.request ?? {}) as { url?: string }
    console.error(`❌ Strategy Service API Error: ${error.status} ${url}`, error.data)
    return Promise.reject(error)
  })
  return client
}

export const strategyServiceClient = createStrategyServiceClient()

const gateway = createGateway(strategyServiceClient)
const routes = createStrategyRoutes(gateway)

export const strategyServiceApi = {
  ...routes,

  async getHealth(): Promise<HealthReply> {
    return gateway.get('/health')
  },

  // Stands after the spread and so replaces the shared method. The default applies when no query
  // is given; an empty object asks without the status filter.
  async getStrategies(query: object = { status: 'active' }): Promise<unknown> {
    return routes.getStrategies(query)
  },
}

export default strategyServiceApi
