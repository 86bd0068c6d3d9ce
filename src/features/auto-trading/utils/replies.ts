import { isRecord, recordIn } from '@/core/utils/records'
import { failureDetail, RequestError } from '@/core/utils/requestError'

type Fields = Record<string, unknown>

/** The gateway wraps some replies once, others twice. */
export function isConfirmed(reply: unknown): boolean {
  const { status, data } = recordIn(reply)
  return status === 'success' || recordIn(data).status === 'success'
}

export const dataOf = (reply: unknown): unknown => recordIn(reply).data ?? reply

/** A record of figures, however deep the gateway has wrapped it. */
export function figuresOf(reply: unknown): Fields {
  const data = recordIn(recordIn(reply).data)
  return isRecord(data.data) ? data.data : data
}

/** The rows under one of the names, however deep the gateway has wrapped them; null without any. */
export function rowsOf(reply: unknown, ...names: string[]): Fields[] | null {
  let layer: unknown = reply
  for (let depth = 0; depth < 3; depth++) {
    const fields = recordIn(layer)
    const rows = [layer, ...names.map((name) => fields[name])].find(Array.isArray)
    if (rows) return (rows as unknown[]).filter(isRecord)
    layer = fields.data
  }
  return null
}

/** A refusal that came with status 200, with the reason that the gateway gave. */
export function refusalOf(reply: unknown, fallback: string): RequestError {
  const layers = [recordIn(reply), recordIn(recordIn(reply).data)]
  const detail = layers
    .flatMap(({ detail, error, message }) => [detail, error, message])
    .find((text) => typeof text === 'string' && text !== '')
  return new RequestError({ message: fallback, status: 200, data: { detail } })
}

/** The gateway's own reason for a failure, else the sentence of the action. */
export const reasonOf = (cause: unknown, fallback: string): string =>
  failureDetail(cause) ?? fallback
