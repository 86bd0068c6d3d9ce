/*
 * Turns what screens ask about markets (technical analysis, briefings, events, news, chat) into
 * gateway requests. Callers hand over partial options; the methods fill in defaults and bring
 * timeframes to one form before anything is sent. Technical analysis goes through
 * `requestUnifiedAnalysis`, most other calls straight to `gateway`. No state is kept between
 * calls, and many replies are typed `unknown`, so the caller has to check their shape before using
 * them.
 */
import type { ChatRequest } from '@/core/types/chat'
import type { InstrumentCode } from '@/core/utils/pairs'
import { normalizeTimeframe } from '@/core/utils/timeframes'
import { gateway, route } from './gateway'
import { getEnhancedIndicatorCategories } from './market'
import {
  requestUnifiedAnalysis,
  type UnifiedAnalysisReply,
  type UnifiedAnalysisRequest,
} from './unifiedAnalysis'

/**
 * The timeframe is loosened to a plain string because `normalizeTimeframe` converts it later.
 * `price`, `include_ohlc` and `closed_only` are taken out of the type, and the method below
 * doesn't pass them on either.
 */
export type TechnicalAnalysisOptions = Partial<
  Omit<UnifiedAnalysisRequest, 'timeframe' | 'price' | 'include_ohlc' | 'closed_only'>
> & { timeframe?: string }

export interface BriefingOptions {
  timeframe?: string
  force_refresh?: boolean
  candles_required?: number
}

export interface BriefingRefreshOptions {
  timeframe?: string
  mode?: string
  candles_required?: number
  max_levels?: number
  date_range?: unknown
}

/**
 * An empty string or a zero counts as "not set" in each of these, see `getEconomicEvents`.
 */
export interface EconomicEventFilters {
  limit?: number
  days?: number
  impact?: string
  currency?: string
  country?: string
}

/** Some screens call what they show `context`. */
export type ChatMessage = ChatRequest & { context?: unknown }

export const analysisService = {
  // Defaults are set with `??`, so an explicit `false` or 0 survives: `max_levels: 0` is sent as
  // 0, while leaving it out sends 8. The timeframe has no default here; `normalizeTimeframe` gets
  // `undefined` when none is given, unlike in the briefings, which put in D1 first.
  async getUnifiedTechnicalAnalysis(
    instrument: InstrumentCode,
    options: TechnicalAnalysisOptions = {},
  ): Promise<UnifiedAnalysisReply> {
    return requestUnifiedAnalysis(instrument, {
      mode: options.mode ?? 'realtime',
      timeframe: normalizeTimeframe(options.timeframe),
      candles_required: options.candles_required ?? 100,
      indicators: options.indicators ?? ['rsi', 'macd', 'stoch'],
      include_support_resistance: options.include_support_resistance ?? true,
      include_trend_lines: options.include_trend_lines ?? true,
      include_patterns: options.include_patterns ?? true,
      include_mtf: options.include_mtf ?? true,
      include_ai_summary: options.include_ai_summary ?? false,
      max_levels: options.max_levels ?? 8,
      date_range: options.date_range,
    })
  },

  async getUnifiedAnalysis(
    instrument: InstrumentCode,
    options?: TechnicalAnalysisOptions,
  ): Promise<UnifiedAnalysisReply> {
    return analysisService.getUnifiedTechnicalAnalysis(instrument, options)
  },

  // `||` makes an empty timeframe count as missing, so both end up as D1. The other two options
  // use `??` and keep a given `false` or 0.
  async getChartBriefing(
    instrument: InstrumentCode,
    options: BriefingOptions = {},
  ): Promise<unknown> {
    return gateway.get(route`/api/v1/analysis/briefing/${instrument}`, {
      timeframe: normalizeTimeframe(options.timeframe || 'D1'),
      force_refresh: options.force_refresh ?? false,
      candles_required: options.candles_required ?? 200,
    })
  },

  // Posts to the same path that `getChartBriefing` reads, with `force_refresh` fixed to true, so
  // callers cannot switch it off. Mode, levels and date range can be set here but not in the plain
  // reading.
  async refreshChartBriefing(
    instrument: InstrumentCode,
    options: BriefingRefreshOptions = {},
  ): Promise<unknown> {
    return gateway.post(route`/api/v1/analysis/briefing/${instrument}`, {
      timeframe: normalizeTimeframe(options.timeframe || 'D1'),
      force_refresh: true,
      mode: options.mode ?? 'realtime',
      candles_required: options.candles_required ?? 200,
      max_levels: options.max_levels ?? 8,
      date_range: options.date_range,
    })
  },

  async getMarketContext(
    symbol: InstrumentCode,
    options: { timeframe?: string } = {},
  ): Promise<unknown> {
    return gateway.get(route`/api/v1/market/context/${symbol}`, {
      timeframe: normalizeTimeframe(options.timeframe || 'D1'),
    })
  },

  async getEnhancedFundamentalAnalysis(symbol: string, query?: object): Promise<unknown> {
    return gateway.get(route`/api/v1/enhanced-fundamental-analysis/analyze/${symbol}`, query)
  },

  // The symbols travel as one comma-separated value: `['EURUSD', 'GBPUSD']` becomes
  // `EURUSD,GBPUSD`. `query` is spread last, so a `symbols` key in it would replace that list.
  async analyzeMultipleSymbols(symbols: string[], query?: object): Promise<unknown> {
    return gateway.get('/api/v1/enhanced-fundamental-analysis/analyze-multiple', {
      symbols: symbols.join(','),
      ...query,
    })
  },

  // `||` turns 0 and empty strings into `undefined`, so a cleared form field is treated like one
  // that was not filled in.
  async getEconomicEvents(filters: EconomicEventFilters = {}): Promise<unknown> {
    return gateway.get('/api/v1/public/economic-events', {
      limit: filters.limit || undefined,
      days: filters.days || undefined,
      impact: filters.impact || undefined,
      currency: filters.currency || undefined,
      country: filters.country || undefined,
    })
  },

  // Filters by the first three letters of the pair: EUR for a code that starts with EURUSD. Events
  // of the second currency are not asked for.
  async getEconomicEventsForSymbol(symbol: InstrumentCode): Promise<unknown> {
    return analysisService.getEconomicEvents({ currency: symbol.slice(0, 3) })
  },

  /** Has the gateway fetch the live calendar into its own store. */
  async collectEconomicEvents(): Promise<unknown> {
    return gateway.post('/api/v1/public/calendar/collect')
  },

  async getNews(symbol?: string): Promise<unknown> {
    return gateway.get('/api/v1/public/news', { symbol: symbol || undefined })
  },

  async getAvailableIndicators(): Promise<unknown> {
    return gateway.get('/api/v1/indicators/available')
  },

  getEnhancedIndicatorCategories,

  async analysisChat(message: ChatMessage): Promise<unknown> {
    return gateway.post('/api/v1/analysis/chat', toChatRequest(message))
  },

  async forexChat(message: ChatMessage): Promise<unknown> {
    return gateway.post('/api/v1/forex/chat', toChatRequest(message))
  },

  async developStrategy(request: object): Promise<unknown> {
    return gateway.post('/api/v1/forex-agent/develop-strategy', request)
  },
}

/**
 * Copies four named fields, so extra properties a screen has on its message are not sent.
 * `context` goes out as `forex_context`, and just when `forex_context` itself is null or
 * undefined; if both are set, `context` is dropped.
 */
function toChatRequest(message: ChatMessage): ChatRequest {
  return {
    message: message.message,
    session_id: message.session_id,
    use_tools: message.use_tools,
    forex_context: message.forex_context ?? message.context,
  }
}
