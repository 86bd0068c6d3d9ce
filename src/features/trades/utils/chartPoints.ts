/** Each day's result on top of all before it. */
export function runningTotals(days: readonly { pnl: number }[]): number[] {
  let total = 0
  return days.map(({ pnl }) => (total += pnl))
}

/**
 * The former list when the new one says the same: trades are read anew every few seconds, and what
 * draws them would otherwise start over each time.
 */
export function keepSame<T>(former: T | undefined, current: T): T {
  return JSON.stringify(former) === JSON.stringify(current) ? former! : current
}
