/*
 * Builds the fixed list of strategy, instrument and timeframe combinations that signals are drawn
 * from. Registry strategies and model ensembles are expanded separately into the same shape and
 * joined, so the signal desk treats them alike. It all happens once, when the module loads.
 */
import { INSTRUMENTS } from '../market/instruments'
import type { Timeframe } from '../market/createMarket'
import { REGISTRY } from '../strategies/registry'
import { bandBreakout, emaCross, macdCross, rsiReturn, stochasticTurn, type Rule } from './rules'

/** One strategy on one pair and timeframe, watched bar by bar. */
export interface SignalSource {
  strategyId: string
  strategyName: string
  kind: 'registry' | 'model'
  instrument: string
  timeframe: Timeframe
  rule: Rule
  /** Distances of the exits, as multiples of the average range of a bar. */
  stop: number
  target: number
}

/** By the indicator that a registry strategy decides by. */
const ruleOfIndicator: Record<string, Rule> = {
  ema: emaCross,
  rsi: rsiReturn(30, 70),
  macd: macdCross,
  bbands: bandBreakout,
  stoch: stochasticTurn,
}

const registrySources: SignalSource[] = REGISTRY.flatMap((strategy) => {
  // An indicator without an entry in the table gives no sources, as does an inactive strategy;
  // `sma_golden_cross` drops out on both counts.
  const rule = ruleOfIndicator[strategy.indicator]
  if (strategy.status !== 'active' || !rule) return []
  const risk = strategy.parameters.risk_management
  // One source per pair and timeframe: EMA Trend Cross has five instruments and two timeframes,
  // which makes ten.
  return strategy.instruments.flatMap((instrument) =>
    strategy.timeframes.map((timeframe) => ({
      strategyId: strategy.strategy_id,
      strategyName: strategy.name,
      kind: 'registry' as const,
      instrument,
      timeframe: timeframe as Timeframe,
      rule,
      stop: Number(risk.stop_loss_atr_multiple),
      target: Number(risk.take_profit_atr_multiple),
    })),
  )
})

/**
 * Goes by position, so reordering INSTRUMENTS changes which pairs count here and which are left
 * for the crosses.
 */
const majors = INSTRUMENTS.slice(0, 7).map(({ code }) => code)
/**
 * Both halves must match: AUD_JPY passes, GBP_JPY does not.
 */
const crosses = INSTRUMENTS.slice(7)
  .filter(({ code }) => /^(EUR|AUD|NZD)_(AUD|NZD|CAD|JPY)$/.test(code))
  .map(({ code }) => code)

/**
 * `driver` trades RSI reversals and `momentum` MACD crossings; the family also sets the target.
 */
const ensembles = [
  { family: 'driver', timeframes: ['H1', 'M15'], instruments: [...majors, ...crosses] },
  { family: 'driver', timeframes: ['M5'], instruments: majors },
  { family: 'momentum', timeframes: ['M15', 'M5'], instruments: majors },
] as const

/**
 * Ids read like `ml_driver_h1_eur_usd_ensemble`. The signal desk puts them into signal ids and
 * random seeds, so a new format changes both.
 */
const modelSources: SignalSource[] = ensembles.flatMap(({ family, timeframes, instruments }) =>
  timeframes.flatMap((timeframe) =>
    instruments.map((instrument) => ({
      strategyId: `ml_${family}_${timeframe}_${instrument}_ensemble`.toLowerCase(),
      strategyName: `${instrument.replace('_', '/')} ${family === 'driver' ? 'Reversion' : 'Momentum'} · ${timeframe}`,
      kind: 'model' as const,
      instrument,
      timeframe,
      rule: family === 'driver' ? rsiReturn(32, 68) : macdCross,
      stop: 1.5,
      target: family === 'driver' ? 2 : 3,
    })),
  ),
)

export const SIGNAL_SOURCES: readonly SignalSource[] = [...registrySources, ...modelSources]
