/**
 * Goes by the device's local hour; night spans midnight, hence the two-sided test.
 */
export function timeOfDay(time: Date): 'morning' | 'afternoon' | 'evening' | 'night' {
  const hour = time.getHours()
  if (hour < 5 || hour >= 20) return 'night'
  if (hour < 12) return 'morning'
  return hour < 17 ? 'afternoon' : 'evening'
}
