export type PlainData =
  null | boolean | number | string | PlainData[] | { [key: string]: PlainData }

const MAX_DEPTH = 8
const MAX_VALUES = 2000
const MAX_LIST_LENGTH = 100
const MAX_TEXT_LENGTH = 10_000

/**
 * A small, plain copy of anything that is going to be logged or sent to the log sink.
 *
 * Errors shrink to four fields at every depth: a failed request also knows its headers and body,
 * and those carry tokens and passwords. The copy is bounded, so that logging a series of candles
 * costs no more than logging a few of them, and nothing in a log keeps a live object alive.
 */
export function toPlainData(value: unknown): PlainData {
  const ancestors: object[] = []
  let valuesLeft = MAX_VALUES

  function copy(source: unknown): PlainData | undefined {
    if (source === null) return null
    if (typeof source === 'string') return shorten(source)
    if (typeof source === 'boolean') return source
    if (typeof source === 'number') return Number.isFinite(source) ? source : String(source)
    if (typeof source === 'bigint') return String(source)
    if (typeof source !== 'object') return undefined
    if (ancestors.includes(source) || ancestors.length >= MAX_DEPTH || valuesLeft-- <= 0) {
      return describeObject(source)
    }
    ancestors.push(source)
    try {
      return copyObject(source)
    } catch {
      return describeObject(source)
    } finally {
      ancestors.pop()
    }
  }

  function copyObject(source: object): PlainData | undefined {
    if (source instanceof Error) return copyRecord(errorFields(source))
    if (Array.isArray(source)) return copyList(source)
    if ('toJSON' in source && typeof source.toJSON === 'function') {
      return copy((source.toJSON as () => unknown)())
    }
    return copyRecord(source)
  }

  function copyList(source: unknown[]): PlainData[] {
    const list = source.slice(0, MAX_LIST_LENGTH).map((entry) => copy(entry) ?? null)
    if (source.length > MAX_LIST_LENGTH) list.push(`… ${source.length - MAX_LIST_LENGTH} more`)
    return list
  }

  function copyRecord(source: object): PlainData {
    const record: { [key: string]: PlainData } = {}
    for (const [key, entry] of Object.entries(source)) {
      const plain = copy(entry)
      if (plain !== undefined) record[key] = plain
    }
    return record
  }

  return copy(value) ?? String(value)
}

/** The text of a value in a log line: plain for texts and numbers, indented JSON for records. */
export function toLogText(value: unknown): string {
  if (typeof value !== 'object' || value === null) return shorten(String(value))
  const plain = toPlainData(value)
  return typeof plain === 'string' ? plain : shorten(JSON.stringify(plain, null, 2))
}

function errorFields(error: Error): object {
  return { name: error.name, message: error.message, stack: error.stack, cause: error.cause }
}

function describeObject(value: object): string {
  const type = (Object.getPrototypeOf(value) as object | null)?.constructor?.name
  return `[Object: ${type || 'Unknown'}] ${Object.prototype.toString.call(value)}`
}

function shorten(text: string): string {
  return text.length > MAX_TEXT_LENGTH ? `${text.slice(0, MAX_TEXT_LENGTH)}…` : text
}
