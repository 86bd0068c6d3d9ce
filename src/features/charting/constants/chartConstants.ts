/*
 * Holds fixed values for charts: names of chart kinds, timeframes and messages, the kit's numeric
 * codes, and option sets built from them. The order of the constants counts, since the option sets
 * read colours and line styles while the module loads, so those must stand above them. `as const
 * satisfies` checks each set against the kit's options and still keeps the literal types.
 */
import type { ChartOptionSet, SeriesOptionSet } from './chartOptionTypes'

export const CHART_TYPES = {
  CANDLE: 'candle',
  LINE: 'line',
  AREA: 'area',
  BAR: 'bar',
  HISTOGRAM: 'histogram',
} as const

export const CHART_COLORS = {
  up: '#26a69a',
  down: '#ef5350',
  grid: '#2a2e39',
  text: '#d1d4dc',
} as const

export const TIMEFRAMES = {
  M1: 'M1',
  M5: 'M5',
  M15: 'M15',
  M30: 'M30',
  H1: 'H1',
  H4: 'H4',
  D1: 'D1',
  W1: 'W1',
} as const

/**
 * Keyed by the codes above, so that a code added there without a name here fails the type check.
 */
export const TIMEFRAME_NAMES: Record<keyof typeof TIMEFRAMES, string> = {
  M1: '1 Minute',
  M5: '5 Minutes',
  M15: '15 Minutes',
  M30: '30 Minutes',
  H1: '1 Hour',
  H4: '4 Hours',
  D1: '1 Day',
  W1: '1 Week',
}

export const WS_MESSAGE_TYPES = {
  SUBSCRIBE: 'subscribe',
  UNSUBSCRIBE: 'unsubscribe',
  UPDATE: 'update',
  INIT: 'init',
  ERROR: 'error',
} as const

/** The charting kit's codes for lines. */
export const LINE_STYLES = { SOLID: 0, DOTTED: 1, DASHED: 2, LARGE_DASHED: 3 } as const

/** The charting kit's codes for crosshairs. */
export const CROSSHAIR_MODES = { FREE: 0, MAGNET: 1 } as const

export const CHART_OPTIONS = {
  timeScale: { timeVisible: true, secondsVisible: false },
  grid: {
    vertLines: { color: CHART_COLORS.grid },
    horzLines: { color: CHART_COLORS.grid },
  },
  layout: { background: { color: '#000000' }, textColor: CHART_COLORS.text },
} as const satisfies ChartOptionSet

export const CANDLESTICK_SERIES_OPTIONS = {
  upColor: CHART_COLORS.up,
  downColor: CHART_COLORS.down,
  borderUpColor: CHART_COLORS.up,
  borderDownColor: CHART_COLORS.down,
  wickUpColor: CHART_COLORS.up,
  wickDownColor: CHART_COLORS.down,
} as const satisfies SeriesOptionSet

/**
 * Both crosshair lines below spread this, so they differ only in `labelVisible`: the time label is
 * hidden and the price label shown.
 */
const crosshairLine = {
  color: '#758696',
  width: 1,
  style: LINE_STYLES.LARGE_DASHED,
  visible: true,
} as const

/**
 * A width and height of 0 let the kit take the size from the container. `rightOffset` counts bars,
 * so 36 of them at a spacing of 6 leave 216 pixels after the newest one.
 */
export const DEFAULT_CHART_OPTIONS = {
  width: 0,
  height: 0,
  layout: {
    background: { color: '#000000' },
    textColor: '#D9D9D9',
    fontSize: 12,
    fontFamily: 'Roboto, sans-serif',
    attributionLogo: false,
  },
  grid: {
    vertLines: { color: 'rgba(42, 46, 57, 0.5)' },
    horzLines: { color: 'rgba(42, 46, 57, 0.5)' },
  },
  crosshair: {
    mode: CROSSHAIR_MODES.MAGNET,
    vertLine: { ...crosshairLine, labelVisible: false },
    horzLine: { ...crosshairLine, labelVisible: true },
  },
  timeScale: {
    rightOffset: 36,
    barSpacing: 6,
    fixLeftEdge: true,
    lockVisibleTimeRangeOnResize: true,
    rightBarStaysOnScroll: true,
    borderVisible: false,
    borderColor: '#2B2B43',
    visible: true,
    timeVisible: true,
    secondsVisible: false,
  },
  handleScroll: {
    mouseWheel: true,
    pressedMouseMove: true,
    horzTouchDrag: true,
    vertTouchDrag: true,
  },
  handleScale: { axisPressedMouseMove: true, mouseWheel: true, pinch: true },
} as const satisfies ChartOptionSet

/**
 * The keys aren't quite the values of `CHART_TYPES`: there is a `volume` but no `histogram`. The
 * volume colours are `up` and `down` at half opacity, written out as numbers, so they don't follow
 * a change of `CHART_COLORS`.
 */
export const DEFAULT_SERIES_OPTIONS = {
  candle: {
    upColor: CHART_COLORS.up,
    downColor: CHART_COLORS.down,
    borderVisible: false,
    wickUpColor: CHART_COLORS.up,
    wickDownColor: CHART_COLORS.down,
  },
  line: {
    color: '#2196F3',
    lineWidth: 2,
    crosshairMarkerVisible: true,
    crosshairMarkerRadius: 4,
  },
  bar: { upColor: CHART_COLORS.up, downColor: CHART_COLORS.down, borderVisible: false },
  area: {
    topColor: 'rgba(33, 150, 243, 0.56)',
    bottomColor: 'rgba(33, 150, 243, 0.04)',
    lineColor: 'rgba(33, 150, 243, 1)',
    lineWidth: 2,
  },
  volume: { upColor: 'rgba(38, 166, 154, 0.5)', downColor: 'rgba(239, 83, 80, 0.5)' },
} as const satisfies Record<string, SeriesOptionSet>
