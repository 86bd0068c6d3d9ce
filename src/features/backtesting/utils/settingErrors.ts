/*
 * Checks the settings of a run and gives a message for each field that is wrong; an empty object
 * means that all checks passed.
 */
import type { ChartRunSettings } from './chartBacktestRun'

export type SettingErrors = Partial<Record<keyof ChartRunSettings, string>>

const AMOUNTS = ['initialBalance', 'riskPerTrade', 'maxPositions'] as const

/** Engines refuse such settings, or take others in their place without a word. */
export function settingErrors(settings: ChartRunSettings, now = new Date()): SettingErrors {
  // Dates in YYYY-MM-DD sort as text just as they do in time, so they are compared without
  // parsing.
  const { startDate, endDate } = settings
  const errors: SettingErrors = {}
  if (!startDate) errors.startDate = 'Choose a date'
  else if (startDate > now.toISOString().slice(0, 10)) errors.startDate = 'Lies in the future'
  if (!endDate) errors.endDate = 'Choose a date'
  else if (endDate < startDate) errors.endDate = 'Lies before the start'
  for (const name of AMOUNTS) {
    // Null counts as 0, and the negated comparison also catches NaN.
    if (!((settings[name] ?? 0) > 0)) errors[name] = 'Enter a number above 0'
  }
  return errors
}
