/** The number in a number or a decimal text, as the gateway sends both; null for anything else. */
export function toNumber(value: unknown): number | null {
  if (typeof value === 'string' && value.trim() === '') return null
  const number = typeof value === 'string' ? Number(value) : value
  return typeof number === 'number' && Number.isFinite(number) ? number : null
}

/** A number with commas as number fields take it: 0,5 is 0.5; 1,234.50 and 1.234,50 are 1234.50. */
export function withDecimalPoint(text: string): string {
  const hasThousands = /^\D*[1-9]\d{0,2}(,\d{3})+(?!\d)/.test(text)
  return hasThousands ? text.replaceAll(',', '') : text.replaceAll('.', '').replace(',', '.')
}
