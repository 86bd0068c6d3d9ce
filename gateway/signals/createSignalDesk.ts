import type { GatewayContext } from '../context'
import { TIMEFRAME_MINUTES, type Candle } from '../market/createMarket'
import { findInstrument } from '../market/instruments'
import { hash, randomFrom } from '../market/random'
import { atr, type Side } from './rules'
import { SIGNAL_SOURCES, type SignalSource } from './sources'

export interface TradeSignal {
  id: string
  source: SignalSource
  side: Side
  /** When the bar closed that gave the signal. */
  time: number
  entry: number
  takeProfit: number
  stopLoss: number
  /** From 0 to 1. */
  confidence: number
  /** Whether the pipeline's checks let it through for trading. */
  isExecutable: boolean
  reason: string
  /** Whether the price has reached the target or the stop since; null while it has reached neither. */
  isWon: boolean | null
}

const MINUTE_MS = 60_000
/** Bars before the first one that counts, for the averages to settle. */
const WARM_UP = 80
const LEAST_CONFIDENCE = 0.6
/** Most signals fall to the veto: too close to one another, too near to the news. */
const SHARE_LET_THROUGH = 0.2

function outcome(side: Side, target: number, stop: number, later: Candle[]): boolean | null {
  const direction = side === 'BUY' ? 1 : -1
  for (const { high, low } of later) {
    const [best, worst] = side === 'BUY' ? [high, low] : [low, high]
    if ((worst - stop) * direction <= 0) return false
    if ((best - target) * direction >= 0) return true
  }
  return null
}

/**
 * Every signal follows from the market's candles by its strategy's rule, so all feeds tell the same
 * story and a chart shows why a signal came.
 */
export function createSignalDesk({ market, seed, now }: GatewayContext) {
  /** Until the next bar closes, nothing changes. */
  const kept = new Map<string, { bar: number; signals: TradeSignal[] }>()

  function signalsOf(source: SignalSource, hours: number): TradeSignal[] {
    const minutes = TIMEFRAME_MINUTES[source.timeframe]
    const key = [source.strategyId, source.instrument, source.timeframe, hours].join()
    const bar = Math.floor(now() / MINUTE_MS / minutes)
    const known = kept.get(key)
    if (known?.bar === bar) return known.signals
    const signals = readBars(source, Math.ceil((hours * 60) / minutes))
    kept.set(key, { bar, signals })
    return signals
  }

  function readBars(source: SignalSource, count: number): TradeSignal[] {
    const { instrument, timeframe } = source
    const candles = market.candles(instrument, timeframe, count + WARM_UP).slice(0, -1)
    const turnAt = source.rule(candles)
    const ranges = atr(candles)
    const rounded = (price: number) =>
      Number(price.toFixed(findInstrument(instrument)?.digits ?? 5))
    const signals: TradeSignal[] = []
    for (let bar = Math.min(WARM_UP, candles.length); bar < candles.length; bar++) {
      const turn = turnAt(bar)
      if (!turn) continue
      const { time, close } = candles[bar]!
      const direction = turn.side === 'BUY' ? 1 : -1
      const stopLoss = rounded(close - direction * ranges[bar]! * source.stop)
      const takeProfit = rounded(close + direction * ranges[bar]! * source.target)
      const trend = (close - candles[bar - 50]!.close) * direction > 0 ? 0.12 : 0
      const random = randomFrom(hash(seed, source.strategyId, instrument, timeframe, time))
      const confidence = Number((0.5 + trend + random() * 0.32).toFixed(2))
      signals.push({
        id: [source.strategyId, instrument, timeframe, time / MINUTE_MS].join('-').toLowerCase(),
        source,
        ...turn,
        time: time + TIMEFRAME_MINUTES[timeframe] * MINUTE_MS,
        entry: close,
        takeProfit,
        stopLoss,
        confidence,
        isExecutable: confidence >= LEAST_CONFIDENCE && random() < SHARE_LET_THROUGH,
        isWon: outcome(turn.side, takeProfit, stopLoss, candles.slice(bar + 1)),
      })
    }
    return signals
  }

  /** The signals of the last hours, newest first. */
  return function signalsSince(
    hours: number,
    isWanted: (source: SignalSource) => boolean = () => true,
  ): TradeSignal[] {
    const start = now() - hours * 60 * MINUTE_MS
    return SIGNAL_SOURCES.filter(isWanted)
      .flatMap((source) => signalsOf(source, hours))
      .filter(({ time }) => time > start)
      .sort((one, other) => other.time - one.time)
  }
}
