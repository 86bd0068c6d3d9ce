/*
 * Makes, tests and ranks the variants of a strategy for the optimizer. `vary` derives new
 * parameters from a seed, `testVariant` backtests them over a fixed past, and `isBetter` compares
 * two results. None of them changes the parameters passed in, so earlier variants stay valid for
 * comparison.
 */
import { planFromRequest } from '../backtest/planFromRequest'
import { runBacktest } from '../backtest/runBacktest'
import { fieldsIn, listIn, type Fields } from '../fields'
import type { Market } from '../market/createMarket'
import { randomFrom } from '../market/random'

export interface Variant {
  parameters: Fields
  metrics: Record<string, number | null>
}

export interface TestedPast {
  instrument: string
  timeframe: string
  /** YYYY-MM-DD. */
  start: string
  end: string
  leastTrades: number
}

const CAPITAL = 10_000
/** What a drawdown costs a variant against one that earns the same without it. */
const FEAR_OF_LOSS = 0.5
const TUNED_STOPS = ['stop_loss_atr_multiple', 'take_profit_atr_multiple']

export function testVariant(
  market: Market,
  parameters: Fields,
  { instrument, timeframe, start, end }: TestedPast,
  now: number,
): Variant {
  // Capital and risk sizing are the same for each variant and override its own, so scores differ
  // by the settings alone.
  const request = {
    strategy_id: 'variant',
    instrument,
    timeframe,
    start_date: start,
    end_date: end,
    initial_capital: CAPITAL,
    parameters: { ...parameters, risk_model: 'risk_per_trade', position_size: 1 },
  }
  const outcome = runBacktest(market, planFromRequest(request, {}, now))
  // Percentages become fractions: 12.34 turns into 0.1234.
  const fraction = (percent: number) => Number((percent / 100).toFixed(4))
  return {
    parameters,
    metrics: {
      total_return: fraction(outcome.total_return),
      win_rate: fraction(outcome.win_rate),
      max_drawdown: fraction(outcome.max_drawdown_pct),
      profit_factor: outcome.profit_factor,
      sharpe_ratio: outcome.sharpe_ratio,
      total_trades: outcome.total_trades,
    },
  }
}

export function isBetter(variant: Variant, best: Variant, { leastTrades }: TestedPast): boolean {
  // A return of 0.10 with a drawdown of 0.08 scores 0.06 and beats 0.08 with 0.06, which scores
  // 0.05. Equal scores, also two of -Infinity, keep the current best.
  const score = ({ metrics }: Variant) =>
    Number(metrics.total_trades) < leastTrades
      ? -Infinity
      : Number(metrics.total_return) - FEAR_OF_LOSS * Number(metrics.max_drawdown)
  return score(variant) > score(best)
}

/** The same strategy with its indicators' settings and its exits moved a little. */
export function vary(parameters: Fields, seed: number): Fields {
  const random = randomFrom(seed)
  const move = (value: unknown): unknown => {
    if (typeof value !== 'number' || random() < 0.4) return value
    // A draw of 0.5 gives the factor 1.1, so a period of 14 becomes 15. Whole numbers stay whole
    // and never fall below 2; others keep two decimals.
    const moved = value * (0.6 + random())
    return Number.isInteger(value) ? Math.max(2, Math.round(moved)) : Number(moved.toFixed(2))
  }
  const moveAll = (values: Fields, keys: string[]) => ({
    ...values,
    ...Object.fromEntries(keys.map((key) => [key, move(values[key])])),
  })
  const risk = fieldsIn(parameters.risk_management)
  return {
    ...parameters,
    indicators: listIn(parameters.indicators).map((entry) => {
      const indicator = fieldsIn(entry)
      const settings = fieldsIn(indicator.parameters)
      return { ...indicator, parameters: moveAll(settings, Object.keys(settings)) }
    }),
    risk_management: moveAll(
      risk,
      TUNED_STOPS.filter((key) => key in risk),
    ),
  }
}
