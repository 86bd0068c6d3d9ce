export type Fields = Readonly<Record<string, unknown>>

/** The first value that is there, zero and the empty text included. */
export function firstPresent(row: Fields, ...names: string[]): unknown {
  return (
    names.map((name) => row[name]).find((value) => value !== undefined && value !== null) ?? null
  )
}

/** The first value that says something: neither missing nor empty, zero or false. */
export function firstFilled(row: Fields, ...names: string[]): unknown {
  return names.map((name) => row[name]).find(Boolean) ?? null
}
