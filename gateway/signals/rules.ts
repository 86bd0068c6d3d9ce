/*
 * Computes indicators from candles and builds the trading rules on them. Each indicator returns
 * one value per candle, so a bar's index fits all the series. A rule computes its series once for
 * a list of candles and returns a function that compares a bar with the one before it. That is why
 * a signal marks the moment of a change and not a lasting state.
 */
import type { Candle } from '../market/createMarket'

export type Side = 'BUY' | 'SELL'

export interface Turn {
  side: Side
  reason: string
}

/** Prepares the candles once and then tells for each bar whether it asks for a trade. */
export type Rule = (candles: readonly Candle[]) => (bar: number) => Turn | null

export function ema(values: readonly number[], period: number): number[] {
  // Starts from the first value, so there is no gap at the front, but early results lean on that
  // value. With period 9 the weight is 0.2: 10 followed by 15 gives 10, then 11. An empty list
  // gives an empty one.
  let average = values[0] ?? 0
  return values.map((value) => (average += (value - average) * (2 / (period + 1))))
}

/** Wilder's way of averaging, which RSI and ATR share. */
export const smoothed = (values: readonly number[], period: number) => ema(values, 2 * period - 1)

export const closesOf = (candles: readonly Candle[]) => candles.map(({ close }) => close)

export function atr(candles: readonly Candle[], period = 14): number[] {
  const ranges = candles.map(({ high, low }, bar) => {
    // A gap counts towards the range: after a close of 1.1000, a bar from 1.1010 to 1.1030
    // measures 0.0030. The first bar has no earlier close and measures high minus low.
    const before = candles[bar - 1]?.close ?? low
    return Math.max(high, before) - Math.min(low, before)
  })
  return smoothed(ranges, period)
}

export function rsi(candles: readonly Candle[], period = 14): number[] {
  const closes = closesOf(candles)
  const changes = closes.map((close, bar) => close - (closes[bar - 1] ?? close))
  const gains = smoothed(
    changes.map((change) => Math.max(change, 0)),
    period,
  )
  const moves = smoothed(changes.map(Math.abs), period)
  // The share of gains in all movement equals the usual RSI formula: 0.3 of 0.4 gives 75. Without
  // any movement, as on the first bar, it is a neutral 50.
  return gains.map((gain, bar) => (moves[bar] ? (gain / moves[bar]) * 100 : 50))
}

export function macd(
  candles: readonly Candle[],
  [fast, slow, signal]: readonly number[] = [12, 26, 9],
): { line: number[]; signal: number[] } {
  const closes = closesOf(candles)
  const slowLine = ema(closes, slow!)
  const line = ema(closes, fast!).map((value, bar) => value - slowLine[bar]!)
  return { line, signal: ema(line, signal!) }
}

export function emaCrossLines(candles: readonly Candle[]): { fast: number[]; slow: number[] } {
  const closes = closesOf(candles)
  return { fast: ema(closes, 12), slow: ema(closes, 26) }
}

export function stochastic(
  candles: readonly Candle[],
  kPeriod = 14,
  dPeriod = 3,
): { k: number[]; d: number[] } {
  const k = candles.map(({ close }, bar) => {
    // The first bars use the shorter window they have.
    const window = candles.slice(Math.max(0, bar - kPeriod + 1), bar + 1)
    const low = Math.min(...window.map((candle) => candle.low))
    const high = Math.max(...window.map((candle) => candle.high))
    // A flat window would divide by zero, so it counts as the middle.
    return high > low ? ((close - low) / (high - low)) * 100 : 50
  })
  return { k, d: ema(k, dPeriod) }
}

/** 1 where the one line rises through the other, -1 where it falls through it. */
function crossing(line: readonly number[], other: readonly number[] | number, bar: number): number {
  const at = (index: number) => (typeof other === 'number' ? other : other[index]!)
  const [before, now] = [line[bar - 1]! - at(bar - 1), line[bar]! - at(bar)]
  // Landing on the other line is no crossing yet; leaving it is. RSI at 29, 30, 31 against a level
  // of 30 rises through it on the third bar. At bar 0 the earlier value is missing, both
  // comparisons fail on NaN and the result is 0.
  if (before <= 0 && now > 0) return 1
  return before >= 0 && now < 0 ? -1 : 0
}

function follow(direction: number, rising: string, falling: string): Turn | null {
  if (direction === 0) return null
  return direction > 0 ? { side: 'BUY', reason: rising } : { side: 'SELL', reason: falling }
}

export const emaCross: Rule = (candles) => {
  const { fast, slow } = emaCrossLines(candles)
  return (bar) =>
    follow(
      crossing(fast, slow, bar),
      'The fast average has risen above the slow one.',
      'The fast average has fallen below the slow one.',
    )
}

export const rsiReturn =
  (low: number, high: number): Rule =>
  (candles) => {
    const strength = rsi(candles)
    return (bar) => {
      // Fires on the way back: from 28 to 33 with a low level of 30 is a BUY, while the fall below
      // 30 gave nothing.
      if (crossing(strength, low, bar) > 0) {
        return { side: 'BUY', reason: `RSI has come back above ${low} from an oversold market.` }
      }
      return crossing(strength, high, bar) < 0
        ? { side: 'SELL', reason: `RSI has come back below ${high} from an overbought market.` }
        : null
    }
  }

export const macdCross: Rule = (candles) => {
  const { line, signal } = macd(candles)
  return (bar) =>
    follow(
      crossing(line, signal, bar),
      'MACD has risen through its signal line.',
      'MACD has fallen through its signal line.',
    )
}

export const bandBreakout: Rule = (candles) => {
  const closes = closesOf(candles)
  // `side` is 1 for the upper and -1 for the lower band, two standard deviations from the mean of
  // up to 20 closes, the bar's own included.
  const bandAt = (bar: number, side: number) => {
    const window = closes.slice(Math.max(0, bar - 19), bar + 1)
    const mean = window.reduce((sum, close) => sum + close, 0) / window.length
    const variance = window.reduce((sum, close) => sum + (close - mean) ** 2, 0) / window.length
    return mean + side * 2 * Math.sqrt(variance)
  }
  return (bar) => {
    // Each close is compared with the band of its own bar. Requiring the earlier one to be inside
    // reports only the first close of a breakout.
    if (closes[bar]! > bandAt(bar, 1) && closes[bar - 1]! <= bandAt(bar - 1, 1)) {
      return { side: 'BUY', reason: 'The price has closed above its upper band.' }
    }
    return closes[bar]! < bandAt(bar, -1) && closes[bar - 1]! >= bandAt(bar - 1, -1)
      ? { side: 'SELL', reason: 'The price has closed below its lower band.' }
      : null
  }
}

export const stochasticTurn: Rule = (candles) => {
  const { k, d } = stochastic(candles)
  return (bar) => {
    const direction = crossing(k, d, bar)
    // Without a crossing the second test applies and may pass, but `follow` then returns null for
    // direction 0.
    const isAtEdge = direction > 0 ? k[bar]! < 25 : k[bar]! > 75
    return isAtEdge
      ? follow(
          direction,
          'The stochastic has turned up near the low of its range.',
          'The stochastic has turned down near the high of its range.',
        )
      : null
  }
}
