/** An address from outside that is safe to link to, or null: "javascript:" is an address, too. */
export function toWebAddress(value: unknown): string | null {
  if (typeof value !== 'string' || !URL.canParse(value)) return null
  return /^https?:$/.test(new URL(value).protocol) ? value : null
}
