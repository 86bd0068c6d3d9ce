/*
 * Submits a run and turns the reply, or the error thrown on the way, into a result card. Control
 * goes from performBacktest to readOutcome, where refusalIn decides between a failed and a
 * completed card.
 */
import { strategyServiceApi } from '@/core/services/api/strategyServiceClient'
import { appLogger } from '@/core/utils/logger'
import { isRecord } from '@/core/utils/records'
import { failureText } from '@/core/utils/requestError'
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
    // The await has to stay inside the try, or a rejected submission would bypass the catch.
    return readOutcome(run, await strategyServiceApi.submitBacktest(request))
  } catch (cause) {
    appLogger.error('Backtest failed:', cause)
    return failedCard(run, failureText(cause, 'Backtest failed.'))
  }
}

/** A refusal or a mere receipt can come with the status of a success. */
export function readOutcome(run: BacktestRunSnapshot, reply: unknown): BacktestResultCard {
  const refusal = refusalIn(reply)
  return refusal ? failedCard(run, refusal) : completedCard(run, reply)
}

function refusalIn(reply: unknown): string | null {
  if (!isRecord(reply)) return EMPTY
  const { success, status, error, message, detail } = reply
  // Only an explicit false counts as failure. A missing status becomes the text "undefined", which
  // doesn't match.
  const hasFailed = success === false || /^(failed|error)$/i.test(String(status))
  if (!hasFailed && hasResult(reply)) return null
  const reasons = [error, message, detail].filter((text) => typeof text === 'string')
  // Takes the first reason that isn't empty, in the order error, message, detail.
  return reasons.find(Boolean) ?? (hasFailed ? 'Backtest failed.' : EMPTY)
}

/**
 * Compares with null because zero is a figure: a run with a net profit of 0 has a result.
 */
const hasResult = (reply: unknown) =>
  Object.values(readBacktestFigures(reply)).some((figure) => figure !== null) ||
  readBacktestTrades(reply).length > 0
