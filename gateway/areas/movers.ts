/*
 * Ranks the instruments by their change over the last day of hourly candles and serves the
 * strongest gainers and losers. Each row is computed afresh from the market, with numbers for
 * sorting and signed texts for display.
 */
import type { Area } from '../context'
import { INSTRUMENTS, type Instrument } from '../market/instruments'

const HOURS_COMPARED = 24
const ROWS_SERVED = 10

/** The pairs that moved most within a day. */
export const movers: Area = (app, { market, requireUser }) => {
  function moverOf({ code, digits, pip, base, quote }: Instrument) {
    const hours = market.candles(code, 'H1', HOURS_COMPARED)
    // Relies on the candles running from oldest to newest and on there being at least one.
    const [open, price] = [hours[0]!.open, hours.at(-1)!.close]
    const signed = (value: number, decimals: number) =>
      `${value < 0 ? '' : '+'}${value.toFixed(decimals)}`
    // From 1.1000 to 1.1055 with a pip of 0.0001 this gives +0.50% and +55.0 pips.
    const change = price - open
    return {
      id: code,
      symbol: code,
      price,
      change: signed(change, digits),
      changePercent: `${signed((change / open) * 100, 2)}%`,
      pips: Number((change / pip).toFixed(1)),
      pipsText: `${signed(change / pip, 1)} pips`,
      volume: hours.reduce((sum, { volume }) => sum + volume, 0),
      high: Math.max(...hours.map(({ high }) => high)),
      low: Math.min(...hours.map(({ low }) => low)),
      category: base === 'USD' || quote === 'USD' ? 'major' : 'minor',
    }
  }

  app.get('/api/v1/market/movers', (request) => {
    requireUser(request)
    // Reads the number back from the rounded text; parseFloat accepts the plus sign and stops at
    // the percent sign.
    const ranked = INSTRUMENTS.map(moverOf).sort(
      (a, b) => Number.parseFloat(b.changePercent) - Number.parseFloat(a.changePercent),
    )
    // The ranking runs from highest to lowest, so the losers are reversed to put the deepest fall
    // first. A pair whose pips round to 0 is in neither list.
    return {
      status: 'success',
      data: {
        gainers: ranked.filter(({ pips }) => pips > 0).slice(0, ROWS_SERVED),
        losers: ranked
          .filter(({ pips }) => pips < 0)
          .reverse()
          .slice(0, ROWS_SERVED),
      },
    }
  })
}
