import { moneyText } from '@/features/accounts/utils/money'
import type { FigureFormat } from '@/features/metrics/utils/backtestFigures'
import { DEFAULT_FORMAT } from '@/features/metrics/utils/displaySettings'
import { formatFigure } from '@/features/metrics/utils/formatFigure'

const LOOK = { precision: { percent: 2, ratio: 2, currency: 2 }, format: DEFAULT_FORMAT }

/** A figure as it is written beside a chart; engines count in dollars, whatever the account does. */
export function figureText(value: number | null, format: FigureFormat): string {
  return format === 'currency' && value !== null
    ? moneyText(value, 'USD')
    : formatFigure(value, format, LOOK)
}
