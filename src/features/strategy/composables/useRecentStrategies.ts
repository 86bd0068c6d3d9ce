/*
 * Backs two short lists with saved storage, one key per list and a third key for their owner. A
 * call first clears what another user left and then reads both lists, so that order has to stay.
 * The refs belong to the call: an add shows at once in its own instance, and elsewhere when the
 * composable is next called.
 */
import { shallowRef } from 'vue'
import { sessionUserId } from '@/core/session'
import { createLogger } from '@/core/utils/logger'
import { savedStorage } from '@/core/utils/storage'

export interface RecentStrategyItem {
  id: string | number
  name?: string
  /** Where the strategy came from, such as "user" or "template". */
  origin?: string
  [field: string]: unknown
}

const RUN_KEY = 'recentlyRunStrategies'
const SELECTED_KEY = 'recentlySelectedStrategies'
const OWNER_KEY = 'recentStrategiesOwner'
const MAX_RECENT_ITEMS = 5

const log = createLogger('useRecentStrategies')

/** The strategies that the user ran or selected last, newest first; they survive a restart. */
export function useRecentStrategies() {
  forgetOtherUsers()
  const run = createRecentList(RUN_KEY)
  const selected = createRecentList(SELECTED_KEY)
  return {
    recentlyRunStrategies: run.items,
    recentlySelectedStrategies: selected.items,
    addRecentlyRun: run.add,
    addRecentlySelected: selected.add,
  }
}

/** A browser can have several users, one after the other. */
function forgetOtherUsers(): void {
  const owner = savedStorage.readText(OWNER_KEY)
  const user = sessionUserId.value ?? ''
  if (owner === user) return
  // A missing mark is not another user: lists stored without one are kept and pass to the present
  // user.
  if (owner !== null) [RUN_KEY, SELECTED_KEY].forEach((key) => savedStorage.remove(key))
  savedStorage.writeText(OWNER_KEY, user)
}

function createRecentList(key: string) {
  const items = shallowRef(savedStorage.read<RecentStrategyItem[]>(key, isList) ?? [])

  function add(item: RecentStrategyItem): void {
    if (!item.id) {
      log.warning(`A strategy without an id does not count as recent: ${key}`)
      return
    }
    // Taking the old entry out first keeps ids unique: 3 added to 1, 3, 2 gives 3, 1, 2.
    const others = items.value.filter(({ id }) => id !== item.id)
    // A shallow ref notices a new array, not a change inside the old one.
    items.value = [item, ...others].slice(0, MAX_RECENT_ITEMS)
    log.debug(`Added to ${key}`, item)
    if (!savedStorage.write(key, items.value)) log.error(`Failed to save ${key}`)
  }

  return { items, add }
}

const isList = (value: unknown): value is RecentStrategyItem[] => Array.isArray(value)
