import type { InstrumentCode } from '@/core/utils/pairs'
import type { Decimal } from './market'

/** Play money or real money. */
export type BrokerEnvironment = 'practice' | 'live'

export interface BrokerAccount {
  /** The broker type, an underscore and the account number. */
  id: string
  broker_type: string
  account_number: string
  environment: BrokerEnvironment
  is_demo: boolean
  display_name: string
  /** ISO 8601. */
  created_at: string
}

/** What the gateway reports of the stored credentials; the token never comes back. */
export interface BrokerCredentials {
  exists: boolean
  broker_type?: string
  environment?: BrokerEnvironment
  /** The account number, under the name that the reading or the saving side uses. */
  account_id?: string
  default_account_id?: string
  account_name?: string
  created_at?: string
  updated_at?: string
}

/** Money in the account's currency. */
export interface AccountSummary {
  account_id?: string
  balance: number
  equity: number
  margin_used: number
  margin_available: number
  unrealized_pnl: number
  currency: string
  pl?: number
  realized_pnl?: number
}

/** An open position as the gateway sends it. */
export interface AccountPosition {
  id?: string
  trade_id?: string
  instrument: InstrumentCode
  side?: string
  units: Decimal
  average_price?: Decimal
  current_price?: Decimal
  unrealized_pnl?: Decimal
  margin_used?: Decimal
  stop_loss?: Decimal | null
  take_profit?: Decimal | null
  open_time?: string
  [field: string]: unknown
}

/** A pending order. */
export interface BrokerOrder {
  id: string
  instrument: InstrumentCode
  type: string
  /** Negative for a sell. */
  units: Decimal
  price: Decimal
  [field: string]: unknown
}

export interface BrokerTrade {
  id: string
  instrument: InstrumentCode
  units: Decimal
  price: Decimal
  averageClosePrice?: Decimal
  closePrice?: Decimal
  realizedPL?: Decimal
  pl?: Decimal
  [field: string]: unknown
}

export interface AccountData {
  account_id: string
  broker_type: string
  summary: AccountSummary
  positions: AccountPosition[]
  orders: BrokerOrder[]
  trades: BrokerTrade[]
  instruments: (string | { name?: string })[]
}

/** The figures of the selected account, in its currency. */
export interface AccountInfo {
  id: string
  balance: number
  equity: number
  marginUsed: number
  marginAvailable: number
  floatingPL: number
  currency: string
}

/** A row of the broker's open trades; which of its names a field bears depends on the gateway. */
export interface OpenTrade {
  trade_id?: string
  id?: string
  instrument: InstrumentCode
  side?: string
  current_units?: Decimal
  units?: Decimal
  price?: Decimal
  unrealized_pnl?: Decimal
  realized_pnl?: Decimal
  execution_time?: string
  time?: string
  open_time?: string
  state?: string
  [field: string]: unknown
}

/** An open trade as activity lists show it. */
export interface TradingActivity {
  id?: string
  type: 'trade'
  instrument: InstrumentCode
  side?: string
  size?: Decimal
  price?: Decimal
  pnl: Decimal
  time?: string
  status: string
}
