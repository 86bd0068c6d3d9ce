/*
 * Describes a strategy in words, as one line for a list of options and as labelled rows for a
 * panel. Both take the market from the same helper and differ only in the separator. Missing parts
 * come out as empty texts, which the callers then drop or replace.
 */
import type { StrategyRecord } from '@/core/types/strategies'
import { toPairName } from '@/core/utils/pairs'
import { getStrategyParameters } from '@/features/strategy/utils/backtest/strategyGroups'
import { marketOf } from '@/features/strategy/utils/strategyRecord'
import type { StrategyOrigin } from './chartBacktestRun'

/** Such as "EMA Trend Cross (H1,H4 · EUR/USD)". */
export function formatStrategyOption(strategy: StrategyRecord): string {
  // Empty halves are dropped before joining, so a strategy with timeframes alone gives "Name
  // (H1,H4)" without a stray dot, and one with neither gives its bare name.
  const { times, pairs } = marketTexts(strategy, ',')
  const market = [times, pairs].filter(Boolean).join(' · ')
  return market ? `${strategy.name} (${market})` : (strategy.name ?? '')
}

/** What the panel tells of a chosen strategy, by the list that it comes from. */
export function strategyDetails(
  strategy: StrategyRecord,
  origin: StrategyOrigin,
): { label: string; text: string }[] {
  const { times, pairs } = marketTexts(strategy, ', ')
  const description = { label: 'Description:', text: strategy.description ?? '' }
  const created = { label: 'Created:', text: formatDate(strategy.created_at ?? strategy.createdAt) }
  // The rows of all origins are built on each call, and the origin then picks one list.
  const details = {
    template: [
      description,
      { label: 'Timeframe:', text: times },
      { label: 'Instruments:', text: pairs },
    ],
    custom: [created, description],
    user: [
      created,
      description,
      { label: 'Instrument:', text: pairs || 'N/A' },
      { label: 'Timeframe:', text: times || 'N/A' },
      { label: 'Parameters:', text: getStrategyParameters(strategy) },
    ],
    ai: [],
  }
  // Rows without text vanish. Those with 'N/A' as a fallback stay, so a user's strategy shows its
  // market rows even when nothing is known.
  return details[origin].filter(({ text }) => text)
}

function marketTexts(strategy: StrategyRecord, separator: string) {
  const { instrument, instruments, timeframe, timeframes } = marketOf(strategy)
  // A list takes precedence over the single value, which is wrapped so that both go through the
  // same joining.
  const joined = (list: string[]) => list.filter(Boolean).join(separator)
  return {
    times: joined(timeframes ?? [timeframe ?? '']),
    pairs: joined((instruments ?? [instrument ?? '']).map(toPairName)),
  }
}

function formatDate(text: unknown): string {
  if (typeof text !== 'string' || !text) return 'N/A'
  const date = new Date(text)
  // Text that is no date is shown as it stands instead of as "Invalid Date".
  if (Number.isNaN(date.getTime())) return text
  return date.toLocaleDateString(undefined, { year: 'numeric', month: 'short', day: 'numeric' })
}
