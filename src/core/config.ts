import { isNativePlatform } from './native/isNativePlatform'

const LOCAL_GATEWAY = 'http://localhost:8000'

/** Page schemes under which the phone shells serve a packaged application. */
const PACKAGED_PAGE_SCHEMES = ['file:', 'capacitor:', 'ionic:']

const settings = import.meta.env

/** Whether the page was installed with the client instead of being served by a web server. */
export function isPackagedClient(): boolean {
  if (typeof window === 'undefined') return false
  const desktopShell = (window as { corvaneDesktop?: { isPackaged?: boolean } }).corvaneDesktop
  return (
    desktopShell?.isPackaged === true ||
    PACKAGED_PAGE_SCHEMES.includes(window.location.protocol) ||
    // On Android the shell serves the page as if it came from a web server.
    isNativePlatform()
  )
}

/** The empty text stands for the page's own origin. */
function resolveApiBaseUrl(): string {
  const configured = settings.VITE_API_BASE_URL?.trim()
  if (configured) return stripTrailingSlash(configured)
  if (!isPackagedClient()) return ''
  console.warn(
    `[config] Packaged client missing VITE_API_BASE_URL; falling back to ${LOCAL_GATEWAY}`,
  )
  return LOCAL_GATEWAY
}

function httpToWs(url: string): string {
  if (url) return url.replace(/^http(s?):/i, (_, secure: string) => `ws${secure.toLowerCase()}:`)
  if (typeof window === 'undefined') return httpToWs(LOCAL_GATEWAY)
  const { protocol, host } = window.location
  return `${protocol === 'https:' ? 'wss:' : 'ws:'}//${host}`
}

function stripTrailingSlash(url: string): string {
  return url.replace(/\/$/, '')
}

function serviceUrl(setting: string | undefined): string {
  return setting ? stripTrailingSlash(setting) : API_BASE_URL
}

export const API_BASE_URL = resolveApiBaseUrl()
export const CORVANE_URL = API_BASE_URL
export const PROXY_WS_URL = settings.VITE_WS_ORIGIN
  ? stripTrailingSlash(settings.VITE_WS_ORIGIN)
  : httpToWs(API_BASE_URL)
/** Where backtests run as jobs. */
export const WS_URL = settings.VITE_WS_URL || `${PROXY_WS_URL}/ws/backtests`
export const SIGNAL_PIPELINE_URL = serviceUrl(settings.VITE_SIGNAL_PIPELINE_URL)
export const STRATEGY_SERVICE_URL = serviceUrl(settings.VITE_STRATEGY_SERVICE_URL)
export const UNIFIED_DATA_SERVICE_URL = serviceUrl(settings.VITE_UNIFIED_DATA_SERVICE_URL)

export const OANDA_PRACTICE_API_URL =
  settings.VITE_OANDA_PRACTICE_API_URL || 'https://api-fxpractice.oanda.com'
export const OANDA_LIVE_API_URL =
  settings.VITE_OANDA_LIVE_API_URL || 'https://api-fxtrade.oanda.com'
export const ALPACA_PAPER_API_URL =
  settings.VITE_ALPACA_PAPER_API_URL || 'https://paper-api.alpaca.markets'
export const ALPACA_LIVE_API_URL = settings.VITE_ALPACA_LIVE_API_URL || 'https://api.alpaca.markets'

export const DEFAULT_TIMEFRAME = 'H1'
export const DEFAULT_SYMBOL = 'EUR_USD'
export const JOB_POLL_INTERVAL = 3000
export const JOB_POLL_TIMEOUT = 600_000

/** The phone and desktop shells load one file, so their routes live in the page's fragment. */
export const USES_HASH_ROUTES = ['mobile', 'desktop'].includes(settings.VITE_BUILD_TARGET ?? '')
