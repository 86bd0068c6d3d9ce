import { useDraggable, useElementSize, useWindowSize } from '@vueuse/core'
import { computed, toValue, type CSSProperties, type MaybeRefOrGetter } from 'vue'

interface DraggablePanelOptions {
  /** Where it first stands, from the window's upper left corner. */
  initialValue: { x: number; y: number }
  handle: MaybeRefOrGetter<HTMLElement | null>
  disabled?: MaybeRefOrGetter<boolean>
}

/** How much of a panel stays within reach, whatever the user does. */
const REACH = 48

/**
 * A panel that floats over the page: gives its place, which also follows a shrinking window. While
 * it can't be moved, all of it is in sight.
 */
export function useDraggablePanel(
  panel: MaybeRefOrGetter<HTMLElement | null>,
  { initialValue, handle, disabled }: DraggablePanelOptions,
) {
  const { width, height } = useWindowSize()
  const { x, y, isDragging } = useDraggable(panel, {
    initialValue,
    handle,
    disabled,
    preventDefault: true,
  })
  const size = useElementSize(panel, undefined, { box: 'border-box' })
  const within = (value: number, room: number, extent: number) =>
    Math.max(0, Math.min(value, room - (toValue(disabled) ? extent : REACH)))
  const style = computed<CSSProperties>(() => ({
    position: 'fixed',
    left: `${within(x.value, width.value, size.width.value)}px`,
    top: `${within(y.value, height.value, size.height.value)}px`,
  }))
  return { style, isDragging }
}
