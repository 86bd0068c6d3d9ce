/*
 * Prepares what the signals sidebar shows: one filtered list out of two sources, a mark for recent
 * signals, strategy names and the choice of symbols. The functions keep no state, and the clock
 * comes from the caller.
 */
import { toChartTime } from '@/core/utils/chartTime'
import { parseAiFamily } from './aiRuntimeFamilies'
import type { DisplaySignal } from './displaySignal'
import { filterSignals, mergeSignals, noSignalFilters } from './filterSignals'
import type { RegistryStrategy } from './registryStrategy'

const SIDEBAR_REALTIME_WINDOW_MS = 30 * 60_000

export interface SidebarFilters {
  /** Empty for all, as `timeframe`. */
  symbol: string
  timeframe: string
  type: string
}

export function sidebarSignals(
  recent: readonly DisplaySignal[],
  fromModels: readonly DisplaySignal[],
  { symbol, timeframe, type }: SidebarFilters,
): DisplaySignal[] {
  // Filters that the sidebar does not have keep their neutral start values.
  const filters = { ...noSignalFilters(), symbol, timeframe, type }
  return filterSignals(mergeSignals(recent, fromModels), filters, [])
}

export function isRealTime({ timestamp }: DisplaySignal, now: Date): boolean {
  const seconds = toChartTime(timestamp)
  // Exactly 30 minutes is already too old, an unreadable time is never real time, and a time in
  // the future passes.
  return seconds !== null && now.getTime() - seconds * 1000 < SIDEBAR_REALTIME_WINDOW_MS
}

export function getStrategyName(strategyId: string, registry: readonly RegistryStrategy[]): string {
  if (!strategyId) return 'AI Signal'
  const { kind, displayName } = parseAiFamily(strategyId)
  // The registry is asked only for ids outside the AI families; an empty name there gives way to
  // the id.
  if (kind !== 'other') return displayName
  return registry.find(({ strategy_id: id }) => id === strategyId)?.name || strategyId
}

/** The pairs on offer, and those that a signal names besides. */
export function symbolChoices(
  offered: readonly string[],
  recent: readonly DisplaySignal[],
): string[] {
  const symbols = [...offered, ...recent.map(({ symbol }) => symbol.trim())]
  // Runs after the signals' symbols are trimmed, so ' EUR_USD ' and 'EUR_USD' become one choice.
  return [...new Set(symbols)].filter((symbol) => symbol && symbol !== 'ALL').sort()
}
