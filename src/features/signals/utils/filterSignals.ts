import { pairLetters } from '@/core/utils/pairs'
import { isAiRuntimeStrategyId, matchesAiFamilyFilter } from './aiRuntimeFamilies'
import { matchingAiStrategyIds } from './aiRuntimeStrategyOptions'
import { newestFirst, type DisplaySignal } from './displaySignal'

/** "ALL" narrows nothing. */
export interface SignalFilters {
  timeframe: string
  type: string
  symbol: string
  /** Percent. */
  minConfidence: number
  family: string
}

/** The timeframes that signals are made on. */
export const SIGNAL_TIMEFRAMES = ['M5', 'M15', 'H1', 'H4', 'D1'] as const

export const noSignalFilters = (): SignalFilters => ({
  timeframe: 'ALL',
  type: 'ALL',
  symbol: 'ALL',
  minConfidence: 0,
  family: 'ALL',
})

export const isAiSignal = (signal: DisplaySignal) => isAiRuntimeStrategyId(signal.strategy_id)

/** A HOLD asks for no trade; no list shows one. */
export const isTradableSignal = ({ type }: DisplaySignal) => type !== 'HOLD'

const isOpen = (filter: string) => !filter || filter === 'ALL'

/** What passes the filters and the chosen strategies, newest first. */
export function filterSignals(
  signals: readonly DisplaySignal[],
  filters: SignalFilters,
  selectedStrategies: readonly string[],
): DisplaySignal[] {
  const { family, symbol, timeframe, type, minConfidence } = filters
  const candidates = signals.filter(
    (signal) =>
      isTradableSignal(signal) &&
      matchesAiFamilyFilter(signal.strategy_id, family) &&
      (isOpen(timeframe) || signal.timeframe.toUpperCase() === timeframe.toUpperCase()) &&
      (isOpen(type) || signal.type === type) &&
      signal.confidence >= minConfidence &&
      (isOpen(symbol) || pairLetters(signal.symbol) === pairLetters(symbol)),
  )
  const chosen = strategiesToAskFor(candidates, filters, selectedStrategies)
  return candidates
    .filter(({ strategy_id: id }) => chosen.size === 0 || chosen.has(id.toLowerCase()))
    .sort(newestFirst)
}

/**
 * The models that a chip has chosen by itself must not hide the registry's signals of that pair
 * when no model has one. What the user has ticked by hand always counts.
 */
function strategiesToAskFor(
  candidates: readonly DisplaySignal[],
  filters: SignalFilters,
  selectedStrategies: readonly string[],
): Set<string> {
  const fromChips = new Set(matchingAiStrategyIds(filters))
  const models = selectedStrategies.filter(isAiRuntimeStrategyId)
  const isFromChips = models.length === fromChips.size && models.every((id) => fromChips.has(id))
  const ids =
    isFromChips && !candidates.some(isAiSignal)
      ? selectedStrategies.filter((id) => !isAiRuntimeStrategyId(id))
      : selectedStrategies
  return new Set(ids.map((id) => id.toLowerCase()))
}

/** Each signal once: a later record of the same id takes the place of the earlier one. */
export function mergeSignals(...feeds: (readonly DisplaySignal[])[]): DisplaySignal[] {
  const byId = new Map(feeds.flat().map((signal) => [signal.id, signal]))
  return [...byId.values()].filter(isTradableSignal)
}

/** Percent with one decimal; 0 without signals. */
export function averageConfidenceOf(signals: readonly DisplaySignal[]): number {
  if (signals.length === 0) return 0
  const sum = signals.reduce((total, { confidence }) => total + confidence, 0)
  return Math.round((sum / signals.length) * 10) / 10
}
