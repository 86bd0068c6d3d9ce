import { sessionUserId } from '@/core/session'
import { tabStorage } from '@/core/utils/storage'

const KEY = 'corvane_demo_chosen_by'

/** Whoever left his broker account finds the demo account after a reload, until he signs in again. */
export const demoChoice = {
  isKept: () => sessionUserId.value !== null && tabStorage.readText(KEY) === sessionUserId.value,
  keep: () => tabStorage.writeText(KEY, sessionUserId.value ?? ''),
  forget: () => tabStorage.remove(KEY),
}
