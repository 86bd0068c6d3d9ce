const twoDecimals = { minimumFractionDigits: 2, maximumFractionDigits: 2 }

const plainFormat = new Intl.NumberFormat('en-US', twoDecimals)
const currencyFormats = new Map<string, Intl.NumberFormat | null>()

/** Null for a code that is no currency. */
function currencyFormat(currency: string): Intl.NumberFormat | null {
  let format = currencyFormats.get(currency)
  if (format === undefined) {
    try {
      format = new Intl.NumberFormat('en-US', { style: 'currency', currency, ...twoDecimals })
    } catch {
      format = null
    }
    currencyFormats.set(currency, format)
  }
  return format
}

/** Less than half a cent is nothing, and no loss either: "-$0.00" would be one. */
const inCents = (amount: number) => Math.round(amount * 100) / 100 || 0

/** $1,234.50, -€12.00 */
export function moneyText(amount: number, currency: string): string {
  const rounded = inCents(amount)
  return currencyFormat(currency)?.format(rounded) ?? `${plainFormat.format(rounded)} ${currency}`
}

/** The sign stands first, also before a minus: $1,234.50, €-12.00 */
export function figureText(amount: number, currency: string): string {
  const sign = currencyFormat(currency)
    ?.formatToParts(0)
    .find(({ type }) => type === 'currency')?.value
  return `${sign === currency ? '' : (sign ?? '')}${plainFormat.format(inCents(amount))}`
}
