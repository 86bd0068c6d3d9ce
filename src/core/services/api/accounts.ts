import type { AccountData, BrokerAccount } from '@/core/types/accounts'
import { isRecord } from '@/core/utils/records'
import { SharedRequests } from '@/core/utils/sharedRequests'
import { brokerGateway, route, type Gateway } from './gateway'

export interface AccountListReply {
  success: boolean
  accounts: BrokerAccount[]
  total?: number
  message?: string
}

export interface AccountDataReply {
  success: boolean
  data: AccountData | null
  error?: string
}

const READING_TIMEOUT_MS = 25_000
/** From then on figures that stand still are called old, though the answer may yet come. */
export const ACCOUNT_SILENCE_MS = 10_000
const accountReadings = new SharedRequests<AccountData | AccountDataReply>()

/**
 * The account data as the gateway sends it: bare or in an envelope. The sidebar, the pages and the
 * feed all ask for it, and share one reading at a time.
 */
export async function requestAccountData(
  gateway: Gateway,
  accountId: string,
  timeout = READING_TIMEOUT_MS,
): Promise<AccountData | AccountDataReply> {
  const path = route`/api/v1/user/accounts/${accountId}/data`
  return accountReadings.get(path, () => gateway.get(path, undefined, { timeout, isUrgent: true }))
}

/** What changes accounts calls this when it ends, however it ended: the next reading starts anew. */
export async function changingAccount<T>(change: Promise<T>): Promise<T> {
  try {
    return await change
  } finally {
    accountReadings.startAnew()
  }
}

export const accountsService = {
  async getUserAccounts(): Promise<AccountListReply> {
    return brokerGateway.get('/api/v1/user/accounts')
  },

  async getAccountData(accountId: string, timeout?: number): Promise<AccountDataReply> {
    const reply = await requestAccountData(brokerGateway, accountId, timeout)
    const isEnvelope = isRecord(reply) && 'success' in reply && 'data' in reply
    console.log('📦 Account data response:', {
      hasSuccess: isRecord(reply) && 'success' in reply,
      hasData: isRecord(reply) && 'data' in reply,
      keys: isRecord(reply) ? Object.keys(reply) : [],
      type: typeof reply,
    })
    return isEnvelope ? (reply as AccountDataReply) : { success: true, data: reply as AccountData }
  },

  /** The data of the user's first account. */
  async getAllAccountData(): Promise<AccountData> {
    const { success, accounts } = await accountsService.getUserAccounts()
    const first = success ? accounts?.[0] : undefined
    if (!first) throw new Error('No accounts found')
    const reply = await accountsService.getAccountData(first.id)
    // Without this, a refused reading would show as an empty account.
    if (!reply.success || !reply.data) throw new Error(reply.error || 'Failed to load account data')
    return reply.data
  },

  async getAccountSummary(accountId: string): Promise<unknown> {
    return brokerGateway.get(route`/api/v1/user/accounts/${accountId}/summary`)
  },

  async getAccountBalance(): Promise<{ balance?: number; currency?: string }> {
    return brokerGateway.get('/api/v1/accounts/balance')
  },

  async getAccountEquity(): Promise<{ equity?: number; unrealized_pnl?: number }> {
    return brokerGateway.get('/api/v1/accounts/equity')
  },

  async getAccountMargin(): Promise<{
    margin?: unknown
    margin_used?: number
    margin_available?: number
  }> {
    return brokerGateway.get('/api/v1/accounts/margin')
  },

  async getBalance(): Promise<number | undefined> {
    return (await accountsService.getAccountBalance()).balance
  },

  async getEquity(): Promise<number | undefined> {
    return (await accountsService.getAccountEquity()).equity
  },

  async getMargin(): Promise<unknown> {
    return (await accountsService.getAccountMargin()).margin
  },

  async getPositions(): Promise<unknown> {
    return brokerGateway.get('/api/v1/accounts/positions')
  },

  async getSummary(): Promise<unknown> {
    return brokerGateway.get('/api/v1/accounts/summary')
  },
}
