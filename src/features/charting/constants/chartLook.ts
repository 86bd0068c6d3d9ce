import type { ColorType } from 'lightweight-charts'
import { priceDecimals, type InstrumentCode } from '@/core/utils/pairs'
import { CROSSHAIR_MODES, LINE_STYLES } from './chartConstants'
import type { ChartOptionSet, SeriesOptionSet } from './chartOptionTypes'

/** Empty bars right of the newest one, where orders are drafted. */
export const CHART_FUTURE_BARS = 36
const BAR_SPACING = 6

const UP_COLOR = '#4CAF50'
const DOWN_COLOR = '#F44336'
/** Light enough for the kit to write the price in black. */
export const PRICE_LINE_COLOR = '#5CC860'
export const STALE_PRICE_LINE_COLOR = '#A8ADB8'

interface ChartColors {
  background: string
  text: string
  grid: string
  line: string
}

function colorOptions({ background, text, grid, line }: ChartColors) {
  const crosshairLine = { color: line }
  return {
    layout: {
      background: { type: 'solid' as ColorType.Solid, color: background },
      textColor: text,
    },
    grid: { vertLines: { color: grid }, horzLines: { color: grid } },
    rightPriceScale: { borderColor: line },
    timeScale: { borderColor: line },
    crosshair: { vertLine: crosshairLine, horzLine: crosshairLine },
  } satisfies ChartOptionSet
}

export const DARK_CHART = colorOptions({
  background: '#1E1E2E',
  text: '#D8D8D8',
  grid: 'rgba(80, 80, 100, 0.3)',
  line: 'rgba(150, 150, 170, 0.25)',
})

export const LIGHT_CHART = colorOptions({
  background: '#FFFFFF',
  text: '#333333',
  grid: 'rgba(80, 80, 100, 0.12)',
  line: 'rgba(60, 60, 80, 0.3)',
})

const crosshairLine = {
  width: 1,
  style: LINE_STYLES.SOLID,
  visible: true,
  labelVisible: true,
} as const

/** How the main chart behaves; its colours come with the theme. */
export const MAIN_CHART_OPTIONS = {
  layout: { fontSize: 12 },
  // Wide enough for every pair, so that a switch doesn't squeeze the bars.
  rightPriceScale: { minimumWidth: 72 },
  timeScale: {
    borderVisible: true,
    visible: true,
    timeVisible: true,
    secondsVisible: false,
    rightOffset: CHART_FUTURE_BARS,
    rightOffsetPixels: CHART_FUTURE_BARS * BAR_SPACING,
    barSpacing: BAR_SPACING,
    minBarSpacing: 4,
    fixLeftEdge: true,
    fixRightEdge: false,
    // A window that was narrow for a while gets its former view back.
    lockVisibleTimeRangeOnResize: false,
    rightBarStaysOnScroll: true,
  },
  crosshair: { mode: CROSSHAIR_MODES.FREE, vertLine: crosshairLine, horzLine: crosshairLine },
  handleScroll: true,
  handleScale: true,
} as const satisfies ChartOptionSet

export const MAIN_SERIES_OPTIONS = {
  upColor: UP_COLOR,
  downColor: DOWN_COLOR,
  borderVisible: true,
  borderUpColor: UP_COLOR,
  borderDownColor: DOWN_COLOR,
  wickUpColor: UP_COLOR,
  wickDownColor: DOWN_COLOR,
  priceLineVisible: true,
  priceLineWidth: 2,
  priceLineColor: PRICE_LINE_COLOR,
  lastValueVisible: true,
} as const satisfies SeriesOptionSet

/**
 * The zoom of one chart for another. The former candles may have been so many that the user had them
 * squeezed to see them all.
 */
export const zoomForNextChart = (barSpacing: number) =>
  Math.max(barSpacing, MAIN_CHART_OPTIONS.timeScale.minBarSpacing)

export function priceFormatOf(instrument: InstrumentCode): SeriesOptionSet {
  const precision = priceDecimals(instrument)
  return { priceFormat: { type: 'price', precision, minMove: 10 ** -precision } }
}
