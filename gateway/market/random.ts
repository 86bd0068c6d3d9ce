/** A number that stands for all of `parts`, the same one each time. */
export function hash(...parts: (string | number)[]): number {
  let value = 0x811c9dc5
  for (const char of parts.join('/')) {
    value = Math.imul(value ^ char.charCodeAt(0), 0x01000193)
  }
  return value >>> 0
}

/** A repeatable stream of numbers from 0 up to 1 (mulberry32). */
export function randomFrom(seed: number): () => number {
  let state = seed | 0
  return () => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296
  }
}

/** Close enough to a normal figure (mean 0, deviation 1) for prices, and cheap. */
export function bell(random: () => number): number {
  return (random() + random() + random() + random() - 2) * Math.sqrt(3)
}

const random = randomFrom(1)
/**
 * Normal figures in stock, because drawing fresh ones for years of minutes would take too long.
 * Readers start anywhere and take steps of any odd length: see `noiseAt`.
 */
export const NOISE = Float64Array.from({ length: 65536 }, () => bell(random))

/** Index into `NOISE` of the figure number `index` in the sequence that `key` stands for. */
export function noiseAt(key: number, index: number): number {
  return (key + index * ((key >>> 16) | 1)) & 65535
}
