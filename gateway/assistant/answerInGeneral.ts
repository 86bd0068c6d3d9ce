/*
 * Answers a question by matching keywords and filling a sentence from live figures, without any
 * language model here. The instrument and the timeframe are settled first, from the question, then
 * from the context, then by default. After that the first matching topic wins: positions,
 * performance, signals, strategies, and otherwise a summary of the chart. The desk is handed on to
 * whichever helper answers, and no code here changes it.
 */
import type { Account } from '../broker/account'
import { performanceOf, positionOf } from '../broker/reports'
import type { createUserBroker } from '../broker/userBroker'
import { chartStructure } from '../briefings/chartStructure'
import { textIn, type Fields } from '../fields'
import type { Market, Timeframe } from '../market/createMarket'
import { TIMEFRAME_MINUTES } from '../market/createMarket'
import { findInstrument, INSTRUMENTS, type Instrument } from '../market/instruments'

export interface Desk {
  market: Market
  broker: ReturnType<typeof createUserBroker>
  account: Account | undefined
  now: number
}

const PAIRS_WATCHED = 5

/** Answers commands and free questions out of the simulated market and the user's own account. */
export function answerInGeneral(question: string, context: Fields, desk: Desk): string {
  // The words serve the search for a timeframe; in capitals, "eur/usd h1" gives EUR, USD and H1.
  const words = question.toUpperCase().replaceAll('/', ' ').split(/\s+/)
  // Ordinary words of six letters match too, so "signal" is tried as SIG_NAL and has to fail in
  // findInstrument. EURUSD, EUR/USD and EUR_USD all end up as EUR_USD.
  const named = question.toUpperCase().match(/\b[A-Z]{3}[_/]?[A-Z]{3}\b/g) ?? []
  const instrument =
    named.map((pair) => findInstrument(`${pair.slice(0, 3)}_${pair.slice(-3)}`)).find(Boolean) ??
    findInstrument(textIn(context.symbol)) ??
    INSTRUMENTS[0]!
  // Words of the question stand before the context's timeframe, so what the user typed overrides
  // what the context says.
  const period = [...words, textIn(context.timeframe)].find((word) => word in TIMEFRAME_MINUTES)
  const timeframe = (period ?? 'H1') as Timeframe

  // The order decides mixed questions: "profit of my positions" lists the positions. These three
  // answers come before the chart is computed, as they don't need it.
  if (/position|open trade/i.test(question)) return reportPositions(desk)
  if (/performance|profit|how did i/i.test(question)) return describePerformance(desk)
  if (/signal/i.test(question)) return listSignals(desk)
  const { market } = chartStructure(desk.market, instrument, timeframe, desk.now)
  if (/strateg/i.test(question)) {
    return market.regime === 'range'
      ? `${nameOf(instrument)} moves sideways on ${timeframe}. That suits strategies that trade back into the range, with RSI or Bollinger Bands.`
      : `${nameOf(instrument)} trends on ${timeframe}. That suits strategies that follow it, with moving averages and ADX.`
  }
  return `**${nameOf(instrument)} ${timeframe}**: ${market.regime.replaceAll('_', ' ')}, last at ${market.last_close}. The readings of trend, momentum and strength stand at ${market.sentiment_score} of 100, which speaks for **${market.overall_signal}**.`
}

const nameOf = ({ code }: Instrument) => code.replace('_', '/')

/** As the tool writes it; clients make it readable. */
function reportPositions({ broker, account, now }: Desk): string {
  // Without an account the list is empty and the text ends in [].
  const positions = (account?.trades ?? []).map((trade) => {
    const position = positionOf(broker, trade, now)
    return {
      trade_id: position.id,
      instrument: position.instrument,
      side: position.side,
      units: Math.abs(position.units),
      entry_price: position.average_price,
      current_price: position.current_price,
      stop_loss: position.stop_loss,
      take_profit: position.take_profit,
      unrealized_pl: position.unrealized_pnl,
    }
  })
  // Turns JSON into the look of a Python literal, so a missing stop reads 'stop_loss': None. The
  // replacement runs over the whole text, values included.
  const literal = JSON.stringify(positions).replaceAll('"', "'").replaceAll('null', 'None')
  return `✅ get_open_positions: ${literal}`
}

function describePerformance({ account }: Desk): string {
  // Covers a missing account as well as an empty history, so performanceOf gets at least one
  // closed trade.
  if (!account?.closed.length) return 'You have no closed trades yet.'
  const figures = performanceOf(account)
  return `You closed ${figures.total_trades} trades; ${Math.round(figures.win_rate * 100)} % of them won, at a profit factor of ${figures.profit_factor}.`
}

function listSignals({ market, now }: Desk): string {
  // The order of INSTRUMENTS decides which five are shown.
  const lines = INSTRUMENTS.slice(0, PAIRS_WATCHED).map((instrument) => {
    const { overall_signal: signal, signal_strength: strength } = chartStructure(
      market,
      instrument,
      'H1',
      now,
    ).market
    return `${nameOf(instrument)}: **${signal}** (${strength} %)`
  })
  return ['The majors on H1:', ...lines].join('\n')
}
