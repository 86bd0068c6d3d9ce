/*
 * Turns the simulated chart at one moment into a briefing: figures, three scenarios, marks for the
 * chart, what changed within a day and, if wanted, prose. The chart structure is worked out twice,
 * for the moment itself and for a day earlier. The current one feeds the plan and the words, and
 * both together feed the change summary. Nothing is stored between calls, so the "prior briefing"
 * is recomputed instead of looked up.
 */
import { DAY_MS } from '../market/currencies'
import type { Market, Timeframe } from '../market/createMarket'
import type { Instrument } from '../market/instruments'
import { chartStructure, type ChartStructure } from './chartStructure'

interface Occasion {
  market: Market
  instrument: Instrument
  timeframe: Timeframe
  at: number
  /** Without it there are figures but no words yet. */
  isWritten: boolean
}

/** A briefing on the simulated chart as it stood at a moment; the same moment gives the same briefing. */
export function writeBriefing({ market, instrument, timeframe, at, isWritten }: Occasion) {
  const structure = chartStructure(market, instrument, timeframe, at)
  const formerly = chartStructure(market, instrument, timeframe, at - DAY_MS)
  const plan = planOf(structure, instrument)
  const time = new Date(at).toISOString()
  // Spreading `false` adds nothing, so `llm_brief` is absent, not null, until the words are
  // wanted.
  return {
    generated_at: time,
    as_of: time,
    briefing_date: time.slice(0, 10),
    deterministic_core: structure,
    scenarios: plan.scenarios,
    chart_annotations: plan.annotations,
    change_summary: changesBetween(formerly, structure, instrument),
    ...(isWritten && { llm_brief: wordsOn(structure, instrument, timeframe) }),
  }
}

function planOf({ market, key_levels: levels, patterns }: ChartStructure, instrument: Instrument) {
  const { last_close: close, atr14: range, overall_signal: signal } = market
  // Scenarios carry prices as text with the instrument's digits, while annotations need numbers;
  // `round` goes through the same text so that both show the same price.
  const text = (price: number) => price.toFixed(instrument.digits)
  const round = (price: number) => Number(text(price))
  // `find` takes the first level under the close and `findLast` the last one over it, so these are
  // the nearest levels only as long as `key_levels` runs from high to low. With 1.12, 1.11, 1.09,
  // 1.08 and a close of 1.10 they give 1.09 and 1.11. A side without a level gets a bound one ATR
  // from the close, so both bounds exist for the scenarios.
  const below = levels.find(({ price }) => price < close)?.price ?? close - range
  const above = levels.findLast(({ price }) => price > close)?.price ?? close + range
  // The positions in this array are what `order` below refers to. With `above` at 1.1050 and an
  // ATR of 0.0040, the break higher is void under 1.1030 and aims at 1.1110.
  const scenarios = [
    {
      label: 'Break higher',
      bias: 'BUY',
      trigger: `A close above ${text(above)}.`,
      invalidation: `A return below ${text(above - range / 2)}.`,
      target_zone: text(above + 1.5 * range),
    },
    {
      label: 'Break lower',
      bias: 'SELL',
      trigger: `A close below ${text(below)}.`,
      invalidation: `A return above ${text(below + range / 2)}.`,
      target_zone: text(below - 1.5 * range),
    },
    {
      label: 'Range holds',
      bias: 'WAIT',
      trigger: `Prices stay between ${text(below)} and ${text(above)}.`,
      invalidation: 'A close outside the range.',
      target_zone: text((above + below) / 2),
    },
  ]
  // Puts the scenario that fits the signal first; a signal other than these three keeps the
  // array's own order.
  const order = { BUY: [0, 2, 1], SELL: [1, 2, 0], WAIT: [2, 0, 1] }[signal] ?? [0, 1, 2]
  // WAIT counts as upward here, which has no effect, because its branch below uses neither `start`
  // nor `entry`.
  const direction = signal === 'SELL' ? -1 : 1
  const start = direction > 0 ? below : above
  // A sell zone runs down from its level, so the sort is what keeps `low` under `high`. From
  // 1.1050 with an ATR of 0.0040 it spans 1.1034 to 1.1050, with the invalidation at 1.1090 and
  // the target at 1.0950.
  const entry = [start, start + direction * 0.4 * range].map(round).sort((a, b) => a - b)
  return {
    scenarios: order.map((index) => scenarios[index]!),
    annotations: {
      ...(signal === 'WAIT'
        ? {
            entry_zone: {
              hint: `None while prices stay between ${text(below)} and ${text(above)}`,
            },
          }
        : {
            entry_zone: { low: entry[0], high: entry[1] },
            invalidation_zone: { price: round(start - direction * range) },
            target_zone: { price: round(start + direction * 2.5 * range), label: '2.5 × ATR' },
          }),
      ...(patterns[0] && { pattern_focus: { name: patterns[0].name } }),
    },
  }
}

function changesBetween(before: ChartStructure, now: ChartStructure, { pip }: Instrument) {
  const pips = (now.market.last_close - before.market.last_close) / pip
  // Returns an empty array or a single sentence, so spreading the results leaves out whatever
  // stayed the same.
  const changed = (name: string, former: string, current: string) =>
    former === current
      ? []
      : [`${name}: ${former.replaceAll('_', ' ')} before, ${current.replaceAll('_', ' ')} now`]
  return {
    summary: `The price ${pips < 0 ? 'fell' : 'rose'} by ${Math.abs(pips).toFixed(1)} pips since the prior briefing.`,
    changes: [
      ...changed('Signal', before.market.overall_signal, now.market.overall_signal),
      ...changed('Regime', before.market.regime, now.market.regime),
      ...changed('Pattern', before.patterns[0]?.name ?? 'none', now.patterns[0]?.name ?? 'none'),
    ],
  }
}

function wordsOn(structure: ChartStructure, instrument: Instrument, timeframe: Timeframe) {
  const { market, key_levels: levels, patterns, mtf } = structure
  const name = instrument.code.replace('_', '/')
  const text = (price: number) => price.toFixed(instrument.digits)
  const state = {
    trending_up: 'keeps climbing',
    trending_down: 'keeps sliding',
    range: 'moves sideways',
  }[market.regime]
  // Depends on the same order of levels as `planOf`, but has no fallback: a missing level stays
  // undefined, and the phrases built on it are filtered out below.
  const support = levels.find(({ price }) => price < market.last_close)
  const resistance = levels.findLast(({ price }) => price > market.last_close)
  const [pattern] = patterns
  // The last entry of `mtf` serves as the daily trend. It is counted too, so a list that isn't
  // empty gives at least 1; for an empty one the callback never runs and the count is 0.
  const agreeing = mtf.filter(({ trend }) => trend === mtf.at(-1)!.trend).length
  return {
    headline: `${name} ${state}${resistance ? ` below ${text(resistance.price)}` : ''}`,
    narrative: [
      `${name} ${state} on the ${timeframe} chart and last closed at ${text(market.last_close)}.`,
      pattern && `${pattern.description} That makes a ${pattern.name.toLowerCase()}.`,
      support && `Buyers came in at ${text(support.price)} before.`,
    ]
      .filter(Boolean)
      .join(' '),
    bias_explanation: `${agreeing} of ${mtf.length} timeframes agree with the daily trend, and the readings of momentum and strength stand at ${market.sentiment_score} of 100.`,
    overall_bias: market.overall_signal,
    what_to_watch: [
      resistance && `How the price behaves at ${text(resistance.price)}`,
      support && `Whether ${text(support.price)} holds on a close`,
    ].filter(Boolean),
    risk_notes: [
      `A usual bar covers ${(market.atr14 / instrument.pip).toFixed(0)} pips; a closer stop is likely to be hit by noise.`,
    ],
    level_notes: [support, resistance]
      .filter((level) => level !== undefined)
      .map(({ price, type, strength }) => ({
        price,
        note: `Nearest ${type === 'pivot' ? 'pivot' : type}, ${strength}`,
        importance: strength === 'strong' ? 'high' : 'medium',
      })),
    pattern_notes: pattern ? [{ name: pattern.name, note: 'Counts once a close leaves it.' }] : [],
  }
}
