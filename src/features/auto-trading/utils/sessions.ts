/*
 * Turns a reply into the sessions that are running or paused. Rows are found through rowsOf,
 * mapped one by one with either spelling of their fields, and filtered last, so the filter sees
 * the normalised status and id.
 */
import { toNumber } from '@/core/utils/numbers'
import { firstFilled, type Fields } from './fields'
import { rowsOf } from './replies'

/**
 * The intersection with {} lets any other text through while editors still suggest the three known
 * ones.
 */
export type SessionStatus = 'running' | 'paused' | 'stopped' | (string & {})

export interface AutoTradingSession {
  id: string
  sessionName: string
  status: SessionStatus
  startTime: string | null
  endTime: string | null
  totalTrades: number
  pnl: number
  winRate: number
  accountId: string | null
  strategyId: string | null
}

/**
 * "ACTIVE" becomes "running". A missing status reads as "stopped", which readSessions then drops.
 */
function readStatus(value: unknown): SessionStatus {
  const status = typeof value === 'string' && value ? value.toLowerCase() : 'stopped'
  return status === 'active' ? 'running' : status
}

function readSession(row: Fields): AutoTradingSession {
  // Empty texts and zeros are skipped in favour of the next spelling, so an id of 0 counts as
  // missing.
  const text = (...names: string[]) => {
    const value = firstFilled(row, ...names)
    return typeof value === 'string' || typeof value === 'number' ? String(value) : null
  }
  const amount = (...names: string[]) => toNumber(firstFilled(row, ...names)) ?? 0
  const id = text('id', 'session_id') ?? ''
  const name = text('session_name', 'sessionName', 'display_name', 'name')?.trim()
  return {
    id,
    sessionName: name || id,
    status: readStatus(row.status),
    startTime: text('startTime', 'start_time'),
    endTime: text('endTime', 'end_time'),
    totalTrades: amount('totalTrades', 'total_trades'),
    pnl: amount('pnl', 'total_pnl'),
    winRate: amount('winRate', 'win_rate'),
    accountId: text('account_id', 'accountId'),
    strategyId: text('strategy_id', 'strategyId'),
  }
}

/**
 * The sessions that run or are paused. A reply without a list says nothing about them, and must
 * not read as "nothing runs".
 */
export function readSessions(reply: unknown): AutoTradingSession[] {
  // An empty list is a valid answer and returns no sessions; only null throws.
  const rows = rowsOf(reply, 'sessions')
  if (!rows) throw new Error('The reply holds no list of sessions.')
  return rows
    .map(readSession)
    .filter(({ id, status }) => id !== '' && (status === 'running' || status === 'paused'))
}
