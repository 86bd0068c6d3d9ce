/*
 * Checks one full merge of an edit into a stored strategy, comparing the whole result. The stored
 * record mixes fields the editor decides about with others it doesn't know, so one comparison
 * covers both what survives and what disappears.
 */
import { expect, it } from 'vitest'
import type { StrategyRecord } from '@/core/types/strategies'
import { toStrategyUpdate } from './strategyUpdate'

it('keeps what the editor does not know, and nothing that it took away', () => {
  const stored: StrategyRecord = {
    id: 1,
    name: 'Trend',
    strategy_type: 'TREND',
    is_active: true,
    instrument: 'GBP_USD',
    risk_management: { max_risk_per_trade: 5 },
    parameters: {
      timeframes: ['M15'],
      session: { from: '07:00' },
      conditions: [{ type: 'entry', logic: 'close > 1' }],
      trailing_stop: { enabled: true },
      risk_management: { trailing_stop: { enabled: true }, max_daily_loss: 3 },
    },
  }
  const edited = {
    name: 'Trend 2',
    type: 'SWING',
    parameters: {
      entry_conditions: [{ logic: 'close > 2' }],
      risk_management: { stop_method: 'fixed_pips', max_risk_per_trade: 1 },
    },
  }
  // The limit of 3 comes from the stored parameters, the rest from the edit. The same risk is
  // expected twice, so the record's old 5 must give way to 1.
  const risk = { stop_method: 'fixed_pips', max_risk_per_trade: 1, max_daily_loss: 3 }
  expect(toStrategyUpdate(stored, edited)).toEqual({
    id: 1,
    name: 'Trend 2',
    type: 'SWING',
    strategy_type: 'SWING',
    instrument: 'GBP_USD',
    risk_management: risk,
    parameters: {
      timeframes: ['M15'],
      session: { from: '07:00' },
      entry_conditions: [{ logic: 'close > 2' }],
      risk_management: risk,
    },
  })
})
