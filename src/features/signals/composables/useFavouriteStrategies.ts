import { shallowRef } from 'vue'
import { savedStorage } from '@/core/utils/storage'

const KEY = 'strategy-favorites'

const isList = (value: unknown): value is unknown[] => Array.isArray(value)

/** One list for the browser, whoever is signed in. */
export function useFavouriteStrategies() {
  const saved = savedStorage.read(KEY, isList) ?? []
  const favorites = shallowRef(new Set(saved.filter((id) => typeof id === 'string')))

  function toggleFavorite(strategyId: string): void {
    const changed = new Set(favorites.value)
    if (!changed.delete(strategyId)) changed.add(strategyId)
    favorites.value = changed
    savedStorage.write(KEY, [...changed])
  }

  return { favorites, toggleFavorite }
}
