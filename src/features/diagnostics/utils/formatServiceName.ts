/** market_data → Market Data */
export function formatServiceName(name: string): string {
  // Letters after the first keep their case: ml_API becomes Ml API.
  return name
    .replaceAll('_', ' ')
    .replace(/[a-z0-9]+/gi, (word) => word[0]!.toUpperCase() + word.slice(1))
}
