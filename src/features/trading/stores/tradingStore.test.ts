/*
 * Drives the trading store and the brokerage store together, with fixtures answering for both API
 * clients, to show that one refused close doesn't stop the others.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { answerRequests, Failure } from '@/core/services/api/answerRequests.fixture'
import { apiClient, brokerApiClient } from '@/core/services/api/client'
import { beginSession, endSession } from '@/core/session'
import { useBrokerageStore } from '@/features/trading/stores/brokerageStore'
import { useTradingStore } from './tradingStore'

it('closes all positions one after the other, and tells at the end which ones stay', async () => {
  setActivePinia(createPinia())
  beginSession('anna')
  for (const level of ['info', 'error'] as const) {
    vi.spyOn(console, level).mockImplementation(() => {})
  }
  // Reassigned by each close that succeeds, so the next reading of the account shows what is left.
  let positions = ['1', '2', '3'].map((id) => ({ id, instrument: 'EUR_USD', units: 1000 }))
  answerRequests(brokerApiClient, ({ url }) =>
    url.includes('credentials')
      ? { exists: true, account_id: '101' }
      : { success: true, data: { account_id: '101', summary: { balance: 1 }, positions } },
  )
  const closes = answerRequests(apiClient, ({ url }) => {
    const id = url.split('/')[5]
    // Position 2 stays in the list. The reading after the refusal still finds it, so the close
    // counts as refused and the reason reaches the final message.
    if (id === '2') return new Failure(400, 'The market is halted')
    positions = positions.filter((position) => position.id !== id)
    return { orderFillTransaction: { id: '9' } }
  })
  await useBrokerageStore().fetchBrokerAccounts()
  const trading = useTradingStore()
  await expect(trading.closeAllPositions()).rejects.toMatchObject({
    message: '1 of 3 failed. The market is halted',
    outcome: 'refused',
  })
  // The third close was sent although the second had failed.
  expect(closes).toHaveLength(3)
  expect(trading.positions).toMatchObject([{ id: '2' }])
  endSession()
})
