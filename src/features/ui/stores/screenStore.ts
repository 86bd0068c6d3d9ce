/*
 * Shares the window's size and whether it is narrow enough to count as mobile. The first values
 * are measured when the store is set up; later ones need initializeResizeListener. From then on,
 * resize events are gathered into one animation frame, which measures the window and passes the
 * result to updateScreenSize. The refs change at once, while the log line waits until the size has
 * settled.
 */
import { useDebounceFn } from '@vueuse/core'
import { defineStore } from 'pinia'
import { shallowRef } from 'vue'
import { createLogger } from '@/core/utils/logger'

const NARROW_WIDTH = 768

interface ScreenSize {
  width: number
  height: number
  isMobile: boolean
}

const log = createLogger('ScreenStore')

function measure(): ScreenSize {
  const { innerWidth: width, innerHeight: height } = window
  // The limit itself is not mobile: 767 is, 768 is not.
  return { width, height, isMobile: width < NARROW_WIDTH }
}

export const useScreenStore = defineStore('screen', () => {
  const initial = measure()
  const width = shallowRef(initial.width)
  const height = shallowRef(initial.height)
  const isMobile = shallowRef(initial.isMobile)
  // The frame that is still pending; while it is set, further resize events ask for no other.
  let frame: number | undefined

  // A dragged window edge would otherwise fill the log and push every other line out of it.
  const logSize = useDebounceFn(() => {
    log.info(`Screen updated to: ${width.value}x${height.value}, isMobile: ${isMobile.value}`)
  }, 250)

  function updateScreenSize(size: ScreenSize): void {
    width.value = size.width
    height.value = size.height
    isMobile.value = size.isMobile
    void logSize()
  }

  /** Read once per frame: each change can rebuild the whole layout. */
  function handleResize(): void {
    frame ??= requestAnimationFrame(() => {
      // Freed so that the next resize can request a frame again.
      frame = undefined
      updateScreenSize(measure())
    })
  }

  function initializeResizeListener(): void {
    window.addEventListener('resize', handleResize)
    log.info('Initialized window resize listener.')
  }

  function cleanupResizeListener(): void {
    window.removeEventListener('resize', handleResize)
    if (frame !== undefined) cancelAnimationFrame(frame)
    // A leftover id would keep handleResize from requesting frames once the listener is
    // initialised again.
    frame = undefined
    log.info('Cleaned up window resize listener.')
  }

  return {
    width,
    height,
    isMobile,
    updateScreenSize,
    handleResize,
    initializeResizeListener,
    cleanupResizeListener,
  }
})
