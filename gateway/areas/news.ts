/*
 * Serves the latest articles of a news desk built once from the seed and the market. Source and
 * address are not part of an article but derived from its title.
 */
import type { Area } from '../context'
import { hash } from '../market/random'
import { createNewsDesk } from '../news/createNewsDesk'

const ARTICLES_SERVED = 40
const SOURCES = [
  { id: 'fx-wire', name: 'FX Wire' },
  { id: 'macro-desk', name: 'Macro Desk' },
  { id: 'central-bank-watch', name: 'Central Bank Watch' },
  { id: null, name: 'Morning Markets' },
]

export const news: Area = (app, { market, now, seed }) => {
  const latestArticles = createNewsDesk(seed, market)

  app.get('/api/v1/public/news', () => {
    const articles = latestArticles(ARTICLES_SERVED, now()).map((article) => {
      const { time, title, description, further } = article
      // The same title gets the same source and address on each request. The remainder picks the
      // source, so adding or reordering sources reassigns existing articles.
      const key = hash(title)
      return {
        source: SOURCES[key % SOURCES.length],
        title,
        description,
        content: `${description} ${further}`,
        url: `https://news.example.com/${key.toString(36)}`,
        published_at: new Date(time).toISOString(),
      }
    })
    return { status: 'success', data: { articles, from_cache: false } }
  })
}
