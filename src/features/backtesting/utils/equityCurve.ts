import type { BacktestTrade } from './backtestTrades'

/** The balance at the start and after each trade; empty when a trade's outcome isn't known. */
export function equityCurve(trades: readonly BacktestTrade[], start: number): number[] {
  const balances = [start]
  for (const { pnl } of trades) {
    if (pnl === null) return []
    balances.push(balances.at(-1)! + pnl)
  }
  return balances
}

/** How far each balance lies below the highest one before it, in percent: 0 or less. */
export function drawdownCurve(balances: readonly number[]): number[] {
  let highest = -Infinity
  return balances.map((balance) => {
    highest = Math.max(highest, balance)
    return highest > 0 ? (100 * (balance - highest)) / highest : 0
  })
}
