/*
 * Checks the recent lists against `localStorage` itself, with a session begun before each test.
 * `recentIds` calls the composable anew, so it compares what was stored, not what an earlier
 * instance remembers.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { beginSession, endSession } from '@/core/session'
import { useRecentStrategies } from './useRecentStrategies'

beforeEach(() => {
  localStorage.clear()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  beginSession('anna')
  // Vitest runs a function returned here as the cleanup after the test.
  return endSession
})

const recentIds = () => useRecentStrategies().recentlyRunStrategies.value.map(({ id }) => id)

it('keeps the last five strategies, each once, for the next visit', () => {
  const { addRecentlyRun } = useRecentStrategies()
  // The second 1 moves to the front, '' is refused, and 6 pushes out 2.
  for (const id of [1, 2, 3, 1, 4, '', 5, 6]) addRecentlyRun({ id })
  expect(recentIds()).toEqual([6, 5, 4, 1, 3])
  expect(useRecentStrategies().recentlySelectedStrategies.value).toEqual([])
})

it('reads lists from before, and none that another user left', () => {
  localStorage.setItem('recentlyRunStrategies', '[{"id":7}]')
  expect(recentIds()).toEqual([7])
  endSession()
  beginSession('ben')
  expect(recentIds()).toEqual([])
})

it.each(['{"id":7}', 'not JSON'])('takes the stored value %s for no list', (text) => {
  localStorage.setItem('recentlyRunStrategies', text)
  expect(recentIds()).toEqual([])
})
