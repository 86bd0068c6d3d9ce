/*
 * Describes an oscillator of two lines on a scale held at 0 to 100. The levels hang on the first
 * line alone, as a second set would only cover them; the other line is told apart by the signal
 * colour of the settings.
 */
import { calculateStochastic } from '@/features/market-data/utils/indicatorCalculations'
import { LINE_STYLES } from '../../constants/chartConstants'
import { PERCENT, SCALE_OPTIONS, decimals, type IndicatorDefinition } from './definition'

const level = (price: number, title: string, color: string) => ({
  price,
  title,
  color,
  lineStyle: LINE_STYLES.DASHED,
  axisLabelVisible: true,
})

export const stochastic: IndicatorDefinition = {
  name: 'Stochastic',
  idPrefix: 'stoch',
  defaultParams: [14, 3, 3],
  type: 'Oscillator',
  requiresPeriod: false,
  configurable: false,
  scale: {
    id: 'stoch',
    options: { ...SCALE_OPTIONS, scaleMargins: { top: 0.9, bottom: 0.05 } },
    priceFormat: decimals(2),
    range: PERCENT,
  },
  lines: {
    k: {
      kind: 'line',
      levels: [level(80, 'Overbought', '#ef5350'), level(20, 'Oversold', '#26a69a')],
    },
    d: { kind: 'line', look: ({ signalColor }) => ({ color: signalColor }) },
  },
  // The parameters arrive in the order of `defaultParams`, so the two lists must be changed
  // together.
  calculate: (candles, period, signal, smooth) => ({
    ...calculateStochastic(candles, period, signal, smooth),
  }),
  // The windows add up, 14 + 3 + 3 = 20 candles, with no fading tail to allow for.
  reach: (period, signal, smooth) => period + signal + smooth,
}
