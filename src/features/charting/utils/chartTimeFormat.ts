const DATE = { year: 'numeric', month: '2-digit', day: '2-digit' } as const
const CLOCK = { hour: '2-digit', minute: '2-digit', second: '2-digit', hourCycle: 'h23' } as const

/**
 * How the read-outs of a chart write the times of its candles: all by the same clock. A daily candle
 * belongs to a date, whatever the user's clock says there.
 */
export function chartTimeFormat(isDaily: boolean, withDate: boolean): Intl.DateTimeFormat {
  if (isDaily) return new Intl.DateTimeFormat(undefined, { ...DATE, timeZone: 'UTC' })
  return new Intl.DateTimeFormat(undefined, { ...(withDate && DATE), ...CLOCK })
}
