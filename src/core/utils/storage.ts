/**
 * The web view's storage, which can be full, refused or edited by hand. Reading checks what it
 * finds. What can't be stored is kept until the page is left: without its token a signed-in user
 * would see nothing but failures.
 */
export interface SafeStorage {
  readText(key: string): string | null
  /** The parsed value, or null when there is none of the expected shape. */
  read<T>(key: string, isExpected: (value: unknown) => value is T): T | null
  /** Whether the value outlasts the page. */
  writeText(key: string, text: string): boolean
  write(key: string, value: unknown): boolean
  remove(key: string): void
}

function attempt<T>(fallback: T, run: () => T): T {
  try {
    return run()
  } catch {
    return fallback
  }
}

function createSafeStorage(area: () => Storage): SafeStorage {
  const refused = new Map<string, string>()
  const readText = (key: string) => refused.get(key) ?? attempt(null, () => area().getItem(key))

  function writeText(key: string, text: string): boolean {
    refused.delete(key)
    const isStored = attempt(false, () => {
      area().setItem(key, text)
      return true
    })
    if (!isStored) refused.set(key, text)
    return isStored
  }

  return {
    readText,
    read(key, isExpected) {
      const value = attempt<unknown>(null, () => JSON.parse(readText(key) ?? 'null'))
      return isExpected(value) ? value : null
    },
    writeText,
    write: (key, value) => writeText(key, JSON.stringify(value)),
    remove(key) {
      refused.delete(key)
      attempt(undefined, () => area().removeItem(key))
    },
  }
}

/** Survives a restart. */
export const savedStorage = createSafeStorage(() => localStorage)
/** Lasts as long as the tab. */
export const tabStorage = createSafeStorage(() => sessionStorage)
