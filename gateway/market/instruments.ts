import { CURRENCIES, type CurrencyCode } from './currencies'

export interface Instrument {
  /** Such as EUR_USD. */
  code: string
  base: CurrencyCode
  quote: CurrencyCode
  /** Decimals of a price; the last one is a tenth of a pip. */
  digits: number
  pip: number
  /** Usual distance of bid and ask, in the price's last decimal. */
  spread: number
}

const MAJORS = ['EUR_USD', 'GBP_USD', 'USD_JPY', 'AUD_USD', 'USD_CAD', 'USD_CHF', 'NZD_USD']

function describe(base: CurrencyCode, quote: CurrencyCode): Instrument {
  const code = `${base}_${quote}`
  const yen = quote === 'JPY'
  const spread = code === 'EUR_USD' || code === 'USD_JPY' ? 10 : MAJORS.includes(code) ? 14 : 22
  return { code, base, quote, digits: yen ? 3 : 5, pip: yen ? 0.01 : 0.0001, spread }
}

const codes = Object.keys(CURRENCIES) as CurrencyCode[]
const pairs = codes.flatMap((base, index) =>
  codes.slice(index + 1).map((quote) => describe(base, quote)),
)

/** All pairs of the market, the majors first. */
export const INSTRUMENTS: readonly Instrument[] = [
  ...MAJORS.flatMap((code) => pairs.filter((pair) => pair.code === code)),
  ...pairs.filter((pair) => !MAJORS.includes(pair.code)),
]

const byCode = new Map(INSTRUMENTS.map((instrument) => [instrument.code, instrument]))

export function findInstrument(code: string): Instrument | undefined {
  return byCode.get(code)
}
