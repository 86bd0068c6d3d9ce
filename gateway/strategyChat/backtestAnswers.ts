import { fieldsIn, listIn, numberIn, textIn, type Fields } from './fields'

/** Talks about the test that is drawn on the chart. */
export function answerOnBacktest(question: string, context: Fields): string {
  const results = fieldsIn(context.backtest_results)
  const trades = numberIn(results.total_trades)
  const market = [textIn(context.instrument).replace('_', '/'), textIn(context.timeframe)]
    .filter(Boolean)
    .join(' ')
  if (trades === undefined) {
    return `Nothing has been tested${market && ` on ${market}`} yet. Run a backtest and ask me again; I will go through its trades with you.`
  }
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
  const worst = losses.sort((a, b) => Number(a.pnl) - Number(b.pnl))[0]
  if (!worst) return 'None of the trades that I can see lost money.'
  const reason = textIn(worst.exit_reason).replaceAll('_', ' ')
  return `${losses.length} of the trades that I can see lost money. The worst one cost ${Math.abs(Number(worst.pnl)).toFixed(2)}${reason && ` and ended by ${reason}`}. A wider stop or a trend filter is the first thing I would try.`
}
