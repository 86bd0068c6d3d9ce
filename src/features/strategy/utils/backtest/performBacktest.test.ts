/*
 * Feeds performBacktest replies that arrive without an error and checks which of them count as a
 * result. Figures of zero and bare trades do; a refusal keeps its own reason, and a receipt or a
 * page counts as empty.
 */
import { expect, it, vi } from 'vitest'
import { strategyServiceApi } from '@/core/services/api/strategyServiceClient'
import type { BacktestRequest } from '@/core/types/strategies'
import type { BacktestRunSnapshot } from './backtestRequest'
import { performBacktest } from './performBacktest'

const EMPTY = 'Backtest returned an empty result payload.'

it.each([
  ['figures', { net_profit: 0 }, undefined],
  ['figures in a record of their own', { backtest_metrics: { total_trades: 0 } }, undefined],
  ['trades alone', { trade_history: [{ pnl: 1 }] }, undefined],
  ['a refusal', { detail: 'No rules to test' }, 'No rules to test'],
  ['a receipt', { status: 'queued', job_id: 'job-1' }, EMPTY],
  ['a page', '<html></html>', EMPTY],
])('takes %s for what it is', async (_, reply, error) => {
  vi.spyOn(strategyServiceApi, 'submitBacktest').mockResolvedValue(reply)
  // Passing a request skips the default toBacktestRequest(run), which would throw on a run without
  // a config.
  const card = await performBacktest({} as BacktestRunSnapshot, {} as BacktestRequest)
  expect(card.error).toBe(error)
})
