/*
 * Reads news replies into articles of one shape and tags them with sentiment, impact and the
 * instruments they name. `readArticles` finds the list and passes each record to
 * `transformArticle`, which fills gaps with defaults and takes its tags from title and
 * description. `mergeArticles` joins a fresh answer to the articles already held, with the
 * headline as their identity.
 */
import { isRecord } from '@/core/utils/records'
import { toWebAddress } from '@/core/utils/webAddress'
import {
  impactOf,
  sentimentOf,
  type ImpactLevel,
  type NewsSentiment,
  type TagWords,
} from './keywordTags'

export interface NewsArticle {
  source: { id: string | null; name: string }
  author: string | null
  title: string
  description: string
  url: string
  urlToImage: string | null
  /** ISO 8601. */
  publishedAt: string
  content: string
  sentiment: NewsSentiment
  impactLevel: ImpactLevel
  /** Pairs as `EUR/USD` and single currencies. */
  relatedInstruments: string[]
  summary: string
}

const MOST_INSTRUMENTS = 5
/**
 * Merging cuts from the end, so the articles furthest back in the known list go first.
 */
const MOST_ARTICLES = 100
const SUMMARY_LENGTH = 200

// prettier-ignore
const words: TagWords = {
  positive: [
    'bullish', 'surge', 'rally', 'gain', 'rise', 'up', 'positive', 'strong', 'growth', 'recovery',
    'improve', 'boost', 'higher', 'increase', 'profit', 'success',
  ],
  negative: [
    'bearish', 'fall', 'drop', 'decline', 'down', 'negative', 'weak', 'loss', 'crash', 'plunge',
    'lower', 'decrease', 'risk', 'concern', 'worry',
  ],
  highImpact: [
    'fed', 'federal reserve', 'ecb', 'european central bank', 'boe', 'bank of england', 'boj',
    'bank of japan', 'rate', 'interest rate', 'monetary policy', 'inflation', 'gdp', 'employment',
    'jobs', 'unemployment', 'trade', 'tariff', 'brexit',
  ],
  mediumImpact: [
    'forex', 'currency', 'exchange rate', 'dollar', 'euro', 'pound', 'yen', 'economic', 'economy',
    'market', 'trading', 'investment',
  ],
}

// prettier-ignore
const pairs = [
  'EUR/USD', 'GBP/USD', 'USD/JPY', 'USD/CHF', 'AUD/USD', 'USD/CAD', 'NZD/USD', 'EUR/GBP', 'EUR/JPY',
  'GBP/JPY', 'EUR/CHF', 'GBP/CHF', 'AUD/JPY', 'CAD/JPY', 'EUR/AUD', 'GBP/AUD', 'EUR/CAD', 'GBP/CAD',
  'AUD/CAD', 'NZD/JPY',
]
const currencies = ['USD', 'EUR', 'GBP', 'JPY', 'CHF', 'AUD', 'CAD', 'NZD']
/**
 * These must be in upper case, because `isBreaking` compares them with an upper-cased headline.
 */
const breakingWords = ['BREAKING', 'URGENT', 'ALERT', 'FED', 'ECB', 'RATE', 'EMERGENCY']

const textOf = (value: unknown) => (typeof value === 'string' ? value : '')

/** The articles of a news reply; null when it holds no list of them. */
export function readArticles(reply: unknown): NewsArticle[] | null {
  const data = isRecord(reply) ? reply.data : null
  const inner = isRecord(data) ? data.data : null
  // The deepest place is tried first: `data.data.articles`, then `data.articles`, then `data`
  // itself. A place that does not fit yields something other than an array and is passed over, so
  // an empty list further in still wins over a later one.
  const lists = [isRecord(inner) && inner.articles, isRecord(data) && data.articles, data]
  const list: unknown = lists.find(Array.isArray)
  // Null means that no list was found, while an empty array means a list without usable articles.
  // Entries that are not records are dropped.
  return Array.isArray(list) ? list.filter(isRecord).map(transformArticle) : null
}

export function transformArticle(article: Record<string, unknown>): NewsArticle {
  const { source } = article
  const title = textOf(article.title)
  const content = textOf(article.content)
  const description = textOf(article.description)
  // The content is left out on purpose of tagging only: words that occur just there affect neither
  // sentiment, impact nor instruments.
  const tagText = `${title} ${description}`
  // Only content is cut to 200 characters; a description is used at its full length.
  const summary = description || content.slice(0, SUMMARY_LENGTH)
  const sourceRecord = isRecord(source) ? source : {}
  // The source may be plain text or a record with a name, and text gives no id. An article without
  // a date gets the moment of reading, and one without content takes its description.
  return {
    source: {
      id: textOf(sourceRecord.id) || null,
      name: textOf(source) || textOf(sourceRecord.name) || 'Unknown Source',
    },
    author: textOf(article.author) || null,
    title,
    description: summary,
    url: toWebAddress(article.url) ?? '',
    urlToImage: toWebAddress(article.urlToImage),
    publishedAt:
      textOf(article.published_at) || textOf(article.publishedAt) || new Date().toISOString(),
    content: content || description,
    sentiment: sentimentOf(tagText, words),
    impactLevel: impactOf(tagText, words),
    relatedInstruments: extractInstruments(tagText),
    summary,
  }
}

/** The pairs that a text names, and the currencies that it names beside them. */
export function extractInstruments(text: string): string[] {
  const upperCaseText = text.toUpperCase()
  // Only the form with a slash counts as a pair, so "EURUSD" yields the two currencies EUR and USD
  // instead.
  const namedPairs = pairs.filter((pair) => upperCaseText.includes(pair))
  // Once EUR/USD is named, neither EUR nor USD is listed again, even if the text also mentions it
  // alone.
  const isInPair = (currency: string) => namedPairs.some((pair) => pair.includes(currency))
  const others = currencies.filter((code) => upperCaseText.includes(code) && !isInPair(code))
  // Pairs come first, and both groups follow the order of their constant lists rather than that of
  // the text. The limit therefore cuts single currencies before pairs.
  return [...namedPairs, ...others].slice(0, MOST_INSTRUMENTS)
}

/** Puts the articles whose headlines are new before the known ones. */
export function mergeArticles(known: NewsArticle[], answer: NewsArticle[]): NewsArticle[] {
  const titles = new Set(known.map(({ title }) => title))
  // Headlines must match exactly, so a reworded or differently capitalised one counts as new. The
  // known article is kept when a title recurs, and its newer copy is dropped.
  const fresh = answer.filter(({ title }) => !titles.has(title))
  // Returning `known` itself when nothing is new lets a caller detect that by identity.
  return fresh.length > 0 ? [...fresh, ...known].slice(0, MOST_ARTICLES) : known
}

export function isBreaking({ title }: NewsArticle): boolean {
  // Looks at the title alone and matches inside longer words too.
  const headline = title.toUpperCase()
  return breakingWords.some((word) => headline.includes(word))
}
