/*
 * Holds the chart theme as one reactive object and derives chart and series options from it.
 * currentTheme is the only source of state; the dark flag and the palette are computed from it, so
 * they cannot disagree. The option getters read the palette when called, so options already handed
 * out do not follow a later change of theme.
 */
import { computed, reactive, ref } from 'vue'
import { DEFAULT_CHART_OPTIONS, DEFAULT_SERIES_OPTIONS } from '../constants/chartConstants'
import type { ChartOptionSet, SeriesOptionSet } from '../constants/chartOptionTypes'
import { THEME_COLORS, type ThemeName, type ThemePalette } from '../constants/themeColors'

const currentTheme = ref<ThemeName>('DARK')
/**
 * Any palette other than LIGHT counts as dark, including one added later.
 */
const isDarkMode = computed(() => currentTheme.value !== 'LIGHT')
const theme = computed<ThemePalette>(() => THEME_COLORS[currentTheme.value])

function setTheme(name: string): boolean {
  // With the in operator, inherited names such as 'constructor' would pass too. A refused name
  // leaves the current theme as it was.
  if (!Object.hasOwn(THEME_COLORS, name)) return false
  currentTheme.value = name as ThemeName
  return true
}

/** Switches between the dark and the light palette, whichever was chosen before. */
function toggleDarkMode(): boolean {
  currentTheme.value = isDarkMode.value ? 'LIGHT' : 'DARK'
  // The flag is recomputed after the assignment, so this is the new state: from PURPLE, LIGHT is
  // set and false returned.
  return isDarkMode.value
}

function getChartOptions(): ChartOptionSet {
  const { background, textColor, gridColor, borderColor, crosshairColor } = theme.value
  // Both groups are spread into new objects before the palette's colours go on top, which leaves
  // the shared constants unchanged.
  const { crosshair, timeScale } = DEFAULT_CHART_OPTIONS
  return {
    layout: {
      background: { color: background },
      textColor,
      fontSize: 12,
      fontFamily: 'Roboto, sans-serif',
    },
    grid: {
      vertLines: { color: gridColor, visible: true },
      horzLines: { color: gridColor, visible: true },
    },
    crosshair: {
      mode: crosshair.mode,
      vertLine: { ...crosshair.vertLine, color: crosshairColor },
      horzLine: { ...crosshair.horzLine, color: crosshairColor },
    },
    timeScale: { ...timeScale, rightOffset: 5, borderColor },
    watermark: {
      visible: false,
      text: '',
      fontSize: 48,
      horzAlign: 'center',
      vertAlign: 'center',
      color: isDarkMode.value ? 'rgba(255, 255, 255, 0.05)' : 'rgba(0, 0, 0, 0.05)',
    },
  }
}

/** Of the candles for a type that has no colours of its own. */
function getSeriesOptions(chartType: unknown = 'candle'): SeriesOptionSet {
  const { upColor, downColor } = theme.value
  const candle = { ...DEFAULT_SERIES_OPTIONS.candle, upColor, downColor }
  // Two hex digits of alpha, 128 of 255: '#26a69a' becomes '#26a69a80'. This needs palette colours
  // written with six hex digits.
  const halfTransparent = '80'
  // A value that is no string makes this false, which matches no case and ends in the default
  // branch.
  switch (typeof chartType === 'string' && chartType.toLowerCase()) {
    case 'line':
      return { ...DEFAULT_SERIES_OPTIONS.line }
    case 'area':
      return { ...DEFAULT_SERIES_OPTIONS.area }
    case 'bar':
      return { upColor, downColor }
    case 'volume':
      return { upColor: upColor + halfTransparent, downColor: downColor + halfTransparent }
    default:
      return { ...candle, wickUpColor: upColor, wickDownColor: downColor }
  }
}

/** The theme of every chart of the application. */
const themeState = reactive({
  currentTheme,
  isDarkMode,
  theme,
  setTheme,
  toggleDarkMode,
  getChartOptions,
  getSeriesOptions,
})

export default themeState
