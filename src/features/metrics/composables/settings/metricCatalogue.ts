/** A metric of backtests that users can choose to see. */
export interface MetricDescriptor {
  /** As the backtest engine names it. */
  readonly key: string
  readonly label: string
  readonly format: 'currency' | 'percent' | 'decimal' | 'integer'
  /** Decimals, where the format has any of its own. */
  readonly digits?: number
  readonly defaultVisible: boolean
}

const metric = (
  key: string,
  label: string,
  format: MetricDescriptor['format'],
  digits?: number,
): MetricDescriptor => ({
  key,
  label,
  format,
  ...(digits !== undefined && { digits }),
  defaultVisible: DEFAULT_KEYS.includes(key),
})

const DEFAULT_KEYS = [
  'pnl_net',
  'win_rate',
  'profit_factor',
  'expectancy',
  'total_trades',
  'average_win_loss_ratio',
  'max_drawdown_pct',
]

/** In the order in which every list shows them. */
export const allMetricsConfig: readonly MetricDescriptor[] = [
  metric('pnl_net', 'Net Profit', 'currency'),
  metric('win_rate', 'Win Rate', 'percent', 2),
  metric('profit_factor', 'Profit Factor', 'decimal', 2),
  metric('expectancy', 'Expectancy', 'currency'),
  metric('total_trades', 'Total Trades', 'integer'),
  metric('average_win_loss_ratio', 'Avg Win/Loss Ratio', 'decimal', 2),
  metric('pnl_net_average', 'Avg Trade P/L', 'currency'),
  metric('winning_trades', 'Winning Trades', 'integer'),
  metric('losing_trades', 'Losing Trades', 'integer'),
  metric('trades_closed', 'Trades Closed', 'integer'),
  metric('max_drawdown_money', 'Max Drawdown ($)', 'currency'),
  metric('max_drawdown_pct', 'Max Drawdown (%)', 'percent', 2),
  metric('recovery_factor', 'Recovery Factor', 'decimal', 2),
  metric('sharpe_ratio', 'Sharpe Ratio', 'decimal', 2),
  metric('sortino_ratio', 'Sortino Ratio', 'decimal', 2),
  metric('calmar_ratio', 'Calmar Ratio', 'decimal', 2),
  metric('sqn', 'SQN', 'decimal', 2),
  metric('annual_return_pct', 'Annual Return', 'percent', 2),
  metric('kelly_pct', 'Kelly %', 'percent', 1),
  metric('pnl_gross', 'Gross Profit', 'currency'),
  metric('pnl_win_total', 'Total Win P/L', 'currency'),
  metric('pnl_loss_total', 'Total Loss P/L', 'currency'),
  metric('pnl_win_average', 'Avg Win P/L', 'currency'),
  metric('pnl_loss_average', 'Avg Loss P/L', 'currency'),
  metric('pnl_win_max', 'Best Trade P/L', 'currency'),
  metric('pnl_loss_max', 'Worst Trade P/L', 'currency'),
  metric('longest_win_streak', 'Longest Win Streak', 'integer'),
  metric('longest_loss_streak', 'Longest Loss Streak', 'integer'),
  metric('trade_length_average_bars', 'Avg Trade Len (Bars)', 'decimal', 1),
  metric('trade_length_max_bars', 'Max Trade Len (Bars)', 'integer'),
  metric('total_return', 'Total Return', 'percent', 2),
  metric('commission_paid', 'Commission Paid', 'currency'),
  metric('slippage_impact', 'Slippage Impact', 'currency'),
  metric('volatility', 'Volatility', 'percent', 2),
  metric('max_leverage', 'Max Leverage', 'decimal', 2),
  metric('avg_trade', 'Average Trade', 'currency'),
  metric('annual_return', 'Annual Return (Alt)', 'percent', 2),
]

export const defaultMetricKeys = allMetricsConfig
  .filter(({ defaultVisible }) => defaultVisible)
  .map(({ key }) => key)
