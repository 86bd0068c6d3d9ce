import { shallowRef } from 'vue'
import { savedStorage } from '@/core/utils/storage'

const KEY = 'strategy-favorites'

const isList = (value: unknown): value is unknown[] => Array.isArray(value)

function readFavorites(): Set<string> {
  const saved = savedStorage.read(KEY, isList) ?? []
  return new Set(saved.filter((id) => typeof id === 'string'))
}

/** One list for the browser, whoever is signed in. */
export function useFavouriteStrategies() {
  const favorites = shallowRef(readFavorites())

  function toggleFavorite(strategyId: string): void {
    // Read again, since another tab may have added some.
    const changed = readFavorites()
    if (favorites.value.has(strategyId)) changed.delete(strategyId)
    else changed.add(strategyId)
    favorites.value = changed
    savedStorage.write(KEY, [...changed])
  }

  return { favorites, toggleFavorite }
}
