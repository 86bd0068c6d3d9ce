/*
 * Picks the usable strategies out of a registry reply and puts into words what each one covers.
 * `registryStrategiesIn` is the gate: it lets through only entries with a non-empty text id, and
 * the helpers lean on that id when a name or a list is absent.
 */
import type { IssStrategy } from '@/core/types/strategies'
import { isRecord } from '@/core/utils/records'

/** A strategy of the gateway's registry; nothing but its id is certain. */
export type RegistryStrategy = IssStrategy & { strategy_id: string }

/**
 * A reply of another shape gives an empty list; a bad entry is dropped alone.
 */
export function registryStrategiesIn(reply: unknown): RegistryStrategy[] {
  const list: unknown[] = isRecord(reply) && Array.isArray(reply.strategies) ? reply.strategies : []
  return list.filter(
    (entry): entry is RegistryStrategy =>
      isRecord(entry) && typeof entry.strategy_id === 'string' && entry.strategy_id !== '',
  )
}

export const isActiveStrategy = ({ status }: RegistryStrategy) => status === 'active'

export const strategyLabel = ({ name, strategy_id: id }: RegistryStrategy) => name || id

export function matchesSearch(strategy: RegistryStrategy, search: string): boolean {
  // A blank search matches everything, but any other is used untrimmed: ' rsi' does not find
  // 'rsi'.
  if (!search.trim()) return true
  const wanted = search.toLowerCase()
  return [strategyLabel(strategy), strategy.description ?? ''].some((text) =>
    text.toLowerCase().includes(wanted),
  )
}

/** One that was made of several: it trades more than one pair or timeframe. */
export function isConsolidatedStrategy({
  strategy_id: id,
  timeframes,
  instruments,
}: RegistryStrategy): boolean {
  // The id alone can decide: `ema_21_ai` counts even without any lists.
  return (timeframes?.length ?? 0) > 1 || (instruments?.length ?? 0) > 1 || /^ema_\d+_ai$/.test(id)
}

/**
 * Four texts give three and '...', three give no dots.
 */
const firstThree = (texts: string[], separator: string) =>
  texts.slice(0, 3).join(separator) + (texts.length > 3 ? '...' : '')

export const listText = (texts: string[]) => firstThree(texts, ', ')

/** "H1: EUR_USD, GBP_USD | H4: USD_JPY". */
export function formatRuntimeSlices({ runtime_slices: slices }: RegistryStrategy): string {
  // Pairs beyond the second are left out without a mark.
  const texts = (slices ?? []).map(({ timeframe, instruments }) =>
    instruments?.length ? `${timeframe}: ${instruments.slice(0, 2).join(', ')}` : timeframe,
  )
  return firstThree(texts, ' | ')
}

export const countText = (count: number, thing: string) =>
  `${count} ${thing}${count === 1 ? '' : 's'}`
