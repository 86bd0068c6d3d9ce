/*
 * Checks both ends of creating a strategy: the body made from a draft, and the reading of the
 * reply. The body cases call the mapping directly and compare just the members they list. The
 * reply case goes through the service, with a local variable standing in for what the gateway
 * answers.
 */
import { expect, it, vi } from 'vitest'
import { answerRequests } from './answerRequests.fixture'
import { apiClient } from './client'
import { strategiesService } from './strategies'
import { toStrategyBody } from './strategyBody'

it.each([
  [
    'an editor',
    { name: 'Trend', type: 'trend', parameters: { min_agree: 2 } },
    {
      strategy_type: 'trend',
      is_active: true,
      instrument: 'EUR_USD',
      timeframes: ['H1'],
      parameters: { min_agree: 2, instrument: 'EUR_USD', instruments: ['EUR_USD'] },
    },
  ],
  [
    'a list of pairs',
    { instruments: ['GBP_USD', 'USD_JPY'], isActive: false },
    {
      strategy_type: 'manual',
      is_active: false,
      instrument: 'GBP_USD',
      parameters: { instruments: ['GBP_USD', 'USD_JPY'] },
    },
  ],
  [
    'an assistant',
    { strategySource: 'ai_generated', instrument: 'A_B', parameters: { instrument: 'C_D' } },
    { strategy_type: 'ai_generated', instrument: 'A_B', parameters: { instrument: 'C_D' } },
  ],
  ['an empty list', { instruments: [] }, { instrument: 'EUR_USD', instruments: [] }],
])('saves the draft of %s', (_, draft, body) => {
  expect(toStrategyBody(draft)).toMatchObject(body)
})

it('knows a saved strategy from a refusal with status 200', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  let reply: unknown
  answerRequests(apiClient, () => reply)
  // The loop assigns the outer variable that the answering function reads, so one setup serves the
  // wrapped and the bare form.
  for (reply of [{ status: 'success', data: { id: 1 } }, { id: 1 }]) {
    expect(await strategiesService.createStrategy({})).toEqual({ id: 1 })
  }
  // The data alone would pass as a strategy, but the status is judged first. With no reason given,
  // the fallback message is thrown.
  reply = { status: 'error', data: { id: 1 } }
  await expect(strategiesService.createStrategy({})).rejects.toThrow('Invalid response format')
})
