/*
 * Sends the orders and trade changes of an account and steers the automatic trading sessions, next
 * to queries for their state and history. Requests that start, stop or change trading share one
 * set of options, while queries go without it. Order and trade changes also pass through
 * changingAccount, so a new method of that kind needs both. Most replies are returned unread.
 */
import type { OpenTrade } from '@/core/types/accounts'
import type { OrderReply, OrderRequest } from '@/core/types/orders'
import { extractAccountNumber } from '@/core/utils/brokerAccountId'
import { changingAccount, requestAccountData } from './accounts'
import { gateway, route, type Gateway } from './gateway'

const BASE = '/api/v1/auto-trading'
/** Until the answer comes or is given up, the next order waits, or the stop of a session. */
const MOVES_MONEY = { avoidsResending: true, timeout: 20_000 }

export interface SessionStartRequest {
  account_id: string
  /** "default" for all strategies. */
  strategy_id: string
  /** None for all styles. */
  trade_types: string[] | null
  /** None for all pairs. */
  symbols?: string[] | null
  risk_settings: object
  session_name?: string
  user_id: string
  signal_configs?: object
  preset_id?: string
  preset_config?: object
}

/**
 * The index signature lets further filters through to the query without a change here.
 */
export interface TradeHistoryQuery {
  session_id?: string
  limit?: number
  [field: string]: unknown
}

/**
 * Null, undefined and an empty string all give an empty object, so the request carries no
 * `session_id` member at all rather than an empty one.
 */
const withSession = (sessionId?: string | null) => (sessionId ? { session_id: sessionId } : {})

/** The broker names its own account number where the gateway names the account by id. */
export async function requestOpenTrades(
  gateway: Gateway,
  accountId: string,
  limit: number,
  timeout?: number,
): Promise<OpenTrade[]> {
  const number = extractAccountNumber(accountId)
  return gateway.get(
    route`/api/v1/brokers/oanda/accounts/${number}/open-trades`,
    { limit },
    { timeout },
  )
}

export const tradingService = {
  async startSession(config: SessionStartRequest): Promise<unknown> {
    return gateway.post(`${BASE}/start`, config, MOVES_MONEY)
  },

  async stopSession(sessionId?: string | null): Promise<unknown> {
    // Without a session id the body is an empty object, and the choice of session is left to the
    // gateway.
    return gateway.post(`${BASE}/stop`, withSession(sessionId), MOVES_MONEY)
  },

  async pauseSession(sessionId?: string | null): Promise<unknown> {
    return gateway.post(`${BASE}/pause`, withSession(sessionId), MOVES_MONEY)
  },

  async resumeSession(sessionId?: string | null): Promise<unknown> {
    return gateway.post(`${BASE}/resume`, withSession(sessionId), MOVES_MONEY)
  },

  async getSessions(): Promise<unknown> {
    return gateway.get(`${BASE}/sessions`)
  },

  async getStatus(sessionId?: string | null): Promise<unknown> {
    return gateway.get(`${BASE}/status`, withSession(sessionId))
  },

  async getConfig(): Promise<unknown> {
    return gateway.get(`${BASE}/config`)
  },

  async updateConfig(config: object): Promise<unknown> {
    return gateway.put(`${BASE}/config`, config)
  },

  async getAutoTradingStats(): Promise<unknown> {
    return gateway.get(`${BASE}/stats`)
  },

  async getTrades(query?: TradeHistoryQuery): Promise<unknown> {
    return gateway.get(`${BASE}/history`, query)
  },

  async getPerformance(period = 'all'): Promise<unknown> {
    // The default applies to undefined alone; an empty string would be sent as it is.
    return gateway.get(`${BASE}/performance`, { period })
  },

  async getAiAccountSummary(sessionId?: string | null): Promise<unknown> {
    return gateway.get(`${BASE}/ai-account/summary`, withSession(sessionId))
  },

  async getTradeReport(accountId: string, days = 7): Promise<unknown> {
    return gateway.get(`${BASE}/trade-report`, { account_id: accountId, days })
  },

  async getPairings(accountId: string, limit = 100): Promise<unknown> {
    return gateway.get(route`/api/v1/user/accounts/${accountId}/pairings`, { limit })
  },

  /** The whole account data, with its positions. */
  async getPositions(accountId: string): Promise<unknown> {
    return requestAccountData(gateway, accountId)
  },

  /** The whole account data, with its instruments. */
  async getInstruments(accountId: string): Promise<unknown> {
    return requestAccountData(gateway, accountId)
  },

  async getOrders(accountId: string): Promise<OpenTrade[]> {
    // Returns open trades, at most 50 by the limit sent, and not the orders that still wait for
    // their price. Those come with the account data.
    return requestOpenTrades(gateway, accountId, 50)
  },

  async createOrder(accountId: string, order: OrderRequest): Promise<OrderReply> {
    const path = route`/api/v1/user/accounts/${accountId}/orders`
    // The request is handed over while still under way, not its result, so changingAccount is
    // involved before the outcome is known. The caller gets the reply from that wrapper.
    return changingAccount(gateway.post(path, order, MOVES_MONEY))
  },

  // The gateway finds the account by the order or trade.
  async cancelOrder(_accountId: string, orderId: string): Promise<OrderReply> {
    const path = route`/api/v1/trading/orders/${orderId}`
    // The undefined holds the second place, so that the options arrive as the third argument.
    // Moved up, they would no longer be taken as options.
    return changingAccount(gateway.delete(path, undefined, MOVES_MONEY))
  },

  async closeTrade(_accountId: string, tradeId: string): Promise<OrderReply> {
    const path = route`/api/v1/trading/positions/${tradeId}/close`
    // The trade id in the path says what to close; the empty object fills the place of the body
    // ahead of the options.
    return changingAccount(gateway.post(path, {}, MOVES_MONEY))
  },

  async modifyTrade(_accountId: string, tradeId: string, updates: object): Promise<OrderReply> {
    const path = route`/api/v1/trading/trades/${tradeId}`
    // The updates are sent unchanged, so null and a missing member stay distinct: `stop_loss:
    // null` removes the stop.
    return changingAccount(gateway.put(path, updates, MOVES_MONEY))
  },
}
