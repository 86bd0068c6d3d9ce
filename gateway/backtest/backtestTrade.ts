/** A trade of a test, as its report lists it. */
export interface BacktestTrade {
  id: string
  direction: 'long' | 'short'
  units: number
  /** ISO 8601, as is the exit's. */
  entry_time: string
  exit_time: string
  entry_price: number
  exit_price: number
  stop_loss_price: number
  take_profit_price: number | null
  bars: number
  /** In dollars, after costs. */
  pnl: number
  commission: number
  /** What the spread cost, which `pnl` holds already. */
  slippage: number
  exit_reason: 'stop_loss' | 'trailing_stop' | 'take_profit' | 'exit_signal' | 'end_of_test'
}
