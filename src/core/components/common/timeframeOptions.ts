/**
 * Describes the choices a timeframe selector can offer and gives a default list, from one minute
 * up to a month.
 */
export interface TimeframeOption {
  /** Reported as it stands; not every code here is one of the gateway's. */
  value: string
  label: string
  shortLabel?: string
}

/**
 * Compare values whole: `M` is a month, while `M1` to `M30` are minutes.
 */
export const defaultTimeframes: readonly TimeframeOption[] = [
  { value: 'M1', label: '1 Minute', shortLabel: '1M' },
  { value: 'M5', label: '5 Minutes', shortLabel: '5M' },
  { value: 'M15', label: '15 Minutes', shortLabel: '15M' },
  { value: 'M30', label: '30 Minutes', shortLabel: '30M' },
  { value: 'H1', label: '1 Hour', shortLabel: '1H' },
  { value: 'H4', label: '4 Hours', shortLabel: '4H' },
  { value: 'D', label: 'Daily', shortLabel: 'D' },
  { value: 'W', label: 'Weekly', shortLabel: 'W' },
  { value: 'M', label: 'Monthly', shortLabel: 'M' },
]
