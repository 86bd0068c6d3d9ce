type Fields = Record<string, unknown>

export function isRecord(value: unknown): value is Fields {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

/** What gateways and assistants send may be anything: the record in it, or an empty one. */
export const recordIn = (value: unknown): Fields => (isRecord(value) ? value : {})

export const recordsIn = (value: unknown): Fields[] =>
  Array.isArray(value) ? value.filter(isRecord) : []
