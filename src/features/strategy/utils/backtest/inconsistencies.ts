/*
 * Cross-checks the trade counts and the profit factor of a result and returns a message for each
 * contradiction, or an empty list.
 */
import type { BacktestFigures } from '@/features/metrics/utils/backtestFigures'

/** Where an engine's figures contradict each other. They are shown as they came all the same. */
export function inconsistenciesIn(figures: BacktestFigures): string[] {
  const { totalTrades, wins, losses, pnlWinTotal, pnlLossTotal, profitFactor } = figures
  const [trades, decided] = [totalTrades ?? 0, (wins ?? 0) + (losses ?? 0)]
  // Null without losses, which avoids dividing by zero. Wins of 300 and losses of -200 give 1.5,
  // so a reported 1.54 passes and 1.6 doesn't.
  const factor = pnlLossTotal ? (pnlWinTotal ?? 0) / Math.abs(pnlLossTotal) : null
  return [
    trades > 0 &&
      decided === 0 &&
      'total_trades > 0 but wins and losses are 0. Check mapping and raw result.',
    trades > 0 &&
      decided > trades &&
      'wins + losses exceeds total_trades. Adjust upstream calculations.',
    factor !== null &&
      profitFactor !== null &&
      Math.abs(factor - profitFactor) > 0.05 &&
      'Profit factor mismatch.',
  ].filter((text) => text !== false)
}
