/*
 * Offers four ready bundles of metrics, precision and format, from a handful of figures to the
 * whole catalogue. A preset is a complete set of display settings plus a label. The last one takes
 * its keys from allMetricsConfig, so a metric added there joins it without a change here.
 */
import { allMetricsConfig } from '@/features/metrics/composables/settings/metricCatalogue'
import { DEFAULT_FORMAT, type DisplaySettings } from '@/features/metrics/utils/displaySettings'

interface Preset extends DisplaySettings {
  label: string
}

/**
 * Detailed spreads this list too, so a key added here shows up in both presets.
 */
const STANDARD = [
  'pnl_net',
  'win_rate',
  'profit_factor',
  'expectancy',
  'total_trades',
  'max_drawdown_pct',
]
const TWO_DECIMALS = { percent: 2, ratio: 2, currency: 2 }

/** Ready choices of what results show. */
export const DISPLAY_PRESETS: readonly Preset[] = [
  {
    label: 'Minimal',
    visibleMetrics: ['pnl_net', 'win_rate', 'max_drawdown_pct'],
    precision: TWO_DECIMALS,
    format: DEFAULT_FORMAT,
  },
  {
    label: 'Standard',
    visibleMetrics: STANDARD,
    precision: TWO_DECIMALS,
    format: DEFAULT_FORMAT,
  },
  {
    label: 'Detailed',
    visibleMetrics: [...STANDARD, 'sharpe_ratio', 'sqn', 'annual_return_pct'],
    precision: { percent: 4, ratio: 3, currency: 2 },
    format: DEFAULT_FORMAT,
  },
  {
    label: 'Professional',
    visibleMetrics: allMetricsConfig.map(({ key }) => key),
    precision: { percent: 6, ratio: 4, currency: 2 },
    format: { returnAsPercent: false, drawdownAsPercent: false, showCurrencySymbol: true },
  },
]
