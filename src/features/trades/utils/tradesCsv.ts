/*
 * Writes trades as CSV. Each column reads a raw value from the trade, cell() makes it fit for a
 * spreadsheet, and the headings come from the same object, so that both stay in the same order.
 */
import type { TradeRecord } from '@/features/auto-trading/utils/tradeRecord'

const timeText = (time: number | null) => (time === null ? null : new Date(time).toISOString())
const sides = { long: 'BUY', short: 'SELL' }

/**
 * The order of the entries is the order of the columns.
 */
const columns: Record<string, (trade: TradeRecord) => string | number | null> = {
  'Trade ID': ({ tradeId }) => tradeId,
  Status: ({ state }) => state,
  Instrument: ({ instrument }) => instrument,
  // Stays null for an unknown side, which gives an empty cell.
  Direction: ({ side }) => side && sides[side],
  Units: ({ units }) => units,
  'Open Time (UTC)': ({ openTime }) => timeText(openTime),
  'Open Price': ({ openPrice }) => openPrice,
  'Close Time (UTC)': ({ closeTime }) => timeText(closeTime),
  'Close Price': ({ closePrice, state }) => (state === 'open' ? null : closePrice),
  'P&L': ({ pnl }) => pnl,
  Strategy: ({ strategyId }) => strategyId,
}

function cell(value: string | number | null): string {
  // Numbers skip the check below, so a loss of -2.5 remains a number and gets no apostrophe.
  if (typeof value !== 'string') return value === null ? '' : String(value)
  // Spreadsheets would run a text that begins like a formula.
  const text = /^[=+\-@\t\r]/.test(value) ? `'${value}` : value
  // A quote inside a quoted cell is written twice.
  return /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text
}

export function tradesCsv(trades: readonly TradeRecord[]): string {
  const rows = trades.map((trade) => Object.values(columns).map((read) => cell(read(trade))))
  // Every line ends in CRLF, the last one too; without trades only the headings are left.
  return [Object.keys(columns), ...rows].map((cells) => `${cells.join(',')}\r\n`).join('')
}
