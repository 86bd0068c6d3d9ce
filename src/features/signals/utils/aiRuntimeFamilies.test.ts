/*
 * Pins down how a strategy id is read as family, pair and timeframe, and how filter chips turn
 * into model ids. The chip cases run against the real option table, so a change to its rows or
 * their order shows up here.
 */
import { expect, it } from 'vitest'
import {
  isAiRuntimeStrategyId,
  isTradableSignalDirection,
  matchesAiFamilyFilter,
  parseAiFamily,
} from './aiRuntimeFamilies'
import {
  AI_RUNTIME_STRATEGY_OPTIONS,
  hasAiChipScope,
  matchingAiStrategyIds,
} from './aiRuntimeStrategyOptions'

// In "m15x" a letter follows the timeframe, so none is read. In "ema_rsi_xau_usd" the pair search
// passes over "ema_rsi", as neither half is a listed currency, and stops at "xau_usd".
it.each([
  ['ml_driver_h1_eur_usd_ensemble', 'reversion', 'EUR/USD Reversion · H1'],
  ['ML_MOMENTUM_M15_USD_JPY_ENSEMBLE', 'momentum', 'USD/JPY Momentum · M15'],
  ['eur_usd_h4_momentum', 'momentum', 'EUR/USD Momentum · H4'],
  ['ml_driver_m15x_eur_usd', 'reversion', 'EUR/USD Reversion'],
  ['driver_eur_usd', 'reversion', 'EUR/USD Reversion'],
  ['momentum_breakout', 'momentum', 'Momentum'],
  ['ema_rsi_xau_usd_momentum', 'momentum', 'XAU/USD Momentum'],
  ['ml_xgb', 'other', 'AI'],
  ['', 'other', 'AI'],
])('reads the family of %s', (id, kind, displayName) => {
  expect(parseAiFamily(id)).toMatchObject({ kind, displayName })
})

it('tells which signals a family filter lets through and which can be traded', () => {
  expect(matchesAiFamilyFilter('ml_driver_m5_usd_chf_ensemble', 'driver')).toBe(true)
  expect(matchesAiFamilyFilter('ml_momentum_m5_usd_chf_ensemble', 'driver')).toBe(false)
  // This id is of kind "other": the momentum filter rejects it, while filters that are not known
  // let it through.
  expect(matchesAiFamilyFilter('rsi_simple', 'momentum')).toBe(false)
  for (const filter of ['ALL', '', 'trend']) {
    expect(matchesAiFamilyFilter('rsi_simple', filter)).toBe(true)
  }
  expect([1, -1, 'BUY', 'Sell', ' buy '].every(isTradableSignalDirection)).toBe(true)
  // Only the numbers 1 and -1 count as directions; the text '1' is neither BUY nor SELL.
  expect([0, 'HOLD', 'LONG', '1', '', null].some(isTradableSignalDirection)).toBe(false)
  expect(isAiRuntimeStrategyId('ML_XGB')).toBe(true)
  // Only the "ml_" prefix counts here, although parseAiFamily reads the same id as reversion.
  expect(isAiRuntimeStrategyId('driver_eur_usd')).toBe(false)
})

it('finds the models that the chips stand for', () => {
  expect(AI_RUNTIME_STRATEGY_OPTIONS).toHaveLength(53)
  // 16 on H1, 16 on M15 and 7 on M5 make 39; the 14 momentum models bring the total to 53.
  expect(matchingAiStrategyIds({ family: 'reversion' })).toHaveLength(39)
  expect(matchingAiStrategyIds({ family: 'driver', timeframe: 'h1' })).toHaveLength(16)
  const euro = [
    'ml_driver_h1_eur_usd_ensemble',
    'ml_driver_m15_eur_usd_ensemble',
    'ml_driver_m5_eur_usd_ensemble',
    'ml_momentum_m5_eur_usd_ensemble',
    'ml_momentum_m15_eur_usd_ensemble',
  ]
  // toEqual compares the order too, which is that of the table's rows.
  expect(matchingAiStrategyIds({ symbol: 'EUR_USD' })).toEqual(euro)
  expect(matchingAiStrategyIds({ symbol: 'eur/usd', family: 'ALL' })).toEqual(euro)
  // These chips narrow the list to nothing. The empty result looks the same as with no chips, and
  // only hasAiChipScope tells the two apart.
  for (const filters of [{ timeframe: 'H4' }, { symbol: 'EUR_GBP' }, { family: 'trend' }]) {
    expect(hasAiChipScope(filters)).toBe(true)
    expect(matchingAiStrategyIds(filters)).toEqual([])
  }
  expect(hasAiChipScope({ family: 'all', symbol: null })).toBe(false)
  expect(matchingAiStrategyIds({})).toEqual([])
})
