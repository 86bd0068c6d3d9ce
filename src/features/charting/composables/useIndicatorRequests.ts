/*
 * Passes the user's indicator changes to a manager built on the surrounding chart and turns each
 * false result into a message on that chart. It must be called inside a component under a provided
 * chart surface, or the lookup throws. The manager does not reject on a refused change, so the
 * boolean is the signal to check.
 */
import type { IndicatorConfig } from '@/core/types/chartLayout'
import type { MacdOptions } from '../constants/macdDefaults'
import { useChartSurface } from './useChartSurface'
import { useIndicatorManager } from './useIndicatorManager'

/** Changes the indicators of the chart around, and reports what was refused. */
export function useIndicatorRequests() {
  const { chart, mainSeries, reportError } = useChartSurface()
  const manager = useIndicatorManager(chart, mainSeries)

  async function handleIndicatorToggle(config: IndicatorConfig): Promise<void> {
    const isDone = await manager.toggleIndicator(config)
    if (!isDone) reportError(`Failed to toggle indicator: ${config.id}`)
  }

  /** The settings come alone, and may be only some of them. */
  async function handleIndicatorSettingsUpdate(change: {
    id: string
    settings: Partial<MacdOptions>
  }): Promise<void> {
    const config = manager.getIndicatorById(change.id)
    // Settings for an indicator that is no longer active are dropped without a message.
    if (!config) return
    // New values win and the others stay: a 1, b 2 changed by b 3 gives a 1, b 3.
    const settings = { ...config.settings, ...change.settings }
    const isDone = await manager.updateIndicator({ ...config, settings })
    if (!isDone) reportError(`Failed to update indicator settings: ${config.id}`)
  }

  async function handleRemoveIndicator(config: IndicatorConfig): Promise<void> {
    const isDone = await manager.removeIndicator(config)
    if (!isDone) reportError(`Failed to remove indicator: ${config.id}`)
  }

  async function handleClearAllIndicators(): Promise<void> {
    // One refusal is enough for the message; indicators already removed stay removed.
    const isDone = await manager.clearAllIndicators()
    if (!isDone) reportError('Failed to clear all indicators')
  }

  return {
    activeIndicatorConfigs: manager.activeIndicatorConfigs,
    handleIndicatorToggle,
    handleIndicatorSettingsUpdate,
    handleRemoveIndicator,
    handleClearAllIndicators,
  }
}
