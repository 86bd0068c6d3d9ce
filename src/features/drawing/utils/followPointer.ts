export interface PointerFollower {
  /** Also with the place of the release, before it. */
  move: (event: PointerEvent) => void
  release: () => void
  /** The system has taken the pointer away, for a gesture of its own for example. */
  cancel: () => void
}

/** Follows the pointer of a press across the whole page until it is released. Returns the way to stop. */
export function followPointer(
  press: PointerEvent,
  { move, release, cancel }: PointerFollower,
): () => void {
  const controller = new AbortController()
  const stop = () => controller.abort()
  const listen = (
    type: 'pointermove' | 'pointerup' | 'pointercancel',
    react: (event: PointerEvent) => void,
  ) => {
    const reactToSame = (event: PointerEvent) => {
      if (event.pointerId === press.pointerId) react(event)
    }
    window.addEventListener(type, reactToSame, { signal: controller.signal })
  }
  listen('pointermove', move)
  listen('pointerup', (event) => {
    stop()
    move(event)
    release()
  })
  listen('pointercancel', () => {
    stop()
    cancel()
  })
  return stop
}
