import { userData } from './users'

/** The limits of a user's account; automated trading obeys them. */
export const riskSettings = userData('riskSettings', (): Record<string, unknown> => ({
  max_risk_per_trade: 2,
  max_daily_loss: 5,
  max_open_trades: 3,
  default_stop_loss_pips: 50,
  default_take_profit_pips: 100,
  max_position_size: 1000,
  min_position_size: 100,
  leverage_limit: 100,
  trading_hours_start: '00:00',
  trading_hours_end: '23:59',
  trading_timezone: 'UTC',
  enabled_instruments: ['EUR_USD', 'GBP_USD', 'USD_JPY'],
  auto_close_trades: true,
  trailing_stop_loss: false,
  trailing_distance: 20,
}))
