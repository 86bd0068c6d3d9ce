/*
 * Turns the figures of a finished backtest into a verdict and a next step. A failed run ends early
 * with advice; otherwise the reply opens with the findings, then carries either a link to the
 * optimiser, when the question asks for it, or a patch with a rebuilt strategy. Both travel as
 * JSON between an opening and a closing tag.
 */
import { fieldsIn, listIn, numberIn, textIn, type Fields } from '../fields'

const MIN_TRADES = 30

/** Judges a finished backtest and hands over an improved strategy, or the way to the optimiser. */
export function reviewBacktest(question: string, context: Fields): string {
  const metrics = fieldsIn(context.metrics)
  if (metrics.status === 'failed') {
    return 'This run failed before it made a trade, so there is nothing to judge yet. Check its dates and its rules, then run it again and ask me.'
  }
  const trades = numberIn(metrics.total_trades) ?? 0
  const factor = numberIn(metrics.profit_factor) ?? 0
  // The lower bounds are inclusive: 1.3 is promising, 0.8 up to 1.3 needs work, anything less is
  // not viable. A missing factor was read as 0 and lands in the last group.
  const verdict = factor >= 1.3 ? 'promising' : factor >= 0.8 ? 'needs_work' : 'not_viable'
  const findings = [
    `**Profit factor ${factor.toFixed(2)}** over ${trades} trades.`,
    trades < MIN_TRADES && `Fewer than ${MIN_TRADES} trades say little; test a longer window.`,
    verdict === 'promising'
      ? 'The edge holds after costs.'
      : 'The losers cost more than they should.',
  ]
  // The warning about few trades is false when there are enough of them, and the filter removes it
  // before joining.
  const opening = findings.filter(Boolean).join(' ')
  if (/optimi[sz]|search/i.test(question)) {
    const hand = {
      strategy_id: textIn(context.strategy_id),
      strategy_name: textIn(context.strategy_name),
      reason: 'Many settings are worth trying here; the optimiser does that faster.',
    }
    return `${opening}\n\n[NAVIGATE_OPTIMIZER]${JSON.stringify(hand)}[/NAVIGATE_OPTIMIZER]`
  }
  const patch = { ...improve(fieldsIn(context.strategy_config)), verdict }
  return `${opening} I would only trade while there is a trend, and let the stop follow the market's range.\n\n[STRATEGY_PATCH]\n${JSON.stringify(patch, null, 2)}\n[/STRATEGY_PATCH]`
}

/** The same strategy behind a trend filter, with stops that breathe with the market. */
function improve(strategy: Fields): Fields {
  const parameters = fieldsIn(strategy.parameters)
  const indicators = listIn(parameters.indicators).map(fieldsIn)
  const known = indicators.findIndex(({ name }) => name === 'adx')
  // An ADX that is already there keeps its place and period; a new one is appended, so its
  // position is the old length. With two other indicators, the filter reads "adx_value_2 > 25" and
  // the earlier numbers stay valid.
  const position = known < 0 ? indicators.length : known
  const rules = (type: 'entry' | 'exit') =>
    listIn(parameters[`${type}_conditions`])
      .map(fieldsIn)
      .map(({ action, logic }) => ({ type, action, logic: textIn(logic) }))
  const filter = `adx_value_${position} > 25`
  // The brackets make the filter hold for the whole rule: "a OR b" becomes "(a OR b) AND
  // adx_value_2 > 25", where without them it would bind to b alone. A rule that already has the
  // filter is left as it is, and exits never get it.
  const entries = rules('entry').map((rule) => ({
    ...rule,
    logic: rule.logic.includes(filter) ? rule.logic : `(${rule.logic}) AND ${filter}`,
  }))
  // The user's risk settings are spread first, so the ATR values override them and the fixed pip
  // distances become 0. A stop at 1.5 and a target at 3 ATR aim for twice the risk.
  return {
    name: `${textIn(strategy.name) || 'Strategy'} Improved`,
    description: 'Trades only while ADX shows a trend, with stops in multiples of the ATR.',
    type: strategy.type,
    parameters: {
      indicators:
        known < 0 ? [...indicators, { name: 'adx', parameters: { period: 14 } }] : indicators,
      conditions: [...entries, ...rules('exit')],
      exit_strategy: parameters.exit_strategy ?? 'hybrid',
      risk_management: {
        ...fieldsIn(parameters.risk_management),
        use_atr_stops: true,
        stop_method: 'atr_multiplier',
        stop_loss_pips: 0,
        take_profit_pips: 0,
        stop_loss_atr_multiple: 1.5,
        take_profit_atr_multiple: 3,
        atr_period: 14,
      },
    },
  }
}
