/*
 * Feeds the formatter tool output written as Python literals, along with texts that it must hand
 * back unchanged.
 */
import { expect, it } from 'vitest'
import { formatAssistantText } from './formatAssistantText'

it('lists the positions that the tool reports', () => {
  // None becomes null and its detail is left out, whereas a size of 0 is kept.
  const text = formatAssistantText(
    "✅ get_open_positions: [{'instrument': 'EUR_USD', 'side': 'buy', 'units': 1000, 'entry_price': 1.085, 'stop_loss': None, 'trade_id': '42', 'unrealized_pl': -3.2}, {'pair': 'GBP_USD', 'type': \"MARKET\", 'size': 0, 'time': \"trader's noon\"}, 5]",
  )
  expect(text.split('\n')).toEqual([
    'You currently have 3 open trade(s):',
    '',
    '1. EUR/USD BUY (#42)',
    '   size 1000 | entry 1.085 | uPnL -3.2',
    '2. GBP/USD MARKET',
    "   size 0 | opened trader's noon",
    '3. 5',
  ])
  expect(formatAssistantText(text)).toBe(text)
})

// An empty list is truthy, so positions is chosen in the second case and the trade under trades
// isn't counted.
it.each([
  ['get_open_positions: []'],
  ["get_open_positions: {'positions': [], 'trades': [{'instrument': 'EUR_USD'}]}"],
])('says that there are none in %s', (text) => {
  expect(formatAssistantText(text)).toBe('You currently have no open trades.')
})

it.each([
  ['  I called get_open_positions for you. '],
  ["get_open_positions: {'positions': 'none'}"],
  ['[{"symbol": "EUR_USD"}]'],
])('leaves %j alone', (text) => {
  expect(formatAssistantText(text)).toBe(text)
})
