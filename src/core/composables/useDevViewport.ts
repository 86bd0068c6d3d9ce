/*
 * Holds one viewport mode for the whole page. It starts from the address, then the saved mode,
 * then desktop; each later change is written back to both by a watcher, and the frame's size and
 * address are derived from it. The framed page is marked with `devFrame` in its query, which keeps
 * it on desktop without chrome, so it doesn't frame itself again.
 */
import { computed, shallowRef, watch } from 'vue'
import { savedStorage } from '@/core/utils/storage'

export type DevViewportMode = 'desktop' | 'tablet' | 'app'

const MODE_KEY = 'corvane.devViewport'

/**
 * Null stands for no frame, which leaves width and height undefined.
 */
const frameSizes = {
  desktop: null,
  tablet: { width: 768, height: 1024 },
  app: { width: 390, height: 844 },
}

/**
 * Own keys only, or a name such as `toString` would pass as a mode.
 */
const isMode = (text: string | null): text is DevViewportMode =>
  text !== null && Object.hasOwn(frameSizes, text)
const pageQuery = () => new URLSearchParams(window.location.search)
const isFramed = () => pageQuery().has('devFrame')

function firstMode(): DevViewportMode {
  const view = pageQuery().get('view')
  if (view === 'mobile') return 'app'
  if (isMode(view)) return view
  const savedMode = savedStorage.readText(MODE_KEY)
  return isMode(savedMode) ? savedMode : 'desktop'
}

/** The page's own address with another query, as path, query and fragment. */
function addressWith(change: (query: URLSearchParams) => void): string {
  const url = new URL(window.location.href)
  change(url.searchParams)
  return url.pathname + url.search + url.hash
}

function createDevViewport() {
  const isOffered = import.meta.env.DEV && import.meta.env.MODE !== 'test'
  const enabled = shallowRef(isOffered && !isFramed())
  // Where the viewport is off, neither address nor storage is asked.
  const mode = shallowRef<DevViewportMode>(enabled.value ? firstMode() : 'desktop')
  const isDesktop = computed(() => mode.value === 'desktop')

  // Runs only on a change and before the next render, so the address follows a tick after
  // `setMode`.
  watch(mode, (newMode) => {
    savedStorage.writeText(MODE_KEY, newMode)
    const address = addressWith((query) =>
      newMode === 'desktop' ? query.delete('view') : query.set('view', newMode),
    )
    // The entry's state belongs to the router.
    window.history.replaceState(window.history.state, '', address)
  })

  return {
    enabled,
    showChrome: computed(() => enabled.value),
    mode,
    isDesktop,
    isTablet: computed(() => mode.value === 'tablet'),
    isApp: computed(() => mode.value === 'app'),
    frameWidth: computed(() => frameSizes[mode.value]?.width),
    frameHeight: computed(() => frameSizes[mode.value]?.height),
    /** Worked out when the frame opens: following each route would reload the framed page. */
    iframeSrc: computed(() =>
      isDesktop.value
        ? ''
        : addressWith((query) => {
            // `/chart?pair=EUR&view=tablet#top` becomes `/chart?pair=EUR&devFrame=1#top`.
            query.delete('view')
            query.delete('devPreview')
            query.set('devFrame', '1')
          }),
    ),
    setMode: (newMode: DevViewportMode) => {
      mode.value = newMode
    },
    enable: () => {
      enabled.value = true
      savedStorage.writeText('corvane.devPreview', '1')
    },
  }
}

let viewport: ReturnType<typeof createDevViewport> | undefined

/** Lets a developer see the live application as a desktop, a tablet or a phone would show it. */
export function useDevViewport() {
  // Created on first use and then shared, so a mode set by one caller is seen by the others.
  viewport ??= createDevViewport()
  return { ...viewport, isInsideDevFrame: isFramed() }
}
