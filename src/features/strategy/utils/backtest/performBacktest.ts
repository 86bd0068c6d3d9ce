import { requireAccepted } from '@/core/services/api/strategyReplies'
import { strategyServiceApi } from '@/core/services/api/strategyServiceClient'
import { appLogger } from '@/core/utils/logger'
import { failureText } from '@/core/utils/requestError'
import { isRecord } from '@/core/utils/storage'
import { toBacktestRequest, type BacktestRunSnapshot } from './backtestRequest'
import { completedCard, failedCard, type BacktestResultCard } from './backtestResult'

/** Never fails: the card of a run that went wrong says why. */
export async function performBacktest(
  run: BacktestRunSnapshot,
  request = toBacktestRequest(run),
): Promise<BacktestResultCard> {
  try {
    const reply = await strategyServiceApi.submitBacktest(request)
    requireAccepted(reply)
    if (!isRecord(reply)) throw new Error('Backtest returned an empty result payload.')
    if (String(reply.status).toLowerCase() === 'failed') throw new Error(reasonIn(reply))
    return completedCard(run, reply)
  } catch (cause) {
    appLogger.error('Backtest failed:', cause)
    return failedCard(run, failureText(cause, 'Backtest failed.'))
  }
}

function reasonIn({ error, message }: Record<string, unknown>): string {
  const reason = [error, message].find((text) => typeof text === 'string' && text !== '')
  return (reason as string | undefined) ?? 'Backtest failed.'
}
