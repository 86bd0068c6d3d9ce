import { createSharedComposable, useNow } from '@vueuse/core'

/** One slow clock for all ages on screen. */
export const useClock = createSharedComposable(() => useNow({ interval: 10_000 }))
