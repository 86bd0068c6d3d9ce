/*
 * Serves candles and technical readings for one instrument in a single answer. The request's
 * schema fills in what the caller leaves out, and the handler then adds each half only if it is
 * asked for. Candles come from the market, readings from the opinion that `readMarket` forms.
 */
import type { Area, GatewayContext } from '../context'
import { GatewayError } from '../errors'
import { TIMEFRAME_MINUTES, type Timeframe } from '../market/createMarket'
import { findInstrument } from '../market/instruments'
import { readMarket, sentimentOf } from '../signals/opinion'

interface UnifiedRequest {
  timeframe: Timeframe
  candles_required: number
  closed_only: boolean
  price: string
  include_ohlc: boolean
  indicators: string[]
}

/**
 * Fastify applies the defaults before the handler runs, so `UnifiedRequest` can declare each field
 * as present.
 */
const unifiedRequest = {
  type: 'object',
  properties: {
    timeframe: { enum: Object.keys(TIMEFRAME_MINUTES), default: 'H1' },
    candles_required: { type: 'integer', minimum: 1, maximum: 5000, default: 100 },
    closed_only: { type: 'boolean', default: false },
    price: { type: 'string', pattern: '^[MBA]+$', default: 'M' },
    include_ohlc: { type: 'boolean', default: true },
    indicators: { type: 'array', items: { type: 'string' }, default: [] },
  },
}

function ohlcRows({ market, now }: GatewayContext, instrument: string, request: UnifiedRequest) {
  const { timeframe, candles_required: count, closed_only: closedOnly, price } = request
  // The last candle may still be running. For closed ones only, one more is read and the last
  // dropped below: for 100 wanted, 101 are read and 100 sent.
  const series = market.candles(instrument, timeframe, closedOnly ? count + 1 : count)
  // Either letter brings bid, ask and mid closes together; "M" alone leaves the rows plain.
  const withSides = /[BA]/.test(price)
  return series.slice(0, closedOnly ? -1 : undefined).map(({ time, ...candle }) => {
    const row = { time: new Date(time).toISOString(), ...candle }
    if (!withSides) return row
    // Quotes are taken at the candle's last millisecond, or now if it is still open. An hourly
    // candle from 10:00 gives 10:59:59.999, but 10:20 when asked at 10:20.
    const closedAt = Math.min(now(), time + TIMEFRAME_MINUTES[timeframe] * 60_000 - 1)
    const { bid, ask, mid } = market.quoteAround(instrument, candle.close, closedAt)
    return { ...row, bid_close: bid, ask_close: ask, mid_close: mid }
  })
}

/**
 * The bounds themselves are neutral: 0.55 and 0.45 both are, 0.56 is bullish.
 */
const directionWord = (bullish: number) =>
  bullish > 0.55 ? 'bullish' : bullish < 0.45 ? 'bearish' : 'neutral'

function technicalReadings({ market }: GatewayContext, instrument: string, timeframe: Timeframe) {
  const opinion = readMarket(market, instrument, timeframe)
  return {
    sentiment_score: sentimentOf(opinion),
    indicators: {
      rsi: { current_value: opinion.rsi, signal: directionWord(opinion.scorecard.strength) },
      macd: { signal: directionWord(opinion.scorecard.momentum) },
      stoch: { signal: directionWord(opinion.scorecard.range) },
    },
  }
}

export const analysis: Area = (app, gateway) => {
  app.post<{ Params: { instrument: string }; Body: UnifiedRequest }>(
    '/api/v1/analysis/unified/:instrument',
    { schema: { body: unifiedRequest } },
    (request) => {
      gateway.requireUser(request)
      const { instrument } = request.params
      if (!findInstrument(instrument)) {
        throw new GatewayError(404, `Unknown instrument ${instrument}`)
      }
      const { timeframe, indicators, include_ohlc: includeOhlc } = request.body
      // Spreading `false` adds nothing, so a half that is not wanted is missing from the answer
      // rather than null.
      return {
        instrument,
        timeframe,
        ...(indicators.length > 0 && technicalReadings(gateway, instrument, timeframe)),
        ...(includeOhlc && { ohlc_data: { data: ohlcRows(gateway, instrument, request.body) } }),
      }
    },
  )
}
