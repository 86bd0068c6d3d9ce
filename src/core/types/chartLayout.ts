import type { ChartTime } from '@/core/utils/chartTime'

export interface DrawingAnchor {
  time: ChartTime
  price: number
  /** Where the drawing tools last saw it; only the text that a user typed is kept with the layout. */
  point?: { text?: string; [field: string]: unknown }
}

/** What a user drew on a chart. */
export interface StoredDrawing {
  id: string
  /** `trendline`, `support`, `text` and so on: the drawing tools' own names. */
  type: string
  start: DrawingAnchor
  end: DrawingAnchor
  visible: boolean
  selected: boolean
  /** The symbol of an arrow. */
  emoji?: string
}

/** An indicator that a user put on a chart. */
export interface IndicatorConfig {
  id: string
  name?: string
  type?: string
  params?: unknown[]
  settings?: Record<string, unknown>
  priceScaleId?: string
  [field: string]: unknown
}

/** What lies on the chart of one user, instrument and timeframe. */
export interface ChartLayout {
  drawings: StoredDrawing[]
  indicators: IndicatorConfig[]
  /** ISO 8601. */
  updatedAt: string
}
