import { useEventListener } from '@vueuse/core'
import { followSavedSignIn } from '@/core/session'

/**
 * Tabs share the saved tokens, but not what they hold in memory. When another user signs in
 * elsewhere, this tab would go on showing the old account and send its orders with the new token.
 */
export function useSharedSignIn(): void {
  useEventListener(window, 'storage', ({ key }) => {
    if (key === 'user' || key === null) followSavedSignIn()
  })
}
