/*
 * Describes an oscillator of three calculated lists and a constant fourth, all on one scale below
 * the candles. The calculation returns its lists under the same keys as `lines`, and the user's
 * settings reach the series through each part's `look`.
 */
import { deriveMACD } from '@/features/market-data/utils/indicatorCalculations'
import { LINE_STYLES } from '../../constants/chartConstants'
import { FADED, SCALE_OPTIONS, decimals, type IndicatorDefinition } from './definition'

/** Without values at the axis: those of four series would fill a narrow band. */
const unlabelled = { priceLineVisible: false, lastValueVisible: false, lineWidth: 2 } as const

export const macd: IndicatorDefinition = {
  name: 'MACD',
  idPrefix: 'macd',
  defaultParams: [12, 26, 9],
  type: 'Oscillator',
  requiresPeriod: false,
  configurable: true,
  colorSetting: 'lineColor',
  scale: {
    id: 'macd',
    options: {
      ...SCALE_OPTIONS,
      borderColor: 'rgba(255, 255, 255, 0.1)',
      textColor: 'rgba(255, 255, 255, 0.8)',
      scaleMargins: { top: 0.7, bottom: 0.05 },
    },
    priceFormat: decimals(4),
  },
  lines: {
    macd: { kind: 'line', look: ({ lineColor }) => ({ ...unlabelled, color: lineColor }) },
    signal: { kind: 'line', look: ({ signalColor }) => ({ ...unlabelled, color: signalColor }) },
    histogram: {
      kind: 'histogram',
      look: ({ histogramColor, barWidth }) => ({
        ...unlabelled,
        color: histogramColor,
        barWidth,
      }),
    },
    zero: {
      kind: 'line',
      // Takes nothing from the settings, so the line stays the same whatever colours are chosen;
      // its width of 1 has to follow the spread to replace the 2 in there.
      look: () => ({
        ...unlabelled,
        // Seen on the dark and on the light background.
        color: 'rgba(128, 134, 150, 0.6)',
        lineWidth: 1,
        lineStyle: LINE_STYLES.DASHED,
        crosshairMarkerVisible: false,
      }),
    },
  },
  calculate(candles, fast, slow, signal) {
    const lists = deriveMACD(candles, fast, slow, signal)
    // Borrows the times of the MACD list, so the zero line begins and ends with it.
    const zero = lists.macd.map(({ time }) => ({ time, value: 0 }))
    return { macd: lists.macd, signal: lists.signal, histogram: lists.histogram, zero }
  },
  // The fast average fades sooner than the slow one and adds nothing; 12, 26, 9 give 10 * (26 + 9)
  // = 350 candles.
  reach: (_fast, slow, signal) => FADED * (slow + signal),
}
