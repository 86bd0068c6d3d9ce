let isPressed = false

addEventListener('pointerdown', () => (isPressed = true), { capture: true, passive: true })
addEventListener('pointerup', () => (isPressed = false), { capture: true, passive: true })
addEventListener('pointercancel', () => (isPressed = false), { capture: true, passive: true })

/**
 * Runs an action that may move the page, but not between a press and its release: the click would
 * miss the button that it was meant for.
 */
export function afterPress(action: () => void): void {
  if (!isPressed) return action()
  addEventListener('pointerup', () => setTimeout(action), { once: true })
}
