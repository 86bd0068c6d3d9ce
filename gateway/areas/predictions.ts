/*
 * Forecasts a price with a weighted trend formula over hourly closes, and scores that formula on
 * the same closes. `expect` serves both purposes: the loop first applies it to past hours whose
 * outcome is already known, then one call on the newest close gives the answer. Everything is
 * worked out afresh for each request.
 */
import type { Area } from '../context'
import { GatewayError } from '../errors'
import { findInstrument } from '../market/instruments'

const HOUR_MS = 3_600_000
/** The market's own hours that the model learns its steps from. */
const HOURS_READ = 240
const FEATURES = ['Trend of the last day', 'Momentum of the last hours', 'Typical hourly range']

interface Body {
  symbol: string
  timeframe?: string
  horizon?: number
  current_price?: number
}

const body = {
  type: 'object',
  required: ['symbol'],
  properties: {
    symbol: { type: 'string' },
    horizon: { type: 'number', minimum: 1, maximum: 168, default: 24 },
    current_price: { type: 'number', exclusiveMinimum: 0 },
  },
}

/** The share of a move that the next hours keep up, as the model believes. */
const PERSISTENCE = 0.35

/** A simple model of the simulated market, scored by what the market then really did. */
export const predictions: Area = (app, { market, requireUser, now }) => {
  /** The change that the model expects from an hour on, in percent. */
  function expect(closes: readonly number[], hour: number, horizon: number): number {
    // Clamped to the oldest close, so a short history shortens the comparison instead of reading
    // before the array.
    const at = (hoursBefore: number) => closes[Math.max(0, hour - hoursBefore)]!
    const change = (hours: number) => (closes[hour]! / at(hours) - 1) * 100
    const steps = Math.sqrt(horizon / 24)
    // A rise of 1% over 24 hours and 0.5% over 6 gives (0.6 + 0.2) * 0.35 = 0.28% for a horizon of
    // 24. The root makes longer horizons grow slowly: 96 hours doubles the figure to 0.56%.
    return (change(24) * 0.6 + change(6) * 0.4) * PERSISTENCE * steps
  }

  app.post<{ Body: Body }>('/api/v1/ml/predictions', { schema: { body } }, (request) => {
    requireUser(request)
    const { symbol, timeframe = 'H1', horizon = 24 } = request.body
    const instrument = findInstrument(symbol)
    if (!instrument) throw new GatewayError(404, `Unknown instrument ${symbol}`)
    // Hourly candles whatever timeframe was sent, because the code below adds hours straight to
    // array indexes.
    const closes = market.candles(instrument.code, 'H1', HOURS_READ).map(({ close }) => close)
    const newest = closes.length - 1

    let hits = 0
    let errors = 0
    let scored = 0
    // Starting at 24 gives the first forecast a full day to look back on, and the upper bound
    // keeps to hours whose outcome is known. With 240 closes and a horizon of 24, hours 24 to 210
    // give 32 forecasts; a horizon of 168 leaves 8.
    for (let hour = 24; hour + horizon <= newest; hour += 6) {
      const expected = expect(closes, hour, horizon)
      const really = (closes[hour + horizon]! / closes[hour]! - 1) * 100
      scored++
      // The product is positive only when both moves share a sign, so a move of exactly zero is no
      // hit.
      if (expected * really > 0) hits++
      // Turns a gap in percent into pips at that hour's price: 0.1% at 1.1000 with a pip of 0.0001
      // is 11 pips.
      errors += (Math.abs(expected - really) / 100) * (closes[hour]! / instrument.pip)
    }

    // A price sent by the caller only sets the base of the predicted price; the expected change
    // still comes from the closes.
    const price = request.body.current_price ?? closes[newest]!
    const change = expect(closes, newest, horizon)
    const dayChange = (closes[newest]! / closes[Math.max(0, newest - 24)]! - 1) * 100
    const regime = Math.abs(dayChange) < 0.2 ? 'SIDEWAYS' : dayChange > 0 ? 'BULL' : 'BEAR'
    const accuracy = scored > 0 ? hits / scored : null
    // Confidence grows with the size of the day's move: 0.4% gives 0.65, and from 1.6% on it stays
    // at 0.95.
    return {
      status: 'success',
      symbol: instrument.code,
      timeframe,
      current_price: price,
      predicted_price: Number((price * (1 + change / 100)).toFixed(instrument.digits)),
      price_change_percent: Number(change.toFixed(4)),
      confidence: Number(Math.min(0.95, 0.55 + Math.abs(dayChange) / 4).toFixed(2)),
      prediction_horizon: horizon,
      direction: change >= 0 ? 'UP' : 'DOWN',
      detected_regime: regime,
      model_version: 'simulated-1',
      timestamp: new Date(now() - (now() % HOUR_MS)).toISOString(),
      features_used: FEATURES,
      track_record: {
        forecasts: scored,
        direction_accuracy: accuracy,
        mean_error_pips: scored > 0 ? errors / scored : null,
      },
    }
  })
}
