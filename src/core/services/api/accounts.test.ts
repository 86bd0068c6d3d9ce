/*
 * Checks that account readings under way at the same time share one request, and that closing a
 * trade makes the next reading go out anew.
 */
import { expect, it } from 'vitest'
import { accountsService } from './accounts'
import { answerRequests } from './answerRequests.fixture'
import { apiClient, brokerApiClient } from './client'
import { tradingService } from './trading'

// `balance` grows by one per request, so equal figures mean a shared reply.
it('reads an account once for all who ask, and anew after an order', async () => {
  answerRequests(apiClient, () => ({}))
  let balance = 0
  const readings = answerRequests(brokerApiClient, () => ({ summary: { balance: ++balance } }))
  const read = async () => (await accountsService.getAccountData('oanda_1')).data?.summary.balance
  const before = [read(), read()]
  await tradingService.closeTrade('oanda_1', '7')
  expect(await Promise.all([...before, read()])).toEqual([1, 1, 2])
  expect(readings).toHaveLength(2)
})
