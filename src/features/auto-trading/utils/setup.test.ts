/*
 * Checks which volume tier a pair of thresholds leads to, and that risk settings survive the way
 * through the form and back. The form's limits are tried with one field changed at a time.
 */
import { expect, test } from 'vitest'
import { defaultRiskSettings } from './riskSettings'
import { fromRiskForm, isRiskConfigured, toRiskForm } from './riskForm'
import { closestTier } from './volumeTiers'

test.each([
  [0.8, 0.75, 'low'],
  [0.65, 0.6, 'medium'],
  [0.75, 0.7, 'medium'],
  [0.6, 0.6, 'high'],
  [undefined, undefined, 'medium'],
])('thresholds of %s and %s belong to the tier "%s"', (indicator, strategy, id) => {
  // Spreading false adds nothing, so an undefined threshold leaves its whole entry out.
  const configs = {
    ...(indicator !== undefined && { INDICATOR_SIGNAL: { min_confidence: indicator } }),
    ...(strategy !== undefined && { STRATEGY_SIGNAL: { min_confidence: strategy } }),
  }
  expect(closestTier(configs).id).toBe(id)
})

test('a form that nobody touched sends what was held, gates that were emptied included', () => {
  const held = {
    ...defaultRiskSettings,
    maxRiskPerTrade: '0.5%',
    tradeCooldownMinutesM15: 30,
    maxTradesPerDayM15: 2,
    maxPositionsPerSymbolM15: 1,
  }
  expect({ ...held, ...fromRiskForm(toRiskForm(held)) }).toEqual(held)
  const emptied = {
    ...toRiskForm(held),
    m15TradeCooldownMinutes: '',
    m15MaxTradesPerDay: '',
  } as const
  // The held 30 and 2 survive because the emptied gates never reach the merge.
  expect({ ...held, ...fromRiskForm(emptied) }).toEqual(held)
  expect(isRiskConfigured(toRiskForm(held))).toBe(true)
  expect(isRiskConfigured({ ...toRiskForm(held), maxDailyLoss: '' })).toBe(false)
  expect(isRiskConfigured({ ...toRiskForm(held), maxRiskPerTrade: 20 })).toBe(false)
  // Half a position lies within the range and fails only for not being whole.
  expect(isRiskConfigured({ ...toRiskForm(held), maxOpenPositions: 0.5 })).toBe(false)
})
