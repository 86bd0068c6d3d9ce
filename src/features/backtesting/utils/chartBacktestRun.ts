import type { BacktestRequest, StrategyRecord } from '@/core/types/strategies'
import type { TimeframeCode } from '@/core/utils/timeframes'
import { createBacktestConfig } from '@/features/strategy/utils/backtest/backtestConfig'
import {
  toBacktestRequest,
  type BacktestRunSnapshot,
} from '@/features/strategy/utils/backtest/backtestRequest'
import { engineExtrasFor } from '@/features/strategy/utils/backtest/engineExtras'
import { defaultsOf } from '@/features/strategy/utils/backtest/strategyDefaults'
import { marketOf, strategyIdOf } from '@/features/strategy/utils/strategyRecord'

/** The list that a strategy was picked from: the platform's, the library's, the registry's own. */
export type StrategyOrigin = 'template' | 'custom' | 'user' | 'ai'

/** What the user sets up beside the chart; an emptied box holds no number. */
export interface ChartRunSettings {
  /** YYYY-MM-DD, as is the end. */
  startDate: string
  endDate: string
  initialBalance: number | null
  /** In percent. */
  riskPerTrade: number | null
  maxPositions: number | null
  useTrailingStop: boolean
  includeFees: boolean
  useSpread: boolean
}

/** A run that was started on a chart, with everything that it goes by. */
export interface ChartBacktestRun extends BacktestRunSnapshot {
  strategyOrigin: StrategyOrigin
  settings: ChartRunSettings
}

/** Three months; minutes would make too many bars of them. */
export function defaultDates(timeframe: TimeframeCode, now = new Date()) {
  const start = new Date(now)
  start.setMonth(start.getMonth() - (timeframe === 'M1' ? 1 : 3))
  return { startDate: dateText(start), endDate: dateText(now) }
}

const dateText = (date: Date) => date.toISOString().slice(0, 10)

/** What every run from the folded panel goes by, whatever the whole one says. */
export const QUICK_SETTINGS = {
  riskPerTrade: 1,
  maxPositions: 3,
  useTrailingStop: false,
  includeFees: true,
  useSpread: true,
} as const

/** The strategy's own stops, with the settings and the market of the chart. */
export function captureRun(
  { strategy, origin }: { strategy: StrategyRecord; origin: StrategyOrigin },
  settings: ChartRunSettings,
  { instrument, timeframe }: { instrument: string; timeframe: TimeframeCode },
): ChartBacktestRun {
  const config = createBacktestConfig()
  const id = String(strategyIdOf(strategy) ?? '')
  return {
    strategyOrigin: origin,
    settings: { ...settings },
    retestStrategyId: id,
    retestStrategy: strategy,
    retestConfig: {
      ...config,
      ...defaultsOf(strategy).settings,
      instrument,
      timeframe,
      startDate: settings.startDate,
      endDate: settings.endDate,
      initialCapital: settings.initialBalance,
      riskModel: 'risk_per_trade',
      positionSize: settings.riskPerTrade,
      riskPerTradePct: settings.riskPerTrade,
      useTrailingStop: settings.useTrailingStop,
      commission: settings.includeFees ? config.commission : 0,
    },
    retestParams: engineExtrasFor(timeframe, instrument, id),
    retestedAt: new Date().toISOString(),
  }
}

export function toChartBacktestRequest(
  run: ChartBacktestRun,
  userId: string | null,
): BacktestRequest {
  const { strategyOrigin: origin, retestStrategy: strategy, settings } = run
  const request = toBacktestRequest(run)
  const { instrument, instruments, timeframe, timeframes } = marketOf(strategy ?? {})
  return {
    ...request,
    strategy_origin: origin,
    ...(userId && { user_id: userId }),
    parameters: {
      ...request.parameters,
      risk_per_trade: settings.riskPerTrade ?? 0,
      max_positions: settings.maxPositions ?? 0,
      use_trailing_stop: settings.useTrailingStop,
      include_fees: settings.includeFees,
      use_spread: settings.useSpread,
      ai_assist_enabled: origin === 'ai',
      ...(origin === 'template' && {
        registry_timeframes: timeframes ?? [timeframe],
        registry_instruments: instruments ?? [instrument],
      }),
      // The registry's word on one of the user's strategies goes before the panel's.
      ...(origin === 'user' && strategy?.parameters),
    },
  }
}
