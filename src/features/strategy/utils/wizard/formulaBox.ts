import { nextTick } from 'vue'

/** What formula boxes are known by, so that tags find the one that is written in. */
export const FORMULA_BOX_CLASS = 'logic-input'

export async function focusFormula(position: number): Promise<void> {
  await nextTick()
  document.querySelector<HTMLElement>(`[data-field="condition-${position}"]`)?.focus()
}

/** Whether a formula box had the focus and took the text in at its caret. */
export function insertIntoFocusedFormula(text: string): boolean {
  const box = document.activeElement
  if (!(box instanceof HTMLTextAreaElement) || !box.classList.contains(FORMULA_BOX_CLASS)) {
    return false
  }
  const { value, selectionStart: start, selectionEnd: end } = box
  const gapBefore = /[^\s(]$/.test(value.slice(0, start)) ? ' ' : ''
  const gapAfter = /^[^\s),]/.test(value.slice(end)) ? ' ' : ''
  const inserted = gapBefore + text + gapAfter
  // The only way in that the browser can undo; it tells the field about the change as well.
  if (!document.execCommand?.('insertText', false, inserted)) {
    box.setRangeText(inserted, start, end, 'end')
    box.dispatchEvent(new Event('input', { bubbles: true }))
  }
  return true
}
