/*
 * Runs `loadAllStrategies` with real stores and prepared answers of the API clients, then checks
 * both lists and the requests sent. One case has a working registry, the other a registry that
 * fails with 503.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { answerRequests, Failure } from '@/core/services/api/answerRequests.fixture'
import { apiClient, brokerApiClient } from '@/core/services/api/client'
import { strategyServiceClient } from '@/core/services/api/strategyServiceClient'
import { useAuthStore } from '@/features/auth/stores/authStore'
import { useStrategies } from './useStrategies'

beforeEach(() => {
  setActivePinia(createPinia())
  answerRequests(brokerApiClient)
  for (const level of ['info', 'warn', 'error'] as const) {
    vi.spyOn(console, level).mockImplementation(() => {})
  }
})

it.each([
  ['the registry', { strategies: [{ strategy_id: 'macd' }] }, ['macd']],
  ['the whole list when the registry fails', new Failure(503), []],
])('takes the ready strategies from %s', async (_, registry, ready) => {
  // The three records cover the three kinds of owner: the user himself, somebody else, and none.
  // The last counts as the user's own.
  const own = { id: 'mine', user_id: 7 }
  answerRequests(strategyServiceClient, () => registry)
  const sent = answerRequests(apiClient, () => [own, { id: 'foreign', user_id: 8 }, { id: 'free' }])
  // The sign-in comes before the load, because the user id decides whether the last request is
  // sent.
  useAuthStore()._setAuthData('token', '', { id: 7, email: '', first_name: '', last_name: '' })

  const { loadAllStrategies, registryStrategies, userStrategies } = useStrategies()
  await loadAllStrategies()
  expect(registryStrategies.value.map(({ id }) => id)).toEqual(ready)
  expect(userStrategies.value.map(({ id }) => id)).toEqual(['mine', 'free'])
  // The whole list is asked for just when the registry failed.
  const lists = ready.length ? [] : ['/api/v1/strategies']
  expect(sent.map(({ url }) => url)).toEqual([...lists, '/api/v1/strategies/user/7'])
})
