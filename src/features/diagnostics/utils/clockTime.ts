/** The time of day in the user's own way. */
export function formatTime(time: Date | null | undefined): string {
  return time ? time.toLocaleTimeString() : 'Never'
}
