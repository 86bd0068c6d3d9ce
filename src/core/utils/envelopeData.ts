import { isRecord } from './records'
import { RequestError } from './requestError'

type Fields = Record<string, unknown>

const fieldsOf = (reply: unknown): Fields => (isRecord(reply) ? reply : {})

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
  const fields = fieldsOf(reply)
  if (isPage || isRefusal(fields)) throw refusalOf(fields, fallback)
  return reply
}

/** The record that the gateway sends under `data`; without one the reply counts as a refusal. */
export function envelopeData(reply: unknown, fallback: string): Fields {
  const envelope = fieldsOf(reply)
  if (!isRefusal(envelope) && isRecord(envelope.data)) return envelope.data
  throw refusalOf(envelope, fallback)
}
