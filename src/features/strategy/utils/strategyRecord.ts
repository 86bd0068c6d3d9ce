/*
 * Reads strategy records whose fields may be spelled in camel case or snake case, and may sit on
 * the record or among its parameters. Each helper settles one such question, so callers needn't
 * know which spelling a record uses. Nothing here changes the record. Ownership feeds the check
 * for ready-made strategies, and the market lookup feeds the market text.
 */
import type { StrategyRecord } from '@/core/types/strategies'
import { toPairName, type InstrumentCode } from '@/core/utils/pairs'
import { recordIn } from '@/core/utils/records'

export type StrategyId = string | number

/** What a strategy is known by here and at the gateway. */
export function strategyIdOf(strategy: StrategyRecord): StrategyId | undefined {
  return strategy.id || strategy.strategy_id || undefined
}

export function strategyOwner(strategy: StrategyRecord): StrategyId | undefined {
  // Falls through on any falsy value, so an owner of 0 or an empty string counts as no owner.
  return strategy.userId || (strategy.user_id as StrategyId | null) || undefined
}

export function isStrategyActive(strategy: StrategyRecord): boolean {
  // A false in `isActive` is an answer and stands, even beside a true `is_active`; with `||` it
  // would be passed over.
  return Boolean(strategy.isActive ?? strategy.is_active)
}

export function strategyTypeOf(strategy: StrategyRecord): string {
  const type = strategy.type || strategy.strategy_type || strategy.strategyType
  return typeof type === 'string' ? type : ''
}

/** Comes with the platform and belongs to no user. */
export function isReadyMade(strategy: StrategyRecord): boolean {
  const { isRegistry, isTemplate, strategySource } = strategy
  if (isRegistry || isTemplate || strategySource === 'registry') return true
  return strategyOwner(strategy) === 'system'
}

/** A strategy's risk settings, wherever its record keeps them. */
export function riskOf(strategy: StrategyRecord | null | undefined): Record<string, unknown> {
  // The later spread wins: a limit of 5 on the record and 1 among the parameters gives 1, while
  // settings found in one place only are kept.
  return {
    ...recordIn(strategy?.riskManagement ?? strategy?.risk_management),
    ...recordIn(strategy?.parameters?.risk_management),
  }
}

export interface StrategyMarket {
  instrument?: InstrumentCode
  timeframe?: string
  instruments?: InstrumentCode[]
  timeframes?: string[]
}

type MarketHolder = StrategyMarket & Pick<StrategyRecord, 'parameters'>

/** Where a strategy trades; some records say it among their parameters alone. */
export function marketOf(strategy: MarketHolder): StrategyMarket {
  // The record's own fields are spread last, so they win over the same names among the parameters.
  const { instrument, timeframe, instruments, timeframes } = {
    ...(strategy.parameters as StrategyMarket | undefined),
    ...strategy,
  }
  return { instrument, timeframe, instruments, timeframes }
}

/** Such as "EUR/USD · H1". */
export function marketText(strategy: MarketHolder): string {
  const { instrument, instruments, timeframe, timeframes } = marketOf(strategy)
  // A list with entries takes precedence over the single instrument; an empty list falls back to
  // it.
  const pairs = instruments?.length ? instruments : [instrument ?? '']
  const times = timeframes?.length ? timeframes : [timeframe ?? '']
  return [pairs.map(toPairName).join(', '), times.join(', ')].filter(Boolean).join(' · ')
}
