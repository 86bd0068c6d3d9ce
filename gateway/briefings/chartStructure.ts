/*
 * Computes the state of a market, its price levels, a chart pattern and the trend of three
 * timeframes, all from candles up to one moment. The market is wrapped so that readMarket and the
 * code here look at the same past. Levels and patterns both start from the swing points that
 * `turns` finds, and measure nearness in parts of the opinion's range, so the tolerance follows
 * the size of the market's moves.
 */
import type { Candle, Market, Timeframe } from '../market/createMarket'
import type { Instrument } from '../market/instruments'
import { readMarket, sentimentOf } from '../signals/opinion'

const BARS_READ = 200
/** A turn stands out from as many bars on either side. */
const TURN_REACH = 3
const LEVELS_EACH_WAY = 3
const ALIGNED_TIMEFRAMES: readonly Timeframe[] = ['H1', 'H4', 'D1']

export interface Level {
  type: 'support' | 'resistance' | 'pivot'
  price: number
  strength: 'strong' | 'medium' | 'weak'
  source: 'swing_high' | 'swing_low' | 'fibonacci' | 'pivot_point'
  description: string
}

export interface Pattern {
  name: string
  direction: 'bullish' | 'bearish' | 'neutral'
  reliability: number
  completion: number
  description: string
}

/**
 * Exactly 0.4 and 0.6 still count as sideways.
 */
const trendWord = (trend: number) => (trend > 0.6 ? 'up' : trend < 0.4 ? 'down' : 'sideways')

/** What can be computed from a pair's candles as they stood at a moment. */
export function chartStructure(
  market: Market,
  instrument: Instrument,
  timeframe: Timeframe,
  at: number,
) {
  const past: Market = {
    ...market,
    // Fixes the moment for whoever reads through `past`; without it the opinions could include
    // later candles than the levels.
    candles: (code, period, count) => market.candles(code, period, count, at),
  }
  const opinion = readMarket(past, instrument.code, timeframe)
  const sentiment = sentimentOf(opinion)
  const trend = trendWord(opinion.scorecard.trend)
  const candles = past.candles(instrument.code, timeframe, BARS_READ)
  // Strength grows by 2 for each point of sentiment away from 50: 60 is a BUY of 70, 40 a SELL of
  // 70, and 95 is the cap. Between 44 and 56 the signal is WAIT.
  return {
    market: {
      regime: trend === 'sideways' ? 'range' : `trending_${trend}`,
      overall_signal: sentiment >= 56 ? 'BUY' : sentiment <= 44 ? 'SELL' : 'WAIT',
      signal_strength: Math.min(95, 50 + Math.abs(sentiment - 50) * 2),
      sentiment_score: sentiment,
      last_close: opinion.close,
      atr14: Number(opinion.range.toFixed(instrument.digits)),
    },
    key_levels: levelsOf(candles, instrument, opinion),
    patterns: patternsOf(candles, opinion.range),
    mtf: ALIGNED_TIMEFRAMES.map((period) => {
      const score = readMarket(past, instrument.code, period).scorecard.trend
      // Distance from the neutral 0.5 in either direction: 0.85 and 0.15 are strong, 0.7 is
      // moderate.
      const strength = Math.abs(score - 0.5) > 0.3 ? 'strong' : 'moderate'
      return { timeframe: period, trend: trendWord(score), strength }
    }),
  }
}

export type ChartStructure = ReturnType<typeof chartStructure>

function turns(candles: readonly Candle[], side: 'high' | 'low'): number[] {
  // Turns the search for a lowest low into one for a highest value, so one comparison does for
  // both sides.
  const sign = side === 'high' ? 1 : -1
  return candles
    .filter((candle, bar) => {
      const around = candles.slice(Math.max(0, bar - TURN_REACH), bar + TURN_REACH + 1)
      // Needs the full window of 7 bars, so the first and last three bars can't be turns. Equal
      // neighbours don't rule each other out and may both be listed. The result keeps the order of
      // the candles, which patternsOf relies on.
      return (
        around.length > 2 * TURN_REACH &&
        around.every((other) => sign * other[side] <= sign * candle[side])
      )
    })
    .map((candle) => candle[side])
}

function levelsOf(
  candles: readonly Candle[],
  { digits }: Instrument,
  { close, range }: { close: number; range: number },
): Level[] {
  // Counts bars whose span, widened by a quarter of the range at both ends, contains the price.
  const touches = (price: number) =>
    candles.filter(({ high, low }) => low - range / 4 <= price && price <= high + range / 4).length
  const level = (type: Level['type'], source: Level['source'], raw: number): Level => {
    // Rounded before counting, so the touches belong to the price that is shown.
    const price = Number(raw.toFixed(digits))
    const times = touches(price)
    const strength = times > 24 ? 'strong' : times > 8 ? 'medium' : 'weak'
    return { type, price, strength, source, description: `Touched by ${times} bars` }
  }
  // Works outward from the close and keeps a price only when it is more than half a range from
  // those kept already. With a close of 1.1 and a range of 0.002, the prices 1.101, 1.1015 and
  // 1.103 leave 1.101 and 1.103.
  const nearest = (prices: number[]) => {
    const apart: number[] = []
    for (const price of prices.sort((a, b) => Math.abs(a - close) - Math.abs(b - close))) {
      if (apart.every((other) => Math.abs(other - price) > range / 2)) apart.push(price)
    }
    return apart.slice(0, LEVELS_EACH_WAY)
  }
  const highs = nearest(turns(candles, 'high').filter((price) => price > close))
  const lows = nearest(turns(candles, 'low').filter((price) => price < close))

  const recent = candles.slice(-60)
  const top = Math.max(...recent.map(({ high }) => high))
  const bottom = Math.min(...recent.map(({ low }) => low))
  // The middle of the last 60 bars' span, the 50% retracement; it is support or resistance
  // depending on the side of the close.
  const middle = (top + bottom) / 2
  // Takes the bar before the last, or the only one there is; at least one candle is required.
  const before = candles.at(-2) ?? candles.at(-1)!
  const pivot = (before.high + before.low + before.close) / 3
  // Sorted by price from the top down, whatever the type or source.
  return [
    ...highs.reverse().map((price) => level('resistance', 'swing_high', price)),
    level(middle > close ? 'resistance' : 'support', 'fibonacci', middle),
    level('pivot', 'pivot_point', pivot),
    // At the edge of all that is known there is no turn to go by.
    ...(highs.length === 0 ? [level('resistance', 'pivot_point', close + range)] : []),
    ...(lows.length === 0 ? [level('support', 'pivot_point', close - range)] : []),
    ...lows.map((price) => level('support', 'swing_low', price)),
  ].sort((a, b) => b.price - a.price)
}

function patternsOf(candles: readonly Candle[], range: number): Pattern[] {
  const [formerHigh, lastHigh] = turns(candles, 'high').slice(-2)
  const [formerLow, lastLow] = turns(candles, 'low').slice(-2)
  // With fewer than two highs or two lows, one of these is undefined and no pattern can be named.
  if (!formerHigh || !lastHigh || !formerLow || !lastLow) return []
  const near = (a: number, b: number) => Math.abs(a - b) < range / 3
  const pattern = (name: string, direction: Pattern['direction'], description: string) => [
    { name, direction, reliability: 0.6, completion: 0.8, description },
  ]
  // Nearness is asked before direction, as two highs a hair apart would otherwise pass for a
  // slope. When highs and lows are both near, the double top wins.
  if (near(formerHigh, lastHigh)) {
    return pattern('Double top', 'bearish', 'Two highs ended at nearly the same price.')
  }
  if (near(formerLow, lastLow)) {
    return pattern('Double bottom', 'bullish', 'Two lows held at nearly the same price.')
  }
  if (lastHigh > formerHigh && lastLow > formerLow) {
    return pattern('Rising channel', 'bullish', 'Highs and lows both climb.')
  }
  if (lastHigh < formerHigh && lastLow < formerLow) {
    return pattern('Falling channel', 'bearish', 'Highs and lows both sink.')
  }
  // Both moving the same way was handled above, so here highs and lows go opposite ways and the
  // highs alone decide.
  return lastHigh < formerHigh
    ? pattern('Triangle', 'neutral', 'Lower highs meet higher lows.')
    : pattern('Broadening range', 'neutral', 'Each swing goes further than the last.')
}
