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

/** $1,234.50, -€12.00 */
export function moneyText(amount: number, currency: string): string {
  return currencyFormat(currency)?.format(amount) ?? `${plainFormat.format(amount)} ${currency}`
}

/** The sign stands first, also before a minus: $1,234.50, €-12.00 */
export function figureText(amount: number, currency: string): string {
  const sign = currencyFormat(currency)
    ?.formatToParts(0)
    .find(({ type }) => type === 'currency')?.value
  return `${sign === currency ? '' : (sign ?? '')}${plainFormat.format(amount)}`
}
