/*
 * Runs a plan of 60 days of H1 bars on a market whose clock stands still. The first test compares
 * the summed figures with the single trades and repeats the run; the second copies the plan
 * without exit rules to see how its trades end.
 */
import { expect, it } from 'vitest'
import { createMarket } from '../market/createMarket'
import { REGISTRY } from '../strategies/registry'
import { runBacktest } from './runBacktest'
import type { TradePlan } from './tradePlan'

const NOW = Date.UTC(2026, 5, 10, 12)
const market = createMarket(1, () => NOW)
const { parameters } = REGISTRY[0]!
const plan: TradePlan = {
  instrument: 'EUR_USD',
  timeframe: 'H1',
  from: NOW - 60 * 86_400_000,
  to: NOW,
  capital: 10_000,
  indicators: parameters.indicators,
  entryRules: parameters.entry_conditions,
  exitRules: parameters.exit_conditions,
  agreement: 'all',
  stop: { unit: 'atr', value: 2, leastPips: 0 },
  target: { unit: 'atr', value: 3, leastPips: 0 },
  trailing: null,
  atrPeriod: 14,
  size: { model: 'fixed', value: 1 },
  hasSpread: true,
  commission: 0.001,
  margin: 0.1,
}

it('gives figures that agree with the trades, and the same ones again', () => {
  const outcome = runBacktest(market, plan)
  const { trade_history: trades } = outcome
  const total = trades.reduce((sum, { pnl }) => sum + pnl, 0)
  expect(trades.length).toBeGreaterThan(10)
  expect(outcome.total_trades).toBe(trades.length)
  // Not an equality, which leaves room for trades that count as neither.
  expect(outcome.wins + outcome.losses).toBeLessThanOrEqual(trades.length)
  expect(outcome.net_profit).toBeCloseTo(total, 1)
  // A percentage of the capital: total / 10,000 * 100.
  expect(outcome.total_return).toBeCloseTo(total / 100, 2)
  expect(outcome.pnl_win_total + outcome.pnl_loss_total).toBeCloseTo(total, 1)
  for (const [index, trade] of trades.entries()) {
    expect(trade.exit_time >= trade.entry_time).toBe(true)
    // ISO strings in UTC sort by time. Equal times are allowed, as a trade can start on the bar
    // that ended the last one.
    expect(trade.entry_time >= (trades[index - 1]?.exit_time ?? '')).toBe(true)
  }
  expect(runBacktest(market, plan)).toEqual(outcome)
})

it('lets stops and targets alone end trades without exit rules', () => {
  const { trade_history } = runBacktest(market, { ...plan, exitRules: [] })
  const long = trade_history.find(
    ({ direction, exit_reason }) => direction === 'long' && exit_reason === 'take_profit',
  )!
  expect(trade_history.map(({ exit_reason }) => exit_reason)).not.toContain('exit_signal')
  // Exact, because a target is filled at its own price and both are rounded alike.
  expect(long.exit_price).toBe(long.take_profit_price)
  expect(long.pnl).toBeGreaterThan(0)
})
