import { RequestError } from './requestError'

type Fields = Record<string, unknown>

const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/**
 * The record that the gateway sends under `data`. A refusal can come with status 200, so a reply
 * that says no, or holds no record, fails with its own explanation or `fallback`.
 */
export function envelopeData(reply: unknown, fallback: string): Fields {
  const envelope = isRecord(reply) ? reply : {}
  const { status, success, data, detail, error, message } = envelope
  const isRefused = success === false || status === 'error' || status === 'failed'
  if (!isRefused && isRecord(data)) return data
  const reason = [detail, error, isRefused && message].find(
    (text) => typeof text === 'string' && text !== '',
  )
  throw new RequestError({ message: fallback, status: 200, data: { detail: reason ?? fallback } })
}
