import { toChartTime, type ChartTime } from '@/core/utils/chartTime'
import { toNumber } from '@/core/utils/numbers'
import { pairLetters, toInstrumentCode, toPairName } from '@/core/utils/pairs'
import { isRecord } from '@/core/utils/records'
import { parseAiFamily, type AiFamily } from './aiRuntimeFamilies'

export type SignalDirection = 'BUY' | 'SELL' | 'HOLD'

export type SignalStrength = 'very-strong' | 'strong' | 'moderate' | 'weak' | 'very-weak'

/** A signal of any feed, as every screen reads it. */
export interface DisplaySignal {
  id: string
  /** "EUR/USD"; empty when the record names no pair. */
  pair: string
  /** "EUR_USD", as the feed writes it. */
  symbol: string
  type: SignalDirection
  direction: SignalDirection
  strength: string
  /** Percent. */
  confidence: number
  /** Prices are 0 when the record has none. */
  entryPrice: number
  takeProfit: number
  stopLoss: number
  timeframe: string
  timestamp: string
  strategy_id: string
  backtest_validation: Record<string, unknown>
  metadata: Record<string, unknown> & { ai_family: AiFamily }
  /** The same facts under the names that older screens read. */
  time: string
  entry: number
  target: number
  stop: number
  price: number
}

export type RawSignal = Record<string, unknown>

function textOf(value: unknown): string {
  return typeof value === 'string' || typeof value === 'number' ? String(value) : ''
}

function directionOf(value: unknown): SignalDirection {
  const text = textOf(value).toUpperCase()
  if (text === '1' || text === 'BUY') return 'BUY'
  return text === '-1' || text === 'SELL' ? 'SELL' : 'HOLD'
}

/** Feeds send shares of 1 as well as percents; a figure that can be neither counts as none. */
function percentOf(confidence: unknown): number {
  const value = toNumber(confidence) ?? 0
  if (value < 0 || value > 100) return 0
  return value > 1 ? value : value * 100
}

export function mapConfidenceToStrength(confidence: unknown): SignalStrength {
  const percent = percentOf(confidence)
  if (percent >= 80) return 'very-strong'
  if (percent >= 60) return 'strong'
  if (percent >= 40) return 'moderate'
  return percent >= 20 ? 'weak' : 'very-weak'
}

/** A readable time becomes ISO 8601; a text stays as it is. */
function timeTextOf(value: unknown): string {
  if (typeof value === 'string') return value
  const date = new Date((toChartTime(value) ?? NaN) * 1000)
  return Number.isNaN(date.getTime()) ? textOf(value) : date.toISOString()
}

function strategyIdOf(raw: RawSignal): string {
  const id = textOf(raw.registry_strategy_id || raw.strategy_id || raw.strategyId)
  if (id && id !== 'unknown') return id
  const name = textOf(raw.strategy)
  if (name.includes('_')) return name
  if (name === 'combo' && Array.isArray(raw.combo_strategies)) {
    return `combo_${raw.combo_strategies.join('_')}`
  }
  const source = name || textOf(raw.signal_id).split('_')[0]
  return source ? `${source}_simple` : 'unknown'
}

export function formatSignalForDisplay(raw: RawSignal): DisplaySignal {
  const first = (...names: string[]) => names.map((name) => raw[name]).find(Boolean)
  const priceIn = (...names: string[]) =>
    names.map((name) => toNumber(raw[name]) ?? 0).find((price) => price > 0) ?? 0

  const strategyId = strategyIdOf(raw)
  const symbol = textOf(raw.symbol) || toInstrumentCode(textOf(raw.pair))
  const timeframe = textOf(raw.timeframe) || 'H1'
  const type = directionOf(first('type', 'direction', 'signal', 'signal_type'))
  const sentTime = timeTextOf(first('timestamp', 'time', 'created_at', 'date'))
  const timestamp = sentTime || new Date().toISOString()
  const entryPrice = priceIn('entryPrice', 'entry_price', 'price')
  const takeProfit = priceIn('takeProfit', 'take_profit')
  const stopLoss = priceIn('stopLoss', 'stop_loss')
  const metadata = isRecord(raw.metadata) ? raw.metadata : {}

  return {
    id:
      textOf(first('id', 'signal_id')) ||
      ['signal', strategyId, pairLetters(symbol), timeframe, type, sentTime].join('_'),
    pair: textOf(raw.pair) || toPairName(symbol),
    symbol,
    type,
    direction: directionOf(first('direction', 'type', 'signal', 'signal_type')),
    strength: textOf(raw.strength) || mapConfidenceToStrength(raw.confidence),
    confidence: percentOf(raw.confidence),
    entryPrice,
    takeProfit,
    stopLoss,
    timeframe,
    timestamp,
    strategy_id: strategyId,
    backtest_validation: isRecord(raw.backtest_validation) ? raw.backtest_validation : {},
    metadata: {
      ...metadata,
      source: raw.source || metadata.source,
      status: raw.status,
      ai_family: parseAiFamily(strategyId),
    },
    time: timestamp,
    entry: entryPrice,
    target: takeProfit,
    stop: stopLoss,
    price: entryPrice,
  }
}

/** For sorting: unreadable times come out as the oldest. */
export function signalTime({ timestamp }: DisplaySignal): ChartTime {
  return toChartTime(timestamp) ?? 0
}

export const newestFirst = (one: DisplaySignal, other: DisplaySignal) =>
  signalTime(other) - signalTime(one)

const READINGS_KEPT = 1000

/**
 * A record that comes again unchanged gives the signal that it gave before. Its card is not drawn
 * again then, and one that came without a time keeps the time at which it was first seen.
 */
export function createSignalReader(): (raw: RawSignal) => DisplaySignal {
  const readings = new Map<string, DisplaySignal>()
  return (raw) => {
    const text = JSON.stringify(raw)
    const signal = readings.get(text) ?? formatSignalForDisplay(raw)
    readings.delete(text)
    readings.set(text, signal)
    if (readings.size > READINGS_KEPT) readings.delete(readings.keys().next().value!)
    return signal
  }
}
