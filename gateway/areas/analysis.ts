import type { Area, GatewayContext } from '../context'
import { GatewayError } from '../errors'
import { TIMEFRAME_MINUTES, type Timeframe } from '../market/createMarket'
import { findInstrument } from '../market/instruments'

interface UnifiedRequest {
  timeframe: Timeframe
  candles_required: number
  closed_only: boolean
  price: string
  include_ohlc: boolean
}

const unifiedRequest = {
  type: 'object',
  properties: {
    timeframe: { enum: Object.keys(TIMEFRAME_MINUTES), default: 'H1' },
    candles_required: { type: 'integer', minimum: 1, maximum: 5000, default: 100 },
    closed_only: { type: 'boolean', default: false },
    price: { type: 'string', pattern: '^[MBA]+$', default: 'M' },
    include_ohlc: { type: 'boolean', default: true },
  },
}

function ohlcRows({ market, now }: GatewayContext, instrument: string, request: UnifiedRequest) {
  const { timeframe, candles_required: count, closed_only: closedOnly, price } = request
  const series = market.candles(instrument, timeframe, closedOnly ? count + 1 : count)
  const withSides = /[BA]/.test(price)
  return series.slice(0, closedOnly ? -1 : undefined).map(({ time, ...candle }) => {
    const row = { time: new Date(time).toISOString(), ...candle }
    if (!withSides) return row
    const closedAt = Math.min(now(), time + TIMEFRAME_MINUTES[timeframe] * 60_000 - 1)
    const { bid, ask, mid } = market.quoteAround(instrument, candle.close, closedAt)
    return { ...row, bid_close: bid, ask_close: ask, mid_close: mid }
  })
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
      const { timeframe, include_ohlc: includeOhlc } = request.body
      return {
        instrument,
        timeframe,
        ...(includeOhlc && { ohlc_data: { data: ohlcRows(gateway, instrument, request.body) } }),
      }
    },
  )
}
