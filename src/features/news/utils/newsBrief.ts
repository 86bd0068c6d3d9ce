/*
 * Turns a news article into a fixed-shape brief by cleaning its texts, mapping its tags to a
 * closed set of values and filling sentence templates with them. The normalized impact and bias
 * pick the templates, and the first currencies found are named in them. Missing or unknown input
 * falls back to a default at each step, so an article with no fields at all still yields a
 * complete brief. Nothing is stored between calls.
 */
import { isRecord } from '@/core/utils/records'
import type { ImpactLevel } from '@/features/market-data/utils/keywordTags'

export interface TraderBrief {
  title: string
  summary: string
  whyItMatters: string
  sentiment: Bias
  impact: ImpactLevel
  currencies: string[]
  sourceName: string
  publishedAt: string | undefined
  /** The article says too little for a summary, so a sentence about its weight stands in. */
  hasThinSummary: boolean
}

/** What a brief is made of; articles of any origin fit. */
export interface BriefedArticle {
  title?: string | null
  description?: string | null
  summary?: string | null
  sentiment?: string | null
  impactLevel?: string | null
  relatedInstruments?: readonly string[] | null
  currency?: string | null
  source?: unknown
  publishedAt?: string
}

type Bias = 'bullish' | 'bearish' | 'neutral'

/**
 * Measured on the cleaned text: 39 characters are thin, 40 are enough.
 */
const THIN_SUMMARY_LENGTH = 40
const MOST_CURRENCIES = 6

/**
 * The nested Records make the compiler demand a text for each pairing of impact and bias, so the
 * lookup in buildTraderBrief needs no fallback.
 */
const whyItMattersTexts: Record<ImpactLevel, Record<Bias, (pairs: string) => string>> = {
  high: {
    bullish: (pairs) =>
      `High-impact print with bullish bias for ${pairs}. Expect faster moves and wider spreads around the release window.`,
    bearish: (pairs) =>
      `High-impact print with bearish bias for ${pairs}. Watch for risk-off flow and stop-driven spikes.`,
    neutral: (pairs) =>
      `High-impact headline for ${pairs}. Direction is unclear from the wire — prioritize risk controls over directional bias.`,
  },
  medium: {
    bullish: (pairs) =>
      `Medium-impact bullish tone for ${pairs}. Useful as context for open positions; less likely to rewrite the session alone.`,
    bearish: (pairs) =>
      `Medium-impact bearish tone for ${pairs}. Monitor correlated crosses if price is already extended.`,
    neutral: (pairs) =>
      `Medium-impact update for ${pairs}. Keep as session context rather than a standalone trade trigger.`,
  },
  low: { bullish: backgroundNote, bearish: backgroundNote, neutral: backgroundNote },
}

const relevanceTexts: Record<ImpactLevel, string> = {
  high: 'High market relevance',
  medium: 'Moderate market relevance',
  low: 'Limited market relevance',
}

const biasTexts: Record<Bias, string> = {
  bullish: 'a constructive bias',
  bearish: 'a cautious bias',
  neutral: 'a mixed near-term bias',
}

/** A short reading of an article for a trader, made from what the article already says. */
export function buildTraderBrief(article: BriefedArticle): TraderBrief {
  // The choice between the two fields is made on the raw text. A null or empty description gives
  // way to the summary, while one that holds only tags is still chosen and comes out empty.
  const summary = cleanText(article.description || article.summary)
  const hasThinSummary = summary.length < THIN_SUMMARY_LENGTH
  const sentiment = normalizeSentiment(article.sentiment)
  const impact = normalizeImpact(article.impactLevel)
  const currencies = resolveCurrencies(article)
  // Joining an empty list gives an empty string, which is what brings in the fallback wording.
  // With EUR, USD, XAU and JPY this reads EUR/USD/XAU, and the shorter focus below reads EUR/USD.
  const pairs = currencies.slice(0, 3).join('/') || 'major FX pairs'
  const focus = currencies.slice(0, 2).join('/') || 'the pair'
  return {
    title: cleanText(article.title) || 'Untitled headline',
    summary: hasThinSummary
      ? `${relevanceTexts[impact]} for ${focus}, with ${biasTexts[sentiment]} for open FX exposure.`
      : summary,
    whyItMatters: whyItMattersTexts[impact][sentiment](pairs),
    sentiment,
    impact,
    currencies,
    sourceName: resolveSourceName(article.source),
    publishedAt: article.publishedAt,
    hasThinSummary,
  }
}

/**
 * Must stay a function declaration: whyItMattersTexts refers to it while the module loads, before
 * this line is reached, and only hoisting makes that work.
 */
function backgroundNote(pairs: string): string {
  return `Low-impact note for ${pairs}. Background context only unless price is already at a key level.`
}

/** Feeds deliver markup and line breaks within their texts. */
function cleanText(text: string | null | undefined): string {
  // Tags become spaces rather than nothing, so words on either side of a break do not run
  // together. The whitespace is collapsed afterwards, because the first replacement adds more of
  // it.
  return (text ?? '')
    .replace(/<[^>]*>/g, ' ')
    .replace(/\s+/g, ' ')
    .trim()
}

/**
 * Accepts both vocabularies, positive/negative and bullish/bearish, in any letter case. Anything
 * else, null included, counts as neutral.
 */
function normalizeSentiment(tag: string | null | undefined): Bias {
  const text = tag?.toLowerCase()
  if (text === 'positive' || text === 'bullish') return 'bullish'
  return text === 'negative' || text === 'bearish' ? 'bearish' : 'neutral'
}

function normalizeImpact(tag: string | null | undefined): ImpactLevel {
  const text = tag?.toLowerCase()
  // The two comparisons also narrow the string to ImpactLevel. Missing and unknown tags land on
  // medium.
  return text === 'high' || text === 'low' ? text : 'medium'
}

function resolveCurrencies({ relatedInstruments, currency }: BriefedArticle): string[] {
  // A missing currency becomes an empty string, which the length filter below removes again.
  // Splitting on both separators treats EUR/USD and EUR_USD alike.
  const codes = [...(relatedInstruments ?? []), currency ?? ''].flatMap((instrument) =>
    instrument.toUpperCase().split(/[/_]/),
  )
  // The order matters: duplicates and codes of another length go first, so that they take up none
  // of the six places. EUR/USD, USD, XAU_USD, BTCUSD and jpy give EUR, USD, XAU and JPY.
  return [...new Set(codes)].filter(({ length }) => length === 3).slice(0, MOST_CURRENCIES)
}

function resolveSourceName(source: unknown): string {
  if (typeof source === 'string') return source
  return isRecord(source) && typeof source.name === 'string' && source.name ? source.name : 'Wire'
}
