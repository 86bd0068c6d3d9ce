import { rememberSession } from '@/core/session'
import type { OrderReply } from '@/core/types/orders'
import { ActionError, type OutcomeTexts } from '@/core/utils/actionError'
import {
  failureDetail,
  isOutcomeUnknown,
  isStillPossible,
  RequestError,
} from '@/core/utils/requestError'

export interface ReadableAccount {
  /** The account's id while it is connected. */
  connectedId: () => string | null
  /** Reads the account again; true when that worked. */
  refresh: () => Promise<boolean>
  setError: (text: string | null) => void
}

export interface TradeAction {
  texts: OutcomeTexts
  request: (accountId: string) => Promise<OrderReply>
  /** Whether the account, as it was last read, shows that it was done. */
  isDone: () => boolean
}

const FIRST_PAUSE_MS = 1000
const LONGEST_PAUSE_MS = 15_000
/** An order can reach the account a moment after the gateway has given up on it. */
const ARRIVAL_MS = 2000
/** Nobody waits longer without a word. */
const SILENCE_MS = 5000

export const pause = (duration: number) => new Promise((resume) => setTimeout(resume, duration))

/** Tries until the account could be read; false when it is no longer the connected one. */
export async function readForSure(
  account: ReadableAccount,
  accountId: string,
  onFailure?: () => void,
): Promise<boolean> {
  const isSameSession = rememberSession()
  const isWanted = () => isSameSession() && account.connectedId() === accountId
  for (let wait = FIRST_PAUSE_MS; isWanted(); wait = Math.min(2 * wait, LONGEST_PAUSE_MS)) {
    if (await account.refresh()) return isWanted()
    onFailure?.()
    await pause(wait)
  }
  return false
}

/** Says that no answer has come yet, and looks at the account meanwhile. */
async function breakingSilence<T>(
  account: ReadableAccount,
  accountId: string,
  warning: string,
  answer: Promise<T>,
): Promise<T> {
  const silence = setInterval(() => {
    if (account.connectedId() !== accountId) return
    account.setError(`No answer yet, so your account is being checked. ${warning}`)
    void account.refresh()
  }, SILENCE_MS)
  try {
    return await answer
  } finally {
    clearInterval(silence)
  }
}

/**
 * Sends what moves money. It has failed only when the account, read again, shows that it didn't
 * happen: the refusal may answer the browser's second try of a request that was carried out.
 */
export async function carryOut(
  account: ReadableAccount,
  accountId: string,
  { request, isDone, texts }: TradeAction,
): Promise<OrderReply> {
  try {
    return await breakingSilence(account, accountId, texts.unknown, request(accountId))
  } catch (cause) {
    const reason = cause instanceof RequestError ? failureDetail(cause) : (cause as Error).message
    const unknown = new ActionError(
      reason ? `${texts.unknown} (${reason})` : texts.unknown,
      'unknown',
    )
    const isUnknown = isOutcomeUnknown(cause)
    if (isUnknown) await pause(ARRIVAL_MS)
    // After silence the button stays locked until the account shows what became of the request.
    const isRead = isUnknown
      ? await readForSure(account, accountId, () => account.setError(unknown.message))
      : account.connectedId() === accountId && (await account.refresh())
    if (!isRead) throw unknown
    if (isDone()) return {}
    throw isStillPossible(cause) ? unknown : new ActionError(reason || texts.failed, 'refused')
  }
}
