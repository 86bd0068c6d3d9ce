/*
 * Keeps a user's strategy names apart and makes up names from what a strategy computes.
 * ensureUniqueStrategyName looks for clashes first, then uses a fingerprint to tell a copy of the
 * same strategy from a different one with the same name. A copy gets a number, while a different
 * one gets a name built from its indicators. Both the name and the fingerprint read indicators and
 * periods through the same helpers, so a change there affects both.
 */
import type {
  StrategyCondition,
  StrategyIndicator,
  StrategyParameters,
  StrategyRecord,
} from '@/core/types/strategies'
import { recordsIn } from '@/core/utils/records'
import { isReadyMade, strategyIdOf, type StrategyId } from './strategyRecord'

/** A strategy-shaped record: the editor's form, what it saves, or a stored strategy. */
export interface StrategyConfiguration {
  parameters?: StrategyParameters
  /**
   * Used when the parameters hold no indicators. Its type is open, and indicatorsOf reads it
   * through recordsIn.
   */
  indicators?: unknown
}

export interface UniqueNameResult {
  name: string
  renamed: boolean
  /** Tells the user about the new name; empty when the name stayed. */
  message: string
}

const UNNAMED = 'Custom Strategy'
const MOST_NUMBERED_NAMES = 99

export function normalizeStrategyName(name: unknown): string {
  // For comparison, not for display: "my  TREND" and " My trend" both become "my trend".
  return toText(name).trim().toLowerCase().replace(/\s+/g, ' ')
}

/** Finds a name that no other strategy of the user bears, near the one that was asked for. */
export function ensureUniqueStrategyName(
  requested: string | undefined,
  configuration: StrategyConfiguration,
  existing: readonly StrategyRecord[],
  excludedId?: StrategyId,
): UniqueNameResult {
  // A blank request gets a made-up name, which then goes through the same search for clashes.
  const desired = (requested ?? '').trim() || generateConfigBasedName(configuration)
  const clashing = strategiesNamed(desired, existing, excludedId)
  if (!clashing.length) return { name: desired, renamed: false, message: '' }

  const fingerprint = strategyConfigFingerprint(configuration)
  // One clashing strategy with the same fingerprint is enough. "Trend" then becomes "Trend (1)",
  // which keeps the name the user chose.
  if (clashing.some((strategy) => strategyConfigFingerprint(strategy) === fingerprint)) {
    const name = nextNumberedSuffixName(desired, existing)
    const message = `Name already exists with the same configuration. Saved as “${name}” (numbered suffix).`
    return { name, renamed: true, message }
  }

  const described = generateConfigBasedName(configuration)
  // The described name may be the very one that clashed, or may belong to another strategy. If
  // "RSI 14" is taken, the result is "RSI 14 (1)".
  const isTaken =
    normalizeStrategyName(described) === normalizeStrategyName(desired) ||
    nameExistsOnAccount(described, existing, excludedId)
  const name = isTaken ? nextNumberedSuffixName(described, existing) : described
  const message = `Name “${desired}” is already in use. Using configuration-based name “${name}”.`
  return { name, renamed: true, message }
}

function nameExistsOnAccount(
  name: string,
  existing: readonly StrategyRecord[],
  excludedId?: StrategyId,
): boolean {
  return strategiesNamed(name, existing, excludedId).length > 0
}

function strategiesNamed(
  name: string,
  existing: readonly StrategyRecord[],
  excludedId?: StrategyId,
): StrategyRecord[] {
  const target = normalizeStrategyName(name)
  // Strategies without a name don't clash with each other.
  if (!target) return []
  // The strategy being edited may keep its name, and ready-made ones don't reserve theirs. Ids are
  // compared strictly, so excludedId has to be of the type that strategyIdOf returns.
  return existing.filter(
    (strategy) =>
      normalizeStrategyName(strategy.name) === target &&
      (excludedId === undefined || strategyIdOf(strategy) !== excludedId) &&
      !isReadyMade(strategy),
  )
}

function nextNumberedSuffixName(base: string, existing: readonly StrategyRecord[]): string {
  // Takes the lowest free number: with "Trend (1)" in use, the next is "Trend (2)". After 99 tries
  // the last four digits of the clock are used instead.
  for (let number = 1; number <= MOST_NUMBERED_NAMES; number++) {
    const name = `${base} (${number})`
    if (!nameExistsOnAccount(name, existing)) return name
  }
  return `${base} (${String(Date.now()).slice(-4)})`
}

/** Says in a few words what a strategy looks at, such as "SMA 20 + MACD". */
export function generateConfigBasedName(configuration: StrategyConfiguration): string {
  const indicators = indicatorsOf(configuration)
  const names = indicators.slice(0, 3).map(indicatorName).filter(Boolean)
  // A crossing of averages names the whole strategy, even beside other indicators, and is looked
  // for among all of them. Otherwise up to the first three are joined.
  return crossName(indicators) ?? (names.join(' + ') || UNNAMED)
}

function crossName(indicators: StrategyIndicator[]): string | undefined {
  const averages = indicators.filter(({ name }) => /^[se]ma$/i.test(toText(name)))
  // Averages without a usable period drop out here, but their kind still counts in the name below.
  const periods = averages.map(indicatorPeriod).filter((period) => period !== null)
  if (periods.length < 2) return undefined
  const kind = [...new Set(averages.map(({ name }) => name.toUpperCase()))].join('/')
  // Just the extremes are named: SMA 10, SMA 50 and EMA 200 give "SMA/EMA 10/200 Cross".
  const [fastest, slowest] = [Math.min(...periods), Math.max(...periods)]
  if (fastest === 50 && slowest === 200) return `Golden Cross 50/200 ${kind}`
  return `${kind} ${fastest}/${slowest} Cross`
}

function indicatorName(indicator: StrategyIndicator): string {
  const name = toText(indicator.name).toUpperCase()
  if (name === 'MACD') return 'MACD'
  if (name.includes('BB')) return 'Bollinger Bands'
  // Without a period the name stands alone, since null is filtered out before joining.
  return [name, indicatorPeriod(indicator)].filter(Boolean).join(' ')
}

function indicatorPeriod({ parameters, period }: StrategyIndicator): number | null {
  const { period: own, slow_period, fast_period, length } = parameters ?? {}
  // The first value that is set decides, even if it is unusable: period 0 with slow_period 9 gives
  // null, not 9. A text such as "200" is read as 200.
  const value = Number(own ?? slow_period ?? fast_period ?? length ?? period)
  return Number.isFinite(value) && value > 0 ? value : null
}

/** Equal texts mean strategies that trade alike. */
export function strategyConfigFingerprint(configuration: StrategyConfiguration): string {
  const { parameters = {} } = configuration
  const { conditions, entry_conditions, exit_conditions } = parameters
  // A mixed list is used as it is, even when empty. Separate lists are given their type and put in
  // the same form, entries first, so both ways of storing rules can give equal texts.
  const rules = Array.isArray(conditions)
    ? conditions
    : [...typed('entry', entry_conditions), ...typed('exit', exit_conditions)]
  // The order of indicators, rules and parameter keys is part of the text, so the same items in
  // another order count as different. Missing values get defaults, which makes no combo_logic
  // equal to "AND", and a period beside the name is written as if it were in the parameters. Name,
  // market and risk settings are left out.
  return JSON.stringify({
    indicators: indicatorsOf(configuration).map((indicator) => ({
      name: toText(indicator.name).toLowerCase(),
      period: indicatorPeriod(indicator),
      parameters: indicator.parameters ?? (indicator.period ? { period: indicator.period } : {}),
    })),
    conditions: rules.map(({ type, action, logic }) => ({
      type,
      action,
      logic: toText(logic).replace(/\s+/g, ' ').trim(),
    })),
    exit_strategy: parameters.exit_strategy || null,
    combo_logic: parameters.combo_logic || 'AND',
  })
}

function typed(type: 'entry' | 'exit', rules: unknown): StrategyCondition[] {
  // The type is set after the spread, so the list a rule came from overrules a type stored in the
  // rule.
  return recordsIn(rules).map((rule) => ({ ...rule, type }))
}

function indicatorsOf({ parameters, indicators }: StrategyConfiguration): StrategyIndicator[] {
  return recordsIn(parameters?.indicators ?? indicators) as StrategyIndicator[]
}

const toText = (value: unknown) => (typeof value === 'string' ? value : '')
