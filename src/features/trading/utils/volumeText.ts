/** 999, 1.3K, 2.0M */
export function volumeText(volume: number): string {
  // The larger unit is tried first; otherwise 2,000,000 would read 2000.0K.
  if (volume >= 1_000_000) return `${(volume / 1_000_000).toFixed(1)}M`
  if (volume >= 1000) return `${(volume / 1000).toFixed(1)}K`
  return String(volume)
}
