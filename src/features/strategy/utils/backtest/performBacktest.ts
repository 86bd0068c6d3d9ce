import { requireAccepted } from '@/core/services/api/strategyReplies'
import { strategyServiceApi } from '@/core/services/api/strategyServiceClient'
import { appLogger } from '@/core/utils/logger'
import { failureText } from '@/core/utils/requestError'
import { isRecord } from '@/core/utils/storage'
import { readBacktestFigures, readBacktestTrades } from '@/features/metrics/utils/backtestFigures'
import { toBacktestRequest, type BacktestRunSnapshot } from './backtestRequest'
import { completedCard, failedCard, type BacktestResultCard } from './backtestResult'

const EMPTY = 'Backtest returned an empty result payload.'

/** Never fails: the card of a run that went wrong says why. */
export async function performBacktest(
  run: BacktestRunSnapshot,
  request = toBacktestRequest(run),
): Promise<BacktestResultCard> {
  try {
    const reply = await strategyServiceApi.submitBacktest(request)
    requireAccepted(reply)
    if (!isRecord(reply)) throw new Error(EMPTY)
    if (String(reply.status).toLowerCase() === 'failed') throw new Error(reasonIn(reply))
    // A refusal or a mere receipt can come with the status of a success.
    if (!hasResult(reply)) throw new Error(reasonIn(reply, EMPTY))
    return completedCard(run, reply)
  } catch (cause) {
    appLogger.error('Backtest failed:', cause)
    return failedCard(run, failureText(cause, 'Backtest failed.'))
  }
}

const hasResult = (reply: unknown) =>
  Object.values(readBacktestFigures(reply)).some((figure) => figure !== null) ||
  readBacktestTrades(reply).length > 0

function reasonIn(reply: Record<string, unknown>, fallback = 'Backtest failed.'): string {
  const { error, message, detail } = reply
  const reason = [error, message, detail].find((text) => typeof text === 'string' && text !== '')
  return (reason as string | undefined) ?? fallback
}
