import { toChartTime } from '@/core/utils/chartTime'
import { acceptedReply } from '@/core/utils/envelopeData'
import { toNumber } from '@/core/utils/numbers'
import { isRecord, recordIn, recordsIn } from '@/core/utils/records'

export interface KeyLevel {
  type: string
  price: number | null
  strength: string
  source: string
}

export interface BriefingScenario {
  label: string
  bias: string
  trigger: string
  invalidation: string
  targetZone: string
}

/** Where the briefing would enter, give up and take profit. */
export interface ChartZones {
  entry: { low: number | null; high: number | null; hint: string }
  invalidation: { price: number | null; hint: string }
  target: { price: number | null; label: string }
  patternFocus: string
}

/** The gateway's reading of one chart. What it doesn't tell is null, empty or missing from a list. */
export interface ChartBriefing {
  /** ISO 8601. */
  generatedAt: string
  headline: string
  narrative: string
  biasExplanation: string
  bias: string
  whatToWatch: string[]
  riskNotes: string[]
  levelNotes: { price: number | null; note: string }[]
  patternNotes: { name: string; note: string }[]
  /** Computed from the candles, without the AI. */
  market: {
    regime: string
    signal: string
    /** In percent. */
    strength: number | null
    sentiment: number | null
    lastClose: number | null
    /** The average range of a bar. */
    atr: number | null
  }
  levels: KeyLevel[]
  patterns: { name: string; direction: string; description: string }[]
  alignment: { timeframe: string; trend: string; strength: string }[]
  scenarios: BriefingScenario[]
  changes: { summary: string; list: string[] }
  zones: ChartZones
}

type Fields = Record<string, unknown>

function textIn(value: unknown): string {
  return typeof value === 'string' || typeof value === 'number' ? String(value).trim() : ''
}

const textsIn = (value: unknown) =>
  Array.isArray(value) ? value.map(textIn).filter((text) => text !== '') : []

/** The texts of these fields. */
function textsOf<Name extends string>(record: Fields, ...names: Name[]): Record<Name, string> {
  return Object.fromEntries(names.map((name) => [name, textIn(record[name])])) as Record<
    Name,
    string
  >
}

/** With its time zone, which the gateway may leave out. */
function timeIn(value: unknown): string {
  const time = toChartTime(value)
  return time === null ? textIn(value) : new Date(time * 1000).toISOString()
}

export function readChartBriefing(raw: Fields): ChartBriefing {
  const words = recordIn(raw.llm_brief)
  const core = recordIn(raw.deterministic_core)
  const market = recordIn(core.market)
  const changes = recordIn(raw.change_summary)
  return {
    generatedAt: timeIn(raw.generated_at),
    headline: textIn(words.headline),
    narrative: textIn(words.narrative),
    biasExplanation: textIn(words.bias_explanation),
    bias: textIn(words.overall_bias) || textIn(market.overall_signal),
    whatToWatch: textsIn(words.what_to_watch),
    riskNotes: textsIn(words.risk_notes),
    levelNotes: recordsIn(words.level_notes).map(({ price, note, importance }) => ({
      price: toNumber(price),
      note: textIn(note) || textIn(importance),
    })),
    patternNotes: recordsIn(words.pattern_notes).map((note) => textsOf(note, 'name', 'note')),
    market: {
      regime: textIn(market.regime),
      signal: textIn(market.overall_signal),
      strength: toNumber(market.signal_strength),
      sentiment: toNumber(market.sentiment_score),
      lastClose: toNumber(market.last_close),
      atr: toNumber(market.atr14),
    },
    levels: recordsIn(core.key_levels).map((level) => ({
      price: toNumber(level.price),
      ...textsOf(level, 'type', 'strength', 'source'),
    })),
    patterns: recordsIn(core.patterns).map((pattern) =>
      textsOf(pattern, 'name', 'direction', 'description'),
    ),
    alignment: recordsIn(core.mtf).map((row) => textsOf(row, 'timeframe', 'trend', 'strength')),
    scenarios: recordsIn(raw.scenarios).map((scenario) => ({
      ...textsOf(scenario, 'label', 'bias', 'trigger', 'invalidation'),
      targetZone: textIn(scenario.target_zone),
    })),
    changes: { summary: textIn(changes.summary), list: textsIn(changes.changes) },
    zones: readZones(recordIn(raw.chart_annotations)),
  }
}

function readZones(annotations: Fields): ChartZones {
  const entry = recordIn(annotations.entry_zone)
  const invalidation = recordIn(annotations.invalidation_zone)
  const target = recordIn(annotations.target_zone)
  return {
    entry: { low: toNumber(entry.low), high: toNumber(entry.high), hint: textIn(entry.hint) },
    invalidation: { price: toNumber(invalidation.price), hint: textIn(invalidation.hint) },
    target: { price: toNumber(target.price), label: textIn(target.label) },
    patternFocus: textIn(recordIn(annotations.pattern_focus).name),
  }
}

/** A reply with the briefings as they came, which the assistant gets to read whole. */
export interface BriefingReply {
  /** Null while there is none for this chart. */
  briefing: ChartBriefing | null
  /** Written at the user's wish, not the one that everybody gets. */
  isOwn: boolean
  displayed: Fields
  canonical: unknown
  own: unknown
  provenance: unknown
}

export function readBriefingReply(body: unknown): BriefingReply {
  const reply = acceptedReply(body, 'The chart briefing could not be read.')
  if (!isRecord(reply)) throw new Error('The reply holds no briefing.')
  const displayed = [reply.display_snapshot, reply.snapshot].find(isRecord)
  return {
    briefing: displayed ? readChartBriefing(displayed) : null,
    isOwn: recordIn(reply.provenance).active_source === 'user_overlay',
    displayed: displayed ?? {},
    canonical: reply.canonical_snapshot ?? null,
    own: reply.active_user_snapshot ?? null,
    provenance: reply.provenance ?? null,
  }
}

const HOUR_MS = 3_600_000
const MAX_AGE_MS: Record<string, number> = { D1: 4 * HOUR_MS, H4: 2 * HOUR_MS }

/** Whether the AI should write it anew: its words are missing, or the chart has moved on. */
export function needsWriting(briefing: ChartBriefing, timeframe: string, now: number): boolean {
  if (!briefing.narrative && !briefing.biasExplanation) return true
  const age = now - Date.parse(briefing.generatedAt)
  return !(age <= (MAX_AGE_MS[timeframe] ?? HOUR_MS))
}

/** How far the price is from the closest level of a kind that it hasn't passed; null without one. */
export function nearestLevelDistance(
  levels: readonly KeyLevel[],
  price: number,
  kind: 'support' | 'resistance',
): number | null {
  const distances = levels
    .filter((level) => level.type.toLowerCase() === kind && level.price !== null)
    .map((level) => (kind === 'support' ? price - level.price! : level.price! - price))
    .filter((distance) => distance >= 0)
  return distances.length > 0 ? Math.min(...distances) : null
}

/** The market now, read apart from the briefing. */
export interface LiveContext {
  price: number | null
  session: string
  timeframe: string
  raw: Fields
}

export function readLiveContext(body: unknown): LiveContext {
  const reply = acceptedReply(body, 'The market context could not be read.')
  if (!isRecord(reply)) throw new Error('The reply holds no market context.')
  return {
    price: toNumber(reply.current_price),
    session: textIn(reply.session),
    timeframe: textIn(reply.context_timeframe),
    raw: reply,
  }
}
