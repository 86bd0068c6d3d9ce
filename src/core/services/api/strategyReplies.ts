import type { StrategyRecord } from '@/core/types/strategies'
import { isRecord } from '@/core/utils/records'
import { RequestError } from '@/core/utils/requestError'

const UNREADABLE = 'Invalid response format from backend'

/** Without a status it counts as no reply at all: what was asked for may have been done. */
const unreadable = () => new RequestError({ message: UNREADABLE })

/** The list in a reply, bare or wrapped. An unreadable one is no empty library. */
export function strategyListIn(reply: unknown): StrategyRecord[] {
  requireAccepted(reply)
  const { data, strategies } = isRecord(reply) ? reply : {}
  const list: unknown = [reply, strategies, data].find(Array.isArray)
  if (!Array.isArray(list)) throw unreadable()
  return list.filter(isRecord)
}

/** The one strategy in a reply, bare or wrapped. */
export function strategyIn(reply: unknown): StrategyRecord {
  requireAccepted(reply)
  if (isRecord(reply)) {
    if (reply.status === 'success' && isRecord(reply.data)) return reply.data
    if (reply.id || reply.strategy_id) return reply
  }
  throw unreadable()
}

/** A refusal can arrive with the status of a success. */
export function requireAccepted(reply: unknown): void {
  if (!isRecord(reply)) return
  if (reply.success !== false && reply.status !== 'error' && reply.status !== 'failed') return
  const reason = [reply.error, reply.message, reply.detail].find((text) => typeof text === 'string')
  throw new Error(reason || UNREADABLE)
}
