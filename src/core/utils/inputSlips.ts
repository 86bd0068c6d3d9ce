/**
 * Browsers press a button again and again while Enter is held down, and count a focused number up
 * or down when the page is scrolled over it. Where money moves, either is an order that nobody meant.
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
}
