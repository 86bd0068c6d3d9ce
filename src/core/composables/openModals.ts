import { computed, shallowRef } from 'vue'

const modals = shallowRef<readonly HTMLDialogElement[]>([])

/** Everything outside it lies behind it and takes no clicks. */
export const topModal = computed(() => modals.value.at(-1))

/** Shows the dialog above all others. Call what it returns once the dialog is closed. */
export function openModal(dialog: HTMLDialogElement): () => void {
  if (!dialog.open) dialog.showModal()
  modals.value = [...modals.value, dialog]
  return () => {
    modals.value = modals.value.filter((open) => open !== dialog)
  }
}
