/*
 * Brings the user's strategies and the AI models into one shape of option, and describes and
 * changes a selection of them. A selection is a list of ids alone; names are looked up when it is
 * described.
 */
import { isRecord } from '@/core/utils/records'
import {
  AI_RUNTIME_STRATEGY_OPTIONS,
  type AiRuntimeStrategyOption,
} from './aiRuntimeStrategyOptions'

export interface StrategyFilterOption {
  id: string
  name: string
  category: 'user' | 'ai'
  family?: 'reversion' | 'momentum'
  familyLabel?: string
}

const textOf = (value: unknown) =>
  typeof value === 'string' || typeof value === 'number' ? String(value).trim() : ''

export function userFilterOptions(records: readonly unknown[]): StrategyFilterOption[] {
  return records.filter(isRecord).flatMap((record) => {
    // An empty `strategy_id` gives way to `id`; a record with neither is left out below.
    const id = textOf(record.strategy_id || record.id)
    return id ? [{ id, name: textOf(record.name) || id, category: 'user' as const }] : []
  })
}

export function aiFilterOptions(rows: readonly AiRuntimeStrategyOption[]): StrategyFilterOption[] {
  return rows.map(({ strategy_id: id, name, family }) => ({
    id,
    name,
    category: 'ai',
    family,
    familyLabel: family === 'reversion' ? 'Reversion' : 'Momentum',
  }))
}

/** What the closed list says about the selection. */
export function describeSelection(
  ids: readonly string[],
  options: readonly StrategyFilterOption[],
  isChipScoped: boolean,
): string {
  const [first] = ids
  if (first === undefined) return isChipScoped ? 'No matching strategies' : 'All strategies'
  if (ids.length > 1) return `${ids.length} strategies selected`
  // The full AI list is searched as well, so a chosen model keeps its name when the options are
  // narrowed. An id found nowhere stands for itself.
  const known = [...options, ...aiFilterOptions(AI_RUNTIME_STRATEGY_OPTIONS)]
  return known.find(({ id }) => id === first)?.name || first
}

export function toggled(ids: readonly string[], id: string): string[] {
  const set = new Set(ids)
  // `delete` tells whether the id was there; if not, it is added at the end. The caller's list is
  // left as it was.
  if (!set.delete(id)) set.add(id)
  return [...set]
}
