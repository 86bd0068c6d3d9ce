import { isRecord } from './storage'

type Fields = Record<string, unknown>

/** What gateways and assistants send may be anything: the record in it, or an empty one. */
export const recordIn = (value: unknown): Fields => (isRecord(value) ? value : {})

export const recordsIn = (value: unknown): Fields[] =>
  Array.isArray(value) ? value.filter(isRecord) : []
