import type { CandleData } from '@/core/types/candles'
import { findNearestCandle } from '@/features/charting/utils/chartUtils'

export interface ChartPoint {
  /** UTC seconds. */
  readonly time: number
  readonly price: number
}

export type Snap = (candles: readonly CandleData[], point: ChartPoint) => ChartPoint

const SMALLEST_RANGE = 0.001

/** Where a drawing begins: at the close of the nearest candle. */
export const snapToClose: Snap = (candles, point) => {
  const candle = candleAt(candles, point)
  return candle ? { time: candle.time, price: candle.close } : point
}

/** Where a drawing ends: at the price of the nearest candle that the user probably aimed at. */
export const snapToLevel: Snap = (candles, point) => {
  const candle = candleAt(candles, point)
  if (!candle) return point
  return { time: candle.time, price: findNearestPriceScale(candle, point.price) }
}

/** Keeps the time and takes the closest price of the nearest candle. */
export const snapPrice: Snap = (candles, point) => {
  const candle = candleAt(candles, point)
  return candle ? { time: point.time, price: closestPrice(candle, point.price) } : point
}

/** Right of the newest candle there is nothing to hold on to. */
function candleAt(candles: readonly CandleData[], { time }: ChartPoint): CandleData | null {
  const newest = candles.at(-1)
  return newest && time <= newest.time ? findNearestCandle(candles, time) : null
}

/** The ends of a wick draw from afar, those of the body from nearby; otherwise the closest wins. */
export function findNearestPriceScale(candle: CandleData, price: number): number {
  const { high, low, open, close } = candle
  const range = Math.max(high - low, SMALLEST_RANGE)
  const isNear = (reach: number) => (level: number) => Math.abs(level - price) <= range * reach
  return (
    [high, low].find(isNear(0.1)) ?? [open, close].find(isNear(0.2)) ?? closestPrice(candle, price)
  )
}

/** Of equally close ones the first in this order. */
function closestPrice({ high, low, open, close }: CandleData, price: number): number {
  const distance = (level: number) => Math.abs(level - price)
  return [high, low, open, close].reduce((closest, level) =>
    distance(level) < distance(closest) ? level : closest,
  )
}
