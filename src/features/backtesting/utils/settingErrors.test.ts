/*
 * Checks which settings are reported as wrong, by changing a valid set one case at a time and
 * comparing the names of the errors, in order.
 */
import { expect, it } from 'vitest'
import { QUICK_SETTINGS } from './chartBacktestRun'
import { settingErrors } from './settingErrors'

/**
 * The fixed clock makes 2026-03-31 today: a start on that day passes, one on 2026-04-01 doesn't.
 */
const NOW = new Date('2026-03-31T12:00:00Z')
const good = {
  startDate: '2026-01-01',
  endDate: '2026-03-31',
  initialBalance: 10_000,
  ...QUICK_SETTINGS,
}

it.each([
  [{}, []],
  [{ startDate: '2026-03-31', endDate: '2026-05-01' }, []],
  [{ startDate: '2026-04-01', endDate: '2026-05-01' }, ['startDate']],
  [{ endDate: '2025-12-31' }, ['endDate']],
  [{ startDate: '', endDate: '' }, ['startDate', 'endDate']],
  [
    { initialBalance: null, riskPerTrade: -1, maxPositions: 0 },
    ['initialBalance', 'riskPerTrade', 'maxPositions'],
  ],
])('finds what is wrong with %j', (changes, names) => {
  expect(Object.keys(settingErrors({ ...good, ...changes }, NOW))).toEqual(names)
})
