import { useEventListener } from '@vueuse/core'
import { sessionUserId } from '@/core/session'
import { savedStorage } from '@/core/utils/storage'
import { isUser } from '../stores/authStore'

/**
 * Tabs share the saved tokens, but not what they hold in memory. When another user signs in
 * elsewhere, this tab would go on showing the old account and send its orders with the new token.
 */
export function useSharedSignIn(): void {
  useEventListener(window, 'storage', ({ key }) => {
    if (key !== 'user' && key !== null) return
    const savedUser = savedStorage.read('user', isUser)
    const savedUserId = savedUser && String(savedUser.id)
    if (savedUserId !== sessionUserId.value) window.location.reload()
  })
}
