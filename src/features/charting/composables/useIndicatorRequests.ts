import type { IndicatorConfig } from '@/core/types/chartLayout'
import type { useIndicatorManager } from './useIndicatorManager'

/** Does what the toolbar asks for, and reports what the manager refused. */
export function useIndicatorRequests(
  manager: ReturnType<typeof useIndicatorManager>,
  reportError: (message: string) => void,
) {
  async function handleIndicatorToggle(config: IndicatorConfig): Promise<void> {
    const isDone = await manager.toggleIndicator(config)
    if (!isDone) reportError(`Failed to toggle indicator: ${config.id}`)
  }

  /** The settings come alone, and may be only some of them. */
  async function handleIndicatorSettingsUpdate(change: {
    id: string
    settings: Record<string, unknown>
  }): Promise<void> {
    const config = manager.getIndicatorById(change.id)
    if (!config) return
    const settings = { ...config.settings, ...change.settings }
    const isDone = await manager.updateIndicator({ ...config, settings })
    if (!isDone) reportError(`Failed to update indicator settings: ${config.id}`)
  }

  async function handleRemoveIndicator(config: IndicatorConfig): Promise<void> {
    const isDone = await manager.removeIndicator(config)
    if (!isDone) reportError(`Failed to remove indicator: ${config.id}`)
  }

  async function handleClearAllIndicators(): Promise<void> {
    const isDone = await manager.clearAllIndicators()
    if (!isDone) reportError('Failed to clear all indicators')
  }

  return {
    handleIndicatorToggle,
    handleIndicatorSettingsUpdate,
    handleRemoveIndicator,
    handleClearAllIndicators,
  }
}
