import { shallowReactive } from 'vue'
import {
  createSingleAction,
  type ActionOutcome,
  type SingleAction,
  type SingleActionOptions,
} from './singleAction'

export interface KeyedActions<A extends [key: string, ...rest: unknown[]], T> {
  isBusy: (key: string) => boolean
  run: (...args: A) => Promise<ActionOutcome<T>>
  reset: () => void
}

/**
 * A single action for each key, the first argument: two positions can be closed at once, and none
 * of them twice.
 */
export function createKeyedActions<A extends [key: string, ...rest: unknown[]], T>(
  options: SingleActionOptions<A, T>,
): KeyedActions<A, T> {
  const running = shallowReactive(new Map<string, SingleAction<A, T>>())

  return {
    isBusy: (key) => running.has(key),
    async run(...args) {
      const [key] = args
      if (running.has(key)) return { kind: 'busy' }
      const action = createSingleAction(options)
      running.set(key, action)
      try {
        return await action.run(...args)
      } finally {
        if (running.get(key) === action) running.delete(key)
      }
    },
    reset: () => running.clear(),
  }
}
