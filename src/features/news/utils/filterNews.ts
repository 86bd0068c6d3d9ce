import type { ImpactLevel, NewsSentiment } from '@/features/market-data/utils/keywordTags'
import type { NewsArticle } from '@/features/market-data/utils/newsArticles'

export interface NewsCriteria {
  /** Looked for as typed, in headlines and descriptions. */
  query: string
  impact: readonly ImpactLevel[]
  sentiment: readonly NewsSentiment[]
  /** `EUR/USD`; empty for all. Articles on one of its currencies belong to the pair. */
  pair: string
}

export function filterNews(articles: NewsArticle[], criteria: NewsCriteria): NewsArticle[] {
  const query = criteria.query.toLowerCase()
  const instruments = [criteria.pair, ...criteria.pair.split('/')]
  return articles.filter(
    ({ title, description, impactLevel, sentiment, relatedInstruments }) =>
      `${title}\n${description}`.toLowerCase().includes(query) &&
      criteria.impact.includes(impactLevel) &&
      criteria.sentiment.includes(sentiment) &&
      (!criteria.pair || relatedInstruments.some((code) => instruments.includes(code))),
  )
}
