/** An account at the simulated broker. It is saved with its user, so all of it survives JSON. */
export interface Account {
  /** Four groups of digits. */
  number: string
  environment: 'practice' | 'live'
  created: number
  /** In dollars, like all money here. */
  balance: number
  trades: Trade[]
  orders: Order[]
  /** Newest first. */
  closed: ClosedTrade[]
  /** Up to when prices have been checked for orders and exits that they reach. */
  settled: number
}

/** Prices that end a trade. */
export interface Exits {
  takeProfit?: number
  stopLoss?: number
}

export interface Trade extends Exits {
  id: string
  instrument: string
  /** Negative for a short trade. */
  units: number
  price: number
  opened: number
  /** What parts that are closed already have brought. */
  realized: number
}

/** An order that waits for its price. */
export interface Order extends Exits {
  id: string
  instrument: string
  type: 'LIMIT' | 'STOP'
  units: number
  price: number
  placed: number
}

export interface ClosedTrade {
  id: string
  instrument: string
  units: number
  price: number
  closePrice: number
  opened: number
  closed: number
  profit: number
}

export const OPENING_BALANCE = 100_000

export function openAccount(
  number: string,
  environment: Account['environment'],
  now: number,
): Account {
  return {
    number,
    environment,
    created: now,
    balance: OPENING_BALANCE,
    trades: [],
    orders: [],
    closed: [],
    settled: now,
  }
}
