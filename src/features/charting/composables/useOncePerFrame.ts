import { onScopeDispose, shallowRef, watch } from 'vue'

/** Follows what can change many times between two frames, of which only the last one is seen. */
export function useOncePerFrame<T>(source: () => T) {
  const shown = shallowRef(source())
  let frame: number | undefined

  watch(source, () => {
    frame ??= requestAnimationFrame(() => {
      frame = undefined
      shown.value = source()
    })
  })
  onScopeDispose(() => {
    if (frame !== undefined) cancelAnimationFrame(frame)
  })

  return shown
}
