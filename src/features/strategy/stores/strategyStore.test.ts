/*
 * Runs the store against a played backend: both API clients are answered from `answers`, keyed by
 * method and URL, and otherwise from the `stored` list. A test changes these two before or during
 * a request to play refusals, lost answers and late lists, then looks at what the store shows.
 * Each test starts with a new Pinia, a session for 'anna' and one stored strategy, so none depends
 * on another. The cases cover merging lists, changing sessions, deleting, saving and switching.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import {
  answerRequests,
  Failure,
  type SentRequest,
} from '@/core/services/api/answerRequests.fixture'
import { apiClient } from '@/core/services/api/client'
import { strategyServiceClient } from '@/core/services/api/strategyServiceClient'
import { beginSession, endSession } from '@/core/session'
import type { StrategyRecord } from '@/core/types/strategies'
import { useStrategyStore } from './strategyStore'

const LIST = 'GET /api/v1/strategies/user/anna'
const success = (data: unknown) => ({ status: 'success', data })
/**
 * Stands for a request whose answer got lost: the store can't tell from it whether the change took
 * place.
 */
const silence = () => new Failure(504)

describe('strategy store', () => {
  let stored: StrategyRecord[]
  let answers: Record<string, (request: SentRequest) => unknown>
  let sent: SentRequest[]

  beforeEach(() => {
    setActivePinia(createPinia())
    beginSession('anna')
    // Time is faked but moves on by itself to the next timer, so code that waits on a timer
    // finishes without a real delay.
    vi.useFakeTimers().setTimerTickMode('nextTimerAsync')
    for (const level of ['info', 'warn', 'error'] as const) {
      vi.spyOn(console, level).mockImplementation(() => {})
    }
    stored = [{ id: 1, name: 'Trend', user_id: 'anna', is_active: false }]
    answers = {}
    const answer = (request: SentRequest) => {
      const route = `${request.method} ${request.url}`
      // A handler of the test goes first. One that returns null or undefined falls through to the
      // default, so an unreadable reply has to be wrapped, as in { status: 'success', data: null
      // }.
      return answers[route]?.(request) ?? (route === LIST ? success([...stored]) : success({}))
    }
    sent = answerRequests(apiClient, answer)
    answerRequests(strategyServiceClient, answer)
    // Vitest runs a function returned from beforeEach as the cleanup after each test.
    return () => {
      endSession()
      vi.useRealTimers()
    }
  })

  /** A reading whose first answer comes when `reply` is called. */
  async function askForLateList() {
    let reply: ((list: unknown) => void) | undefined
    answers[LIST] = () => {
      // The handler removes itself, so only the first reading hangs; a repeated one gets the
      // default list at once.
      delete answers[LIST]
      return new Promise((resolve) => (reply = resolve))
    }
    const late = useStrategyStore().fetchUserStrategies('anna')
    // `reply` is set only when the request arrives, so the helper must wait for that before
    // handing it out.
    await vi.waitUntil(() => reply)
    return { late, reply: reply! }
  }

  const names = () => useStrategyStore().allStrategies.map(({ name }) => name)

  it('lists every strategy once, whatever list it came in', async () => {
    const store = useStrategyStore()
    const registry = [{ strategy_id: 'macd', name: 'MACD' }, { name: 'without an id' }]
    answers['GET /api/v1/strategies?status=active'] = () => ({ strategies: registry })
    answers['GET /api/v1/strategies'] = () => [...stored, { strategy_id: 'macd', name: 'MACD' }]
    await store.fetchAllStrategies()
    await store.fetchRegistryStrategies()
    await store.fetchAllStrategies()
    await store.fetchUserStrategies('anna')
    await store.fetchUserStrategies('anna')
    // The registry entry without an id is dropped, and 'macd' and 'Trend' stay single after
    // repeated readings. Sorting leaves the order out of the test.
    expect(names().sort()).toEqual(['MACD', 'Trend'])
    expect(store.strategyById('macd')).toMatchObject({ isRegistry: true, userId: 'system' })
  })

  it('keeps its list when a reply cannot be read', async () => {
    const store = useStrategyStore()
    await store.fetchUserStrategies('anna')
    answers[LIST] = () => ({ status: 'success', data: null })
    await store.fetchUserStrategies('anna')
    expect(names()).toEqual(['Trend'])
    expect(store.status.strategies).toBe('error')
    expect(store.error.strategies).toMatch('Invalid response')
  })

  it('shows nothing of one user to the next', async () => {
    const store = useStrategyStore()
    await store.fetchUserStrategies('anna')
    const { late, reply } = await askForLateList()
    endSession()
    beginSession('ben')
    expect(names()).toEqual([])
    // Anna's list arrives in Ben's session and must not fill his library.
    reply(success(stored))
    await late
    expect(names()).toEqual([])
  })

  it('lets go of what was deleted elsewhere', async () => {
    const store = useStrategyStore()
    await store.fetchUserStrategies('anna')
    answers['DELETE /api/v1/strategies/1'] = () => new Failure(404)
    await store.deleteStrategy(1)
    expect(names()).toEqual([])
  })

  it('does not bring back what was deleted while a list was on its way', async () => {
    const store = useStrategyStore()
    await store.fetchUserStrategies('anna')
    const { late, reply } = await askForLateList()
    await store.deleteStrategy(1)
    reply(success(stored))
    // The late reply still holds the deleted strategy, because `stored` is replaced here and not
    // emptied in place. The store has to drop that reply and read again, which now yields the
    // empty list.
    stored = []
    await late
    expect(names()).toEqual([])
  })

  describe('saving', () => {
    const CREATE = 'POST /api/v1/strategies'
    const bodies = () => sent.filter(({ method }) => method === 'POST').map(({ body }) => body)

    it('saves once, under a name of its own', async () => {
      const store = useStrategyStore()
      await store.fetchUserStrategies('anna')
      answers[CREATE] = ({ body }) => ({ ...(body as object), strategy_id: 'new' })
      const save = () => store.createStrategy({ name: 'trend', parameters: {} })
      // Both saves start before either ends: the first goes through, the second is turned away as
      // busy without a request. 'trend' collides with the stored 'Trend' despite the case and
      // becomes 'trend (1)'.
      const [first, second] = await Promise.allSettled([save(), save()])
      expect(first).toMatchObject({ value: { strategy_id: 'new', name: 'trend (1)' } })
      expect(second).toMatchObject({ reason: { outcome: 'busy' } })
      expect(bodies()).toHaveLength(1)
    })

    it('knows a strategy as saved although its answer was lost', async () => {
      const store = useStrategyStore()
      answers[CREATE] = ({ body }) => {
        // The backend saves the strategy but its answer is lost, so the store can learn the id 2
        // only by reading the list again.
        stored.push({ ...(body as object), id: 2 })
        return silence()
      }
      expect(await store.createStrategy({ name: 'New' })).toMatchObject({ id: 2, name: 'New' })
    })

    it('takes no older namesake for the one whose answer was lost', async () => {
      // The list can't be read before the save, only after it. The old 'Trend' then turns up as if
      // new, and since nothing was known before, the outcome has to stay unknown.
      answers[LIST] = silence
      answers[CREATE] = () => {
        answers[LIST] = () => success(stored)
        return silence()
      }
      const saving = useStrategyStore().createStrategy({ name: 'Trend' })
      await expect(saving).rejects.toMatchObject({ outcome: 'unknown' })
    })

    it.each([
      ['refused', new Failure(422, 'A rule is broken'), 'A rule is broken'],
      ['refused', silence(), 'nothing was changed'],
      ['unknown', silence(), 'may have been saved'],
    ])('is %s after %o', async (outcome, answer, text) => {
      answers[CREATE] = () => answer
      // The last two rows get the same silence. With a readable list the missing strategy proves
      // that nothing was saved; without one the outcome stays open.
      if (outcome === 'unknown') answers[LIST] = silence
      const saving = useStrategyStore().createStrategy({ name: 'New' })
      await expect(saving).rejects.toMatchObject({
        outcome,
        message: expect.stringContaining(text) as string,
      })
    })
  })

  it.each([
    ['on', success({ id: 1 }), true],
    ['on although no answer came', silence(), true],
    ['refused', new Failure(409, 'Not now'), false],
  ])('shows a switched strategy as it is: %s', async (_, answer, isActive) => {
    const store = useStrategyStore()
    stored = [{ strategy_id: 'x', is_active: false }]
    await store.fetchUserStrategies('anna')
    answers['PUT /api/v1/strategies/x/activate'] = () => {
      // The stored state changes before the answer goes out, so in the second row the strategy is
      // on although the request seems to fail.
      stored = [{ strategy_id: 'x', is_active: isActive }]
      return answer
    }
    // The refused row rejects here; what counts is the state shown afterwards.
    await store.activateStrategy('x').catch(() => undefined)
    expect(store.activeStrategies).toHaveLength(isActive ? 1 : 0)
  })
})
