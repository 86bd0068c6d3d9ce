import { toNumber } from '@/core/utils/numbers'
import { isRecord } from '@/core/utils/records'

/**
 * How a figure is written. A percent is a percent number whatever its size (0.85 is 0.85 %); a
 * share comes from the engine either way, so its size has to tell.
 */
export type FigureFormat = 'currency' | 'percent' | 'share' | 'decimal' | 'integer'

interface Figure {
  format: FigureFormat
  /** What the engine calls it; the first name with a value counts. */
  names: readonly string[]
}

/** Every figure of a backtest that this client reads. */
export const BACKTEST_FIGURES = {
  totalReturn: { format: 'percent', names: ['total_return', 'totalReturn'] },
  annualReturn: {
    format: 'percent',
    names: ['annual_return', 'annualReturn', 'annual_return_pct', 'annualized_return'],
  },
  maxDrawdown: { format: 'percent', names: ['max_drawdown_pct', 'maxDrawdown'] },
  maxDrawdownMoney: { format: 'currency', names: ['max_drawdown'] },
  sharpeRatio: { format: 'decimal', names: ['sharpe_ratio', 'sharpeRatio'] },
  profitFactor: { format: 'decimal', names: ['profit_factor', 'profitFactor'] },
  sortinoRatio: { format: 'decimal', names: ['sortino_ratio', 'sortinoRatio'] },
  calmarRatio: { format: 'decimal', names: ['calmar_ratio', 'calmarRatio'] },
  recoveryFactor: { format: 'decimal', names: ['recovery_factor', 'recoveryFactor'] },
  sqn: { format: 'decimal', names: ['sqn'] },
  winRate: { format: 'percent', names: ['win_rate', 'winRate', 'win_rate_pct'] },
  totalTrades: { format: 'integer', names: ['total_trades', 'totalTrades'] },
  wins: { format: 'integer', names: ['wins', 'winning_trades'] },
  losses: { format: 'integer', names: ['losses', 'losing_trades'] },
  netProfit: { format: 'currency', names: ['net_profit', 'netProfit', 'pnl_net', 'total_pnl'] },
  pnlGross: { format: 'currency', names: ['pnl_gross'] },
  averageTrade: { format: 'currency', names: ['avg_trade', 'averageTrade', 'pnl_net_average'] },
  expectancy: { format: 'currency', names: ['expectancy'] },
  pnlWinTotal: { format: 'currency', names: ['pnl_win_total'] },
  pnlLossTotal: { format: 'currency', names: ['pnl_loss_total'] },
  pnlWinAverage: { format: 'currency', names: ['pnl_win_average', 'average_win'] },
  pnlLossAverage: { format: 'currency', names: ['pnl_loss_average', 'average_loss'] },
  pnlWinMax: { format: 'currency', names: ['pnl_win_max'] },
  pnlLossMax: { format: 'currency', names: ['pnl_loss_max'] },
  pnlNetAverage: { format: 'currency', names: ['pnl_net_average'] },
  averageWinLossRatio: { format: 'decimal', names: ['average_win_loss_ratio'] },
  longestWinStreak: { format: 'integer', names: ['longest_win_streak'] },
  longestLossStreak: { format: 'integer', names: ['longest_loss_streak'] },
  volatility: { format: 'percent', names: ['volatility'] },
  kellyPct: { format: 'share', names: ['kelly_pct', 'kellyPct'] },
  commissionPaid: { format: 'currency', names: ['commission_paid', 'commissionPaid'] },
  slippageImpact: { format: 'currency', names: ['slippage_impact', 'slippageImpact'] },
  maxLeverage: { format: 'decimal', names: ['max_leverage', 'maxLeverage'] },
  tradeLengthAverageBars: { format: 'decimal', names: ['trade_length_average_bars'] },
  tradeLengthMaxBars: { format: 'integer', names: ['trade_length_max_bars'] },
} as const satisfies Record<string, Figure>

export type FigureName = keyof typeof BACKTEST_FIGURES
/** Null where the engine said nothing. */
export type BacktestFigures = Record<FigureName, number | null>

const figures = Object.entries(BACKTEST_FIGURES) as [FigureName, Figure][]

/**
 * The figures in an engine's reply, whether they lie in it or in a record of their own. Without a
 * reply none is known.
 */
export function readBacktestFigures(reply: unknown): BacktestFigures {
  const outer = isRecord(reply) ? reply : {}
  const sources = [outer.backtest_metrics, outer, outer.results].filter(isRecord)
  const find = (names: readonly string[]) => {
    for (const source of sources) {
      for (const name of names) {
        if (source[name] !== undefined && source[name] !== null) return toNumber(source[name])
      }
    }
    return null
  }
  return Object.fromEntries(
    figures.map(([figure, { names }]) => [figure, find(names)]),
  ) as BacktestFigures
}

const TRADE_LISTS = ['trade_details', 'trade_history', 'trades']

/** The trades in an engine's reply, as they came. */
export function readBacktestTrades(reply: unknown): Record<string, unknown>[] {
  if (!isRecord(reply)) return []
  const lists = TRADE_LISTS.map((name) => reply[name]).filter(Array.isArray)
  const list = lists.find(({ length }) => length > 0) ?? []
  return list.filter(isRecord)
}
