import { toNumber } from '@/core/utils/numbers'
import { isRecord } from '@/core/utils/records'
import { savedStorage } from '@/core/utils/storage'

/** How the user wants results written, and which metrics of them. */
export interface DisplaySettings {
  precision: { percent: number; ratio: number; currency: number }
  format: { returnAsPercent: boolean; drawdownAsPercent: boolean; showCurrencySymbol: boolean }
  /** Keys of metrics, in the order of showing. */
  visibleMetrics: string[]
}

export const MAX_DECIMALS = 6
const STORAGE_KEY = 'strategy_display_settings'

export const DEFAULT_PRECISION: DisplaySettings['precision'] = { percent: 4, ratio: 2, currency: 2 }
export const DEFAULT_FORMAT: DisplaySettings['format'] = {
  returnAsPercent: true,
  drawdownAsPercent: true,
  showCurrencySymbol: true,
}

/** What is stored, laid over the reader's own defaults; `visibleMetrics` are each reader's choice. */
export function readDisplaySettings(visibleMetrics: readonly string[]): DisplaySettings {
  const stored = savedStorage.read(STORAGE_KEY, isRecord) ?? {}
  const { precision, format, visibleMetrics: keys } = stored
  return {
    precision: usablePrecision(isRecord(precision) ? precision : {}),
    format: {
      ...DEFAULT_FORMAT,
      ...Object.fromEntries(
        Object.entries(isRecord(format) ? format : {}).filter(
          ([name, flag]) => name in DEFAULT_FORMAT && typeof flag === 'boolean',
        ),
      ),
    },
    visibleMetrics: Array.isArray(keys)
      ? keys.filter((key) => typeof key === 'string')
      : [...visibleMetrics],
  }
}

/** Numbers that can be written with; an emptied or foreign one gives way to the default. */
export function usablePrecision(
  precision: Partial<Record<keyof DisplaySettings['precision'], unknown>>,
): DisplaySettings['precision'] {
  const decimals = (name: keyof DisplaySettings['precision']) => {
    const wanted = toNumber(precision[name]) ?? DEFAULT_PRECISION[name]
    return Math.min(MAX_DECIMALS, Math.max(0, Math.round(wanted)))
  }
  return {
    percent: decimals('percent'),
    ratio: decimals('ratio'),
    currency: decimals('currency'),
  }
}

export function saveDisplaySettings({ precision, format, visibleMetrics }: DisplaySettings): void {
  savedStorage.write(STORAGE_KEY, { precision, format, visibleMetrics })
}
