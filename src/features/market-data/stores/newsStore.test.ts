/*
 * Checks the news and market movers stores against stubbed gateway services. The first test covers
 * the switch for background refreshing, the second what stays on screen after a failed refresh.
 * Each test gets a fresh Pinia with a signed-in user.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { analysisService } from '@/core/services/api/analysis'
import { marketService } from '@/core/services/api/market'
import { useAuthStore } from '@/features/auth/stores/authStore'
import { useMarketMoversStore } from './marketMoversStore'
import { useNewsStore } from './newsStore'

const reply = { data: { articles: [{ title: 'Headline' }] } }

beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  setActivePinia(createPinia())
  const user = { id: 1, email: '', first_name: '', last_name: '' }
  // Signed out, `fetchNews` would empty the list and send no request.
  useAuthStore().$patch({ accessToken: 'token', user })
})

it('refreshes the news in the background only while that is enabled', async () => {
  const getNews = vi.spyOn(analysisService, 'getNews').mockResolvedValue(reply)
  const news = useNewsStore()
  // With the switch off, neither a claim nor a start may lead to a request.
  news.disableDynamicPolling()
  news.acquirePolling()
  news.startDynamicPolling()
  expect(getNews).not.toHaveBeenCalled()
  // Enabling also starts the poller. That start and the direct call below must together cost a
  // single request.
  news.enableDynamicPolling()
  await news.fetchNews()
  expect(news.articles).toHaveLength(1)
  expect(getNews).toHaveBeenCalledOnce()
  news.releasePolling()
})

it('keeps the last news and movers when a refresh fails, and says so', async () => {
  const getNews = vi.spyOn(analysisService, 'getNews').mockResolvedValueOnce(reply)
  const news = useNewsStore()
  await news.fetchNews()
  getNews.mockRejectedValueOnce(new Error('no network'))
  await news.fetchNews()
  expect(news.articles).toHaveLength(1)
  expect(news).toMatchObject({ error: 'Failed to fetch news: no network', loading: false })

  const getMovers = vi.spyOn(marketService, 'getMarketMovers')
  getMovers.mockResolvedValueOnce({
    data: { gainers: [{ instrument: 'EUR_USD', price: '1.0850', volume: 0 }], losers: [{}] },
  })
  const movers = useMarketMoversStore()
  await movers.fetchMovers()
  getMovers.mockRejectedValueOnce(new Error('no network'))
  await movers.fetchMovers()
  expect(movers.error).toBe('Failed to fetch market movers.')
  expect(movers.gainers).toMatchObject([
    { symbol: 'EUR_USD', price: 1.085, changePercent: '+0.00%', category: 'major' },
  ])
  // An entry without any fields still becomes a row, with price 0 and the minus sign of the losers
  // before a zero change.
  expect(movers.losers).toMatchObject([{ price: 0, change: '-0.0000' }])
})
