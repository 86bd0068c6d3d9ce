/**
 * Narrows unknown values without throwing: a value of the wrong type becomes an empty object, list
 * or text, or undefined where a finite number is expected.
 */
export type Fields = Record<string, unknown>

/** What clients send along may be anything. */
export const fieldsIn = (value: unknown): Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value) ? (value as Fields) : {}

export const listIn = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])

export const textIn = (value: unknown): string => (typeof value === 'string' ? value : '')

export const numberIn = (value: unknown): number | undefined =>
  typeof value === 'number' && Number.isFinite(value) ? value : undefined
