const SATURDAY = 6
const SUNDAY = 0
const FRIDAY = 5
const FRIDAY_CLOSE_HOUR = 17

/** By the clock of the device. */
export function marketStatus(time: Date): 'Open' | 'Closed' {
  const day = time.getDay()
  if (day === SATURDAY || day === SUNDAY) return 'Closed'
  return day === FRIDAY && time.getHours() >= FRIDAY_CLOSE_HOUR ? 'Closed' : 'Open'
}

export function timeOfDay(time: Date): 'morning' | 'afternoon' | 'evening' | 'night' {
  const hour = time.getHours()
  if (hour < 5 || hour >= 20) return 'night'
  if (hour < 12) return 'morning'
  return hour < 17 ? 'afternoon' : 'evening'
}
