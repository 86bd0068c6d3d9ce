/*
 * Checks one exported row in full, the line after the headings.
 */
import { expect, test } from 'vitest'
import { readTrade } from '@/features/auto-trading/utils/tradeRecord'
import { tradesCsv } from './tradesCsv'

test('writes what is known, and no text that a spreadsheet would run', () => {
  const trade = readTrade(
    {
      id: 7,
      instrument: 'EUR_USD',
      side: 'short',
      units: -1000,
      open_price: 1.1,
      close_price: 1.09,
      close_time: '2027-01-04T10:00:00Z',
      realized_pl: -2.5,
      strategy: '=HYPERLINK("http://x","y")',
    },
    0,
  )
  // The unknown opening time leaves an empty cell. The strategy gets an apostrophe before its
  // equals sign, then quotes around it and its own quotes doubled.
  expect(tradesCsv([trade]).split('\r\n')[1]).toBe(
    '7,closed,EUR_USD,SELL,1000,,1.1,2027-01-04T10:00:00.000Z,1.09,-2.5,' +
      `"'=HYPERLINK(""http://x"",""y"")"`,
  )
})
