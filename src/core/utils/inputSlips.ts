const DOUBLE_TAP_MS = 500
const PRESSABLE = 'button, a, input, select, label, summary, [role]'

/**
 * Browsers press a button again and again while Enter is held down, and count a focused number up
 * or down when the page is scrolled over it. The second click of a double click lands on whatever
 * the first one has uncovered. Where money moves, each is an order that nobody meant.
 */
export function preventInputSlips(): void {
  document.addEventListener('keydown', (event) => {
    const { key, repeat, target } = event
    const isWriting =
      target instanceof HTMLTextAreaElement ||
      (target instanceof HTMLElement && target.isContentEditable)
    if (key === 'Enter' && repeat && !isWriting) event.preventDefault()
  })
  document.addEventListener(
    'wheel',
    ({ target }) => {
      if (target instanceof HTMLInputElement && target.type === 'number') target.blur()
    },
    { passive: true },
  )
  endClicksWithTheirTarget()
}

/** Once what was clicked has gone, a closed dialog for one, the rest of the clicks does nothing. */
function endClicksWithTheirTarget(): void {
  let first: { element: Element; time: number } | undefined

  function pass(event: MouseEvent): void {
    const { type, detail: clicks, timeStamp: time, target } = event
    const isTap = event instanceof PointerEvent && event.pointerType === 'touch'
    const goesOn = clicks > 1 || (isTap && first && time - first.time < DOUBLE_TAP_MS)
    if (goesOn && first?.element.getClientRects().length === 0) {
      event.preventDefault()
      event.stopImmediatePropagation()
    } else if (type === 'click' && !goesOn && target instanceof Element) {
      first = { element: target.closest(PRESSABLE) ?? target, time }
    }
  }

  for (const type of ['mousedown', 'click', 'dblclick'] as const) {
    document.addEventListener(type, pass, { capture: true })
  }
}
