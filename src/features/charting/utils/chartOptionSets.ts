/*
 * Builds option objects for charts and series in two styles. createChartConfig and
 * createSeriesConfig take options that already have the library's nested shape and spread them
 * over shared constants. createChartConfiguration and createSeriesConfiguration take flat
 * settings, complete them through withDefaults from the tables below and then sort them into
 * groups. No state is kept between calls, but default groups are passed on by reference, so copy a
 * group before changing it in a result.
 */
import type { ColorType, LineStyle, LineWidth, PriceFormatBuiltIn } from 'lightweight-charts'
import {
  CHART_COLORS,
  DEFAULT_CHART_OPTIONS,
  DEFAULT_SERIES_OPTIONS,
  LINE_STYLES,
} from '../constants/chartConstants'
import type {
  ChartOptionSet,
  SeriesOptionSet,
  WatermarkOptions,
} from '../constants/chartOptionTypes'

/** The default options with the given ones over them; a given group replaces its whole default. */
export function createChartConfig(
  container: Pick<HTMLElement, 'clientWidth' | 'clientHeight'> | null | undefined,
  options: ChartOptionSet = {},
): ChartOptionSet {
  // The order of the spreads sets the rank: constants, then the container's size, then the
  // caller's options. A container of 800 by 300 with { width: 500 } gives 500 by 300. A key that
  // is present but undefined still overwrites what stands before it.
  return {
    ...DEFAULT_CHART_OPTIONS,
    width: container?.clientWidth ?? 0,
    height: container?.clientHeight ?? 0,
    ...options,
  }
}

/**
 * Merges one level deep, with the given options on top. For a type without an entry, spreading
 * undefined adds nothing, so the result holds the given options alone.
 */
export function createSeriesConfig(
  chartType: string,
  options: SeriesOptionSet = {},
): SeriesOptionSet {
  // Widened so that any string can be looked up, with undefined as a possible result.
  const defaults: Partial<Record<string, SeriesOptionSet>> = DEFAULT_SERIES_OPTIONS
  return { ...defaults[chartType], ...options }
}

/**
 * Also the source of the ChartSettings type: a key added here is accepted as a setting at once,
 * but reaches the chart only when createChartConfiguration places it too. The casts let a setting
 * take the library's whole type instead of what would be inferred from its default.
 */
const chartDefaults = {
  width: 600,
  height: 400,
  backgroundColor: '#000000',
  backgroundType: 'solid' as ColorType,
  textColor: '#333333',
  fontSize: 12,
  fontFamily: 'Roboto, sans-serif',
  vertGridColor: '#f0f0f0',
  vertGridStyle: LINE_STYLES.SOLID as LineStyle,
  vertGridVisible: true,
  horzGridColor: '#f0f0f0',
  horzGridStyle: LINE_STYLES.SOLID as LineStyle,
  horzGridVisible: true,
  vertCrosshairColor: 'rgba(17, 85, 204, 0.7)',
  vertCrosshairWidth: 1 as LineWidth,
  vertCrosshairStyle: LINE_STYLES.DASHED as LineStyle,
  vertCrosshairVisible: true,
  vertCrosshairLabelVisible: true,
  horzCrosshairColor: 'rgba(17, 85, 204, 0.7)',
  horzCrosshairWidth: 1 as LineWidth,
  horzCrosshairStyle: LINE_STYLES.DASHED as LineStyle,
  horzCrosshairVisible: true,
  horzCrosshairLabelVisible: true,
  rightOffset: 36,
  barSpacing: 6,
  fixLeftEdge: true,
  lockVisibleTimeRangeOnResize: true,
  rightBarStaysOnScroll: true,
  timeScaleBorderVisible: false,
  timeScaleBorderColor: '#2B2B43',
  timeScaleVisible: true,
  timeVisible: true,
  secondsVisible: false,
  watermark: { visible: false } as WatermarkOptions,
  locale: 'en-US',
  dateFormat: 'yyyy/MM/dd',
  scrollEnabled: true,
  scaleEnabled: true,
}

/**
 * darkMode stays out of the defaults table because its absence has a meaning: backgroundColor then
 * decides.
 */
export interface ChartSettings extends Partial<typeof chartDefaults> {
  /** Decides the background by itself where it is given. */
  darkMode?: boolean
}

export function createChartConfiguration({ darkMode, ...settings }: ChartSettings = {}) {
  const chosen = withDefaults(settings, chartDefaults)
  // Runs after the defaults are filled in, so that it beats even a given backgroundColor. The test
  // is against undefined because false is a choice too. chosen is a fresh object, so neither the
  // caller's settings nor the table changes.
  if (darkMode !== undefined) chosen.backgroundColor = darkMode ? '#000000' : '#ffffff'
  // satisfies checks the shape but keeps the exact inferred type, so callers can read
  // layout.background without testing for undefined first.
  return {
    width: chosen.width,
    height: chosen.height,
    layout: {
      background: { type: chosen.backgroundType, color: chosen.backgroundColor },
      textColor: chosen.textColor,
      fontSize: chosen.fontSize,
      fontFamily: chosen.fontFamily,
    },
    grid: {
      vertLines: {
        color: chosen.vertGridColor,
        style: chosen.vertGridStyle,
        visible: chosen.vertGridVisible,
      },
      horzLines: {
        color: chosen.horzGridColor,
        style: chosen.horzGridStyle,
        visible: chosen.horzGridVisible,
      },
    },
    crosshair: {
      vertLine: {
        color: chosen.vertCrosshairColor,
        width: chosen.vertCrosshairWidth,
        style: chosen.vertCrosshairStyle,
        visible: chosen.vertCrosshairVisible,
        labelVisible: chosen.vertCrosshairLabelVisible,
      },
      horzLine: {
        color: chosen.horzCrosshairColor,
        width: chosen.horzCrosshairWidth,
        style: chosen.horzCrosshairStyle,
        visible: chosen.horzCrosshairVisible,
        labelVisible: chosen.horzCrosshairLabelVisible,
      },
    },
    timeScale: {
      rightOffset: chosen.rightOffset,
      barSpacing: chosen.barSpacing,
      fixLeftEdge: chosen.fixLeftEdge,
      lockVisibleTimeRangeOnResize: chosen.lockVisibleTimeRangeOnResize,
      rightBarStaysOnScroll: chosen.rightBarStaysOnScroll,
      borderVisible: chosen.timeScaleBorderVisible,
      borderColor: chosen.timeScaleBorderColor,
      visible: chosen.timeScaleVisible,
      timeVisible: chosen.timeVisible,
      secondsVisible: chosen.secondsVisible,
    },
    watermark: chosen.watermark,
    localization: { locale: chosen.locale, dateFormat: chosen.dateFormat },
    handleScroll: chosen.scrollEnabled,
    handleScale: chosen.scaleEnabled,
  } satisfies ChartOptionSet
}

/**
 * Body, border and wick colours are separate settings: overriding upColor alone leaves
 * borderUpColor and wickUpColor at their defaults.
 */
const seriesDefaults = {
  title: '',
  lastValueVisible: true,
  priceScaleId: 'right',
  visible: true,
  upColor: CHART_COLORS.up as string,
  downColor: CHART_COLORS.down as string,
  borderUpColor: CHART_COLORS.up as string,
  borderDownColor: CHART_COLORS.down as string,
  wickUpColor: CHART_COLORS.up as string,
  wickDownColor: CHART_COLORS.down as string,
  color: '#2196F3',
  lineWidth: 2 as LineWidth,
  lineStyle: LINE_STYLES.SOLID as LineStyle,
  priceLineVisible: true,
  priceLineWidth: 1 as LineWidth,
  priceLineColor: '#2196F3',
  priceLineStyle: LINE_STYLES.DASHED as LineStyle,
  priceFormatType: 'price' as PriceFormatBuiltIn['type'],
  precision: 2,
  minMove: 0.01,
}

export type SeriesSettings = Partial<typeof seriesDefaults>

export function createSeriesConfiguration(settings: SeriesSettings = {}) {
  // These three are pulled out because they belong in one priceFormat object; the rest pass
  // through under their own names.
  const { priceFormatType, precision, minMove, ...options } = withDefaults(settings, seriesDefaults)
  return {
    ...options,
    priceFormat: { type: priceFormatType, precision, minMove },
  } satisfies SeriesOptionSet
}

/** Of the given settings only a switch may be false; an empty text or a zero counts as none. */
function withDefaults<Settings extends object>(
  settings: Partial<Settings>,
  defaults: Settings,
): Settings {
  // null, undefined and NaN drop out as well, so a key set to undefined cannot wipe out its
  // default as it would in a plain spread.
  const given = Object.entries(settings).filter(([, value]) => value === false || value)
  return { ...defaults, ...Object.fromEntries(given) }
}
