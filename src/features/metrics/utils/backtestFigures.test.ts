import { expect, it } from 'vitest'
import { BACKTEST_FIGURES, readBacktestFigures, readBacktestTrades } from './backtestFigures'
import { DEFAULT_FORMAT, DEFAULT_PRECISION } from './displaySettings'
import { formatFigure, formatPercent } from './formatFigure'

const trade = { id: 't1', pnl: 4 }

it.each([
  [
    'flat reply',
    { total_return: -0.85, win_rate: 0, winRate: 55, max_drawdown: 61.5, max_drawdown_pct: 0.6 },
    { totalReturn: -0.85, winRate: 0, maxDrawdown: 0.6, maxDrawdownMoney: 61.5 },
  ],
  [
    'reply with its figures in a record of their own',
    { backtest_metrics: { total_trades: 12, winning_trades: 7, net_profit: 41 }, pnl_net: 3 },
    { totalTrades: 12, wins: 7, netProfit: 41, sharpeRatio: null },
  ],
  [
    'reply in other words, with texts and gaps',
    { totalTrades: '8', profit_factor: null, profitFactor: 1.4, sqn: 'n/a', pnl_net: 3 },
    { totalTrades: 8, profitFactor: 1.4, sqn: null, netProfit: 3 },
  ],
  ['failure', null, { totalReturn: null, totalTrades: null }],
])('reads a %s', (_, reply, figures) => {
  expect(readBacktestFigures(reply)).toMatchObject(figures)
})

it.each([
  [{ trade_history: [trade] }, 1],
  [{ trade_details: [], trades: [trade, null] }, 1],
  [{ trade_details: 'none' }, 0],
  [undefined, 0],
])('finds the trades in %j', (reply, count) => {
  expect(readBacktestTrades(reply)).toHaveLength(count)
})

it.each([
  ['totalReturn', -0.85, '-0.8500%'],
  ['maxDrawdown', 0.6, '0.6000%'],
  ['winRate', 20.88, '20.8800%'],
  ['kellyPct', 0.125, '12.5000%'],
  ['totalReturn', 0.00004, '<0.01%'],
  ['netProfit', -12.5, '$-12.50'],
  ['netProfit', -0.004, '$<0.01'],
  ['sharpeRatio', -0.001, '-0.00'],
  ['totalTrades', 0, '0'],
  ['sharpeRatio', null, '—'],
] as const)('writes %s %s as %s', (figure, value, text) => {
  const look = { precision: DEFAULT_PRECISION, format: DEFAULT_FORMAT }
  expect(formatFigure(value, BACKTEST_FIGURES[figure].format, look)).toBe(text)
})

it.each([
  [0.2088, '20.8800%'],
  [1, '100.0000%'],
  [1.5, '1.5000%'],
  [-0.5, '-50.0000%'],
])('takes %s of an unknown unit for %s', (value, text) => {
  expect(formatPercent(value, { precision: DEFAULT_PRECISION, format: DEFAULT_FORMAT })).toBe(text)
})
