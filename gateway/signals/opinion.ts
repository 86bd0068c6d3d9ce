/*
 * Turns the newest candles into four bullish scores and judges an intended trade by them.
 * `readMarket` does the reading once; `sentimentOf` and `judgeTrade` work from its result alone,
 * so both tell the same story. Scores count for higher prices and are mirrored for a sell.
 */
import type { Market, Timeframe } from '../market/createMarket'
import { findInstrument } from '../market/instruments'
import { atr, emaCrossLines, macd, rsi, stochastic, type Side } from './rules'

/**
 * The averages start from the first close; after this many bars even the 26-bar one has all but
 * forgotten it.
 */
const BARS_READ = 120

export interface Opinion {
  /** What speaks for higher prices, each as a share of 1. */
  scorecard: { trend: number; momentum: number; strength: number; range: number }
  rsi: number
  /** The average range of a bar. */
  range: number
  close: number
}

/**
 * Keeps a score within 0 and 1, however far the lines drift apart.
 */
const share = (value: number) => Math.min(Math.max(value, 0), 1)

/** How the market stands, as its newest bars tell. */
export function readMarket(market: Market, instrument: string, timeframe: Timeframe): Opinion {
  const candles = market.candles(instrument, timeframe, BARS_READ)
  const range = atr(candles).at(-1)!
  const { fast, slow } = emaCrossLines(candles)
  const { line, signal } = macd(candles)
  const strength = rsi(candles).at(-1)!
  // 0.5 is neutral. Averages half a bar's range apart give a trend of 0.75 and a full range gives
  // 1; MACD reaches 1 at half a range. The stochastic is turned round: a close at 80 % of its
  // window leaves 0.2, as a low price has more room to rise.
  return {
    scorecard: {
      trend: share(0.5 + (fast.at(-1)! - slow.at(-1)!) / range / 2),
      momentum: share(0.5 + (line.at(-1)! - signal.at(-1)!) / range),
      strength: share(strength / 100),
      range: share(1 - stochastic(candles).k.at(-1)! / 100),
    },
    rsi: strength,
    range,
    close: candles.at(-1)!.close,
  }
}

/** From 0, all bearish, to 100. */
export function sentimentOf({ scorecard }: Opinion): number {
  // All scores weigh the same: 0.8, 0.6, 0.5 and 0.1 average 0.5 and give 50.
  const scores = Object.values(scorecard)
  return Math.round((scores.reduce((sum, score) => sum + score, 0) / scores.length) * 100)
}

interface TradeIntent {
  instrument: string
  timeframe?: string
  side: Side
  entry_price?: number | null
  stop_loss?: number | null
  take_profit?: number | null
  units?: number
}

/**
 * Keyed by the scorecard, so a new score does not compile without its text.
 */
const explanations: Record<keyof Opinion['scorecard'], string> = {
  trend: 'the trend of the averages',
  momentum: 'the momentum of MACD',
  strength: 'the relative strength',
  range: 'the place within the recent range',
}

/** Judges an intended trade by the same readings; exits lie where the market's usual range puts them. */
export function judgeTrade(opinion: Opinion, intent: TradeIntent) {
  const { instrument, side, stop_loss: stopLoss, take_profit: takeProfit } = intent
  const direction = side === 'BUY' ? 1 : -1
  const digits = findInstrument(instrument)?.digits ?? 5
  const entry = intent.entry_price ?? opinion.close
  // A positive multiple lies in the trade's favour. For a BUY at 1.1000 with a range of 0.0010,
  // -1.5 gives 1.0985 and 2.5 gives 1.1025; a SELL mirrors them.
  const away = (multiple: number) =>
    Number((entry + direction * multiple * opinion.range).toFixed(digits))

  const names = Object.keys(opinion.scorecard) as (keyof Opinion['scorecard'])[]
  const scorecard = Object.fromEntries(
    names.map((name) => {
      const bullish = opinion.scorecard[name]
      return [name, Number((side === 'BUY' ? bullish : 1 - bullish).toFixed(2))]
    }),
  )
  const bullish = sentimentOf(opinion) / 100
  const likelihood = side === 'BUY' ? bullish : 1 - bullish
  // A sentiment of 40 makes a BUY 0.40, hence AGAINST, and a SELL 0.60, hence PROCEED. At 50 both
  // sides get CAUTION.
  const verdict = likelihood >= 0.55 ? 'PROCEED' : likelihood >= 0.42 ? 'CAUTION' : 'AGAINST'
  // Stricter than the 0.5 that splits the reasons. Four scores of 0.4 give AGAINST with no
  // blockers at all.
  const against = names.filter((name) => scorecard[name]! < 0.35)
  const reasons = names.map(
    (name) =>
      `${scorecard[name]! >= 0.5 ? 'For' : 'Against'} the trade: ${explanations[name]} (${Math.round(scorecard[name]! * 100)} %)`,
  )
  const proposed = { stop_loss: away(-1.5), take_profit: away(2.5) }
  return {
    verdict,
    side,
    instrument,
    trade_type: intent.timeframe === 'D' || intent.timeframe === 'D1' ? 'swing' : 'intraday',
    entry_price: entry,
    ...(intent.units !== undefined && { units: intent.units }),
    scorecard,
    reasons,
    blockers:
      verdict === 'AGAINST' ? against.map((name) => `Too much against ${explanations[name]}`) : [],
    proposed_exits: proposed,
    effective_exits: {
      stop_loss: stopLoss ?? proposed.stop_loss,
      take_profit: takeProfit ?? proposed.take_profit,
    },
    soft_gate: { requires_override: verdict === 'CAUTION' },
    co_pilot: { veto_decision: { confidence_score: Number(likelihood.toFixed(3)) } },
  }
}
