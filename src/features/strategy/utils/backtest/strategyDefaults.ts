/*
 * Works out which backtest settings a strategy brings along and which of them are to be marked as
 * its defaults. defaultsOf gathers market, exit and risk values, then lets stopsOf choose one stop
 * model from several ways of storing it. The settings and the list of marked fields are built side
 * by side but are not the same: some settings are filled in without being marked. What the
 * strategy doesn't name is mostly left out, so the result is partial.
 */
import type { StrategyParameters, StrategyRecord } from '@/core/types/strategies'
import { toNumber } from '@/core/utils/numbers'
import type { InstrumentCode } from '@/core/utils/pairs'
import { recordIn } from '@/core/utils/records'
import { marketOf, riskOf } from '@/features/strategy/utils/strategyRecord'
import { firstAmount } from '../firstAmount'
import { isTrailingMethod } from '../wizard/stopMethods'
import type { BacktestConfig, BacktestField } from './backtestConfig'

type Fields = Record<string, unknown>

export interface StrategyDefaults {
  /** What the strategy says of a run's settings. */
  settings: Partial<BacktestConfig>
  /** Which of them are marked as its defaults. */
  fields: BacktestField[]
  instruments: InstrumentCode[]
  timeframes: string[]
}

/** What a strategy brings along for its tests. */
export function defaultsOf(strategy: StrategyRecord): StrategyDefaults {
  const parameters = strategy.parameters ?? {}
  const risk = riskOf(strategy)
  const { instruments, timeframes } = marketOf(strategy)
  const exit = parameters.exit_strategy
  const size = toNumber(risk.position_size_pct)
  // A spread of undefined, null or false adds no key. That matters because the keys of this object
  // become the marked fields below. The size is a share turned into percent, and rounding removes
  // floating-point noise: 0.07 * 100 is 7.000000000000001 and becomes 7.
  const marked: Partial<BacktestConfig> = {
    ...(instruments?.[0] && { instrument: instruments[0] }),
    ...(timeframes?.[0] && { timeframe: timeframes[0] }),
    ...(exit && { exitStrategy: exit === 'signal_based' ? 'hybrid' : exit }),
    ...(size !== null && { positionSize: Number((size * 100).toFixed(6)) }),
    ...(risk.max_risk_per_trade !== undefined && {
      riskPerTradePct: toNumber(risk.max_risk_per_trade),
    }),
  }
  const stops = stopsOf(parameters, risk)
  return {
    // A share of the equity is one only under the model that reads it so.
    settings: {
      ...marked,
      ...(size !== null && { riskModel: 'percent_of_equity' }),
      ...stops,
    },
    fields: [...(Object.keys(marked) as BacktestField[]), ...markedStops(stops)],
    instruments: instruments ?? [],
    timeframes: timeframes ?? [],
  }
}

function stopsOf(parameters: StrategyParameters, risk: Fields): Partial<BacktestConfig> {
  // A trailing_stop in the parameters takes precedence over the one in the risk settings.
  const trailing = recordIn(parameters.trailing_stop ?? risk.trailing_stop)
  const method = risk.stop_method
  const [stop, target] = [risk.stop_loss_atr_multiple, risk.take_profit_atr_multiple]
  const atrPeriod = firstAmount(14, risk.atr_period, parameters.atr_period)
  // Tested first, so an enabled trailing stop wins even where the method is fixed_pips. Here
  // firstAmount passes over 0: a stop multiple of 0 gives 1.5, and a missing target gives 0.
  if (isTrailingMethod(method) || trailing.enabled === true) {
    return {
      useAtrStops: true,
      useTrailingStop: true,
      stopType: 'atr',
      targetType: 'atr',
      stopValue: firstAmount(1.5, stop),
      targetValue: firstAmount(0, target),
      atrPeriod,
      trailingTriggerAtr: firstAmount(
        1,
        risk.trailing_trigger_atr_multiple,
        trailing.trigger_atr_multiple,
      ),
      trailingDistanceAtr: firstAmount(
        0.5,
        risk.trailing_distance_atr_multiple,
        trailing.distance_atr_multiple,
      ),
    }
  }
  // No stop or target values are set in this case, just the switch to percent.
  if (method === 'fixed_pips') {
    return {
      useAtrStops: false,
      useTrailingStop: false,
      stopType: 'percent',
      targetType: 'percent',
    }
  }
  // A multiple alone is enough to choose ATR stops, without a method or flag. With a stop multiple
  // of 2.5 and nothing else, the result is stop 2.5, target 3 and period 14.
  const multiples = [stop, target, parameters.stop_loss_atr_multiple].map(toNumber)
  if (
    risk.use_atr_stops === true ||
    method === 'atr_multiplier' ||
    multiples.some((multiple) => multiple !== null)
  ) {
    return {
      useAtrStops: true,
      useTrailingStop: false,
      stopType: 'atr',
      targetType: 'atr',
      stopValue: toNumber(stop ?? parameters.stop_loss_atr_multiple) ?? 2,
      targetValue: toNumber(target ?? parameters.take_profit_atr_multiple) ?? 3,
      atrPeriod,
    }
  }
  // Leaves useAtrStops unset, as the strategy says nothing about its stops.
  return { useTrailingStop: false }
}

function markedStops({ useAtrStops, useTrailingStop }: Partial<BacktestConfig>): BacktestField[] {
  // Trailing is tested first because its settings have useAtrStops on as well. Target and ATR
  // period are set in that case but not marked.
  if (useTrailingStop) {
    return [
      'useAtrStops',
      'useTrailingStop',
      'stopValue',
      'trailingTriggerAtr',
      'trailingDistanceAtr',
    ]
  }
  return useAtrStops ? ['useAtrStops', 'stopType', 'stopValue', 'targetValue'] : []
}
