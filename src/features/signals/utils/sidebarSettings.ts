/*
 * Keeps the sidebar's settings in storage under one key. Reading starts from the defaults and
 * takes over each saved value only if it passes its own check, so one bad value does not cost the
 * others.
 */
import { isRecord } from '@/core/utils/records'
import { savedStorage } from '@/core/utils/storage'

export interface SignalsSidebarSettings {
  /** Seconds. */
  refreshInterval: number
  maxSignals: number
  showTimestamp: boolean
  showConfidence: boolean
  enableNotifications: boolean
}

export const REFRESH_INTERVALS = [
  { value: 15, label: '15 seconds' },
  { value: 30, label: '30 seconds' },
  { value: 60, label: '1 minute' },
  { value: 120, label: '2 minutes' },
]
/**
 * Saved limits are checked against this list too: without an entry for 50, a saved 50 would read
 * as the default 25.
 */
export const SIGNAL_LIMITS = [10, 25, 50, 100]

const KEY = 'signalsSidebarSettings'
const defaults: SignalsSidebarSettings = {
  refreshInterval: 30,
  maxSignals: 25,
  showTimestamp: true,
  showConfidence: true,
  enableNotifications: false,
}

/** What is not on offer counts as not saved: a period of 0 would ask without a pause. */
export function readSidebarSettings(): SignalsSidebarSettings {
  const saved = savedStorage.read(KEY, isRecord) ?? {}
  // A copy, since the assignments below would otherwise change the shared defaults.
  const settings = { ...defaults }
  if (REFRESH_INTERVALS.some(({ value }) => value === saved.refreshInterval)) {
    settings.refreshInterval = saved.refreshInterval as number
  }
  if (SIGNAL_LIMITS.includes(saved.maxSignals as number)) {
    settings.maxSignals = saved.maxSignals as number
  }
  // Only real booleans count; a text such as 'no' leaves the default.
  for (const name of ['showTimestamp', 'showConfidence', 'enableNotifications'] as const) {
    if (typeof saved[name] === 'boolean') settings[name] = saved[name]
  }
  return settings
}

export function saveSidebarSettings(settings: SignalsSidebarSettings): void {
  savedStorage.write(KEY, settings)
}
