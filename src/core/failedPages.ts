import { defineAsyncComponent, type AsyncComponentLoader, type Component } from 'vue'
import type { Router } from 'vue-router'
import { useNotification } from './composables/useNotification'
import { createLogger } from './utils/logger'
import { tabStorage } from './utils/storage'

const LOADED_ANEW_KEY = 'page_loaded_anew'
const NOTICE_KEY = 'failed_page'
const ONCE_WITHIN_MS = 60_000
const LONGEST_ANSWER_WAIT_MS = 5000

const log = createLogger('FailedPages')
const { showError, removeByActionKey } = useNotification()
let newestAddress = window.location.href

/** What waits for another attempt, by the script that it lacks. */
const retries = new Map<unknown, () => void>()

/**
 * A page's script can't be fetched once a deployment has replaced it, or while the network is away.
 * Then the address is really loaded, which brings the new scripts.
 */
export function recoverFailedPages(router: Router): void {
  router.beforeEach((to) => {
    newestAddress = router.resolve(to).href
  })
  router.afterEach((_to, _from, failure) => {
    if (failure) return
    retries.delete(router)
    if (retries.size === 0) removeByActionKey(NOTICE_KEY)
  })
  router.onError((error, to) => {
    log.error('A page could not be opened:', error)
    const retry = () => void router.push(to).catch(() => undefined)
    void loadAnew(router, retry, router.resolve(to).href)
  })
}

/** A part of a page that has a script of its own, to keep the page's first load small. */
export function separatePart<T extends Component>(loader: AsyncComponentLoader<T>): T {
  return defineAsyncComponent({
    loader,
    onError(error, retry) {
      log.error('A part of the page could not be loaded:', error)
      void loadAnew(loader, retry)
    },
  })
}

/** Loads the address once; where that can't help, the user keeps what he has and may retry. */
async function loadAnew(part: unknown, retry: () => void, page?: string): Promise<void> {
  const lastTime = Number(tabStorage.readText(LOADED_ANEW_KEY))
  const isAnswered = Date.now() - lastTime > ONCE_WITHIN_MS && (await answers(newestAddress))
  // Meanwhile the user may have gone elsewhere.
  if (page !== undefined && page !== newestAddress) return
  if (!isAnswered) {
    retries.set(part, retry)
    showError('This page could not be loaded. Please check your connection.', undefined, 0, {
      actionLabel: 'Retry',
      actionKey: NOTICE_KEY,
      onAction: retryAll,
    })
    return
  }
  tabStorage.writeText(LOADED_ANEW_KEY, String(Date.now()))
  // An address that differs in its fragment alone loads nothing by itself.
  if (new URL(newestAddress, window.location.href).href !== window.location.href) {
    window.history.pushState(null, '', newestAddress)
  }
  window.location.reload()
}

function retryAll(): void {
  const attempts = [...retries.values()]
  retries.clear()
  removeByActionKey(NOTICE_KEY)
  for (const retry of attempts) retry()
}

async function answers(address: string): Promise<boolean> {
  try {
    const signal = AbortSignal.timeout(LONGEST_ANSWER_WAIT_MS)
    const { ok } = await fetch(address, { method: 'HEAD', cache: 'no-store', signal })
    return ok
  } catch {
    return false
  }
}
