/*
 * Pins down the order of the grouping rules and the short parameter summary.
 */
import { expect, it } from 'vitest'
import { getStrategyCategory, getStrategyParameters } from './strategyGroups'

// Several rows hold two signs at once to show which wins: combo_ema_ai goes by "combo" before
// "_ai", and macd_ai by "_ai" before "macd". In "Main AI RSI" the word "main" switches the looser
// "ai" test off.
it.each([
  [{ name: 'RSI', userId: 'u1' }, 'User Strategies'],
  [{ name: 'RSI', userId: 'system', category: 'Trend' }, 'Trend Indicators'],
  [{ name: 'x', parameters: { category: 'volume' } }, 'Volatility Indicators'],
  [{ name: 'combo_ema_ai' }, 'Combo Strategies'],
  [{ name: 'macd_ai' }, 'AI-Validated'],
  [{ name: 'Main AI RSI' }, 'Momentum Indicators'],
  [{ name: 'Golden Cross' }, 'Custom'],
  [{}, 'Custom'],
])('puts %j among %s', (strategy, group) => {
  expect(getStrategyCategory(strategy)).toBe(group)
})

// The last row shows that a period of 0 counts as unset, so the indicator's name steps in.
it.each([
  [{ indicators: [{ name: 'RSI', parameters: { period: 14 } }] }, 'RSI • Period: 14'],
  [{ period: 20, fast_period: 12, slow_period: 26 }, 'Period: 20 • 12/26'],
  [{ overbought_level: 70, oversold_level: 30 }, '30/70'],
  [{ indicator: 'macd', period: 0 }, 'MACD'],
])('sums up %j', (parameters, text) => {
  expect(getStrategyParameters({ parameters })).toBe(text)
})
