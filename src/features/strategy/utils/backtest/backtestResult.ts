import { isRecord } from '@/core/utils/records'
import {
  readBacktestFigures,
  readBacktestTrades,
  type BacktestFigures,
} from '@/features/metrics/utils/backtestFigures'
import type { BacktestRunSnapshot } from './backtestRequest'

/** How one run went, with all that it went by. */
export interface BacktestResultCard extends BacktestFigures, BacktestRunSnapshot {
  /** Its own, whatever ids the gateway gives. */
  key: number
  id: string
  strategyName: string
  /** "completed", "failed" or what else the gateway reports. */
  status: string
  /** The engine's whole reply, which can be large. */
  rawResult?: Record<string, unknown>
  /** Why a run failed. */
  error?: string
}

type Result = BacktestFigures & Pick<BacktestResultCard, 'status' | 'rawResult' | 'error'>

let cards = 0

export function completedCard(run: BacktestRunSnapshot, reply: unknown): BacktestResultCard {
  const rawResult = isRecord(reply) ? reply : {}
  const { job_id: id, status } = rawResult
  const figures = readBacktestFigures(reply)
  figures.totalTrades ??= readBacktestTrades(reply).length || null
  const result = { ...figures, status: textOf(status) || 'completed', rawResult }
  return newCard(run, result, textOf(id))
}

export function failedCard(run: BacktestRunSnapshot, error: string): BacktestResultCard {
  return newCard(run, { ...readBacktestFigures(null), status: 'failed', error })
}

function newCard(run: BacktestRunSnapshot, result: Result, id?: string): BacktestResultCard {
  const strategyName = run.retestStrategy?.name || 'Unknown Strategy'
  return { key: ++cards, id: id || String(Date.now()), strategyName, ...run, ...result }
}

const textOf = (value: unknown) =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : ''
