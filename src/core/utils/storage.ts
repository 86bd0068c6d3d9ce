/**
 * The web view's storage, which can be full, refused or edited by hand: reading checks what it
 * finds, and writing reports whether it worked instead of raising an error.
 */
export interface SafeStorage {
  readText(key: string): string | null
  /** The parsed value, or null when there is none of the expected shape. */
  read<T>(key: string, isExpected: (value: unknown) => value is T): T | null
  writeText(key: string, text: string): boolean
  write(key: string, value: unknown): boolean
  remove(key: string): void
  keys(): string[]
}

function attempt<T>(fallback: T, run: () => T): T {
  try {
    return run()
  } catch {
    return fallback
  }
}

function createSafeStorage(area: () => Storage): SafeStorage {
  const readText = (key: string) => attempt(null, () => area().getItem(key))
  const writeText = (key: string, text: string) =>
    attempt(false, () => {
      area().setItem(key, text)
      return true
    })

  return {
    readText,
    read(key, isExpected) {
      const value = attempt<unknown>(null, () => JSON.parse(readText(key) ?? 'null'))
      return isExpected(value) ? value : null
    },
    writeText,
    write: (key, value) => writeText(key, JSON.stringify(value)),
    remove: (key) => attempt(undefined, () => area().removeItem(key)),
    keys: () => attempt([], () => Object.keys(area())),
  }
}

/** Survives a restart. */
export const savedStorage = createSafeStorage(() => localStorage)
/** Lasts as long as the tab. */
export const tabStorage = createSafeStorage(() => sessionStorage)

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}
