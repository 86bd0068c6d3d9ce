import { userData } from '../users'

export interface Session {
  id: string
  name: string
  status: 'running' | 'paused' | 'stopped'
  accountNumber: string
  /** "default" for all. */
  strategyId: string
  /** Null for all. */
  instruments: string[] | null
  tradeTypes: string[] | null
  leastConfidence: number
  unitsPerTrade: number
  mostPositions: number
  started: number
  ended?: number
  /** Signals up to here were looked at. */
  seen: number
}

/** Who opened a trade, and why. */
export interface Attribution {
  sessionId: string
  strategyId: string
  signalId: string
}

export interface AutoTrading {
  /** Newest first. */
  sessions: Session[]
  /** By the broker's id of the trade. */
  attributions: Record<string, Attribution>
  config: Record<string, unknown>
  /** When the reports on the newest trades were written. */
  reported?: number
}

export const autoTradingOf = userData<AutoTrading>('autoTrading', () => ({
  sessions: [],
  attributions: {},
  config: {
    signal_configs: {
      INDICATOR_SIGNAL: { min_confidence: 0.7 },
      STRATEGY_SIGNAL: { min_confidence: 0.65 },
    },
    risk_settings: {},
  },
}))
