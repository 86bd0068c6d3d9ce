/*
 * Fixes the CSV text of a result and the name of its file, both against a set time. Values with a
 * comma are quoted while the title line stays as it is, and a name is reduced to characters that
 * suit a file.
 */
import { expect, it } from 'vitest'
import { csvFileName, resultCsv } from './resultExports'

/**
 * Late in the UTC day, so a date taken in a time zone further east would already be 1 February.
 */
const NOW = new Date('2025-01-31T23:30:00Z')

it('writes a result as CSV', () => {
  const metrics = [
    { label: 'Net Profit', value: '$1,200.00', rawValue: 1200 },
    { label: 'Sharpe Ratio', value: '0.00', rawValue: 0 },
  ]
  expect(
    resultCsv({ strategyName: 'A, B', status: 'completed' }, metrics, NOW).split('\n'),
  ).toEqual([
    'Backtest Results - A, B',
    'Generated: 2025-01-31T23:30:00.000Z',
    'Status: completed',
    '',
    'Metric,Value,Raw Value',
    'Net Profit,"$1,200.00",1200',
    'Sharpe Ratio,0.00,0',
  ])
})

it.each([
  ['EMA Cross 20/50', 'backtest_results_EMA_Cross_20_50_2025-01-31.csv'],
  ['', 'backtest_results_strategy_2025-01-31.csv'],
])('names the file of “%s”', (name, fileName) => {
  expect(csvFileName(name, NOW)).toBe(fileName)
})
