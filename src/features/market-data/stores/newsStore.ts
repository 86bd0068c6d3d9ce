/*
 * Holds the list of news articles and refreshes it on demand or in the background. Both ways go
 * through `fetchNews` into one shared `reading`, which carries the data, the error and the loading
 * flag. The poller wakes every minute, but a request goes out only when the last reading is old or
 * has failed.
 */
import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { analysisService } from '@/core/services/api/analysis'
import { bindToSession } from '@/core/session'
import { Poller } from '@/core/utils/poller'
import { createReading } from '@/core/utils/reading'
import { useAuthStore } from '@/features/auth/stores/authStore'
import { isBreaking, mergeArticles, readArticles, type NewsArticle } from '../utils/newsArticles'

const ONE_HOUR_MS = 3_600_000
/** After a failure the news are not an hour late. */
const CHECK_MS = 60_000

export const useNewsStore = defineStore('news', () => {
  const auth = useAuthStore()
  /** Off, nothing is refreshed in the background, whoever asks for it. */
  const dynamicPollingEnabled = shallowRef(true)
  const poller = new Poller({
    name: 'News',
    intervalMs: CHECK_MS,
    // Before the first reading `readAt` counts as 0, so the news are old and the first poll loads
    // them. After that, 59 minutes lead to no request and 60 do, unless an error asks for one
    // sooner.
    poll: async () => {
      const isOld = Date.now() - (reading.readAt.value ?? 0) >= ONE_HOUR_MS
      if (dynamicPollingEnabled.value && (isOld || reading.error.value)) await fetchNews()
    },
  })

  const reading = createReading({ read: readNews, fallback: 'no answer from the gateway' })
  const articles = computed(() => reading.data.value ?? [])
  const error = computed(
    () => reading.error.value && `Failed to fetch news: ${reading.error.value}`,
  )

  async function readNews(): Promise<NewsArticle[]> {
    const answer = readArticles(await analysisService.getNews())
    // Thrown so that an unreadable reply counts as a failed reading and not as an empty list.
    if (!answer) throw new Error('The reply holds no articles.')
    // While the poller is active, new articles join the known ones; otherwise the answer replaces
    // the list.
    return poller.isActive ? mergeArticles(articles.value, answer) : answer
  }

  /** Never fails. The gateway has one list for every query; screens narrow it down. */
  async function fetchNews(_query?: string): Promise<void> {
    if (auth.isAuthenticated) await reading.refresh()
    else reading.reset()
  }

  /** Refreshes without a claim, until the next release. */
  function startDynamicPolling(): void {
    if (dynamicPollingEnabled.value) poller.start()
  }

  function enableDynamicPolling(): void {
    // Set first, because `startDynamicPolling` does nothing while the switch is off.
    dynamicPollingEnabled.value = true
    startDynamicPolling()
  }

  bindToSession('news', { stop: () => poller.stop(), clear: reading.reset })

  return {
    articles,
    loading: reading.isLoading,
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
    // The poller isn't stopped here: it may go on waking, but its polls then do nothing.
    disableDynamicPolling: () => (dynamicPollingEnabled.value = false),
    acquirePolling: () => poller.acquire(),
    releasePolling: () => poller.release(),
  }
})
