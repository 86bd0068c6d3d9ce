import { computed, shallowRef } from 'vue'
import { useRouter } from 'vue-router'
import { useAuthStore } from '../stores/authStore'

/** Leads whoever has just signed in to the dashboard, whose script may take a while to arrive. */
export function useFirstPage() {
  const auth = useAuthStore()
  const router = useRouter()
  const entrance = router.currentRoute.value.name
  const isOpening = shallowRef(false)

  async function openFirstPage(preparation?: Promise<unknown>): Promise<void> {
    isOpening.value = true
    try {
      await preparation
      // By now the user may have followed a link.
      if (router.currentRoute.value.name === entrance) await router.push('/dashboard')
    } finally {
      isOpening.value = false
    }
  }

  return {
    isBusy: computed(() => auth.authStatus === 'loading' || isOpening.value),
    openFirstPage,
  }
}
