/// <reference types="vite/client" />

interface ImportMetaEnv {
  readonly VITE_API_BASE_URL?: string
  readonly VITE_WS_ORIGIN?: string
  readonly VITE_WS_URL?: string
  readonly VITE_SIGNAL_PIPELINE_URL?: string
  readonly VITE_STRATEGY_SERVICE_URL?: string
  readonly VITE_UNIFIED_DATA_SERVICE_URL?: string
  readonly VITE_OANDA_PRACTICE_API_URL?: string
  readonly VITE_OANDA_LIVE_API_URL?: string
  readonly VITE_ALPACA_PAPER_API_URL?: string
  readonly VITE_ALPACA_LIVE_API_URL?: string
  readonly VITE_BUILD_TARGET?: 'desktop' | 'mobile'
}

// Lets tools without Vue's language plugin, such as the linter, know what these imports are.
declare module '*.vue' {
  const component: import('vue').DefineComponent
  export default component
}
