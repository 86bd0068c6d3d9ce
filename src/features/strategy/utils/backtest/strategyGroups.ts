/*
 * Sorts strategies into the groups that pickers show, sums up their parameters and matches them
 * against a search. A group comes from the owner first, then from a stated category and last from
 * words in the name, with Custom for the rest. The summary and the search read loosely typed
 * fields, so values are checked or turned into text before use.
 */
import type { StrategyIndicator, StrategyRecord } from '@/core/types/strategies'
import { isRecord } from '@/core/utils/records'
import { isReadyMade, strategyOwner } from '@/features/strategy/utils/strategyRecord'

/** In the order in which pickers list them. */
export const STRATEGY_GROUPS = [
  { name: 'AI-Validated', icon: 'auto_awesome' },
  { name: 'User Strategies', icon: 'person' },
  { name: 'Trend Indicators', icon: 'trending_up' },
  { name: 'Momentum Indicators', icon: 'show_chart' },
  { name: 'Volatility Indicators', icon: 'timeline' },
  { name: 'Combo Strategies', icon: 'merge_type' },
  { name: 'Custom', icon: 'settings' },
] as const

/**
 * Derived from the list above, so a group renamed there makes outdated names elsewhere fail type
 * checking.
 */
export type StrategyGroup = (typeof STRATEGY_GROUPS)[number]['name']

/** The tabs of pickers; the first one shows every group. */
export const STRATEGY_FILTERS: readonly { label: string; group?: StrategyGroup }[] = [
  { label: 'All' },
  { label: 'User Strategies', group: 'User Strategies' },
  { label: 'AI-Validated', group: 'AI-Validated' },
  { label: 'Trend', group: 'Trend Indicators' },
  { label: 'Momentum', group: 'Momentum Indicators' },
  { label: 'Volatility', group: 'Volatility Indicators' },
  { label: 'Combinations', group: 'Combo Strategies' },
]

/**
 * Keys have to be lower case, because the category is lowered before the lookup.
 */
const BY_CATEGORY: Record<string, StrategyGroup> = {
  user: 'User Strategies',
  trend: 'Trend Indicators',
  momentum: 'Momentum Indicators',
  volatility: 'Volatility Indicators',
  volume: 'Volatility Indicators',
  combined: 'Combo Strategies',
  combo: 'Combo Strategies',
}

/**
 * These patterns match anywhere in a name, not just whole words, so short entries catch a lot.
 * Their order decides mixed names: "bollinger_rsi" matches momentum before volatility is tried.
 */
const TREND =
  /macd|ema|sma|moving_average|adx|aroon|dpo|psar|supertrend|ichimoku|trima|kama|mama|vwma|zlma|vwap|hilo/
const MOMENTUM = /rsi|stochastic|williams|willr|cci|roc|momentum|apo|ppo|cmo|trix/
const VOLATILITY = /bbands|bollinger|atr|ui|donchian|kc|keltner|thermo|wcp|zscore/

export function categoryOf(strategy: StrategyRecord): string {
  // The strategy's own category wins over the one in its parameters. Anything but a text gives an
  // empty one, so callers can lower it without a check.
  const category = strategy.category ?? strategy.parameters?.category
  return typeof category === 'string' ? category : ''
}

export function getStrategyCategory(strategy: StrategyRecord): StrategyGroup {
  // Ownership goes before the category: a user's strategy stays in the user group even if its
  // category is "trend". Ready-made ones go on to the tests below.
  if (!isReadyMade(strategy) && strategyOwner(strategy)) return 'User Strategies'
  const category = BY_CATEGORY[categoryOf(strategy).toLowerCase()]
  if (category) return category
  const name = strategy.name ?? ''
  const lower = name.toLowerCase()
  if (name.includes('combo')) return 'Combo Strategies'
  // "_ai" counts in any name. A bare "ai" may just be part of "main", so names with that word are
  // left out of the looser test.
  if (name.includes('_ai') || (lower.includes('ai') && !lower.includes('main'))) {
    return 'AI-Validated'
  }
  if (TREND.test(lower)) return 'Trend Indicators'
  if (MOMENTUM.test(lower)) return 'Momentum Indicators'
  return VOLATILITY.test(lower) ? 'Volatility Indicators' : 'Custom'
}

/** What a strategy computes, in a few characters: "RSI • Period: 14". Empty when it doesn't say. */
export function getStrategyParameters(strategy: StrategyRecord): string {
  const { indicators, ...parameters } = strategy.parameters ?? {}
  const first: Partial<StrategyIndicator> = (Array.isArray(indicators) && indicators[0]) || {}
  // Without a parameters record on the first indicator this is false, and neither that indicator's
  // name nor its period is shown.
  const ofFirst = isRecord(first.parameters) && first.parameters
  const parts = [
    ofFirst && (textOf(first.name) || textOf(first.type)),
    labelled('Period: ', parameters.period),
    pairOf(parameters.fast_period, parameters.slow_period),
    pairOf(parameters.oversold_level, parameters.overbought_level),
    ofFirst && labelled('Period: ', ofFirst.period),
  ].filter(Boolean)
  // Parts that came out empty or false are gone by now. If none is left, the plain indicator name
  // is used, so "macd" gives "MACD".
  return parts.join(' • ') || textOf(strategy.indicator ?? parameters.indicator).toUpperCase()
}

/** Empty for what isn't set, 0 included. */
const textOf = (value: unknown) =>
  (typeof value === 'string' || typeof value === 'number') && value ? String(value) : ''
/**
 * An empty value gives an empty result, so a label never stands alone.
 */
const labelled = (label: string, value: unknown) => textOf(value) && label + textOf(value)
/**
 * Both sides are needed: 12 and 26 give "12/26", while 12 alone gives nothing.
 */
const pairOf = (one: unknown, other: unknown) =>
  textOf(one) && textOf(other) && `${textOf(one)}/${textOf(other)}`

/** Whether a search text is found in what a strategy says of itself. */
export function matchesSearch(strategy: StrategyRecord, query: string): boolean {
  const { name, description, instruments = [], timeframes = [] } = strategy
  // categoryOf returns a text in every case, so an empty query matches each strategy, even one
  // with no name.
  const texts = [name, description, categoryOf(strategy), ...instruments, ...timeframes]
  return texts.some((text) => text?.toLowerCase().includes(query.toLowerCase()))
}
