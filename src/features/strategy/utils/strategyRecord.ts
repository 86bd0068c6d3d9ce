import type { StrategyRecord } from '@/core/types/strategies'

export type StrategyId = string | number

/** What a strategy is known by here and at the gateway. */
export function strategyIdOf(strategy: StrategyRecord): StrategyId | undefined {
  return strategy.id || strategy.strategy_id || undefined
}

export function strategyOwner(strategy: StrategyRecord): unknown {
  return strategy.userId || strategy.user_id || undefined
}

export function isStrategyActive(strategy: StrategyRecord): boolean {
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
