/*
 * Answers questions about a backtest from the results that come along in the context. Without a
 * trade count it asks for a run first; otherwise keywords in the question choose between exits,
 * extremes, losses and a general summary. The special answers read only the sample of trades,
 * which is why they speak of the trades that can be seen, while the summary uses the totals.
 */
import { fieldsIn, listIn, numberIn, textIn, type Fields } from '../fields'

/** Talks about the test that is drawn on the chart. */
export function answerOnBacktest(question: string, context: Fields): string {
  const results = fieldsIn(context.backtest_results)
  const trades = numberIn(results.total_trades)
  const pair = textIn(context.symbol) || textIn(context.instrument)
  // Empty parts are dropped, so no stray space remains: EUR_USD and H1 give "EUR/USD H1", a
  // missing timeframe just "EUR/USD".
  const market = [pair.replace('_', '/'), textIn(context.timeframe)].filter(Boolean).join(' ')
  // Only a missing count means that nothing was tested; a run with 0 trades goes on to the answers
  // below.
  if (trades === undefined) {
    return `Nothing has been tested${market && ` on ${market}`} yet. Run a backtest and ask me again; I will go through its trades with you.`
  }
  // The first match decides, so a question that names both the best trade and the losses gets the
  // extremes.
  if (/take-profit|exits were/i.test(question)) return countExits(results)
  if (/best/i.test(question)) return nameExtremes(results)
  if (/loss|losing|lost/i.test(question)) return describeLosses(results)
  const rate = numberIn(results.win_rate_pct)?.toFixed(1) ?? '—'
  const net = numberIn(results.pnl_net)?.toFixed(2) ?? '—'
  const factor = numberIn(results.profit_factor)
  const verdict =
    factor === undefined || factor >= 1.3
      ? 'That is a fair base to build on.'
      : 'That leaves little room for costs.'
  return `The run on ${market || 'this chart'} made ${trades} trades: ${rate} % of them won, for ${net} net. ${verdict}`
}

function describeLosses(results: Fields): string {
  const losses = listIn(results.trade_sample)
    .map(fieldsIn)
    .filter(({ pnl }) => (numberIn(pnl) ?? 0) < 0)
  // Ascending order puts the most negative result first: of -12.5 and -40 it picks -40, shown as
  // 40.00. The filter made a new array, so sorting leaves the sample as it was.
  const worst = losses.sort((a, b) => Number(a.pnl) - Number(b.pnl))[0]
  if (!worst) return 'None of the trades that I can see lost money.'
  const reason = textIn(worst.exit_reason).replaceAll('_', ' ')
  return `${losses.length} of the trades that I can see lost money. The worst one cost ${Math.abs(Number(worst.pnl)).toFixed(2)}${reason && ` and ended by ${reason}`}. A wider stop or a trend filter is the first thing I would try.`
}

function countExits(results: Fields): string {
  // A Map keeps the order of insertion, so reasons are listed as they first occur in the sample.
  const counts = new Map<string, number>()
  for (const { exit_reason } of listIn(results.trade_sample).map(fieldsIn)) {
    const reason = textIn(exit_reason).replaceAll('_', ' ') || 'other reasons'
    counts.set(reason, (counts.get(reason) ?? 0) + 1)
  }
  if (counts.size === 0) return 'I can see no exits in this run.'
  const mix = [...counts].map(([reason, count]) => `${count} by ${reason}`).join(', ')
  return `Of the trades that I can see, these exits were made: ${mix}.`
}

function nameExtremes(results: Fields): string {
  const profits = listIn(results.trade_sample).map((trade) => Number(fieldsIn(trade).pnl))
  // Without this check, the maximum and minimum of nothing would be shown as -Infinity and
  // Infinity.
  if (profits.length === 0) return 'I can see no trades in this run.'
  const [best, worst] = [Math.max(...profits), Math.min(...profits)]
  return `The best trade that I can see made ${best.toFixed(2)}, the worst one ${worst.toFixed(2)}.`
}
