/*
 * Converts a strategy from the platform's registry into the record shape of the library. It
 * accepts two spellings for ids and dates, and a list or a single value for markets. The marks set
 * here, such as isRegistry and the owner "system", tell these entries from a user's own.
 */
import type { IssStrategy, StrategyRecord } from '@/core/types/strategies'
import { DEFAULT_INSTRUMENT } from '@/core/utils/pairs'

/** A ready strategy of the platform as an entry of the library; null without an id. */
export function toRegistryEntry(item: IssStrategy): StrategyRecord | null {
  // strategy_id goes before id, and the result is a text even where the source has a number.
  const id = String(item.strategy_id || item.id || '')
  if (!id) return null
  const timeframes = listOf(item.timeframes, item.timeframe)
  const instruments = listOf(item.instruments, item.instrument)
  const { parameters = {}, indicator, category } = item
  // Stands in for missing dates. Taken once, so an entry with neither date gets the same moment
  // for both.
  const now = new Date().toISOString()
  // An entry without a status counts as active. Risk settings are replaced as a whole, not merged:
  // those on the item win over those in its parameters.
  return {
    id,
    name: item.name || id,
    description: item.description || `${indicator || 'strategy'} · ${timeframes.join(',')}`,
    instrument: instruments[0] || DEFAULT_INSTRUMENT,
    timeframe: timeframes[0] || 'H1',
    instruments,
    timeframes,
    isActive: (item.status ?? 'active').toLowerCase() === 'active',
    isTemplate: true,
    isRegistry: true,
    createdAt: (item.created_at ?? item.createdAt ?? now) as string,
    updatedAt: (item.updated_at ?? item.updatedAt ?? now) as string,
    userId: 'system',
    parameters: {
      ...parameters,
      risk_management: item.risk_management ?? parameters.risk_management ?? {},
      indicator,
      category,
    },
    rules: [],
    strategySource: 'registry',
  }
}

function listOf(list: string[] | undefined, single: string | undefined): string[] {
  // A list is taken as it is, even when empty; the single value counts just where there is no
  // list.
  if (Array.isArray(list)) return list
  return single ? [single] : []
}
