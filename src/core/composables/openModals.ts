import { computed, nextTick, shallowRef } from 'vue'

const modals = shallowRef<readonly HTMLDialogElement[]>([])

/** Everything outside it lies behind it and takes no clicks. */
export const topModal = computed(() => modals.value.at(-1))

/** Shows the dialog above all others. Call what it returns once the dialog is closed. */
export function openModal(dialog: HTMLDialogElement): () => void {
  const opener = document.activeElement
  if (!dialog.open) dialog.showModal()
  modals.value = [...modals.value, dialog]
  return () => {
    modals.value = modals.value.filter((open) => open !== dialog)
    void nextTick(() => returnFocus(opener))
  }
}

/** Browsers do this only for dialogs that they close themselves. */
function returnFocus(opener: Element | null): void {
  const isLost = document.activeElement === document.body
  if (isLost && opener instanceof HTMLElement) opener.focus({ preventScroll: true })
}
