import { computed, inject, provide, shallowRef, useId, type InjectionKey, type Ref } from 'vue'

const openPanelKey: InjectionKey<Ref<string | null>> = Symbol('open panel')

/** Of the panels inside, one at a time is open. */
export function provideToolPanels(): void {
  provide(openPanelKey, shallowRef(null))
}

/** One panel of a toolbar: opening it closes the one that was open. */
export function useToolPanel() {
  const id = useId()
  const openPanel = inject(openPanelKey, () => shallowRef(null), true)
  const isOpen = computed(() => openPanel.value === id)

  function close(): void {
    if (isOpen.value) openPanel.value = null
  }

  function toggle(): void {
    openPanel.value = isOpen.value ? null : id
  }

  return { isOpen, toggle, close }
}
