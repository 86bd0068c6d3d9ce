/**
 * Describes the economic releases that the simulated calendar can draw on, and lists them in one
 * fixed table. The small helpers below only shorten its rows. The schedule picks from the table
 * for each day and turns `hour` into whole minutes, so 23.83 becomes minute 1430, or 23:50. It
 * also takes the first row as the release that comes soon after a start, so the order of the rows
 * matters there.
 */
export interface Release {
  /**
   * The schedule hashes the name with the seed and the day to decide when a release takes place.
   * Renaming one moves it to other days, and two rows with the same name would fall on the same
   * days.
   */
  name: string
  currency: string
  /** Of the flag: US, EU, GB and so on. */
  country: string
  impact: 'High' | 'Medium' | 'Low'
  /** Time of day (UTC), in hours. */
  hour: number
  /** A usual figure and how far it strays; speeches have none. */
  figure?: { usual: number; strays: number; digits: number; unit: string }
  description: string
}

/**
 * Both numbers are in percentage points: `percent(2.8, 0.3)` means a usual 2.8% that strays by
 * 0.3.
 */
const percent = (usual: number, strays: number) => ({ usual, strays, digits: 1, unit: '%' })
/**
 * For plain numbers without a unit, which covers balances as well as survey results; the usual
 * figure may be negative, as for the trade balance.
 */
const index = (usual: number, strays: number) => ({ usual, strays, digits: 1, unit: '' })
/**
 * Takes numbers that already count thousands, so 160 stands for 160K and must not be written as
 * 160000.
 */
const thousands = (usual: number, strays: number) => ({ usual, strays, digits: 0, unit: 'K' })

/**
 * The figure comes last because it is optional: speeches, minutes and statements leave it out, and
 * their `figure` is then undefined.
 */
function release(
  country: string,
  currency: string,
  hour: number,
  impact: Release['impact'],
  name: string,
  description: string,
  figure?: Release['figure'],
): Release {
  return { country, currency, hour, impact, name, description, figure }
}

// prettier-ignore
export const RELEASES: readonly Release[] = [
  release('US', 'USD', 13.5, 'High', 'CPI y/y', 'Change of consumer prices within a year', percent(2.8, 0.3)),
  release('US', 'USD', 13.5, 'High', 'Non-Farm Payrolls', 'Change of employment outside farming', thousands(160, 70)),
  release('US', 'USD', 13.5, 'Medium', 'Initial Jobless Claims', 'First-time applications for benefits', thousands(225, 12)),
  release('US', 'USD', 13.5, 'High', 'Retail Sales m/m', 'Change of sales in shops and online', percent(0.3, 0.4)),
  release('US', 'USD', 15, 'High', 'ISM Services PMI', 'Survey of purchasing managers; above 50 is growth', index(52.5, 1.5)),
  release('US', 'USD', 15, 'Medium', 'Existing Home Sales', 'Sales of homes, yearly rate in thousands', thousands(4050, 120)),
  release('US', 'USD', 19, 'High', 'FOMC Meeting Minutes', 'Record of the last rate decision'),
  release('EU', 'EUR', 10, 'High', 'CPI Flash Estimate y/y', 'First estimate of inflation in the euro area', percent(2.1, 0.2)),
  release('EU', 'EUR', 10, 'Medium', 'ZEW Economic Sentiment', 'Survey of analysts; above 0 is optimism', index(18, 9)),
  release('EU', 'EUR', 9, 'Medium', 'Services PMI', 'Survey of purchasing managers; above 50 is growth', index(51.4, 0.8)),
  release('EU', 'EUR', 14.25, 'High', 'ECB Press Conference', 'The Governing Council explains its decision'),
  release('EU', 'EUR', 7, 'Low', 'German Industrial Production m/m', 'Change of output in factories and mines', percent(0.1, 0.9)),
  release('GB', 'GBP', 7, 'High', 'GDP m/m', 'Change of everything produced', percent(0.1, 0.2)),
  release('GB', 'GBP', 7, 'Medium', 'Claimant Count Change', 'Change of people claiming benefits', thousands(18, 14)),
  release('GB', 'GBP', 9.5, 'Medium', 'Construction PMI', 'Survey of purchasing managers; above 50 is growth', index(48.8, 1.6)),
  release('JP', 'JPY', 23.5, 'Medium', 'Tokyo Core CPI y/y', 'Change of consumer prices in the capital', percent(2.4, 0.3)),
  release('JP', 'JPY', 23.83, 'Low', 'Current Account', 'Balance with the rest of the world, trillions of yen', index(2.4, 0.6)),
  release('CA', 'CAD', 13.5, 'High', 'Employment Change', 'Change of people at work', thousands(22, 30)),
  release('CA', 'CAD', 14.75, 'High', 'BOC Rate Statement', 'Decision on the overnight rate, with its reasons'),
  release('AU', 'AUD', 0.5, 'High', 'Unemployment Rate', 'Share of people looking for work', percent(4.1, 0.1)),
  release('AU', 'AUD', 1.5, 'Medium', 'NAB Business Confidence', 'Survey of companies; above 0 is confidence', index(3, 4)),
  release('NZ', 'NZD', 21.75, 'Medium', 'Trade Balance', 'Exports less imports, millions', index(-320, 400)),
  release('CH', 'CHF', 7.5, 'Medium', 'CPI m/m', 'Change of consumer prices within a month', percent(0.1, 0.2)),
  release('CH', 'CHF', 8, 'Low', 'KOF Economic Barometer', 'Composite of leading indicators', index(100.5, 2)),
]
