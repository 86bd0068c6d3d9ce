import type { OhlcDataRow } from '@/core/types/market'
import type { InstrumentCode } from '@/core/utils/pairs'
import type { TimeframeCode } from '@/core/utils/timeframes'
import { gateway, route } from './gateway'

export interface UnifiedAnalysisRequest {
  mode: string
  timeframe: TimeframeCode
  candles_required?: number
  /** False includes the candle that is still forming. */
  closed_only?: boolean
  /** "M" for mid prices, "MBA" for mid, bid and ask. */
  price?: 'M' | 'MBA'
  indicators: string[]
  include_ohlc?: boolean
  include_support_resistance: boolean
  include_trend_lines: boolean
  include_patterns: boolean
  include_mtf: boolean
  include_ai_summary: boolean
  max_levels?: number
  date_range?: unknown
}

export interface UnifiedAnalysisReply {
  ohlc_data?: { data?: OhlcDataRow[] }
  [part: string]: unknown
}

/** The gateway's one road to candles, prices and technical analysis. */
export async function requestUnifiedAnalysis(
  instrument: InstrumentCode,
  request: UnifiedAnalysisRequest,
  options?: { timeout?: number },
): Promise<UnifiedAnalysisReply> {
  return gateway.post(route`/api/v1/analysis/unified/${instrument}`, request, {
    ...options,
    // A summary takes the time that a chat reply takes.
    isReading: !request.include_ai_summary,
  })
}
