import { RequestError } from './requestError'

type Fields = Record<string, unknown>

const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

const isRefusal = ({ success, status }: Fields) =>
  success === false || status === 'error' || status === 'failed'

function refusalOf(reply: Fields, fallback: string): RequestError {
  const { detail, error, message } = reply
  const reason = [detail, error, isRefusal(reply) && message].find(
    (text) => typeof text === 'string' && text !== '',
  )
  return new RequestError({ message: fallback, status: 200, data: { detail: reason ?? fallback } })
}

/**
 * The reply as it came. A refusal can come with status 200, and so can a proxy's page; both fail,
 * with the gateway's own explanation or `fallback`.
 */
export function acceptedReply(reply: unknown, fallback: string): unknown {
  const isPage = typeof reply === 'string' && reply.trim() !== ''
  if (isPage || (isRecord(reply) && isRefusal(reply))) {
    throw refusalOf(isRecord(reply) ? reply : {}, fallback)
  }
  return reply
}

/** The record that the gateway sends under `data`; without one the reply counts as a refusal. */
export function envelopeData(reply: unknown, fallback: string): Fields {
  const envelope = isRecord(reply) ? reply : {}
  if (!isRefusal(envelope) && isRecord(envelope.data)) return envelope.data
  throw refusalOf(envelope, fallback)
}
