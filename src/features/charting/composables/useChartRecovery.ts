/*
 * Guides a chart from its first build through failures, with separate paths for the chart and its
 * candles. A failed build becomes an error whose timer sends a retry event; the listener here
 * answers it with recover, which builds again and passes the attempt number on. Candles that
 * failed to load are retried by a Recovery object, driven by a watcher on the series.
 */
import { useEventListener } from '@vueuse/core'
import { computed, onScopeDispose, watch, type Ref } from 'vue'
import { useNotification } from '@/core/composables/useNotification'
import { Recovery } from '@/core/utils/recovery'
import { useAuthStore } from '@/features/auth/stores/authStore'
import { useMarketStore, type CandleSeries } from '@/features/market-data/stores/marketStore'
import type { MainSeries } from '../utils/chartKit'
import { useChartErrorHandler, type ChartErrorEventDetail } from './useChartErrorHandler'
import { useChartStateManager } from './useChartStateManager'

export interface ChartRecoveryOptions {
  mainSeries: Readonly<Ref<MainSeries | null>>
  candleSeries: Readonly<Ref<CandleSeries>>
  /** Fails when there can be no chart. */
  build: () => void
  load: (options: { pastCache: boolean }) => Promise<void>
}

/**
 * Builds the chart, brings it back after a failure, and says what covers it in the meantime. A
 * failure that leaves the chart usable is only a notice.
 */
export function useChartRecovery({ mainSeries, candleSeries, build, load }: ChartRecoveryOptions) {
  const auth = useAuthStore()
  const market = useMarketStore()
  const notification = useNotification()
  const errors = useChartErrorHandler({ maxRetries: 3, retryDelay: 2000, autoRetry: true })

  const { isChartReady, isInitialized, isLoading } = useChartStateManager(mainSeries, candleSeries)

  const buildError = () => errors.getErrorsByType('initialization').at(-1)

  // The order matters: without a chart only a failed build is named, then a missing login comes
  // before errors of the candles or the market, and the remark about no candles is what remains.
  const coverText = computed(() => {
    if (isInitialized.value) return null
    if (!isChartReady.value) return buildError()?.message ?? null
    if (!auth.isAuthenticated) return 'Authentication required to access market data'
    const failure = candleSeries.value.error ?? market.error
    return failure ?? 'There are no candles for this pair and timeframe.'
  })

  /** `attempt` counts the retries, so that a chart that can't be built gives up. */
  function buildChart(attempt = 0): void {
    try {
      build()
    } catch (cause) {
      // The attempt goes into the new error, which ends the chain: attempts 0, 1 and 2 start
      // another retry, attempt 3 does not.
      errors.addError('initialization', 'Failed to initialize chart', cause, true, attempt)
      return
    }
    // A success settles the errors of all former attempts, not just the last. The loop runs over a
    // filtered copy, so removing them is no problem.
    for (const { id } of errors.getErrorsByType('initialization')) errors.recoverFromError(id)
  }

  async function recover(attempt?: number): Promise<void> {
    // A chart that exists is kept, and only prices and candles are fetched again.
    if (!isChartReady.value) buildChart(attempt)
    market.startPriceUpdates()
    await load({ pastCache: true })
  }

  function retryConnection(): void {
    const error = buildError()
    // If the retry is accepted, the listener below has already called recover. Otherwise it is
    // called here without a number, so the count starts again at 0.
    if (!error || !errors.retryError(error.id)) void recover()
  }

  useEventListener(window, 'chart-error-retry', (event: CustomEvent<ChartErrorEventDetail>) => {
    const { error, retryCount } = event.detail
    // Events of other charts arrive here too. The comparison is by identity, which works because
    // the list is shallow and the retry is announced before the error is replaced.
    if (errors.errors.value.includes(error)) void recover(retryCount)
  })

  const recovery = new Recovery(() => load({ pastCache: true }))
  watch(
    () => [candleSeries.value.error, candleSeries.value.isLoading, candleSeries.value] as const,
    ([error, isAwaited, series], [, , formerSeries]) => {
      // Ends before it may start: a newly shown series that already has an error begins its own
      // row of waits instead of continuing the former one.
      if (series !== formerSeries || error === null) recovery.end()
      // An error can still be set while the next load is under way, and only its outcome counts.
      if (error !== null && !isAwaited) recovery.failed()
    },
  )
  onScopeDispose(() => recovery.end())

  watch(
    () => isInitialized.value && candleSeries.value.error,
    (failure) => {
      // Only for a chart that is in use; before that, coverText shows the failure.
      if (failure) notification.showError(failure, 'Chart')
    },
  )

  return { errors, isLoading, coverText, buildChart, retryConnection }
}
