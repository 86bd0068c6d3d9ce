/*
 * Pins how a strategy's stored risk settings turn into form defaults, and how the form's choices
 * then turn into the request for the engine. The first group goes from record to settings through
 * defaultsOf. The second lays single overrides on a fresh config and reads what toBacktestRequest
 * makes of them, so what it expects also rests on the defaults of createBacktestConfig. The last
 * table covers the extra engine parameters chosen by timeframe, pair and strategy id.
 */
import { describe, expect, it } from 'vitest'
import type { StrategyRecord } from '@/core/types/strategies'
import { createBacktestConfig, type BacktestConfig } from './backtestConfig'
import { toBacktestRequest } from './backtestRequest'
import { engineExtrasFor } from './engineExtras'
import { defaultsOf } from './strategyDefaults'

const withRisk = (risk_management: Record<string, unknown>): StrategyRecord => ({
  id: 's1',
  parameters: { risk_management },
})
const trailing = withRisk({
  stop_method: 'trailing_atr',
  stop_loss_atr_multiple: 1.8,
  trailing_stop: { enabled: true, trigger_atr_multiple: 1.2 },
  trailing_distance_atr_multiple: 0.7,
})

describe('defaults of a strategy', () => {
  // Settings that a row leaves out are not checked. The share 0.02 has to arrive as 2, since the
  // form counts in percent, and a target of 0 has to stay 0 instead of giving way to a default.
  it.each([
    [
      'trailing',
      trailing,
      { useTrailingStop: true, stopValue: 1.8, targetValue: 0, trailingTriggerAtr: 1.2 },
    ],
    [
      'ATR',
      withRisk({ stop_method: 'atr_multiplier', take_profit_atr_multiple: 0 }),
      { useAtrStops: true, useTrailingStop: false, stopValue: 2, targetValue: 0 },
    ],
    ['pips', withRisk({ stop_method: 'fixed_pips' }), { useAtrStops: false, stopType: 'percent' }],
    [
      'a share of the equity',
      withRisk({ position_size_pct: 0.02 }),
      { positionSize: 2, riskModel: 'percent_of_equity' },
    ],
  ])('take over %s', (_, strategy, settings) => {
    expect(defaultsOf(strategy).settings).toMatchObject(settings)
  })
})

describe('request of a run', () => {
  const requestFor = (strategy: StrategyRecord | null, config: Partial<BacktestConfig> = {}) =>
    toBacktestRequest({
      retestStrategyId: 's1',
      retestStrategy: strategy,
      retestConfig: { ...createBacktestConfig(), ...config },
      retestParams: {},
      retestedAt: '',
    })

  it('sends none of the strategy’s trailing stop once that is switched off', () => {
    const { risk_management } = requestFor(trailing, { useTrailingStop: false })
    // Exact equality matters here: a leftover trailing_ setting would fail it. The stop of 2 comes
    // from the config and overrides the strategy's 1.8.
    expect(risk_management).toEqual({
      stop_method: 'atr_multiplier',
      use_atr_stops: true,
      atr_period: 14,
      stop_loss_atr_multiple: 2,
      take_profit_atr_multiple: 3,
    })
    // With both switches off no ATR method may remain, so the strategy's trailing_atr falls back
    // to fixed_pips.
    const off = requestFor(trailing, { useTrailingStop: false, useAtrStops: false })
    expect(off.risk_management).toMatchObject({ stop_method: 'fixed_pips', use_atr_stops: false })
    expect(off.parameters).toMatchObject({ stop_type: 'percent', atr_stop_multiplier: 2 })
    expect(off.parameters).not.toHaveProperty('trailing_stop')
  })

  it('sends the risk that the user sees', () => {
    const { parameters } = requestFor(null, { riskModel: 'risk_per_trade', positionSize: 3 })
    expect(parameters.risk_per_trade_pct).toBe(3)
  })

  it('leaves out what has no value', () => {
    // Both absences come from null: the cleared size, and the missing strategy behind
    // strategy_data.
    const { parameters } = requestFor(null, { positionSize: null, useTrailingStop: true })
    expect(parameters).not.toHaveProperty('position_size')
    expect(parameters).not.toHaveProperty('strategy_data')
    expect(parameters.trailing_stop).toEqual({
      enabled: true,
      trigger_atr_multiple: 1,
      distance_atr_multiple: 0.5,
    })
  })
})

it.each([
  [
    'H1',
    'EUR_USD',
    'trend',
    { adx_min: 15, use_confirmations: undefined, di_alignment: undefined },
  ],
  ['M15', 'GBP_USD', 'macd_ai', { adx_threshold: 30, use_confirmations: false }],
  ['H4', 'EUR_USD', 'EMA_AI', { adx_max: 30, di_alignment: true, use_confirmations: true }],
  ['D1', 'EUR_USD', 'ema_ai', { adx_min: undefined, use_confirmations: false }],
])('gives the engine its extras on %s for %s and %s', (timeframe, instrument, id, expected) => {
  const extras = engineExtrasFor(timeframe, instrument, id)
  // An expected undefined means that the extra is absent. M15 with macd_ai gives false because
  // macd waits for confirmations on H1 alone, while EMA_AI shows that the case of an id doesn't
  // matter.
  for (const [name, value] of Object.entries(expected)) expect(extras[name]).toBe(value)
})
