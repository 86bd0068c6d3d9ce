import Notifications from '@kyvg/vue3-notification'
import { until } from '@vueuse/core'
import { createPinia } from 'pinia'
import { createApp } from 'vue'
import { useAuthStore } from '@/features/auth/stores/authStore'
import App from './App.vue'
import './assets/styles/index.css'
import { reportUncaughtErrors, reportComponentErrors } from './errorReports'
import { initNativeShell } from './native/initNativeShell'
import { loadEarlyScreens, router } from './router'
import { connectTokenRefresh } from './services/api/tokenRecovery'
import { consoleLogger } from './services/consoleLogger'
import { initializePollingCoordinator } from './services/pollingCoordinator'
import { appLogger } from './utils/logger'

appLogger.info('Application starting...')
initNativeShell().catch((error: unknown) => console.warn('[native] init failed:', error))
consoleLogger.flush()
reportUncaughtErrors()

const app = createApp(App)
reportComponentErrors(app, router)
app.use(createPinia())

// The saved sign-in is in force when this returns, before the guard sees the first navigation.
const auth = useAuthStore()
connectTokenRefresh(() => auth.refreshAuthToken())
void auth.loadUserFromStorage()

app.use(router)
app.use(Notifications)
initializePollingCoordinator(router, { accountIntervalMs: 15_000 })
app.mount('#app')

// The sign-in page has no use for them.
void Promise.all([router.isReady(), until(() => auth.isAuthenticated).toBe(true)]).then(() => {
  void followMarket()
  requestAnimationFrame(() => setTimeout(loadEarlyScreens))
})

async function followMarket(): Promise<void> {
  const [{ useMarketStore }, { initializeEconomicEventsStore }] = await Promise.all([
    import('@/features/market-data/stores/marketStore'),
    import('@/features/market-data/stores/economicEventsStore'),
  ])
  useMarketStore().initialize()
  initializeEconomicEventsStore()
}
