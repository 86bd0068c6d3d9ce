/*
 * Checks where planFromRequest ends a test whose last day is still running, by planning one
 * request at several times.
 */
import { expect, it } from 'vitest'
import { REGISTRY } from '../strategies/registry'
import { planFromRequest } from './planFromRequest'

const NOW = Date.UTC(2026, 5, 10, 12)

it('tests today as far as its bars are complete', () => {
  const body = {
    strategy_id: 's1',
    instrument: 'EUR_USD',
    timeframe: 'H1',
    start_date: '2026-06-01',
    end_date: '2026-06-10',
    initial_capital: 10_000,
  }
  const stored = { ...REGISTRY[0]!.parameters }
  const planAt = (time: number) => planFromRequest(body, stored, time)
  // 12:59 still lies in the bar that began at 12:00.
  expect(planAt(NOW + 59 * 60_000)).toEqual(planAt(NOW))
  expect(planAt(NOW).to).toBe(NOW)
  // A month later end_date is the limit, counted to its midnight.
  expect(planAt(NOW + 30 * 86_400_000).to).toBe(Date.UTC(2026, 5, 11))
})
