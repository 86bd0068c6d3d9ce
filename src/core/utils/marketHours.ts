const CLOCK = new Intl.DateTimeFormat('en-US', {
  timeZone: 'America/New_York',
  weekday: 'short',
  hour: 'numeric',
  hourCycle: 'h23',
})
const WEEK_TURNS_AT = 17

/** The currency market's week runs from Sunday to Friday, 17:00 in New York, wherever the user is. */
export function marketStatus(time: Date): 'Open' | 'Closed' {
  const parts = CLOCK.formatToParts(time)
  const part = (name: string) => parts.find(({ type }) => type === name)?.value
  const day = part('weekday')
  const isEvening = Number(part('hour')) >= WEEK_TURNS_AT
  if (day === 'Fri') return isEvening ? 'Closed' : 'Open'
  if (day === 'Sun') return isEvening ? 'Open' : 'Closed'
  return day === 'Sat' ? 'Closed' : 'Open'
}
