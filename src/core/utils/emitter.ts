import { useEventBus } from '@vueuse/core'

/** What is told on the bus, by name. */
export interface AppEvents {
  /** Up, down, or 0 for the first price. */
  'price-direction-update': 1 | -1 | 0
  'strategy-details-updated': unknown
  'strategy-saved-updated': unknown
  'strategy-deleted-updated': unknown
}

type Handler<Name extends keyof AppEvents> = (payload: AppEvents[Name]) => void

const busOf = <Name extends keyof AppEvents>(name: Name) => useEventBus<AppEvents[Name]>(name)

/** For news that their publisher tells without knowing who listens. */
export const emitter = {
  emit<Name extends keyof AppEvents>(name: Name, payload: AppEvents[Name]): void {
    busOf(name).emit(payload)
  },
  /** Until the component or scope around it ends, or `off`. */
  on<Name extends keyof AppEvents>(name: Name, handler: Handler<Name>): void {
    busOf(name).on(handler)
  },
  off<Name extends keyof AppEvents>(name: Name, handler: Handler<Name>): void {
    busOf(name).off(handler)
  },
}
