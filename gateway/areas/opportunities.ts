/*
 * Gives an opinion on a trade the user intends to make. The request is checked, the market is read
 * for the instrument and timeframe, and that reading is then judged against the side and prices in
 * the request. Nothing is kept between requests.
 */
import { randomUUID } from 'node:crypto'
import type { Area } from '../context'
import { GatewayError } from '../errors'
import { TIMEFRAME_MINUTES, type Timeframe } from '../market/createMarket'
import { findInstrument } from '../market/instruments'
import { judgeTrade, readMarket } from '../signals/opinion'
import type { Side } from '../signals/rules'

interface AnalyzeRequest {
  instrument: string
  timeframe: string
  side: Side
  entry_price?: number | null
  stop_loss?: number | null
  take_profit?: number | null
  units?: number
}

/**
 * Null is allowed so that a client can send a price it has not set; zero and negative prices are
 * refused.
 */
const price = { type: ['number', 'null'], exclusiveMinimum: 0 }

const analyzeRequest = {
  type: 'object',
  required: ['instrument', 'side'],
  properties: {
    instrument: { type: 'string' },
    timeframe: { type: 'string', default: 'H1' },
    side: { enum: ['BUY', 'SELL'] },
    entry_price: price,
    stop_loss: price,
    take_profit: price,
    units: { type: 'number', exclusiveMinimum: 0 },
  },
}

/** What the co-pilot says about an intended trade. */
export const opportunities: Area = (app, { market, requireUser }) => {
  app.post<{ Body: AnalyzeRequest }>(
    '/api/v1/mom/analyze',
    { schema: { body: analyzeRequest } },
    (request) => {
      requireUser(request)
      const { instrument, timeframe } = request.body
      if (!findInstrument(instrument)) {
        throw new GatewayError(404, `Unknown instrument ${instrument}`)
      }
      // The daily chart goes by "D" as well.
      const code = timeframe in TIMEFRAME_MINUTES ? (timeframe as Timeframe) : 'D1'
      const opinion = readMarket(market, instrument, code)
      // The id is new for each call, so asking twice about the same trade gives two decisions.
      return { decision_id: randomUUID(), ...judgeTrade(opinion, request.body) }
    },
  )
}
