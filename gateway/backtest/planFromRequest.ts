/*
 * Turns the loosely typed body of a request into a complete TradePlan, or throws when the
 * instrument, timeframe, dates, capital or entry rules can't make a test. Settings are merged
 * first, sent values going before stored ones; then the span is cut to whole bars, and last the
 * numbers are read, with fallbacks for those that are absent or unusable.
 */
import { GatewayError, invalidFields } from '../errors'
import { fieldsIn, listIn, type Fields } from '../fields'
import { TIMEFRAME_MINUTES, type Timeframe } from '../market/createMarket'
import { findInstrument } from '../market/instruments'
import type { Indicator } from './indicatorSeries'
import type { Distance, Rule, TradePlan } from './tradePlan'

const DAY_MS = 86_400_000
/**
 * Counted in bars, so the longest span depends on the timeframe: 2,500 days of H1.
 */
const MOST_BARS = 60_000

/** The body of a request for a test. */
export interface BacktestBody {
  strategy_id: string
  instrument: string
  timeframe: string
  start_date: string
  end_date: string
  initial_capital: number
  parameters?: Fields
  risk_management?: Fields
}

/** Reads a request as a plan; the rules that it leaves out come from the `stored` parameters. */
export function planFromRequest(body: BacktestBody, stored: Fields, now: number): TradePlan {
  const { instrument, timeframe, initial_capital: capital } = body
  const run = withRules(fieldsIn(body.parameters), stored)
  // The request's own risk_management wins, field by field, over the one inside its parameters.
  const risk = { ...fieldsIn(run.risk_management), ...fieldsIn(body.risk_management) }
  if (!findInstrument(instrument)) throw invalidFields({ instrument: 'Unknown instrument' })
  if (!(timeframe in TIMEFRAME_MINUTES)) throw invalidFields({ timeframe: 'Unknown timeframe' })
  const barMs = TIMEFRAME_MINUTES[timeframe as Timeframe] * 60_000
  // A date without a time is parsed as midnight UTC. The end gets a day added, so that end_date
  // counts in full.
  const from = Date.parse(body.start_date)
  // Whole bars only: a test of today stays the same until the next bar is complete.
  const to = Math.floor(Math.min(Date.parse(body.end_date) + DAY_MS, now) / barMs) * barMs
  // Negated, because an unreadable date gives NaN and every comparison with NaN is false: `from >=
  // to` would let it through.
  if (!(from < to)) throw invalidFields({ end_date: 'The test has to end after it starts' })
  if ((to - from) / barMs > MOST_BARS) {
    throw invalidFields({ start_date: 'Too long a test for this timeframe' })
  }
  if (!(capital > 0)) throw invalidFields({ initial_capital: 'A test needs money to start with' })

  const entryRules = listIn(run.entry_conditions) as Rule[]
  if (!entryRules.length) {
    throw new GatewayError(422, 'The strategy has no entry rules that could be tested')
  }
  // Zero passes `amount`, so the margin needs its second fallback: runBacktest divides by it. A
  // commission of zero is kept.
  return {
    instrument,
    timeframe: timeframe as Timeframe,
    from,
    to,
    capital,
    indicators: listIn(run.indicators) as Indicator[],
    entryRules,
    exitRules: run.exit_strategy === 'stop_target' ? [] : (listIn(run.exit_conditions) as Rule[]),
    agreement: agreementIn(run),
    ...stopsIn(run, risk),
    size: { model: modelIn(run.risk_model), value: amount(run.position_size, 1) },
    hasSpread: run.use_spread !== false,
    commission: amount(run.commission, 0.001),
    margin: amount(run.margin, 0.1) || 0.1,
  }
}

/** Rules that were not sent by themselves are those of the strategy that was sent, or the stored. */
function withRules(sent: Fields, stored: Fields): Fields {
  // Parameters inside strategy_data replace stored ones of the same name.
  const strategy = { ...stored, ...fieldsIn(fieldsIn(sent.strategy_data).parameters) }
  const { indicators, entry_conditions, exit_conditions, combo_logic, min_agree } = strategy
  // Only these five fields are taken over from the strategy. `sent` is spread last, so a rule sent
  // directly beats both other sources.
  return { indicators, entry_conditions, exit_conditions, combo_logic, min_agree, ...sent }
}

/**
 * Null and undefined are made NaN first, since Number(null) is 0 and would pass as a setting.
 * '2.5' gives 2.5, while -1 and 'abc' give the fallback.
 */
function amount(value: unknown, fallback: number): number {
  const number = Number(value ?? NaN)
  return Number.isFinite(number) && number >= 0 ? number : fallback
}

function agreementIn({ combo_logic, min_agree }: Fields): TradePlan['agreement'] {
  if (combo_logic === 'OR') return 'any'
  return combo_logic === 'MIN_AGREE' ? amount(min_agree, 2) : 'all'
}

function modelIn(value: unknown): TradePlan['size']['model'] {
  return value === 'percent_of_equity' || value === 'risk_per_trade' ? value : 'fixed'
}

/**
 * ATR stops go before pips, and pips count only with a distance above zero; otherwise the unit is
 * percent.
 */
function stopUnitIn(run: Fields, risk: Fields): Distance['unit'] {
  if (risk.use_atr_stops === true || run.use_atr_stops === true) return 'atr'
  const hasPips = risk.stop_method === 'fixed_pips' && amount(risk.stop_loss_pips, 0) > 0
  return hasPips ? 'pips' : 'percent'
}

function stopsIn(
  run: Fields,
  risk: Fields,
): Pick<TradePlan, 'stop' | 'target' | 'trailing' | 'atrPeriod'> {
  const trailing = fieldsIn(run.trailing_stop ?? risk.trailing_stop)
  const isTrailing = trailing.enabled === true
  // Trailing distances are multiples of the ATR, so a trailing stop puts stop and target in that
  // unit too.
  const unit = isTrailing ? 'atr' : stopUnitIn(run, risk)
  // The unit picks one of the three pairs. With a trailing stop a missing target becomes 0 instead
  // of 3, and so no target at all.
  const [stop, target] = {
    atr: [
      amount(run.stop_value ?? risk.stop_loss_atr_multiple, 2),
      amount(run.target_value ?? risk.take_profit_atr_multiple, isTrailing ? 0 : 3),
    ],
    percent: [amount(run.stop_value, 1), amount(run.target_value, 2)],
    pips: [amount(risk.stop_loss_pips, 50), amount(risk.take_profit_pips, 100)],
  }[unit] as [number, number]
  // In pips: twice the spread_override, or twice 1.5 when that is missing or zero, which makes 3.
  const floor = run.use_spread_floor === true ? 2 * (amount(run.spread_override, 0) || 1.5) : 0
  const distance = (value: number, pips: unknown): Distance => ({
    unit,
    value,
    leastPips: Math.max(amount(pips, 0), floor),
  })
  // A stop of zero becomes 1, as a plan can't be without one; a target of zero means none.
  return {
    stop: distance(stop || 1, run.min_stop_pips),
    target: target ? distance(target, run.min_target_pips) : null,
    trailing: isTrailing
      ? {
          trigger: amount(trailing.trigger_atr_multiple, 1),
          distance: amount(trailing.distance_atr_multiple, 0.5),
        }
      : null,
    atrPeriod: amount(run.atr_period ?? risk.atr_period, 14) || 14,
  }
}
