/*
 * Drives the shared notice queue through its public functions and checks what remains in the list.
 * The tests work on one module-wide queue, so `afterEach` has to empty it before the next one
 * starts. Fake timers let them step over a notice's lifetime without waiting.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { notify, OPTIMIZER_JOB_NOTICE_KEY, useNotification } from './useNotification'

describe('notices', () => {
  const queue = useNotification()
  const shown = () => queue.notifications.value.map(({ message }) => message)

  beforeEach(() => vi.useFakeTimers())
  afterEach(() => {
    queue.clearAllNotifications()
    vi.useRealTimers()
  })

  it('go by themselves unless they are sticky', () => {
    queue.showInfo('brief')
    queue.showError('stays', undefined, 0)
    vi.advanceTimersByTime(5000)
    // 'brief' has the default duration of 5000 ms and goes exactly here; a duration of 0 set no
    // timer.
    expect(shown()).toEqual(['stays'])
    expect(queue.notifications.value[0]).toMatchObject({ title: 'Error', sticky: true })
  })

  it('replace an earlier one of the same key, with its action', () => {
    const first = vi.fn()
    const second = vi.fn()
    queue.showInfo('first', '', 1000, { actionKey: 'job', onAction: first })
    queue.showWarning('between')
    queue.showInfo('second', '', 3000, { actionKey: 'job', onAction: second })
    // The timer of 'first' fires now but looks for the id of a notice already replaced, so
    // 'second' stays although it has the same key.
    vi.advanceTimersByTime(1000)
    expect(shown()).toEqual(['between', 'second'])
    queue.runAction(queue.notifications.value[1]!)
    expect(first).not.toHaveBeenCalled()
    expect(second).toHaveBeenCalledOnce()
  })

  it('can be named by a record', () => {
    notify({ title: 'Settings', text: 'Not saved', type: 'warn' })
    const [notice] = queue.notifications.value
    expect(notice).toMatchObject({ type: 'warning', title: 'Settings', message: 'Not saved' })
  })

  it('leave the optimisation job to its banner', () => {
    expect(queue.showInfo('job', '', 0, { actionKey: OPTIMIZER_JOB_NOTICE_KEY })).toBe('')
    expect(shown()).toEqual([])
  })
})
