/*
 * Turns the reply of an optimizer job into a strategy record for the library. The definition in
 * the reply takes precedence, the user's choices fill its gaps, and a reply without an id becomes
 * an error.
 */
import type { StrategyRecord } from '@/core/types/strategies'
import type { OptimizeStrategyReply } from '@/features/optimizer/utils/optimizationJob'
import type { CreationChoice } from '@/features/optimizer/utils/optimizerDirective'
import { classifyResponse } from '@/features/optimizer/utils/optimizerReply'
import { strategyIdOf } from './strategyRecord'

export interface AiStrategyConfig extends CreationChoice {
  optimizationTarget?: string
}

export function aiStrategyName({ strategyType }: CreationChoice): string {
  if (strategyType === 'auto') return 'AI ML-guided Strategy'
  // 'mean_reversion' becomes 'AI mean reversion Strategy'.
  return `AI ${strategyType.replaceAll('_', ' ')} Strategy`
}

/** The strategy that a job created; fails when it created none. */
export function createdStrategyIn(
  reply: OptimizeStrategyReply,
  config: AiStrategyConfig,
): StrategyRecord {
  const { isFailed, error, result } = classifyResponse(reply)
  // An empty `optimized_strategy` still wins over the original, as `??` passes over null and
  // undefined only.
  const definition = result.optimized_strategy ?? result.original_strategy ?? {}
  // The definition's own id comes first. Between the other two `||` decides, so an empty
  // `strategy_id` gives way to `saved_strategy_id`.
  const id = strategyIdOf(definition) ?? (result.strategy_id || result.saved_strategy_id)
  // A failed job is refused even when its reply carries an id, which may belong to the original
  // strategy.
  if (isFailed || !id) {
    throw new Error(
      error ||
        result.convergence_reason ||
        'Optimizer creation finished but no strategy_id was returned',
    )
  }
  const { symbol, timeframe, strategyType, riskLevel, optimizationTarget } = config
  const now = new Date().toISOString()
  return {
    id: String(id),
    name: definition.name || aiStrategyName(config),
    description: definition.description || `AI-generated ${strategyType} strategy for ${symbol}`,
    instrument: symbol,
    timeframe,
    instruments: definition.instruments ?? [symbol],
    timeframes: definition.timeframes ?? [timeframe],
    isActive: false,
    createdAt: now,
    updatedAt: now,
    userId: '',
    parameters: definition.parameters ?? {},
    rules: definition.rules ?? [],
    strategySource: 'ai_generated',
    aiMetadata: {
      agentRecommendations: result.recommendations ?? [],
      optimizationTarget: optimizationTarget ?? 'sharpe_ratio',
      riskProfile: riskLevel,
    },
  }
}
