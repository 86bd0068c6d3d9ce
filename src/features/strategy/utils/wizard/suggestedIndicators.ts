import { isRecord } from '@/core/utils/records'
import { createIndicator, type FormIndicator } from './editorForm'
import { normalizeIndicatorKey } from './indicatorCatalogue'

/**
 * The indicators after the assistant's suggestion: several replace the list, a single one joins it
 * or changes its namesake. Without a usable name nothing comes of it.
 */
export function mergeSuggestedIndicators(
  current: FormIndicator[],
  suggestions: unknown,
): FormIndicator[] | undefined {
  const suggested = (Array.isArray(suggestions) ? suggestions : []).flatMap(toIndicator)
  const [only] = suggested
  if (!only) return undefined
  if (suggested.length > 1 || !current.length) return keepKeys(current, suggested)

  const namesake = current.find((indicator) => isSameKind(indicator, only))
  if (!namesake) return [...current, only]
  const parameters = { ...namesake.parameters, ...only.parameters }
  return current.map((indicator) =>
    indicator === namesake ? { ...indicator, parameters } : indicator,
  )
}

function toIndicator(suggestion: unknown): FormIndicator[] {
  if (typeof suggestion === 'string') return toIndicator({ name: suggestion })
  if (!isRecord(suggestion)) return []
  const { name, type, parameters } = suggestion
  const named = [name, type].find((text) => typeof text === 'string' && text !== '') ?? 'rsi'
  const key = normalizeIndicatorKey(named as string)
  return key ? [createIndicator(key, isRecord(parameters) ? parameters : {})] : []
}

const isSameKind = (one: FormIndicator, other: FormIndicator) =>
  normalizeIndicatorKey(one.name) === normalizeIndicatorKey(other.name)

/** What is suggested again stays the same indicator, so that formulas follow it to its new place. */
function keepKeys(current: FormIndicator[], suggested: FormIndicator[]): FormIndicator[] {
  const left = [...current]
  const claim = (isSame: (old: FormIndicator) => boolean) => {
    const index = left.findIndex(isSame)
    return index < 0 ? undefined : left.splice(index, 1)[0]
  }
  const settings = ({ parameters }: FormIndicator) => JSON.stringify(parameters)
  const equals = suggested.map((indicator) =>
    claim((old) => isSameKind(old, indicator) && settings(old) === settings(indicator)),
  )
  return suggested.map((indicator, index) => {
    const old = equals[index] ?? claim((candidate) => isSameKind(candidate, indicator))
    return old ? { ...indicator, key: old.key } : indicator
  })
}
