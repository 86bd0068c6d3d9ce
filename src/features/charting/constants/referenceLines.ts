import type { CreatePriceLineOptions } from 'lightweight-charts'
import { LINE_STYLES } from './chartConstants'

const line = (price: number, title: string, color: string) => ({
  price,
  title,
  color,
  lineStyle: LINE_STYLES.DASHED,
  axisLabelVisible: true,
})

const marked = (price: number, title: string, color: string) => ({
  ...line(price, title, color),
  lineWidth: 2 as const,
  lineVisible: true,
  axisLabelColor: color,
  axisLabelTextColor: '#ffffff',
})

/** The levels that an oscillator is read against, by the part of it that carries them. */
export const REFERENCE_LINES: Partial<Record<string, readonly CreatePriceLineOptions[]>> = {
  strength: [marked(70, 'OB', '#FF6B6B'), marked(30, 'OS', '#4CAF50'), marked(50, '50', '#758696')],
  k: [line(80, 'Overbought', '#ef5350'), line(20, 'Oversold', '#26a69a')],
}
