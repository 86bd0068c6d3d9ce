/** Runs so many tasks at a time; the others wait for their turn. */
export function createQueue(places: number): <T>(task: () => Promise<T>) => Promise<T> {
  const waiting: (() => void)[] = []
  let free = places

  return async (task) => {
    if (free > 0) free--
    else await new Promise<void>((takePlace) => waiting.push(takePlace))
    try {
      return await task()
    } finally {
      const takePlace = waiting.shift()
      if (takePlace) takePlace()
      else free++
    }
  }
}
