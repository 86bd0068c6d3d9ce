import { clamp } from '@vueuse/core'
import { onScopeDispose, shallowRef, type Ref } from 'vue'
import type { StoredDrawing } from '@/core/types/chartLayout'
import { followPointer } from '../utils/followPointer'

/** A place in the window. */
export type PointerPlace = Pick<PointerEvent, 'clientX' | 'clientY'>

/**
 * The drawing that the pointer draws or moves at the moment. It changes with every move, in memory
 * only; whoever follows the pointer gets it at the end. One gesture at a time.
 */
export function useLiveDrawing(pane: Readonly<Ref<HTMLElement | null>>) {
  const liveDrawing = shallowRef<StoredDrawing | null>(null)
  let stopFollowing: (() => void) | null = null

  const isFollowing = () => stopFollowing !== null

  /** Neither a second finger nor another button begins anything. */
  function canBegin(press: PointerEvent): boolean {
    return !isFollowing() && press.isPrimary && press.button === 0
  }

  /** A gesture that the system cancels leaves nothing behind, and nor does one without a drawing. */
  function follow(
    press: PointerEvent,
    move: (place: PointerPlace) => void,
    finish: (drawing: StoredDrawing) => void,
  ): void {
    stopFollowing = followPointer(press, {
      move: (event) => move(withinPane(event)),
      release() {
        const drawing = liveDrawing.value
        drop()
        if (drawing) finish(drawing)
      },
      cancel: drop,
    })
  }

  /** Whatever is let go outside the pane stays at its edge, where the user finds it again. */
  function withinPane({ clientX, clientY }: PointerPlace): PointerPlace {
    const { left, right, top, bottom } = pane.value!.getBoundingClientRect()
    return { clientX: clamp(clientX, left, right), clientY: clamp(clientY, top, bottom) }
  }

  function drop(): void {
    stopFollowing?.()
    stopFollowing = null
    liveDrawing.value = null
  }

  onScopeDispose(drop)

  return { liveDrawing, isFollowing, canBegin, follow, drop }
}

export type LiveDrawing = ReturnType<typeof useLiveDrawing>
