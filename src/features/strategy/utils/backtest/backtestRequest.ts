import type { BacktestRequest, StrategyRecord } from '@/core/types/strategies'
import { riskOf } from '../strategyRecord'
import { isTrailingMethod } from '../wizard/stopMethods'
import { withoutGaps } from '../withoutGaps'
import type { BacktestConfig } from './backtestConfig'
import type { EngineExtras } from './engineExtras'

type Fields = Record<string, unknown>

/** Everything that a run goes by, as it was when the run was started. */
export interface BacktestRunSnapshot {
  retestStrategyId: string
  retestStrategy: StrategyRecord | null
  retestConfig: BacktestConfig
  retestParams: EngineExtras
  /** ISO 8601. */
  retestedAt: string
}

/** Settings without a value are left out, so that the engine takes its own. */
export function toBacktestRequest(run: BacktestRunSnapshot): BacktestRequest {
  const { retestStrategy: strategy, retestConfig: config } = run
  const usesAtr = config.useAtrStops || config.useTrailingStop
  const stopKind = usesAtr ? 'atr' : 'percent'
  const trailing = config.useTrailingStop && {
    enabled: true,
    trigger_atr_multiple: config.trailingTriggerAtr || 1,
    distance_atr_multiple: config.trailingDistanceAtr || 0.5,
  }
  const atrMultiples = usesAtr && {
    stop_loss_atr_multiple: config.stopValue,
    take_profit_atr_multiple: config.targetValue,
  }
  const risk_management = {
    ...stopsForRun(riskOf(strategy), config),
    use_atr_stops: usesAtr,
    atr_period: config.atrPeriod,
    ...atrMultiples,
    ...(trailing && {
      trailing_stop: trailing,
      trailing_trigger_atr_multiple: trailing.trigger_atr_multiple,
      trailing_distance_atr_multiple: trailing.distance_atr_multiple,
    }),
  }
  return {
    strategy_id: run.retestStrategyId,
    instrument: config.instrument,
    timeframe: config.timeframe,
    start_date: config.startDate,
    end_date: config.endDate,
    initial_capital: config.initialCapital ?? 0,
    risk_management: withoutGaps(risk_management),
    parameters: withoutGaps({
      risk_model: config.riskModel,
      position_size: config.positionSize,
      // Under this model the size that the user sees is the risk.
      risk_per_trade_pct:
        config.riskModel === 'risk_per_trade' ? config.positionSize : config.riskPerTradePct,
      stop_type: stopKind,
      stop_value: config.stopValue,
      target_type: stopKind,
      target_value: config.targetValue,
      atr_period: config.atrPeriod,
      atr_stop_multiplier: usesAtr ? config.stopValue : 2,
      atr_target_multiplier: usesAtr ? config.targetValue : 3,
      ...atrMultiples,
      use_atr_stops: usesAtr,
      min_stop_pips: config.minStopPips,
      min_target_pips: config.minTargetPips,
      use_spread_floor: config.useSpreadFloor,
      spread_override: config.spreadOverride,
      commission: config.commission,
      margin: config.margin,
      min_signal_strength: 0.5,
      exit_strategy: config.exitStrategy,
      entry_conditions: strategy?.parameters?.entry_conditions,
      exit_conditions: strategy?.parameters?.exit_conditions,
      indicators: strategy?.parameters?.indicators,
      risk_management: withoutGaps(risk_management),
      // For an engine that can't look the strategy up.
      strategy_data: strategy,
      ...run.retestParams,
      ...(trailing && { trailing_stop: trailing }),
    }),
  }
}

/**
 * The strategy's risk settings under the run's own choice of stops: none of its trailing stop once
 * the user has switched trailing off, and no method of the ATR without the ATR.
 */
function stopsForRun(risk: Fields, { useAtrStops, useTrailingStop }: BacktestConfig): Fields {
  if (useTrailingStop) return { ...risk, stop_method: 'trailing_atr' }
  const kept = Object.fromEntries(
    Object.entries(risk).filter(([name]) => !name.startsWith('trailing_')),
  )
  if (useAtrStops) return { ...kept, stop_method: 'atr_multiplier' }
  const isOfAtr = isTrailingMethod(risk.stop_method) || risk.stop_method === 'atr_multiplier'
  return { ...kept, stop_method: (!isOfAtr && risk.stop_method) || 'fixed_pips' }
}
