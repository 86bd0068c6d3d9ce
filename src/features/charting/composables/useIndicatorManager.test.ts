/*
 * Runs the manager against a real Pinia store, with a single ref serving as both chart and main
 * series. Every test starts with empty local storage, a new Pinia and a chart in place.
 */
import { createPinia, setActivePinia } from 'pinia'
import { effectScope, shallowRef } from 'vue'
import { beforeEach, expect, it, vi } from 'vitest'
import type { IndicatorConfig } from '@/core/types/chartLayout'
import { useMarketStore } from '@/features/market-data/stores/marketStore'
import { useIndicatorManager } from './useIndicatorManager'

const rsi: IndicatorConfig = { id: 'rsi_14', name: 'RSI', params: [14] }
const sma: IndicatorConfig = { id: 'sma_20', name: 'SMA (20)', params: [20] }

const chart = shallowRef<object | null>(null)

function createManager(enableValidation?: boolean) {
  // The scope owns the manager's watcher and computed values, as no component is around.
  const manager = effectScope().run(() => useIndicatorManager(chart, chart, { enableValidation }))!
  const ids = () => manager.getActiveIndicatorIds.value
  return { ...manager, ids }
}

beforeEach(() => {
  for (const method of ['info', 'warn', 'error'] as const) {
    vi.spyOn(console, method).mockImplementation(() => {})
  }
  localStorage.clear()
  setActivePinia(createPinia())
  chart.value = {}
})

it('adds an indicator once, and removes or replaces it', async () => {
  const { addIndicator, addMultipleIndicators, updateIndicator, removeIndicator, ids } =
    createManager()
  // The first call has already stored the indicator when the second is checked, hence one success
  // and one refusal.
  expect(await addMultipleIndicators([rsi, rsi])).toEqual([true, false])
  expect(await addIndicator({ id: 'nameless' })).toBe(false)
  expect(await addIndicator(sma)).toBe(true)

  const update = updateIndicator({ ...rsi, settings: { color: '#ff0000' } })
  // A switch of the pair right after the call must not find the list halfway.
  expect(ids()).toEqual(['sma_20', 'rsi_14'])
  expect(await update).toBe(true)
  expect(useMarketStore().indicators[1]!.settings).toEqual({ color: '#ff0000' })

  // Removing what is not in the list counts as done.
  expect(await removeIndicator({ id: 'ema_9' })).toBe(true)
  expect(await removeIndicator(sma)).toBe(true)
  expect(ids()).toEqual(['rsi_14'])
})

it('keeps a record of what was asked for', async () => {
  const manager = createManager()
  await manager.toggleIndicator(rsi)
  await manager.toggleIndicator(rsi)
  const record = manager.getOperationHistory().map(({ type, status }) => `${type} ${status}`)
  // A toggle is entered before the change it starts, so it stands first although it ends last.
  expect(record).toEqual(['toggle success', 'add success', 'toggle success', 'remove success'])
  expect(manager.getOperationHistory(2).map(({ type }) => type)).toEqual(['toggle', 'remove'])
  expect(manager.isProcessing.value).toBe(false)

  manager.clearOperationHistory()
  // The two toggles left the list empty, so clearing it succeeds without a single new entry.
  expect(await manager.clearAllIndicators()).toBe(true)
  expect(manager.operations.value).toEqual([])
})

it('waits for a chart', async () => {
  chart.value = null
  const { addIndicator, getFailedOperations, isInitialized, ids } = createManager()
  // A refusal does not reject: the promise gives false and the record holds the error.
  expect(await addIndicator(rsi)).toBe(false)
  expect(getFailedOperations()[0]!.error).toEqual(
    new Error('Chart not ready for indicator operations'),
  )
  expect(ids()).toEqual([])
  expect(isInitialized.value).toBe(false)
  // Without validation the same missing chart is no obstacle.
  expect(await createManager(false).addIndicator(rsi)).toBe(true)
})
