import { defineStore } from 'pinia'
import { shallowRef } from 'vue'
import { analysisService } from '@/core/services/api/analysis'
import { bindToSession } from '@/core/session'
import { LatestRequest } from '@/core/utils/latestRequest'
import { createLogger } from '@/core/utils/logger'
import { Poller } from '@/core/utils/poller'
import { failureText } from '@/core/utils/requestError'
import { useAuthStore } from '@/features/auth/stores/authStore'
import { isBreaking, mergeArticles, readArticles, type NewsArticle } from '../utils/newsArticles'

const ONE_HOUR_MS = 3_600_000

const log = createLogger('NewsStore')

export const useNewsStore = defineStore('news', () => {
  const auth = useAuthStore()
  const articles = shallowRef<NewsArticle[]>([])
  const loading = shallowRef(false)
  const error = shallowRef<string | null>(null)
  /** Off, nothing is refreshed in the background, whoever asks for it. */
  const dynamicPollingEnabled = shallowRef(true)
  const requests = new LatestRequest()
  const poller = new Poller({
    name: 'News',
    intervalMs: ONE_HOUR_MS,
    poll: async () => {
      if (dynamicPollingEnabled.value) await fetchNews()
    },
  })

  /**
   * Never fails. After a failure the last articles stay, beside the text of the error. The gateway
   * has one list for every query; screens narrow it down.
   */
  async function fetchNews(_query?: string): Promise<void> {
    if (loading.value) return
    error.value = null
    if (!auth.isAuthenticated) {
      articles.value = []
      return
    }
    loading.value = true
    const isLatest = requests.begin()
    try {
      const answer = readArticles(await analysisService.getNews())
      if (!isLatest()) return
      if (!answer) throw new Error('The reply holds no articles.')
      articles.value = poller.isActive ? mergeArticles(articles.value, answer) : answer
    } catch (cause) {
      if (!isLatest()) return
      log.warning('Failed to fetch news:', cause)
      error.value = `Failed to fetch news: ${failureText(cause, 'no answer from the gateway')}`
    } finally {
      if (isLatest()) loading.value = false
    }
  }

  /** Refreshes without a claim, until the next release. */
  function startDynamicPolling(): void {
    if (dynamicPollingEnabled.value) poller.start()
  }

  function enableDynamicPolling(): void {
    dynamicPollingEnabled.value = true
    startDynamicPolling()
  }

  bindToSession('news', {
    stop() {
      poller.stop()
      requests.cancel()
      loading.value = false
    },
    clear() {
      articles.value = []
      error.value = null
    },
  })

  return {
    articles,
    loading,
    error,
    fetchNews,
    searchNews: (query: string) => fetchNews(query),
    getNewsForPair: (pair: string) => fetchNews(`${pair} forex currency exchange rate`),
    refreshNews: () => fetchNews(),
    detectBreakingNews: () => articles.value.some(isBreaking),
    dynamicPollingEnabled,
    startDynamicPolling,
    stopPolling: () => poller.stop(),
    enableDynamicPolling,
    disableDynamicPolling: () => (dynamicPollingEnabled.value = false),
    acquirePolling: () => poller.acquire(),
    releasePolling: () => poller.release(),
  }
})
