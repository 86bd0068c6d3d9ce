import type { FigureFormat } from './backtestFigures'
import type { DisplaySettings } from './displaySettings'

type Look = Pick<DisplaySettings, 'precision' | 'format'>

/** A figure in the user's decimals; a dash when it isn't known. */
export function formatFigure(value: number | null, format: FigureFormat, look: Look): string {
  if (value === null) return '—'
  if (format === 'percent') return percentText(value, look)
  if (format === 'share') return formatPercent(value, look)
  if (format === 'currency') return formatCurrency(value, look)
  if (format === 'integer') return String(Math.round(value) || 0)
  return value.toFixed(look.precision.ratio)
}

/** For values whose unit nobody declares: up to 1 they count as a fraction. */
export function formatPercent(value: number, look: Look): string {
  return percentText(Math.abs(value) <= 1 ? value * 100 : value, look)
}

function percentText(percent: number, { precision }: Look): string {
  return isTiny(percent) ? '<0.01%' : `${percent.toFixed(precision.percent)}%`
}

function formatCurrency(amount: number, { precision, format }: Look): string {
  const symbol = format.showCurrencySymbol ? '$' : ''
  return symbol + (isTiny(amount) ? '<0.01' : amount.toFixed(precision.currency))
}

const isTiny = (value: number) => value !== 0 && Math.abs(value) < 0.01
