/*
 * Computes the number series that a strategy's formulas read: prices and volume first, then the
 * outputs of each listed indicator. Each series has a value per candle, so an index means the same
 * bar everywhere. An output's name ends in the indicator's place in the list, which lets a
 * strategy use one indicator twice with different settings. Early bars are filled from the shorter
 * history at hand in the averages computed here.
 */
import { normalizeIndicatorKey } from '../../src/features/strategy/utils/wizard/indicatorCatalogue'
import type { Candle } from '../market/createMarket'
import { atr, closesOf, ema, macd, rsi, smoothed, stochastic } from '../signals/rules'

export interface Indicator {
  name: string
  parameters?: Record<string, unknown>
}

type Series = readonly number[]
type Amount = (name: string, fallback: number) => number

/** What formulas read of each indicator, over all candles. */
const INDICATORS: Record<
  string,
  (candles: readonly Candle[], by: Amount) => Record<string, Series>
> = {
  sma: (candles, by) => ({ sma_value: movingMean(closesOf(candles), by('period', 20)) }),
  ema: (candles, by) => ({ ema_value: ema(closesOf(candles), by('period', 20)) }),
  rsi: (candles, by) => ({ rsi_value: rsi(candles, by('period', 14)) }),
  atr: (candles, by) => ({ atr_value: atr(candles, by('period', 14)) }),
  adx: (candles, by) => ({ adx_value: adx(candles, by('period', 14)) }),
  cci: (candles, by) => ({ cci_value: cci(candles, by('period', 20)) }),
  obv: (candles) => ({ obv_value: obv(candles) }),
  psar: (candles) => ({ psar_value: parabolicStops(candles) }),
  macd(candles, by) {
    const { line, signal } = macd(candles, [by('fast', 12), by('slow', 26), by('signal', 9)])
    const histogram = line.map((value, bar) => value - signal[bar]!)
    return { macd_line: line, macd_signal: signal, macd_histogram: histogram }
  },
  stoch(candles, by) {
    const { k, d } = stochastic(candles, by('k_period', 14), by('d_period', 3))
    return { stoch_k: k, stoch_d: d }
  },
  bbands(candles, by) {
    const closes = closesOf(candles)
    const period = by('period', 20)
    const middle = movingMean(closes, period)
    // The variance is the mean of the squares less the square of the mean: closes of 1 and 3 give
    // 5 - 4 = 1. Two running means thus replace a pass over the window for each bar.
    const squares = movingMean(
      closes.map((close) => close * close),
      period,
    )
    const band = (side: number) =>
      middle.map((mean, bar) => {
        // Rounding can push a flat market's variance just below 0, where the square root would be
        // NaN.
        const variance = Math.max(0, squares[bar]! - mean * mean)
        return mean + side * by('stddev', 2) * Math.sqrt(variance)
      })
    return { bb_upper: band(1), bb_middle: middle, bb_lower: band(-1) }
  },
}

/** Everything that a strategy's formulas may name, by the place of each indicator in its list. */
export function seriesFor(
  candles: readonly Candle[],
  indicators: readonly Indicator[],
): Map<string, Series> {
  const series = new Map<string, Series>()
  for (const price of ['open', 'high', 'low', 'close', 'volume'] as const) {
    series.set(
      price,
      candles.map((candle) => candle[price]),
    )
  }
  // Settings may lie in parameters or directly beside the name; flat collects the latter and is
  // used when parameters is absent.
  for (const [position, { name, parameters, ...flat }] of indicators.entries()) {
    const settings: Record<string, unknown> = parameters ?? flat
    // A missing setting, one that isn't a number and 0 all take the fallback, so a period can't
    // become 0.
    const amount: Amount = (key, fallback) => Number(settings[key]) || fallback
    // An unknown indicator adds no series, and a formula that names its output then fails to
    // compile.
    const outputs = INDICATORS[normalizeIndicatorKey(String(name))]?.(candles, amount) ?? {}
    for (const [output, values] of Object.entries(outputs)) {
      // An EMA in second place is read as ema_value_1.
      series.set(`${output}_${position}`, values)
    }
  }
  return series
}

function movingMean(values: Series, period: number): number[] {
  let sum = 0
  return values.map((value, bar) => {
    // The sum takes in the new value and drops the one that leaves the window. With a period of 2,
    // the values 2, 4, 6 give 2, 3, 5; the first is divided by 1 because the window isn't full
    // yet.
    sum += value - (values[bar - period] ?? 0)
    return sum / Math.min(bar + 1, period)
  })
}

function adx(candles: readonly Candle[], period: number): number[] {
  const moves = candles.map(({ high, low }, bar) => {
    // The first candle is compared with itself and so has no move.
    const before = candles[bar - 1] ?? { high, low }
    const [up, down] = [high - before.high, before.low - low]
    // Only the larger move of a bar counts: a high up by 3 and a low down by 1 give 3 and 0. Equal
    // moves give 0 for both.
    return { up: up > down ? Math.max(up, 0) : 0, down: down > up ? Math.max(down, 0) : 0 }
  })
  const up = smoothed(
    moves.map((move) => move.up),
    period,
  )
  const down = smoothed(
    moves.map((move) => move.down),
    period,
  )
  // Smoothed moves of 3 up and 1 down give 50. The usual division by the true range would cancel
  // out in this ratio, so it isn't needed. Without any move the value is 0 instead of NaN.
  const directions = up.map((rise, bar) => {
    const both = rise + down[bar]!
    return both ? (Math.abs(rise - down[bar]!) / both) * 100 : 0
  })
  return smoothed(directions, period)
}

function cci(candles: readonly Candle[], period: number): number[] {
  const typical = candles.map(({ high, low, close }) => (high + low + close) / 3)
  const means = movingMean(typical, period)
  return typical.map((price, bar) => {
    const window = typical.slice(Math.max(0, bar - period + 1), bar + 1)
    // The distances are taken from the current bar's mean over the whole window, not from each
    // bar's own mean.
    const deviation =
      window.reduce((sum, value) => sum + Math.abs(value - means[bar]!), 0) / window.length
    // The factor 0.015 is the customary scale of the CCI. Prices that don't move have no deviation
    // and give 0.
    return deviation ? (price - means[bar]!) / (0.015 * deviation) : 0
  })
}

function obv(candles: readonly Candle[]): number[] {
  let total = 0
  return candles.map(({ close, volume }, bar) => {
    // A rising close adds the bar's volume, a falling one takes it away, and an equal one changes
    // nothing. The first bar is compared with itself and adds 0.
    total += Math.sign(close - (candles[bar - 1]?.close ?? close)) * volume
    return total
  })
}

/** Follows a trend ever closer and changes sides when the price reaches it. */
function parabolicStops(candles: readonly Candle[]): number[] {
  // Starts as a rising trend, with the stop at the first low and the first high as the best price;
  // no candles leave both at 0.
  let [side, step] = [1, 0.02]
  let [stop, best] = [candles[0]?.low ?? 0, candles[0]?.high ?? 0]
  return candles.map(({ high, low }) => {
    // Closes a share of the gap: a stop at 100 with a best price of 110 and a step of 0.02 moves
    // to 100.2.
    stop += step * (best - stop)
    if ((side > 0 ? low - stop : stop - high) < 0) {
      side = -side
      // On a change of side the stop jumps to the old trend's best price, so it must be read
      // before best is overwritten with the new side's extreme.
      stop = best
      best = side > 0 ? high : low
      step = 0.02
    } else if ((side > 0 ? high - best : best - low) > 0) {
      best = side > 0 ? high : low
      // Each new extreme speeds the stop up, to at most 0.2 of the gap per bar.
      step = Math.min(step + 0.02, 0.2)
    }
    return stop
  })
}
