import type { CandleData } from '@/core/types/candles'
import { toChartTime } from '@/core/utils/chartTime'
import { toNumber } from '@/core/utils/numbers'
import { toInstrumentCode } from '@/core/utils/pairs'
import { timeframeSeconds } from '@/core/utils/timeframes'

export * from './chartOptionSets'

/** A candle as it may arrive: its time as seconds or a date text, its prices as numbers or texts. */
export interface CandleLike {
  time?: number | string
  open?: number | string
  high?: number | string
  low?: number | string
  close?: number | string
  volume?: number | string
}

/** `M`, `H` and `D` count minutes, hours and days; any other letter stands for one minute. */
export function getTimeframeInMs(timeframe: string): number {
  const [, unit, count] = /^([MHD])(\d*)$/.exec(timeframe) ?? []
  return unit ? timeframeSeconds(`${unit}1`) * 1000 * Number(count || 1) : 60_000
}

/** The start of the candle that holds an instant; both in milliseconds. */
export function normalizeTimestamp(timestamp: number, timeframe: string): number {
  const length = getTimeframeInMs(timeframe)
  return Math.floor(timestamp / length) * length
}

/** An instant as the user reads it on a chart of this timeframe, in his own time zone. */
export function formatTime(timestamp: number, timeframe: string): string {
  const seconds = toChartTime(timestamp)
  if (seconds === null) return ''
  const date = new Date(seconds * 1000)
  const minutes = { hour: '2-digit', minute: '2-digit' } as const
  if (timeframe.startsWith('D')) return date.toLocaleDateString()
  if (timeframe.startsWith('H')) {
    return date.toLocaleString(undefined, { month: 'short', day: 'numeric', ...minutes })
  }
  return date.toLocaleTimeString(undefined, { ...minutes, second: '2-digit' })
}

export function isValidCandle(candle: CandleLike | null | undefined): boolean {
  const bar = candle && toOhlc(candle)
  if (!bar || bar.time <= 0) return false
  return bar.high >= Math.max(bar.open, bar.close) && bar.low <= Math.min(bar.open, bar.close)
}

/** A candle without a time is the one that forms now; one with an unreadable time is none. */
export function normalizeCandle(candle: CandleLike | null | undefined): CandleData | null {
  if (!candle) return null
  const time = toChartTime(candle.time ?? Date.now())
  if (time === null) return null
  return {
    time,
    open: Number(candle.open),
    high: Number(candle.high),
    low: Number(candle.low),
    close: Number(candle.close),
    volume: Number(candle.volume) || 0,
  }
}

function toOhlc(candle: CandleLike) {
  const time = toChartTime(candle.time)
  const open = toNumber(candle.open)
  const high = toNumber(candle.high)
  const low = toNumber(candle.low)
  const close = toNumber(candle.close)
  if (time === null || open === null || high === null || low === null || close === null) return null
  return { time, open, high, low, close }
}

/** The candle nearest in time; of two equally near ones the first. */
export function findNearestCandle<Candle extends { time: number }>(
  candles: readonly Candle[] | null | undefined,
  timestamp: number,
): Candle | null {
  let nearest: Candle | null = null
  let shortest = Infinity
  for (const candle of candles ?? []) {
    const distance = Math.abs(candle.time - timestamp)
    if (distance < shortest) {
      nearest = candle
      shortest = distance
    }
  }
  return nearest
}

/** New candles take the place of those with the same time, unless `update` is false. */
export function mergeCandles<Candle extends CandleLike>(
  existingCandles: readonly Candle[] | null | undefined,
  newCandles: readonly Candle[] | Candle | null | undefined,
  update = true,
): readonly Candle[] {
  if (!newCandles) return existingCandles ?? []
  const added = (Array.isArray(newCandles) ? newCandles : [newCandles]) as readonly Candle[]
  if (!existingCandles) return added

  const merged = [...existingCandles]
  const places = new Map(merged.map(({ time }, i) => [time, i] as const).reverse())
  for (const candle of added.filter(isValidCandle)) {
    const place = places.get(candle.time)
    if (place === undefined) places.set(candle.time, merged.push({ ...candle }) - 1)
    else if (update) merged[place] = { ...candle }
  }
  return merged.sort((a, b) => (toChartTime(a.time) ?? 0) - (toChartTime(b.time) ?? 0))
}

/** Random candles for trying a chart, the newest in the current bucket. */
export function generateSampleData(count = 100, timeframe = 'M5'): CandleData[] {
  const length = getTimeframeInMs(timeframe) / 1000
  const newest = normalizeTimestamp(Date.now(), timeframe) / 1000
  let open = 100 + Math.random() * 100
  return Array.from({ length: count }, (_, age) => {
    const change = (Math.random() - 0.5) * 2 * open * 0.02
    const close = open + change
    const candle = {
      time: newest - age * length,
      open,
      high: Math.max(open, close) + Math.random() * Math.abs(change),
      low: Math.min(open, close) - Math.random() * Math.abs(change),
      close,
      volume: 50 + Math.floor(Math.random() * 100),
    }
    open = close
    return candle
  }).reverse()
}

/** `EUR_USD`, as the broker writes it. */
export function formatOandaInstrument(instrument: string | null | undefined): string {
  return toInstrumentCode(instrument ?? '').replace('/', '_')
}
