import { onScopeDispose, shallowRef } from 'vue'
import type { StoredDrawing } from '@/core/types/chartLayout'
import { followPointer } from '../utils/followPointer'

/**
 * The drawing that the pointer draws or moves at the moment. It changes with every move, in memory
 * only; whoever follows the pointer gets it at the end. One gesture at a time.
 */
export function useLiveDrawing() {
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
    move: (event: PointerEvent) => void,
    finish: (drawing: StoredDrawing) => void,
  ): void {
    stopFollowing = followPointer(press, {
      move,
      release() {
        const drawing = liveDrawing.value
        drop()
        if (drawing) finish(drawing)
      },
      cancel: drop,
    })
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
