/*
 * Replays complete candles bar by bar, holding at most one position. Candles, ATR and indicator
 * series are computed once, and the rules become conditions that take the number of a bar. The
 * loop asks them about the bar before and acts in a fixed order: exit signal, entry, stop or
 * target, end of the test, trailing. `equity` changes only in `close`, so each entry is sized from
 * what earlier trades left.
 */
import { createPrices } from '../broker/prices'
import { TIMEFRAME_MINUTES, type Candle, type Market } from '../market/createMarket'
import { findInstrument } from '../market/instruments'
import { atr } from '../signals/rules'
import type { BacktestTrade } from './backtestTrade'
import { backtestFigures, type BacktestFigures } from './figures'
import { compileFormula } from './formula'
import { seriesFor } from './indicatorSeries'
import type { Distance, Rule, TradePlan } from './tradePlan'

export interface BacktestOutcome extends BacktestFigures {
  trade_history: BacktestTrade[]
}

interface Position {
  /** 1 for long, -1 for short. */
  side: 1 | -1
  units: number
  bar: number
  entry: number
  /**
   * Moved only by `trail`, and only in the position's favour.
   */
  stop: number
  target: number | null
  /** In price, from the ATR at the entry. */
  trailing: { trigger: number; distance: number } | null
  /**
   * Decides whether reaching the stop is reported as trailing_stop or stop_loss.
   */
  hasTrailed: boolean
}

const MINUTE_MS = 60_000
/** Bars before the test, from which the indicators get their first values. */
const WARM_UP_BARS = 250
const UNITS_PER_LOT = 10_000

/**
 * Trades a plan over the market's past, one position at a time: rules are read at the end of a bar
 * and carried out at the start of the next one. The same plan gives the same trades every time.
 */
export function runBacktest(market: Market, plan: TradePlan): BacktestOutcome {
  // The instrument has to be a known one; planFromRequest refuses others.
  const { digits, pip, spread: spreadUnits } = findInstrument(plan.instrument)!
  // The spread comes in units of the last digit: 14 at 5 digits is 0.00014.
  const spread = plan.hasSpread ? spreadUnits / 10 ** digits : 0
  const prices = createPrices(market)
  const candles = candlesOf(market, plan)
  const ranges = atr(candles, plan.atrPeriod)
  const series = seriesFor(candles, plan.indicators)
  const enters = (side: 1 | -1) => joined(rulesFor(plan.entryRules, side), plan.agreement)
  // Exit rules are read from the opposite side: a SELL rule ends a long position. One is enough,
  // whatever agreement the entries need.
  const leaves = (side: 1 | -1) => joined(rulesFor(plan.exitRules, -side as 1 | -1), 'any')
  const entrySignals = { 1: enters(1), [-1]: enters(-1) }
  const exitSignals = { 1: leaves(1), [-1]: leaves(-1) }
  const trades: BacktestTrade[] = []
  let equity = plan.capital
  let position: Position | null = null

  function rulesFor(rules: readonly Rule[], side: 1 | -1) {
    const action = side > 0 ? 'BUY' : 'SELL'
    return rules
      .filter((rule) => rule.action?.toUpperCase() === action)
      .map((rule) => compileFormula(rule.logic ?? '', series))
  }

  function distance({ unit, value, leastPips }: Distance, bar: number): number {
    // The price of one unit of distance. At a close of 1.1, a value of 2 percent makes 0.022.
    const size = { atr: ranges[bar]!, percent: candles[bar]!.close / 100, pips: pip }[unit]
    // At least one pip, so that a value of zero can't put the stop on the entry.
    return Math.max(value * size, leastPips * pip, pip)
  }

  function open(side: 1 | -1, bar: number): Position | null {
    const entry = candles[bar]!.open + (side * spread) / 2
    // Measured on the bar before, since this bar's close and range aren't known at its open.
    const risk = distance(plan.stop, bar - 1)
    const units = sizeOf(entry, risk, candles[bar]!.time)
    if (units < 1) return null
    const range = ranges[bar - 1]!
    // `side` mirrors the prices: from an entry of 1.1 with a risk of 0.002, the stop is 1.098 for
    // a long and 1.102 for a short.
    return {
      side,
      units,
      bar,
      entry,
      stop: entry - side * risk,
      target: plan.target && entry + side * distance(plan.target, bar - 1),
      trailing: plan.trailing && {
        trigger: plan.trailing.trigger * range,
        distance: plan.trailing.distance * range,
      },
      hasTrailed: false,
    }
  }

  function sizeOf(entry: number, risk: number, time: number): number {
    const { model, value } = plan.size
    // A rise from 0 to the entry price gives the whole worth of one unit.
    const worthOfUnit = prices.profit(plan.instrument, 1, 0, entry, time)
    // With equity of 10,000, a unit worth 1.1 and a margin of 0.1, about 90,909 units are
    // affordable.
    const affordable = equity / (worthOfUnit * plan.margin)
    // risk_per_trade divides the money at risk by the loss of one unit at the stop: 1 percent of
    // 10,000 over 0.002 is 50,000 units.
    const wanted = {
      fixed: value * UNITS_PER_LOT,
      percent_of_equity: (affordable * value) / 100,
      risk_per_trade: (equity * value) / 100 / prices.profit(plan.instrument, 1, 0, risk, time),
    }[model]
    return Math.floor(Math.max(0, Math.min(wanted, affordable)))
  }

  /** Where the bar ends the position. A bar that reaches stop and target counts as the stop. */
  function exitWithin(held: Position, { open, high, low }: Candle) {
    const { side, stop, target } = held
    const half = spread / 2
    // Leaving costs the other half of the spread: a long sells below the candle's prices, a short
    // buys above them. So the target is reached half a spread later than the candle alone would
    // show.
    const [worst, best] = side > 0 ? [low - half, high - half] : [high + half, low + half]
    const first = open - side * half
    // Multiplying by `side` lets one comparison serve both directions.
    if ((worst - stop) * side <= 0) {
      const reason = held.hasTrailed ? 'trailing_stop' : 'stop_loss'
      // Past the stop from the start: the price that was left is the one to get.
      return { price: (first - stop) * side < 0 ? first : stop, reason } as const
    }
    // A bar that opens beyond the target still gives the target's price, not the better one.
    if (target !== null && (best - target) * side >= 0) {
      return { price: target, reason: 'take_profit' } as const
    }
    return null
  }

  // Runs after the bar was checked for an exit, so the new stop counts from the next bar. With an
  // entry of 1.1, a trigger of 0.002 and a distance of 0.001, a high of 1.103 moves the stop to
  // 1.102.
  function trail(held: Position, { high, low }: Candle): void {
    if (!held.trailing) return
    const best = held.side > 0 ? high : low
    if ((best - held.entry) * held.side < held.trailing.trigger) return
    const stop = best - held.side * held.trailing.distance
    // A stop that would loosen or stay where it is changes nothing.
    if ((stop - held.stop) * held.side <= 0) return
    held.stop = stop
    held.hasTrailed = true
  }

  function close(held: Position, bar: number, price: number, reason: BacktestTrade['exit_reason']) {
    const { side, units, entry } = held
    const time = candles[bar]!.time
    const worth = (from: number, to: number) =>
      prices.profit(plan.instrument, units, from, to, time)
    // Charged on the margin, not the full worth: 11,000 at a margin of 0.1 and a commission of
    // 0.001 costs 1.10.
    const commission = worth(0, entry) * plan.margin * plan.commission
    // Rounded before it is added, so that equity moves by the same amount the trade reports.
    const pnl = cents(side * worth(entry, price) - commission)
    const round = (value: number) => Number(value.toFixed(digits))
    equity += pnl
    // The stop reported is the last one, after any trailing. The entry bar counts, so a trade
    // within one bar has `bars` 1. Slippage is only reported, not taken from the pnl again.
    trades.push({
      id: `trade-${trades.length + 1}`,
      direction: side > 0 ? 'long' : 'short',
      units,
      entry_time: new Date(candles[held.bar]!.time).toISOString(),
      exit_time: new Date(time).toISOString(),
      entry_price: round(entry),
      exit_price: round(price),
      stop_loss_price: round(held.stop),
      take_profit_price: held.target && round(held.target),
      bars: bar - held.bar + 1,
      pnl,
      commission: cents(commission),
      slippage: cents(worth(0, spread)),
      exit_reason: reason,
    })
  }

  const firstBar = candles.findIndex(({ time }) => time >= plan.from)
  // Starts at 1 or later because each bar looks at the one before. Without a bar in the span
  // findIndex gives -1, and there are no trades.
  for (let bar = Math.max(firstBar, 1); firstBar >= 0 && bar < candles.length; bar++) {
    const candle = candles[bar]!
    const half = spread / 2
    if (position && exitSignals[position.side](bar - 1)) {
      close(position, bar, candle.open - position.side * half, 'exit_signal')
      position = null
    }
    // An exit signal and a new entry can share one open. Long is asked first and wins when both
    // sides hold.
    if (!position && equity > 0) {
      if (entrySignals[1](bar - 1)) position = open(1, bar)
      else if (entrySignals[-1](bar - 1)) position = open(-1, bar)
    }
    if (!position) continue
    // The entry bar is checked too, so a position can end in the bar that opened it.
    const exit = exitWithin(position, candle)
    if (exit) {
      close(position, bar, exit.price, exit.reason)
      position = null
    } else if (bar === candles.length - 1) {
      close(position, bar, candle.close - position.side * half, 'end_of_test')
    } else {
      trail(position, candle)
    }
  }
  return { ...backtestFigures(trades, plan), trade_history: trades }
}

type Condition = (bar: number) => number

/**
 * Makes one condition of many. A number above the count of rules is lowered to that count. The
 * test for `all > 0` keeps an empty list from holding, since 'all' would then need zero.
 */
function joined(conditions: Condition[], agreement: TradePlan['agreement']) {
  const all = conditions.length
  const wanted = agreement === 'any' ? 1 : agreement
  const needed = wanted === 'all' ? all : Math.min(wanted, all)
  return (bar: number) =>
    all > 0 && conditions.filter((condition) => condition(bar)).length >= needed
}

function candlesOf(market: Market, { instrument, timeframe, from, to }: TradePlan): Candle[] {
  const size = TIMEFRAME_MINUTES[timeframe] * MINUTE_MS
  // 60 days of H1 bars ask for 1,440 + 250 candles.
  const count = Math.ceil((to - from) / size) + WARM_UP_BARS
  return market.candles(instrument, timeframe, count, to).filter(({ complete }) => complete)
}

const cents = (amount: number) => Math.round(amount * 100) / 100
