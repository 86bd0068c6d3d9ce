/*
 * Finds keywords in the question and fills a prepared sentence with figures from the context, a
 * dash standing for numbers that are missing. The checks run from top to bottom and the first
 * match answers, so their order matters; a question that matches none gets the overall signal.
 */
import { fieldsIn, listIn, numberIn, textIn, type Fields } from '../fields'

/** Answers from the briefing and the live prices that the client sends along. */
export function answerOnBriefing(question: string, context: Fields): string {
  const name = `${textIn(context.symbol).replace('_', '/')} ${textIn(context.timeframe)}`.trim()
  const core = fieldsIn(context.deterministic_core)
  const market = fieldsIn(core.market)
  const close = numberIn(market.last_close)
  // Everything below needs a price to compare with, and a live price alone isn't enough.
  if (close === undefined) {
    return `There is no briefing for ${name || 'this chart'} yet. Refresh the briefing and ask me again.`
  }
  const live = numberIn(fieldsIn(context.live_context).current_price)
  const price = live ?? close
  const levels = listIn(core.key_levels).map(fieldsIn)
  // Levels on the wrong side of the price are dropped: at 1.1, supports of 1.09, 1.095 and 1.102
  // give 1.095. Without any left the result is undefined.
  const nearest = (type: string) =>
    levels
      .filter((level) => level.type === type)
      .map((level) => numberIn(level.price))
      .filter((level) => level !== undefined)
      .filter((level) => (type === 'support' ? level <= price : level >= price))
      .sort((a, b) => Math.abs(a - price) - Math.abs(b - price))[0]
  const support = nearest('support')
  const resistance = nearest('resistance')

  // Comes before the levels, so a question about a stop below support is answered here.
  if (/stop|risk|invalid/i.test(question)) {
    return `A bar of ${name} usually covers ${numberIn(market.atr14) ?? '—'}. I would keep a stop at least that far away${support ? `, for a long position below ${support}` : ''}.`
  }
  if (/support|resist|level/i.test(question)) {
    return `The nearest support of ${name} lies at ${support ?? '—'}, the nearest resistance at ${resistance ?? '—'}.`
  }
  if (/chang|since|yesterday/i.test(question)) {
    const { summary } = fieldsIn(context.change_summary)
    return textIn(summary) || 'I have no earlier briefing to compare with.'
  }
  if (/price|now|live/i.test(question)) {
    return live === undefined
      ? `I have no live price of ${name}. The briefing's last close was ${close}.`
      : `${name} trades at ${live}; the briefing's last close was ${close}.`
  }
  const signal = textIn(market.overall_signal)
  // A signal other than these two finds no entry and gets the neutral wording.
  const advice = { BUY: 'buyers have the better hand', SELL: 'sellers have the better hand' }[
    signal
  ]
  return `On ${name} ${advice ?? 'neither side has the better hand'}: the market is in a ${textIn(market.regime).replaceAll('_', ' ')} phase, between ${support ?? '—'} and ${resistance ?? '—'}.`
}
