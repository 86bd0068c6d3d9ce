/*
 * Checks that a confirmed action runs only if the account from the time of the question is still
 * selected when the answer comes. Otherwise nothing is done and the refusal is told as a notice.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { useConfirm } from '@/core/composables/useConfirm'
import { useNotification } from '@/core/composables/useNotification'
import { useBrokerageStore } from '../stores/brokerageStore'
import { useTradeNotices } from './useTradeNotices'

test.each([
  ['oanda_1', 1, []],
  ['oanda_2', 0, ['Closing failed: Another account was connected meanwhile.']],
])(
  'what was agreed for oanda_1 while %s is connected happens %i times',
  async (id, times, told) => {
    setActivePinia(createPinia())
    const brokerage = useBrokerageStore()
    // The scope gives the composable an owner, as there is no component here.
    const notices = effectScope().run(useTradeNotices)!
    const act = vi.fn(() => Promise.resolve())
    brokerage.selectedAccountId = 'oanda_1'
    const question = { text: 'Close?', action: 'Close' }
    // Not awaited yet, because it waits for the answer given below.
    const closing = notices.askAndReport(question, act, { failure: 'Closing failed' })
    // The switch has to fall between question and answer to test the comparison.
    brokerage.selectedAccountId = id
    useConfirm().answer(true)
    await closing
    expect(act).toHaveBeenCalledTimes(times)
    expect(useNotification().notifications.value.map(({ message }) => message)).toEqual(told)
  },
)
