/** The timeframes that the gateway serves. */
export const TIMEFRAME_CODES = ['M1', 'M5', 'M15', 'M30', 'H1', 'H4', 'D1'] as const

export type TimeframeCode = (typeof TIMEFRAME_CODES)[number]

const minutes: Record<TimeframeCode, number> = {
  M1: 1,
  M5: 5,
  M15: 15,
  M30: 30,
  H1: 60,
  H4: 240,
  D1: 1440,
}

const aliases: Record<string, TimeframeCode> = {
  '5M': 'M5',
  '15M': 'M15',
  '30M': 'M30',
  '1H': 'H1',
  '4H': 'H4',
  '1D': 'D1',
  D: 'D1',
}

export function isTimeframeCode(text: unknown): text is TimeframeCode {
  return TIMEFRAME_CODES.includes(text as TimeframeCode)
}

/** The gateway's code for any spelling of a timeframe; `H1` for what it doesn't serve. */
export function normalizeTimeframe(timeframe: string | null | undefined): TimeframeCode {
  const code = (timeframe ?? '').toUpperCase().replace(/\s/g, '')
  return isTimeframeCode(code) ? code : (aliases[code] ?? 'H1')
}

export function timeframeSeconds(timeframe: string): number {
  return minutes[normalizeTimeframe(timeframe)] * 60
}
