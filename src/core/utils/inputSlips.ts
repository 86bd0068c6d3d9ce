import { withDecimalPoint } from './numbers'

const DOUBLE_TAP_MS = 500
const FINGER_WIDTH = 48
const PRESSABLE = 'button, a, input, select, label, summary, [role]'

const isNumberField = (target: EventTarget | null): target is HTMLInputElement =>
  target instanceof HTMLInputElement && target.type === 'number'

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
      if (isNumberField(target)) target.blur()
    },
    { passive: true },
  )
  endClicksWithTheirTarget()
  if ((1.5).toLocaleString().includes('.')) readCommas()
}

/**
 * Where numbers have a decimal point, browsers leave a comma out of a number field: 0,5 becomes 5.
 * Here it is the point, or parts the thousands once three digits were typed after it.
 */
function readCommas(): void {
  let fieldWithComma: EventTarget | null = null
  document.addEventListener('beforeinput', (event) => {
    const { data, target } = event
    if (!data || !isNumberField(target)) return
    if (data.includes(',')) {
      event.preventDefault()
      document.execCommand('insertText', false, withDecimalPoint(data))
    }
    if (/[.,]/.test(data)) fieldWithComma = data === ',' ? target : null
  })
  document.addEventListener(
    'input',
    ({ target }) => {
      if (target !== fieldWithComma || !isNumberField(target)) return
      if (/^[1-9]\d*\.\d{3}$/.test(target.value)) target.value = target.value.replace('.', '')
    },
    { capture: true },
  )
}

/** Once what was clicked has gone, a closed dialog for one, the rest of the clicks does nothing. */
function endClicksWithTheirTarget(): void {
  let first: { element: Element; time: number; x: number; y: number } | undefined

  /** Taps aren't counted. */
  function isSecondTap(event: MouseEvent): boolean {
    if (!first || !(event instanceof PointerEvent) || event.pointerType !== 'touch') return false
    const distance = Math.hypot(event.clientX - first.x, event.clientY - first.y)
    return event.timeStamp - first.time < DOUBLE_TAP_MS && distance < FINGER_WIDTH
  }

  function pass(event: MouseEvent): void {
    const { type, detail: clicks, timeStamp: time, target, clientX: x, clientY: y } = event
    const goesOn = clicks > 1 || isSecondTap(event)
    if (goesOn && first?.element.getClientRects().length === 0) {
      event.preventDefault()
      event.stopImmediatePropagation()
    } else if (type === 'click' && !goesOn && target instanceof Element) {
      first = { element: target.closest(PRESSABLE) ?? target, time, x, y }
    }
  }

  for (const type of ['mousedown', 'click', 'dblclick'] as const) {
    document.addEventListener(type, pass, { capture: true })
  }
}
