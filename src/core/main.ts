/*
 * Starts the application in a fixed order: error reporting first, then Pinia, the saved sign-in,
 * the router and at last the mount. The auth store needs Pinia, and the router's guard needs the
 * auth store. Work that the first paint can do without is started but not awaited.
 */
import { until } from '@vueuse/core'
import { createPinia } from 'pinia'
import { createApp } from 'vue'
import { useAuthStore } from '@/features/auth/stores/authStore'
import { chartLayersKey } from '@/features/charting/constants/chartLayers'
import App from './App.vue'
import './assets/styles/index.css'
import { chartLayers } from './chartLayers'
import { reportUncaughtErrors, reportComponentErrors } from './errorReports'
import { initNativeShell } from './native/initNativeShell'
import { followPageVisits } from './pageVisits'
import { loadEarlyScreens, router } from './router'
import { connectTokenRefresh } from './services/api/tokenRecovery'
import { consoleLogger } from './services/consoleLogger'
import { initializePollingCoordinator } from './services/pollingCoordinator'
import { preventInputSlips } from './utils/inputSlips'
import { appLogger } from './utils/logger'

appLogger.info('Application starting...')
// Not awaited, so a slow or failing phone plugin doesn't hold up the mount.
initNativeShell().catch((error: unknown) => console.warn('[native] init failed:', error))
consoleLogger.flush()
reportUncaughtErrors()
preventInputSlips()

const app = createApp(App)
// Set before the mount, so that errors of the first render are reported too.
reportComponentErrors(app, router)
app.use(createPinia())

// The saved sign-in is in force when this returns, before the guard sees the first navigation.
const auth = useAuthStore()
connectTokenRefresh(() => auth.refreshAuthToken())
void auth.loadUserFromStorage()
void startCalendar()
// Covers a sign-in restored from storage; without one the market store is not fetched here.
if (auth.isAuthenticated) void startMarket()

app.use(router)
followPageVisits(router)
// Has to come before the mount, since components inject it while they are set up.
app.provide(chartLayersKey, chartLayers)
initializePollingCoordinator(router, { accountIntervalMs: 15_000 })
app.mount('#app')

// The sign-in page has no use for the other screens.
void Promise.all([router.isReady(), until(() => auth.isAuthenticated).toBe(true)]).then(() =>
  requestAnimationFrame(() => setTimeout(loadEarlyScreens)),
)

// Both stores are fetched on their own, to keep the first load small.

async function startCalendar(): Promise<void> {
  const calendar = await import('@/features/market-data/stores/economicEventsStore')
  calendar.initializeEconomicEventsStore()
}

async function startMarket(): Promise<void> {
  const { useMarketStore } = await import('@/features/market-data/stores/marketStore')
  useMarketStore().initialize()
}
