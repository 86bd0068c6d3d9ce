/*
 * Writes closed trades as Markdown reports: one covers a number of days, the other a number of
 * newest trades with their gate and their exits. Both build rows of cells and pass them through
 * the same table function, and both ask originOf for the strategy behind a trade. Nothing is
 * stored here; the texts go back to the caller next to a success flag.
 */
import type { Account, ClosedTrade } from '../broker/account'
import { money } from '../broker/reports'
import { findInstrument } from '../market/instruments'
import { hash, randomFrom } from '../market/random'
import type { AutoTrading } from './sessions'
import { originOf } from './trades'

const DAY_MS = 86_400_000

/**
 * Cuts the ISO text after the minutes, so the time is in UTC.
 */
const minuteOf = (time: number) => new Date(time).toISOString().slice(0, 16).replace('T', ' ')

/** The text is shown as it is, so the columns stand in line without being rendered. */
function table(headings: string[], rows: (string | number)[][]): string[] {
  // Each row needs as many cells as there are headings. Without rows the headings alone set the
  // widths.
  const widths = headings.map((heading, column) =>
    Math.max(heading.length, ...rows.map((cells) => String(cells[column]).length)),
  )
  const line = (cells: (string | number)[]) =>
    `| ${cells.map((cell, column) => String(cell).padEnd(widths[column]!)).join(' | ')} |`
  // The row of dashes under the headings is what makes Markdown read the lines as a table.
  return [line(headings), line(widths.map((width) => '-'.repeat(width))), ...rows.map(line)]
}

const sideOf = ({ units }: ClosedTrade) => (units > 0 ? 'BUY' : 'SELL')

/** The trades of some days as a text to keep. */
export function tradeReportOf(account: Account, trading: AutoTrading, days: number, now: number) {
  // The time of closing counts, so a trade opened long before the period is included if it ended
  // within it.
  const trades = account.closed.filter(({ closed }) => closed >= now - days * DAY_MS)
  // Rounded once, so that the summary and the text show the same number. A trade that ended at
  // exactly 0 counts in the total but neither as a win nor as a loss.
  const net = money(trades.reduce((sum, { profit }) => sum + profit, 0))
  return {
    success: true,
    summary: {
      total_trades: trades.length,
      win_count: trades.filter(({ profit }) => profit > 0).length,
      loss_count: trades.filter(({ profit }) => profit < 0).length,
      net_pl: net,
      attributed: trades.filter(({ id }) => trading.attributions[id]).length,
    },
    report_md: [
      `# Trades of the last ${days} days`,
      '',
      `Account ${account.number}, ${minuteOf(now)} UTC. Net result: ${net.toFixed(2)} USD.`,
      '',
      ...table(
        ['Closed (UTC)', 'Pair', 'Side', 'Units', 'Result', 'Strategy'],
        trades.map((trade) => [
          minuteOf(trade.closed),
          trade.instrument,
          sideOf(trade),
          Math.abs(trade.units),
          money(trade.profit).toFixed(2),
          originOf(trading, trade).strategy_id,
        ]),
      ),
      '',
    ].join('\n'),
  }
}

/** What had spoken for the newest trades, and how they ended. */
export function gateAndExitOf(account: Account, trading: AutoTrading, count: number, now: number) {
  const trades = account.closed.slice(0, count)
  const gate = trades.map((trade) => {
    // The seed comes from the trade itself, so a repeated report shows the same figures for it.
    // The order of the draws matters: agreement first, then the signal's percentage.
    const random = randomFrom(hash(trade.id, trade.instrument, 'gate'))
    // Gives 2 to 5, and 2 alone leads to BLOCK. The percentage drawn below lies between 62 and 95.
    const agreeing = 2 + Math.floor(random() * 4)
    return [
      minuteOf(trade.opened),
      trade.instrument,
      sideOf(trade),
      originOf(trading, trade).strategy_id,
      `${Math.round(62 + random() * 33)}%`,
      `${agreeing} of 5`,
      agreeing > 2 ? 'APPROVE' : 'BLOCK (overridden)',
    ]
  })
  const exits = trades.map((trade) => {
    const { pip } = findInstrument(trade.instrument)!
    // The sign of the units turns a short trade's fall into a gain: sold at 1.1050 and closed at
    // 1.1020 with a pip of 0.0001, it made 30 pips.
    const pips = ((trade.closePrice - trade.price) * Math.sign(trade.units)) / pip
    const hours = (trade.closed - trade.opened) / 3_600_000
    return [
      minuteOf(trade.closed),
      trade.instrument,
      `${hours.toFixed(1)} h`,
      pips.toFixed(1),
      money(trade.profit).toFixed(2),
    ]
  })
  const written = `Written ${minuteOf(now)} UTC`
  return {
    success: true,
    gate_report_md: [
      `## Last ${trades.length} trades`,
      written,
      '',
      ...table(['Opened (UTC)', 'Pair', 'Side', 'Strategy', 'Signal', 'TA agrees', 'Gate'], gate),
    ].join('\n'),
    exit_analysis_md: [
      '## How they ended',
      written,
      '',
      ...table(['Closed (UTC)', 'Pair', 'Held', 'Pips', 'Result'], exits),
    ].join('\n'),
  }
}
