/*
 * Puts a chart's tests into words and data for the chat: a message that announces a new result,
 * and a context object that goes with the questions. The context takes the strategy and settings
 * from one run, and adds figures and a capped sample of trades only when there are results.
 */
import type { BacktestResults } from '../stores/backtestStore'
import type { ChartBacktestRun } from './chartBacktestRun'

/**
 * Bounds the size of the context, whatever the length of the test.
 */
const TRADES_TOLD = 40

export const WELCOME =
  'Welcome to the Backtesting Assistant. Ask about backtest setup, interpreting results, or strategy parameters for the current instrument and timeframe.'

export const QUICK_QUESTIONS = [
  {
    label: 'Plot summary',
    question: 'Summarize the trade entries and exits shown on the chart.',
  },
  {
    label: 'Exit mix',
    question: 'Which exits were stop-loss vs take-profit among the historical trades?',
  },
  {
    label: 'Best / worst',
    question: 'Highlight the best and worst historical trades from these results.',
  },
] as const

/** What the chat says of a new result, of whose trades the chart may show only the newest. */
export function announceResults(results: BacktestResults, plottedCount: number): string {
  // Without trade rows the total that the engine reported is used. With 120 trades and 50 plotted
  // the text says "50 of 120"; with all plotted it says just "120".
  const count = results.trades.length || (results.totalTrades ?? 0)
  const plotted = plottedCount < count ? `${plottedCount} of ${count}` : count
  // Only null becomes n/a; a win rate of 0 is told as 0.0%.
  const winRate = results.winRate === null ? 'n/a' : `${results.winRate.toFixed(1)}%`
  const net = results.netProfit?.toFixed(2) ?? 'n/a'
  return `The backtest results are ready! We have plotted ${plotted} historical trades on the chart. Blue/sky arrows mark trade entries, while exits are color-coded: Green for Take-Profit (win), Amber for Stop-Loss, and Red for other closed trades. Win Rate: ${winRate}, Net Profit/Loss: ${net}. Feel free to ask about any specific trade or the overall performance!`
}

/**
 * These can be set together: a failure or a running test may stand beside the results of an
 * earlier one.
 */
interface ChartTests {
  instrument: string
  timeframe: string
  results: BacktestResults | null
  failure: BacktestResults | null
  running: ChartBacktestRun | null
}

/** What the assistant is told with every question. */
export function describeTests({ instrument, timeframe, results, failure, running }: ChartTests) {
  // The strategy and settings that are named are those of the results beside them.
  const run = results ?? running ?? failure
  // While a new run goes on beside older results, `is_running` is true but the id, name and dates
  // are still those of the results. With no run of any kind these fields are null.
  return {
    symbol: instrument,
    timeframe,
    context_type: 'backtesting',
    strategy_id: run?.retestStrategyId ?? null,
    strategy_name: run?.retestStrategy?.name ?? null,
    strategy_origin: run?.strategyOrigin ?? null,
    is_running: running !== null,
    error: failure?.error ?? null,
    historical_results_enrolled: results !== null,
    strategy_settings: {
      start_date: run?.settings.startDate ?? null,
      end_date: run?.settings.endDate ?? null,
      initial_balance: run?.settings.initialBalance ?? null,
    },
    backtest_results: results && buildLeanResults(results),
  }
}

/** Small, however many trades there were. */
function buildLeanResults(results: BacktestResults) {
  const { trades } = results
  // The first ones in the order of the list. Of 120 trades 40 are sampled, and the two counts at
  // the end let the assistant see that it has only a part.
  const sample = trades.slice(0, TRADES_TOLD)
  // The total is the engine's own where it gave one, so it can differ from `trade_count_total`,
  // which counts the rows at hand.
  return {
    total_trades: results.totalTrades ?? trades.length,
    win_rate_pct: results.winRate,
    pnl_net: results.netProfit,
    profit_factor: results.profitFactor,
    max_drawdown_pct: results.maxDrawdown,
    winning_trades: results.wins,
    losing_trades: results.losses,
    plotted_on_chart: true,
    marker_legend: {
      entry: 'Blue/sky arrows show trade entry points.',
      exit: 'Green arrows show Take-Profit (wins), Amber shows Stop-Loss, and Red shows other losses.',
    },
    trade_sample: sample.map(
      ({ id, type, entry_time, exit_time, entry_price, exit_price, pnl, exit_reason }) => ({
        id,
        type,
        entry_time,
        exit_time,
        entry_price,
        exit_price,
        pnl,
        exit_reason,
      }),
    ),
    trade_count_sampled: sample.length,
    trade_count_total: trades.length,
  }
}
