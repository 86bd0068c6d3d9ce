/*
 * Maps metric keys and export names to the figures of a backtest. Cards go through linesFor, which
 * turns the user's chosen keys into lines that still have to be filled from a result. Exports go
 * through getAllAvailableMetrics, which walks its own list of names and returns finished texts
 * with their raw numbers. Both take a figure's format from BACKTEST_FIGURES, so that a percentage
 * or an amount is treated alike in either place.
 */
import {
  BACKTEST_FIGURES,
  type BacktestFigures,
  type FigureFormat,
  type FigureName,
} from '@/features/metrics/utils/backtestFigures'
import type { DisplaySettings } from '@/features/metrics/utils/displaySettings'
import { formatFigure } from '@/features/metrics/utils/formatFigure'

/** One line of a result card. */
export interface MetricLine {
  /**
   * Also what linesFor tells duplicates by, so two lines with different figures must not share a
   * label.
   */
  label: string
  /**
   * Names the figure to read and holds no value, so the same line serves any number of results.
   */
  figure: FigureName
  format: FigureFormat
}

/**
 * Looks the format up from the figure, so an entry in LINES can't disagree with BACKTEST_FIGURES
 * about it.
 */
const line = (label: string, figure: FigureName): MetricLine => ({
  label,
  figure,
  format: BACKTEST_FIGURES[figure].format,
})

/** By the keys that users choose metrics by; several may stand for the same figure. */
const LINES: ReadonlyMap<string, MetricLine> = new Map([
  ['pnl_net', line('Net Profit', 'netProfit')],
  ['net_profit', line('Net Profit', 'netProfit')],
  ['win_rate', line('Win Rate', 'winRate')],
  ['profit_factor', line('Profit Factor', 'profitFactor')],
  ['expectancy', line('Expectancy', 'expectancy')],
  ['total_trades', line('Total Trades', 'totalTrades')],
  ['max_drawdown_pct', line('Max Drawdown', 'maxDrawdown')],
  ['sharpe_ratio', line('Sharpe Ratio', 'sharpeRatio')],
  ['sqn', line('SQN', 'sqn')],
  ['sortino_ratio', line('Sortino Ratio', 'sortinoRatio')],
  ['calmar_ratio', line('Calmar Ratio', 'calmarRatio')],
  ['recovery_factor', line('Recovery Factor', 'recoveryFactor')],
  ['annual_return_pct', line('Annual Return', 'annualReturn')],
  ['annual_return', line('Annual Return', 'annualReturn')],
  ['total_return', line('Total Return', 'totalReturn')],
  ['wins', line('Winning Trades', 'wins')],
  ['winning_trades', line('Winning Trades', 'wins')],
  ['losses', line('Losing Trades', 'losses')],
  ['losing_trades', line('Losing Trades', 'losses')],
  ['trades_closed', line('Trades Closed', 'totalTrades')],
  ['pnl_win_total', line('Total Win P/L', 'pnlWinTotal')],
  ['pnl_loss_total', line('Total Loss P/L', 'pnlLossTotal')],
  ['pnl_win_average', line('Avg Win P/L', 'pnlWinAverage')],
  ['pnl_loss_average', line('Avg Loss P/L', 'pnlLossAverage')],
  ['pnl_win_max', line('Best Trade P/L', 'pnlWinMax')],
  ['pnl_loss_max', line('Worst Trade P/L', 'pnlLossMax')],
  ['pnl_net_average', line('Avg Net P/L', 'pnlNetAverage')],
  ['avg_trade', line('Average Trade', 'averageTrade')],
  ['average_win_loss_ratio', line('Avg Win/Loss Ratio', 'averageWinLossRatio')],
  ['volatility', line('Volatility', 'volatility')],
  ['max_leverage', line('Max Leverage', 'maxLeverage')],
  ['commission_paid', line('Commission Paid', 'commissionPaid')],
  ['slippage_impact', line('Slippage Impact', 'slippageImpact')],
  ['kelly_pct', line('Kelly %', 'kellyPct')],
  ['max_drawdown_money', line('Max Drawdown ($)', 'maxDrawdownMoney')],
  ['longest_win_streak', line('Longest Win Streak', 'longestWinStreak')],
  ['longest_loss_streak', line('Longest Loss Streak', 'longestLossStreak')],
  ['trade_length_average_bars', line('Avg Trade Length (Bars)', 'tradeLengthAverageBars')],
  ['trade_length_max_bars', line('Max Trade Length (Bars)', 'tradeLengthMaxBars')],
  ['pnl_gross', line('Gross Profit', 'pnlGross')],
])

/** What cards show until the user chooses, by keys that the choice offers. */
export const DEFAULT_CARD_METRICS: readonly string[] = [
  'total_trades',
  'winning_trades',
  'losing_trades',
  'win_rate',
  'pnl_net',
  'pnl_net_average',
  'profit_factor',
  'avg_trade',
  'expectancy',
  'average_win_loss_ratio',
  'pnl_win_total',
  'pnl_loss_total',
  'pnl_win_average',
  'pnl_loss_average',
  'pnl_win_max',
  'pnl_loss_max',
  'total_return',
  'annual_return_pct',
  'volatility',
  'max_drawdown_pct',
  'max_drawdown_money',
  'sharpe_ratio',
  'sortino_ratio',
  'calmar_ratio',
  'recovery_factor',
  'sqn',
  'longest_win_streak',
  'longest_loss_streak',
  'kelly_pct',
  'commission_paid',
]

/** Keys that no card knows are left out, and so is a line that another key has brought. */
export function linesFor(keys: readonly string[]): MetricLine[] {
  // An unknown key yields an empty list, which flatMap drops, so stale keys in a saved choice do
  // no harm.
  const lines = keys.flatMap((key) => LINES.get(key) ?? [])
  // A Map keeps the place where a label first came up, so the user's order survives: net_profit,
  // win_rate, pnl_net gives Net Profit, then Win Rate. Total Trades and Trades Closed read the
  // same figure but have different labels, so both stay.
  return [...new Map(lines.map((line) => [line.label, line])).values()]
}

/** Everything that a test may have found out, under the names that exports use. */
const LISTED: readonly (readonly [label: string, figure: FigureName])[] = [
  ['Net Profit', 'netProfit'],
  ['Total Return', 'totalReturn'],
  ['Annual Return', 'annualReturn'],
  ['Annual Return (%)', 'annualReturn'],
  ['Total Trades', 'totalTrades'],
  ['Winning Trades', 'wins'],
  ['Losing Trades', 'losses'],
  ['Win Rate', 'winRate'],
  ['Max Drawdown', 'maxDrawdown'],
  ['Max Drawdown (%)', 'maxDrawdown'],
  ['Profit Factor', 'profitFactor'],
  ['Sharpe Ratio', 'sharpeRatio'],
  ['SQN (System Quality Number)', 'sqn'],
  ['Sortino Ratio', 'sortinoRatio'],
  ['Calmar Ratio', 'calmarRatio'],
  ['Recovery Factor', 'recoveryFactor'],
  ['Average Trade', 'averageTrade'],
  ['Expectancy', 'expectancy'],
  ['Avg Net P/L', 'pnlNetAverage'],
  ['Total Win P/L', 'pnlWinTotal'],
  ['Total Loss P/L', 'pnlLossTotal'],
  ['Avg Win P/L', 'pnlWinAverage'],
  ['Avg Loss P/L', 'pnlLossAverage'],
  ['Best Trade P/L', 'pnlWinMax'],
  ['Worst Trade P/L', 'pnlLossMax'],
  ['Avg Win/Loss Ratio', 'averageWinLossRatio'],
  ['Longest Win Streak', 'longestWinStreak'],
  ['Longest Loss Streak', 'longestLossStreak'],
  ['Volatility', 'volatility'],
  ['Max Leverage', 'maxLeverage'],
  ['Commission Paid', 'commissionPaid'],
  ['Slippage Impact', 'slippageImpact'],
  ['Kelly %', 'kellyPct'],
]

/**
 * One exported metric, already formatted, so a writer of files needs neither the figures nor the
 * display settings.
 */
export interface ListedMetric {
  label: string
  /** As it is shown. */
  value: string
  /**
   * The figure before formatting, with the digits that the chosen precision hides in the text.
   */
  rawValue: number
}

/** The metrics of a result that are known, sorted by their names. */
export function getAllAvailableMetrics(
  figures: BacktestFigures,
  settings: DisplaySettings,
): ListedMetric[] {
  // One figure may stand under two names, as annualReturn does with and without the percent sign,
  // and both are listed. Sorting works on the new array that flatMap returns, so LISTED keeps its
  // order.
  return LISTED.flatMap(([label, figure]) => {
    const rawValue = figures[figure]
    // Only null means unknown. A figure of 0, such as a win rate without a single win, is kept.
    if (rawValue === null) return []
    // The settings shape this text alone; the raw value beside it is the same under every preset.
    const value = formatFigure(rawValue, BACKTEST_FIGURES[figure].format, settings)
    return [{ label, value, rawValue }]
  }).sort((one, other) => one.label.localeCompare(other.label))
}
