import { rememberSession } from '@/core/session'
import { failureDetail, RequestError } from './requestError'
import type { ActionOutcome } from './singleAction'

export interface OutcomeTexts {
  /** For a refusal that came without a reason. */
  failed: string
  /** No answer came: says what the user has to look at before he tries again. */
  unknown: string
  busy: string
}

/** Why an action didn't end as asked; the message is the text for the user. */
export class ActionError extends Error {
  override readonly name = 'ActionError'

  constructor(
    message: string,
    readonly outcome: 'refused' | 'unknown' | 'busy',
  ) {
    super(message)
  }
}

/**
 * The value of an action that was confirmed; any other outcome is thrown as an `ActionError`.
 * Never settles when the user has left meanwhile: nobody is to be told how his action ended, least
 * of all whoever signed in after him.
 */
export async function confirmedValue<T>(
  action: Promise<ActionOutcome<T>>,
  texts: OutcomeTexts,
): Promise<T> {
  const isSameSession = rememberSession()
  const outcome = await action
  if (!isSameSession()) return new Promise(() => {})
  if (outcome.kind === 'confirmed') return outcome.value
  // Whoever sent it has found out more already.
  if ('error' in outcome && outcome.error instanceof ActionError) throw outcome.error
  if (outcome.kind !== 'refused') throw new ActionError(texts[outcome.kind], outcome.kind)
  // The transport's own words, such as a status code, help nobody.
  const { error, reason } = outcome
  const text = error instanceof RequestError ? failureDetail(error) : reason
  throw new ActionError(text || texts.failed, 'refused')
}
