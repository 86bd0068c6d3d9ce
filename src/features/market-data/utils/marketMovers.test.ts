/*
 * Runs raw rows through `toMovers` and then filters both sides with the same bounds.
 */
import { expect, it } from 'vitest'
import { filterMovers, toMovers } from './marketMovers'

it('filters by the size of a move, whichever way it went', () => {
  const rows = ['+0.45%', '+0.60%', '+2.00%'].map((changePercent) => ({ changePercent }))
  const gainers = toMovers(rows, 'gainer')
  const losers = toMovers([{ changePercent: '-0.60%' }, { changePercent: '-0.20%' }], 'loser')
  // The bounds drop 0.45 and 2.00 among the gainers; the loser's -0.60 counts as 0.60.
  const passed = filterMovers({ gainers, losers }, { minChangePercent: 0.5, maxChangePercent: 1 })
  expect(passed.gainers.map(({ changePercent }) => changePercent)).toEqual(['+0.60%'])
  expect(passed.losers.map(({ changePercent }) => changePercent)).toEqual(['-0.60%'])
})
