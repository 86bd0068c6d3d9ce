import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'

const SAVE_DELAY_MS = 250

/**
 * Keeps a record in a file. `changed` writes it a moment later, all changes of that moment at
 * once; `flush` writes what is still waiting.
 */
export function createStateFile<State>(
  file: string | undefined,
  empty: State,
  isState: (value: unknown) => value is State,
) {
  const state = file === undefined ? empty : (readState(file, isState) ?? empty)
  let timer: NodeJS.Timeout | undefined
  let saved = ''

  function flush() {
    if (!timer || file === undefined) return
    clearTimeout(timer)
    timer = undefined
    const text = JSON.stringify(state)
    if (text === saved) return
    // Written aside and moved into place: a crash half-way leaves the old file whole.
    mkdirSync(dirname(file), { recursive: true })
    writeFileSync(`${file}.new`, text, { mode: 0o600 })
    renameSync(`${file}.new`, file)
    saved = text
  }

  function changed() {
    if (file === undefined) return
    timer ??= setTimeout(() => {
      try {
        flush()
      } catch (failure) {
        console.error(`The gateway could not save its state in ${file}:`, failure)
      }
    }, SAVE_DELAY_MS)
  }

  return { state, changed, flush }
}

function readState<State>(file: string, isState: (value: unknown) => value is State) {
  let text: string
  try {
    text = readFileSync(file, 'utf8')
  } catch (failure) {
    if ((failure as NodeJS.ErrnoException).code === 'ENOENT') return undefined
    throw failure
  }
  try {
    const value: unknown = JSON.parse(text)
    if (isState(value)) return value
  } catch {
    // Not JSON: damaged like any other unexpected content.
  }
  const aside = `${file}.damaged-${Date.now()}`
  renameSync(file, aside)
  console.warn(`The gateway's state could not be read; it starts afresh. The old file: ${aside}`)
  return undefined
}
