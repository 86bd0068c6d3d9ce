/*
 * Fixed identifiers, labels and figures for the demo account, with an all-zero account in the same
 * shape.
 */
import type { AccountInfo } from '@/core/types/accounts'

export const DEMO_ACCOUNT_ID = 'demo'
export const DEMO_ACCOUNT_LABEL = 'Demo Account (100,000 USD)'
export const DEMO_BROKER_NAME = 'Demo Broker'

/** The built-in account with play money; no broker stands behind it. */
export const DEMO_ACCOUNT_INFO: Readonly<AccountInfo> = {
  id: 'DEMO-001',
  balance: 100_000,
  equity: 100_000,
  marginUsed: 0,
  marginAvailable: 100_000,
  floatingPL: 0,
  currency: 'USD',
}

/**
 * The figures are zero, but the currency is a real code, so they still format as money.
 */
export const EMPTY_ACCOUNT_INFO: Readonly<AccountInfo> = {
  id: '',
  balance: 0,
  equity: 0,
  marginUsed: 0,
  marginAvailable: 0,
  floatingPL: 0,
  currency: 'USD',
}
