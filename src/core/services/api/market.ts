/*
 * Reads candles, prices, instruments and market state for the screens. Candles and the latest
 * price share one path: `requestRows` asks for a unified analysis with the extras switched off and
 * takes the rows out of the reply, and `toPrice` turns the last row into a price. The two differ
 * when rows are missing: candles come back as an empty list, whereas a price is refused with an
 * error. The remaining requests go straight to the `gateway`.
 */
import type { HealthReply } from '@/core/types/health'
import type { OhlcDataRow, Price } from '@/core/types/market'
import { toNumber } from '@/core/utils/numbers'
import type { InstrumentCode } from '@/core/utils/pairs'
import { normalizeTimeframe } from '@/core/utils/timeframes'
import { gateway, route } from './gateway'
import { requestUnifiedAnalysis, type UnifiedAnalysisRequest } from './unifiedAnalysis'

export interface MarketStatusReply {
  status?: string
  [field: string]: unknown
}

/** The gateway's rows, in the order in which it ranks them. */
export interface MarketMoversReply {
  data: { gainers: unknown[]; losers: unknown[] }
}

/** A price that took longer would be an old one. */
const PRICE_TIMEOUT_MS = 10_000

/**
 * Both candle requests spread this first and then add timeframe, count and price. `closed_only`
 * must stay false, because the latest price is read from the candle that is still forming.
 */
const candlesOnly = {
  mode: 'realtime',
  closed_only: false,
  indicators: [],
  include_ohlc: true,
  include_support_resistance: false,
  include_trend_lines: false,
  include_patterns: false,
  include_mtf: false,
  include_ai_summary: false,
} satisfies Partial<UnifiedAnalysisRequest>

export const marketService = {
  async getMarketHealth(): Promise<HealthReply> {
    return gateway.get('/api/v1/market/health')
  },

  async getMarketStatus(): Promise<MarketStatusReply> {
    return gateway.get('/api/v1/market/status')
  },

  async getInstruments(): Promise<unknown> {
    // A body without `instruments` gives undefined rather than an empty list, so callers must
    // check before they iterate.
    const { instruments } = await gateway.get<{ instruments?: unknown }>('/api/v1/instruments')
    return instruments
  },

  async addInstrument(instrument: InstrumentCode): Promise<unknown> {
    return gateway.post('/api/v1/instruments', instrument)
  },

  async removeInstrument(instrument: InstrumentCode): Promise<unknown> {
    return gateway.delete(route`/api/v1/instruments/${instrument}`)
  },

  /** Oldest first; the last candle is still forming. */
  async getCandles(
    instrument: InstrumentCode,
    timeframe: string,
    count?: number,
    options?: { timeout?: number },
  ): Promise<OhlcDataRow[]> {
    // The gateway has its own spelling of timeframes: '1d' with a count of 300 is sent as
    // timeframe D1 and candles_required 300.
    const request = {
      ...candlesOnly,
      timeframe: normalizeTimeframe(timeframe),
      candles_required: count,
      price: 'M',
    } as const
    return requestRows(instrument, request, options)
  },

  async getLatestPrice(instrument: InstrumentCode): Promise<Price> {
    const request = {
      ...candlesOnly,
      timeframe: 'M1',
      candles_required: 2,
      price: 'MBA',
    } as const
    const rows = await requestRows(instrument, request, { timeout: PRICE_TIMEOUT_MS })
    // Rows come oldest first, so the last one is the newest. An empty list gives undefined here
    // and ends in the error below.
    const row = rows.at(-1)
    if (!row) throw new Error('UDS returned no candles for latest price poll')
    return toPrice(instrument, row)
  },

  async getMarketMovers(): Promise<MarketMoversReply> {
    const reply = await gateway.get<Movers & { data?: Movers }>('/api/v1/market/movers')
    // Accepts the lists with or without a `data` envelope: { gainers: [1] } and { data: { gainers:
    // [1] } } both give gainers [1] and losers []. An empty body gives two empty lists.
    const { gainers, losers } = reply?.data ?? reply ?? {}
    return { data: { gainers: gainers ?? [], losers: losers ?? [] } }
  },

  async getMarketAnalysis(instrument: InstrumentCode, timeframe: string): Promise<unknown> {
    return gateway.get(route`/api/v1/market/analysis/${instrument}`, { timeframe })
  },

  getEnhancedIndicatorCategories,
}

/** None when the reply has another shape. */
async function requestRows(
  instrument: InstrumentCode,
  request: UnifiedAnalysisRequest,
  options?: { timeout?: number },
): Promise<OhlcDataRow[]> {
  const reply = await requestUnifiedAnalysis(instrument, request, options)
  const rows = reply?.ohlc_data?.data
  // A body of null or a `data` that is text gives []. A request that fails isn't caught here, so
  // its error reaches the caller.
  return Array.isArray(rows) ? rows : []
}

type Movers = Partial<MarketMoversReply['data']>

/**
 * Each side looks for its own closing value, then its plain field, then the candle's close. {
 * close: 1.5 } gives 1.5 for bid, ask and mid, while a row with just bid_close '1.08501' and
 * ask_close '1.08515' has no mid and takes the bid, 1.08501, as its price.
 */
function toPrice(instrument: InstrumentCode, row: OhlcDataRow): Price {
  // `??` moves on for null and undefined alone, so an empty bid is not replaced by the close but
  // rejected below.
  const bid = toNumber(row.bid_close ?? row.bid ?? row.close)
  const ask = toNumber(row.ask_close ?? row.ask ?? row.close)
  const mid = toNumber(row.mid_close ?? row.mid ?? row.close)
  if (bid === null || ask === null) {
    throw new Error('UDS returned non-numeric bid/ask in unified ohlc_data')
  }
  // An unknown `mid` is left out instead of being set to null. A row without a time gets the
  // current time of this machine.
  return {
    instrument,
    time: row.time ? String(row.time) : new Date().toISOString(),
    bid,
    ask,
    ...(mid === null ? {} : { mid }),
    price: mid ?? bid,
  }
}

/** An optional extra of the gateway: an empty list where there is none. */
export async function getEnhancedIndicatorCategories(): Promise<unknown> {
  try {
    // The `await` is needed: without it the promise would leave the `try` before it fails, and the
    // `catch` would not run.
    return await gateway.get('/api/v1/market/analysis/indicators/categories')
  } catch {
    console.warn('Enhanced indicator categories not available, returning empty array')
    return []
  }
}
