/*
 * Holds the fixed list of backend services and derives from it both the records that carry check
 * results and the address to ask for a service's health. The name ties these together: it picks a
 * path of its own or becomes the last part of the common one. New records start as unknown, with
 * no check behind them.
 */
import { API_BASE_URL } from '@/core/config'

export interface MonitoredService {
  name: string
  displayName: string
  description: string
  /** Shown only: every check goes through the gateway. */
  port: number
  icon: string
  /**
   * An 'error' goes with the text 'Error' when a reply came but was not acceptable, and with
   * 'Unreachable' when the request itself failed.
   */
  status: 'unknown' | 'healthy' | 'error'
  statusText: 'Unknown' | 'Healthy' | 'Error' | 'Unreachable'
  /** Whole milliseconds that the last check took. */
  responseTime: number
  lastCheck: Date | null
  error: string | null
}

/**
 * The part that stays the same whatever a check finds.
 */
type Description = Pick<MonitoredService, 'name' | 'displayName' | 'description' | 'port' | 'icon'>

const descriptions: readonly Description[] = [
  {
    name: 'main_api',
    displayName: 'Main API Gateway',
    description: 'Central API gateway and authentication',
    port: 8000,
    icon: 'api',
  },
  {
    name: 'unified_data',
    displayName: 'Unified Data Service',
    description: 'Market data and technical analysis',
    port: 8003,
    icon: 'data_usage',
  },
  {
    name: 'signal_pipeline',
    displayName: 'Signal Pipeline Service',
    description: 'Signal processing and verification',
    port: 8004,
    icon: 'timeline',
  },
  {
    name: 'strategy',
    displayName: 'Strategy Service',
    description: 'Strategy management and backtesting',
    port: 8005,
    icon: 'psychology',
  },
  {
    name: 'indicator_signal',
    displayName: 'Indicator Signal Service',
    description: 'Technical indicator analysis',
    port: 8006,
    icon: 'analytics',
  },
  {
    name: 'forex_agent',
    displayName: 'Zidaz Uzara Service',
    description: 'AI agent and chat functionality',
    port: 8007,
    icon: 'smart_toy',
  },
  {
    name: 'ml_trading',
    displayName: 'AI Trading Service',
    description: 'AI model trading decisions',
    port: 8008,
    icon: 'auto_awesome',
  },
  {
    name: 'ml_training',
    displayName: 'AI Training Service',
    description: 'Model training and optimization',
    port: 8009,
    icon: 'school',
  },
  {
    name: 'broker_execution',
    displayName: 'Broker Execution Service',
    description: 'Trade execution and order management',
    port: 8010,
    icon: 'account_balance',
  },
  {
    name: 'fundamental_data',
    displayName: 'Fundamental Data Service',
    description: 'Economic data and news analysis',
    port: 8012,
    icon: 'newspaper',
  },
]

/**
 * Services whose health lies outside the common path; the others need no entry.
 */
const ownPaths: Record<string, string> = {
  main_api: '/health',
  unified_data: '/api/v1/market/health',
}

/**
 * strategy leads to /api/v1/health/strategy, unified_data to /api/v1/market/health.
 */
export const healthAddress = (name: string) =>
  `${API_BASE_URL}${ownPaths[name] ?? `/api/v1/health/${name}`}`

export function createMonitoredServices(): MonitoredService[] {
  // Each call makes new objects, so writing a result into one leaves the descriptions and earlier
  // lists as they were.
  return descriptions.map((description) => ({
    ...description,
    status: 'unknown',
    statusText: 'Unknown',
    responseTime: 0,
    lastCheck: null,
    error: null,
  }))
}
