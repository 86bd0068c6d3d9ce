/*
 * Computes the statistics of a finished backtest from its list of trades and its starting capital.
 * Profits per trade feed the totals, streaks and drawdown, while returns per calendar day feed
 * volatility, Sharpe and Sortino. The trades must come in the order of their exits, since equity
 * is built up one by one. Ratios without a divisor come out as null, and averages of nothing as 0.
 */
import type { BacktestTrade } from './backtestTrade'
import type { TradePlan } from './tradePlan'

const DAY_MS = 86_400_000
/**
 * Calendar days, to match the daily returns, which hold weekends and idle days as well.
 */
const DAYS_PER_YEAR = 365

const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0)
const mean = (values: readonly number[]) => (values.length ? sum(values) / values.length : 0)
/**
 * The population's standard deviation, divided by the full count: 1 and 3 give 1.
 */
const spreadOf = (values: readonly number[]) => {
  const middle = mean(values)
  return Math.sqrt(mean(values.map((value) => (value - middle) ** 2)))
}
const rounded = (value: number, decimals = 2) => Number(value.toFixed(decimals))
/** There is no such figure when nothing stands below the line. */
const ratio = (value: number, by: number) => (by ? rounded(value / by, 4) : null)

export type BacktestFigures = ReturnType<typeof backtestFigures>

/**
 * What a test's trades amount to. Percents are percent numbers, money is in dollars, losses are
 * negative; Kelly's share alone is a fraction.
 */
export function backtestFigures(
  trades: readonly BacktestTrade[],
  { capital, from, to }: Pick<TradePlan, 'capital' | 'from' | 'to'>,
) {
  const profits = trades.map(({ pnl }) => pnl)
  // A trade with a pnl of exactly 0 is in neither list but still lowers the win share.
  const [wins, losses] = [profits.filter((pnl) => pnl > 0), profits.filter((pnl) => pnl < 0)]
  const net = sum(profits)
  const [won, lost] = [sum(wins), sum(losses)]
  const days = dailyReturns(trades, capital, from, to)
  // At least one day, so that the exponent below stays finite.
  const years = Math.max((to - from) / DAY_MS, 1) / DAYS_PER_YEAR
  // Compounded: 10% in half a year becomes 1.1 squared, or 21%.
  const annual = (((capital + net) / capital) ** (1 / years) - 1) * 100
  const drawdown = deepestFall(profits, capital)
  // Without losses the divisor is 0 and the result null, which makes Kelly's share null too.
  const winLoss = ratio(mean(wins), -mean(losses))
  const winShare = profits.length ? wins.length / profits.length : 0
  const perYear = Math.sqrt(DAYS_PER_YEAR)
  // Days with a gain count as 0 but stay in the divisor of the mean.
  const fallsOnly = Math.sqrt(mean(days.map((day) => Math.min(day, 0) ** 2)))
  // Some figures appear under two names with the same value. The gross profit adds back commission
  // but not slippage. Kelly's share with half the trades won and a win/loss ratio of 2 is 0.5 -
  // 0.5 / 2 = 0.25, and it never goes below -1. The zeros in front of the spread lists keep
  // Math.max and Math.min from giving infinities when a list is empty.
  return {
    total_return: rounded((net / capital) * 100, 4),
    annual_return: rounded(annual, 4),
    annual_return_pct: rounded(annual, 4),
    total_trades: profits.length,
    wins: wins.length,
    losses: losses.length,
    winning_trades: wins.length,
    losing_trades: losses.length,
    win_rate: rounded(winShare * 100, 4),
    net_profit: rounded(net),
    pnl_net: rounded(net),
    pnl_gross: rounded(net + sum(trades.map(({ commission }) => commission))),
    pnl_net_average: rounded(mean(profits)),
    avg_trade: rounded(mean(profits)),
    expectancy: rounded(mean(profits)),
    profit_factor: ratio(won, -lost),
    pnl_win_total: rounded(won),
    pnl_loss_total: rounded(lost),
    pnl_win_average: rounded(mean(wins)),
    pnl_loss_average: rounded(mean(losses)),
    pnl_win_max: rounded(Math.max(0, ...wins)),
    pnl_loss_max: rounded(Math.min(0, ...losses)),
    average_win_loss_ratio: winLoss,
    longest_win_streak: longestStreak(profits, (pnl) => pnl > 0),
    longest_loss_streak: longestStreak(profits, (pnl) => pnl < 0),
    max_drawdown: rounded(drawdown.money),
    max_drawdown_pct: rounded(drawdown.percent, 4),
    recovery_factor: ratio(net, drawdown.money),
    calmar_ratio: ratio(annual, drawdown.percent),
    volatility: rounded(spreadOf(days) * perYear * 100, 4),
    sharpe_ratio: ratio(mean(days) * perYear, spreadOf(days)),
    sortino_ratio: ratio(mean(days) * perYear, fallsOnly),
    sqn: ratio(Math.sqrt(profits.length) * mean(profits), spreadOf(profits)),
    kelly_pct: winLoss ? rounded(Math.max(-1, winShare - (1 - winShare) / winLoss), 4) : null,
    commission_paid: rounded(sum(trades.map(({ commission }) => commission))),
    slippage_impact: rounded(sum(trades.map(({ slippage }) => slippage))),
    trade_length_average_bars: rounded(mean(trades.map(({ bars }) => bars))),
    trade_length_max_bars: Math.max(0, ...trades.map(({ bars }) => bars)),
  }
}

/** Of each day of the test, those without a trade included. */
function dailyReturns(
  trades: readonly BacktestTrade[],
  capital: number,
  from: number,
  to: number,
): number[] {
  const returns = new Array<number>(Math.max(1, Math.ceil((to - from) / DAY_MS))).fill(0)
  let equity = capital
  for (const { pnl, exit_time } of trades) {
    // An exit at the very end of a ten-day test falls on index 10 and is moved to the last one, 9.
    const day = Math.min(Math.floor((Date.parse(exit_time) - from) / DAY_MS), returns.length - 1)
    // Measured against the equity before this trade, so equity may grow only afterwards. Several
    // trades of one day add up.
    returns[day]! += pnl / equity
    equity += pnl
  }
  return returns
}

function deepestFall(profits: readonly number[], capital: number) {
  const deepest = { money: 0, percent: 0 }
  // The peak starts at the capital, so a loss in the first trade already counts as a fall.
  let [equity, peak] = [capital, capital]
  for (const pnl of profits) {
    equity += pnl
    peak = Math.max(peak, equity)
    // Both maxima are kept apart and may stem from different falls: 100 off 1000 and 150 off 2000
    // give 150 in money but 10 in percent.
    deepest.money = Math.max(deepest.money, peak - equity)
    deepest.percent = Math.max(deepest.percent, ((peak - equity) / peak) * 100)
  }
  return deepest
}

function longestStreak(profits: readonly number[], counts: (pnl: number) => boolean): number {
  let [streak, longest] = [0, 0]
  for (const pnl of profits) {
    // A pnl of 0 ends winning and losing streaks alike.
    streak = counts(pnl) ? streak + 1 : 0
    longest = Math.max(longest, streak)
  }
  return longest
}
