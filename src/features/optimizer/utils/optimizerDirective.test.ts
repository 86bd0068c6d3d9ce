/*
 * Checks how indicator labels become codes, and how a creation request changes once the user picks
 * a strategy type and indicators or turns optimizing off.
 */
import { expect, it } from 'vitest'
import { createDirective, normalizePreferredIndicator } from './optimizerDirective'

/**
 * Both "auto" and the absent indicators matter: they leave the category out and the indicator
 * policy open.
 */
const choice = { symbol: 'EUR_USD', timeframe: 'H1', strategyType: 'auto', riskLevel: 'medium' }

it.each([
  ['Bollinger Bands', 'bbands'],
  [' Williams %R ', 'willr'],
  ['EMA', 'ema'],
  ['Heikin  Ashi', 'heikin_ashi'],
])('sends %s as %s', (label, code) => {
  // "Williams %R" loses its spaces and percent sign before the lookup.
  expect(normalizePreferredIndicator(label)).toBe(code)
})

it('leaves the choice to the optimizer unless the user has made one', () => {
  expect(createDirective(choice)).toMatchObject({
    indicator_policy: 'allow_iss_additions',
    constraints: { max_iterations: 15 },
    creation_only: false,
  })
  const chosen = createDirective({
    ...choice,
    strategyType: 'trend_following',
    preferredIndicators: ['Parabolic SAR', 'EMA'],
    autoOptimize: false,
  })
  expect(chosen).toMatchObject({
    strategy_category: 'trend',
    indicator_policy: 'fixed',
    preferred_indicators: ['psar', 'ema'],
    constraints: { max_iterations: 0 },
    creation_only: true,
  })
})
