/*
 * Pairs three chart types with the label and icon name to show, in display order.
 */
import type { ChartType } from '../../utils/chartKit'

export const chartTypes: readonly { value: ChartType; label: string; icon: string }[] = [
  { value: 'candle', label: 'Candlestick', icon: 'candlestick_chart' },
  { value: 'line', label: 'Line', icon: 'show_chart' },
  { value: 'bar', label: 'Bar', icon: 'bar_chart' },
]
