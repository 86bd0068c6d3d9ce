import { onBeforeUnmount, onMounted } from 'vue'

type BackPressHandler = () => boolean

const handlers: BackPressHandler[] = []

/**
 * Lets a component answer the phone's back button before the page does, for example to close a
 * dialog. The handler says whether it made use of the press; the newest component is asked first.
 */
export function useBackPress(handler: BackPressHandler): void {
  onMounted(() => handlers.push(handler))
  onBeforeUnmount(() => handlers.splice(handlers.indexOf(handler), 1))
}

export function offerBackPress(): boolean {
  return handlers.findLast((handler) => handler()) !== undefined
}
