import type { ChartTime } from '@/core/utils/chartTime'

export interface CandleData {
  time: ChartTime
  open: number
  high: number
  low: number
  close: number
  volume: number
}

/** Oldest first, one per time. */
export type Candles = readonly CandleData[]
