import { effectScope, onScopeDispose, shallowRef, watch } from 'vue'
import type { Router } from 'vue-router'
import { createLogger } from '@/core/utils/logger'
import { useAuthStore } from '@/features/auth/stores/authStore'

/** A background refresh that runs while a user is signed in and one of its routes is open. */
export interface Channel {
  name: string
  /** Names of routes; every route when left out. */
  routes?: readonly string[]
  /** Imports the store behind the refresh when it is first needed, to keep the first load small. */
  load: () => Promise<Refresh>
}

export interface Refresh {
  acquire: () => unknown
  release: () => unknown
  /** What is refreshed, or null for nothing. A new subject is released and acquired. */
  subject?: () => string | null
}

interface CoordinatorOptions {
  /** The period of the broker account's figures. */
  accountIntervalMs?: number
}

const log = createLogger('PollingCoordinator')

function createChannels({ accountIntervalMs = 15_000 }: CoordinatorOptions): Channel[] {
  return [
    {
      name: 'Account data',
      async load() {
        const module = await import('@/features/accounts/stores/accountManagementStore')
        const accounts = module.useAccountManagementStore()
        return {
          subject: () => (accounts.isDemoAccount ? null : accounts.selectedAccount),
          acquire: () => accounts.startRealtimeUpdates(accountIntervalMs),
          release: () => accounts.stopRealtimeUpdates(),
        }
      },
    },
    {
      name: 'Broker pairings',
      routes: ['AutoTrading', 'Trades'],
      async load() {
        const module = await import('@/features/auto-trading/stores/autoTradingStore')
        const trading = module.useAutoTradingStore()
        return {
          acquire: () => trading.acquirePairingsPolling(),
          release: () => trading.releasePairingsPolling(),
        }
      },
    },
    {
      name: 'Dashboard',
      routes: ['Dashboard'],
      async load() {
        const module = await import('@/features/dashboard/stores/dashboardStore')
        const dashboard = module.useDashboardStore()
        return {
          acquire: () => dashboard.acquireAutoRefresh(30_000),
          release: () => dashboard.releaseAutoRefresh(),
        }
      },
    },
    {
      name: 'Live prices',
      routes: ['Dashboard', 'Chart'],
      async load() {
        const { useMarketStore } = await import('@/features/market-data/stores/marketStore')
        const market = useMarketStore()
        return {
          acquire: () => market.acquirePriceUpdates(5000),
          release: () => market.releasePriceUpdates(),
        }
      },
    },
    {
      name: 'News',
      routes: ['Dashboard', 'News'],
      async load() {
        const { useNewsStore } = await import('@/features/market-data/stores/newsStore')
        const news = useNewsStore()
        return { acquire: () => news.acquirePolling(), release: () => news.releasePolling() }
      },
    },
    {
      name: 'Signals',
      routes: ['Signals'],
      async load() {
        const { useSignalsStore } = await import('@/features/signals/stores/signalsStore')
        const signals = useSignalsStore()
        return {
          acquire: () => signals.acquireSignalsPolling(),
          release: () => signals.releaseSignalsPolling(),
        }
      },
    },
    {
      name: 'Market movers',
      routes: ['Dashboard'],
      async load() {
        const module = await import('@/features/market-data/stores/marketMoversStore')
        const movers = module.useMarketMoversStore()
        return {
          acquire: () => movers.acquirePolling(120_000),
          release: () => movers.releasePolling(),
        }
      },
    },
    {
      name: 'Predictions',
      routes: ['AIPredictions'],
      async load() {
        const module = await import('@/features/predictions/stores/predictionsStore')
        const predictions = module.usePredictionsStore()
        return {
          acquire: () => predictions.acquireConePolling(300_000),
          release: () => predictions.releaseConePolling(),
        }
      },
    },
    {
      name: 'Economic calendar',
      routes: ['Dashboard', 'Analysis'],
      async load() {
        const module = await import('@/features/market-data/stores/economicEventsStore')
        const calendar = module.useEconomicEventsStore()
        return {
          acquire: () => calendar.acquireBackgroundRefresh(900_000),
          release: () => calendar.releaseBackgroundRefresh(),
        }
      },
    },
    {
      name: 'Health monitoring',
      async load() {
        const { useHealthStore } = await import('@/core/stores/system/healthStore')
        const health = useHealthStore()
        return {
          acquire: () => health.acquireMonitoring(30_000),
          release: () => health.releaseMonitoring(),
        }
      },
    },
  ]
}

/**
 * The one place that starts and stops background refresh. It holds at most one claim per channel;
 * screens add claims of their own while they are shown.
 */
export function initializePollingCoordinator(
  router: Router,
  options: CoordinatorOptions = {},
  channels = createChannels(options),
): () => void {
  const auth = useAuthStore()
  const scope = effectScope(true)
  scope.run(() => {
    for (const channel of channels) {
      holdWhile(channel, () => {
        // It changes only when a navigation has succeeded, and has no name before the first one.
        const { name } = router.currentRoute.value
        return auth.isAuthenticated && (channel.routes?.includes(String(name)) ?? true)
      })
    }
  })
  return () => scope.stop()
}

function holdWhile({ name, load }: Channel, isWanted: () => boolean): void {
  const refresh = shallowRef<Refresh>()
  let isHeld = false

  async function run(action: () => unknown): Promise<void> {
    try {
      await action()
    } catch (error) {
      log.warning(`${name} failed`, error)
    }
  }

  function release(): void {
    if (isHeld) void run(refresh.value!.release)
    isHeld = false
  }

  function currentSubject(): string | null {
    if (!isWanted() || !refresh.value) return null
    return refresh.value.subject ? refresh.value.subject() : name
  }

  watch(
    isWanted,
    (wanted) => {
      if (wanted && !refresh.value) void run(async () => (refresh.value = await load()))
    },
    { immediate: true },
  )
  watch(currentSubject, (subject) => {
    // Another subject is a claim of its own: one that nobody gives back would outlive the screen.
    release()
    if (!subject) return
    isHeld = true
    void run(refresh.value!.acquire)
  })
  onScopeDispose(release)
}
