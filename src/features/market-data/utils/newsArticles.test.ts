/*
 * Covers tagging by title, reading replies of different shapes and merging new articles into a
 * known list.
 */
import { expect, it } from 'vitest'
import { mergeArticles, readArticles, transformArticle } from './newsArticles'

it.each([
  ['Yen steady as rally fades again', 'positive', 'medium', []],
  ['Stocks slide on growth worry', 'neutral', 'low', []],
  ['EUR/USD climbs as USD/JPY dips', 'neutral', 'low', ['EUR/USD', 'USD/JPY']],
  ['GBP, JPY, CHF, AUD, CAD and NZD', 'neutral', 'low', ['GBP', 'JPY', 'CHF', 'AUD', 'CAD']],
  ['ECB worry: EUR/USD drops, CHF firm', 'negative', 'high', ['EUR/USD', 'CHF']],
])('tags "%s"', (title, sentiment, impactLevel, relatedInstruments) => {
  // Words match inside longer ones: the first title scores "rally" and the "gain" in "again". In
  // the second, "growth" and "worry" cancel out. The fourth names six currencies and loses NZD to
  // the limit of five.
  expect(transformArticle({ title })).toMatchObject({ sentiment, impactLevel, relatedInstruments })
})

it('reads the articles of a reply, and tells none from no list', () => {
  const article = { title: 'A', content: 'x'.repeat(300), source: 'Desk', published_at: 'then' }
  expect(readArticles({ data: { articles: [article, null] } })).toMatchObject([
    {
      description: 'x'.repeat(200),
      content: article.content,
      source: { id: null, name: 'Desk' },
      publishedAt: 'then',
    },
  ])
  // An empty list directly under `data` is still a list, whereas articles outside `data` are not
  // found.
  expect(readArticles({ data: [] })).toEqual([])
  expect(readArticles({ articles: [article] })).toBeNull()
})

it('puts unseen headlines first and keeps a hundred articles', () => {
  const article = (title: string) => transformArticle({ title })
  const known = Array.from({ length: 100 }, (_, i) => article(`known ${i}`))
  const merged = mergeArticles(known, [article('new'), article('known 5')])
  // One new headline makes 101 articles, so the oldest place, `known 99`, is cut. Without news the
  // very same array comes back.
  expect(merged).toHaveLength(100)
  expect(merged.slice(0, 2).map(({ title }) => title)).toEqual(['new', 'known 0'])
  expect(mergeArticles(known, [article('known 5')])).toBe(known)
})
