/*
 * Turns an unchecked news reply into articles that have a text in each field a page shows.
 * readAnalysisNews finds the list and drops entries that are no objects; toArticle then fills the
 * gaps and tags the article by the words in its title and description. The word lists belong to
 * this feature, while the matching is shared with market data.
 */
import { isRecord } from '@/core/utils/records'
import { toWebAddress } from '@/core/utils/webAddress'
import {
  impactOf,
  sentimentOf,
  type ImpactLevel,
  type NewsSentiment,
  type TagWords,
} from '@/features/market-data/utils/keywordTags'

export interface AnalysisNewsArticle {
  id: string
  title: string
  summary: string
  url: string
  source: string
  /** ISO 8601. */
  publishedAt: string
  sentiment: NewsSentiment
  impactLevel: ImpactLevel
  /** Currency codes; never empty. */
  relatedInstruments: string[]
}

// prettier-ignore
const words: TagWords = {
  positive: [
    'rise', 'rose', 'upward', 'gain', 'strong', 'growth', 'bullish', 'increase', 'positive',
    'higher', 'rally',
  ],
  negative: [
    'fall', 'fell', 'downward', 'loss', 'weak', 'decline', 'bearish', 'decrease', 'negative',
    'lower', 'drop', 'slump', 'panic',
  ],
  highImpact: [
    'fed', 'fomc', 'powell', 'cpi', 'nfp', 'inflation', 'gdp', 'interest rate', 'crisis', 'brexit',
    'war', 'unemployment',
  ],
  mediumImpact: [
    'retail', 'sales', 'pmi', 'housing', 'jobless', 'trade balance', 'stock', 'bond', 'yield',
    'central bank',
  ],
}
/**
 * Also sets the order of the result: "EUR/USD slips" gives USD, then EUR.
 */
const currencies = ['USD', 'EUR', 'GBP', 'JPY', 'AUD', 'CAD', 'CHF', 'NZD']

/**
 * Makes empty text of a value that is no string, so the fallbacks after || take over.
 */
const textOf = (value: unknown) => (typeof value === 'string' ? value : '')

export function readAnalysisNews(reply: unknown): AnalysisNewsArticle[] {
  if (!isRecord(reply)) return []
  // Articles may lie under data or at the top. The top-level list steps in when data has no
  // articles field; a null there counts as present and ends in an empty list.
  const { articles = reply.articles } = isRecord(reply.data) ? reply.data : reply
  return Array.isArray(articles) ? articles.filter(isRecord).map(toArticle) : []
}

function toArticle(article: Record<string, unknown>, position: number): AnalysisNewsArticle {
  const { source } = article
  const title = textOf(article.title)
  const description = textOf(article.description)
  // Tags and currencies are read from title and description together, before the placeholder texts
  // come in, so those can't influence them.
  const text = `${title} ${description}`
  const named = currencies.filter((code) => text.toUpperCase().includes(code))
  // A made-up id needs the position, because articles of one reply can share the same millisecond.
  // It changes with a later read, unlike an id from the reply.
  return {
    id: textOf(article.id) || `news_${Date.now()}_${position}`,
    title: title || 'Market Update',
    summary: description || 'No description available',
    url: toWebAddress(article.url) ?? '#',
    source: textOf(isRecord(source) ? source.name : source) || 'Financial News',
    publishedAt:
      textOf(article.publishedAt) || textOf(article.published_at) || new Date().toISOString(),
    sentiment: sentimentOf(text, words),
    impactLevel: impactOf(text, words),
    relatedInstruments: named.length > 0 ? named : ['EUR', 'USD'],
  }
}
