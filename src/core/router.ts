/*
 * Defines the application's addresses and decides at each navigation whether the user may go
 * there. A navigation first passes the guard that `recoverFailedPages` registers, then the sign-in
 * guard, and only then is the screen's script fetched. Some screens are also put on a list while
 * the route table is built, for `loadEarlyScreens` to fetch ahead of a visit.
 */
import {
  createRouter,
  createWebHashHistory,
  createWebHistory,
  START_LOCATION,
  type RouteComponent,
  type RouteRecordRaw,
} from 'vue-router'
import { useAuthStore } from '@/features/auth/stores/authStore'
import { USES_HASH_ROUTES } from './config'
import { recoverFailedPages } from './failedPages'

/**
 * Merges these fields into vue-router's own type, so that `meta` is checked in the table and in
 * the guard.
 */
declare module 'vue-router' {
  interface RouteMeta {
    requiresAuth?: boolean
    public?: boolean
    title?: string
    /** Marks the pages for developers. */
    dev?: boolean
  }
}

type LoadScreen = () => Promise<RouteComponent>

/**
 * Has to stand above `routes`, because `early` fills it while that table is being evaluated.
 */
const screensLoadedEarly: LoadScreen[] = []

/** A screen that is fetched in the background soon after the first paint, to be there at once. */
function early(load: LoadScreen): LoadScreen {
  // The list and the route share one function. Its import is cached once it has succeeded, so
  // opening the page later fetches nothing again.
  screensLoadedEarly.push(load)
  return load
}

/**
 * Redirects can follow one another: '/modern' leads to '/', and that to '/dashboard', where the
 * guard has its say.
 */
const routes: RouteRecordRaw[] = [
  { path: '/', redirect: '/dashboard' },
  {
    path: '/login',
    name: 'Login',
    // Signing out works without a network, so the page that follows has to be there.
    component: early(() => import('@/features/auth/views/Login.vue')),
    meta: { public: true },
  },
  {
    path: '/register',
    name: 'Register',
    // A function instead of a component makes the screen a script of its own, fetched at the first
    // visit. If that fails, the error reaches the handler set by `recoverFailedPages`.
    component: () => import('@/features/auth/views/Register.vue'),
    meta: { public: true },
  },
  {
    path: '/forgot-password',
    name: 'ForgotPassword',
    component: () => import('@/features/auth/views/ForgotPassword.vue'),
    meta: { public: true },
  },
  {
    path: '/reset-password',
    name: 'ResetPassword',
    component: () => import('@/features/auth/views/ResetPassword.vue'),
    meta: { public: true },
  },
  {
    path: '/dashboard',
    name: 'Dashboard',
    component: early(() => import('@/features/dashboard/views/Dashboard.vue')),
    meta: { requiresAuth: true },
  },
  {
    path: '/profile',
    name: 'Profile',
    component: early(() => import('@/features/auth/views/Profile.vue')),
    meta: { requiresAuth: true },
  },
  {
    path: '/support',
    name: 'Support',
    component: early(() => import('@/features/auth/views/Support.vue')),
    meta: { requiresAuth: true },
  },
  {
    path: '/chart',
    name: 'Chart',
    component: () => import('@/features/charting/views/ChartView.vue'),
    meta: { title: 'Chart' },
  },
  {
    path: '/news',
    name: 'News',
    component: () => import('@/features/news/views/News.vue'),
    meta: { requiresAuth: true, title: 'Market News' },
  },
  {
    path: '/signals',
    name: 'Signals',
    component: () => import('@/features/signals/views/Signals.vue'),
    meta: { title: 'Trading Signals' },
  },
  {
    path: '/strategy',
    name: 'Strategy',
    component: () => import('@/features/strategy/views/Strategy.vue'),
    meta: { requiresAuth: true, title: 'Strategy Management' },
  },
  {
    path: '/trading',
    name: 'Trading',
    component: () => import('@/features/trading/views/Trading.vue'),
    meta: { requiresAuth: true },
  },
  {
    path: '/settings',
    name: 'Settings',
    // '/settings/brokerage' is a separate record and not a child of this one, so it inherits
    // nothing and has to ask for the sign-in itself.
    component: () => import('@/features/settings/views/Settings.vue'),
    meta: { requiresAuth: true },
  },
  {
    path: '/trades',
    name: 'Trades',
    component: () => import('@/features/trades/views/Trades.vue'),
    meta: { requiresAuth: true, title: 'Trades' },
  },
  {
    path: '/performance',
    name: 'Performance',
    component: () => import('@/features/trades/views/Performance.vue'),
    meta: { title: 'Performance' },
  },
  {
    path: '/auto-trading',
    name: 'AutoTrading',
    component: () => import('@/features/auto-trading/views/AutoTrading.vue'),
    meta: { requiresAuth: true, title: 'Auto Trading' },
  },
  {
    path: '/predictions',
    name: 'AIPredictions',
    component: () => import('@/features/predictions/views/AIPredictions.vue'),
    meta: { requiresAuth: true, title: 'AI Predictions' },
  },
  {
    path: '/analysis',
    name: 'Analysis',
    component: () => import('@/features/analysis/views/Analysis.vue'),
    meta: { title: 'AI Analysis' },
  },
  {
    path: '/health',
    component: () => import('@/features/diagnostics/views/SystemHealth.vue'),
    meta: { requiresAuth: true },
  },
  {
    path: '/logs',
    name: 'LogsNew',
    component: () => import('@/features/diagnostics/views/LogsNew.vue'),
    meta: { title: 'System Logs' },
  },
  {
    path: '/settings/brokerage',
    name: 'BrokerageSettings',
    component: early(() => import('@/features/brokers/views/BrokerageSettings.vue')),
    meta: { requiresAuth: true },
  },
  { path: '/modern', redirect: '/' },
  {
    path: '/legal/privacy',
    name: 'PrivacyPolicy',
    component: () => import('@/features/legal/views/PrivacyPolicy.vue'),
    meta: { public: true, title: 'Privacy Policy' },
  },
  {
    path: '/legal/risk',
    name: 'RiskDisclosure',
    component: () => import('@/features/legal/views/RiskDisclosure.vue'),
    meta: { public: true, title: 'Risk Disclosure' },
  },
  {
    path: '/:unknown(.*)*',
    // The repeated parameter takes addresses of several parts, '/a/b' for one. The router ranks
    // paths by how specific they are, so this record comes last wherever it stands in the table.
    component: () => import('./layouts/UnknownAddress.vue'),
    meta: { public: true },
  },
]

/**
 * `scrollBehavior` returns false on the first navigation and when only the query or fragment
 * changes, which leaves the scroll position alone. From '/trades' to '/news' it gives the top, and
 * on "Back" the place saved for that page.
 */
export const router = createRouter({
  history: USES_HASH_ROUTES ? createWebHashHistory() : createWebHistory(import.meta.env.BASE_URL),
  routes,
  // After a reload the page is still too short for the former place.
  scrollBehavior: (to, from, saved) =>
    from !== START_LOCATION && to.path !== from.path && (saved ?? { top: 0 }),
})

// Registered before the guard below, so it notes a target even if that is then redirected. The
// redirect is a navigation of its own, passes here again and overwrites the note.
recoverFailedPages(router)

router.beforeEach((to, from) => {
  // Asked for inside the guard, because Pinia is not installed yet when this module is imported.
  const auth = useAuthStore()
  const { isAuthenticated } = auth
  // `matched` runs from the outermost record to the innermost, so a flag on a parent would cover
  // its children too.
  const requiresAuth = to.matched.some(({ meta }) => meta.requiresAuth)
  // The token and the user go into the log only as yes or no, not with their contents.
  console.log('🚦 [DEBUG] Router guard triggered:', {
    to: to.path,
    from: from.path,
    isAuthenticated,
    requiresAuth,
    hasToken: Boolean(auth.accessToken),
    hasUser: Boolean(auth.user),
    status: auth.status,
  })
  if (requiresAuth && !isAuthenticated) {
    console.log('🚦 [DEBUG] Redirecting to login (requires auth but not authenticated)')
    // '/login' doesn't require a sign-in, so the redirect passes at its second turn. The address
    // first asked for is not handed on.
    return '/login'
  }
  // '/dashboard' is neither of these two and lets a signed-in user through, so the two redirects
  // can't send him back and forth.
  if (isAuthenticated && (to.name === 'Login' || to.name === 'Register')) {
    console.log('🚦 [DEBUG] Redirecting to dashboard (authenticated user on login page)')
    return '/dashboard'
  }
  console.log('🚦 [DEBUG] Allowing navigation to:', to.path)
  return true
})

/**
 * Starts the fetches together and returns without waiting for them.
 */
export function loadEarlyScreens(): void {
  // A failed fetch is repeated, and reported, when the user opens the page.
  for (const load of screensLoadedEarly) load().catch(() => undefined)
}
