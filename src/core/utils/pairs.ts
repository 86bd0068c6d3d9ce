/** An upper-case currency pair joined by an underscore: `EUR_USD`. */
export type InstrumentCode = string

export const DEFAULT_INSTRUMENT: InstrumentCode = 'EUR_USD'

/** The pairs that pickers offer, in their order. */
export const PAIR_NAMES = [
  'EUR/USD',
  'GBP/USD',
  'USD/JPY',
  'AUD/USD',
  'USD/CAD',
  'NZD/USD',
  'USD/CHF',
  'EUR/GBP',
  'EUR/JPY',
  'GBP/JPY',
] as const

/** The pairs that accounts can trade, as filters and risk limits list them. */
export const availableInstruments = [
  'EUR_USD',
  'GBP_USD',
  'USD_JPY',
  'USD_CHF',
  'AUD_USD',
  'USD_CAD',
  'NZD_USD',
  'EUR_GBP',
  'EUR_JPY',
  'GBP_JPY',
  'CHF_JPY',
  'AUD_JPY',
  'CAD_JPY',
  'NZD_JPY',
] as const

/** `EURUSD`: one spelling for comparisons, and that of the strategy registry. */
export function pairLetters(pair: string): string {
  return pair.toUpperCase().replace(/[\s/\-_]/g, '')
}

/** `EUR_USD`, from that form, `EUR/USD`, `eur-usd` or `EURUSD`. */
export function toInstrumentCode(pair: string): InstrumentCode {
  const letters = pairLetters(pair)
  return letters.length === 6 ? `${letters.slice(0, 3)}_${letters.slice(3)}` : pair.trim()
}

/** `EUR/USD`, as the user reads it. */
export function toPairName(instrument: string): string {
  return toInstrumentCode(instrument).replace('_', '/')
}

const isYenPair = (instrument: string) => instrument.toUpperCase().includes('JPY')

export function pipSize(instrument: string): number {
  return isYenPair(instrument) ? 0.01 : 0.0001
}

export function priceDecimals(instrument: string): number {
  return isYenPair(instrument) ? 3 : 5
}

/** A price in the precision of its pair: 1.08512, 157.203. */
export function priceText(
  price: number | null | undefined,
  instrument: string,
  missing = '—',
): string {
  return typeof price === 'number' && Number.isFinite(price)
    ? price.toFixed(priceDecimals(instrument))
    : missing
}

/** A price difference in pips, with one decimal. */
export function pipsText(difference: number | null | undefined, instrument: string): string {
  const pips = (difference || 0) / pipSize(instrument)
  return (Number.isFinite(pips) ? pips : 0).toFixed(1)
}
