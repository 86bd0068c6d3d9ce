/*
 * Sorts one column of figures in both directions and not at all.
 */
import { expect, test } from 'vitest'
import { sortRows, type TableColumn } from './tableRows'

/**
 * As text, 100 would come before 9; and if descending merely reversed the result, null would come
 * first.
 */
const rows = [{ pips: 9 }, { pips: null }, { pips: -12.5 }, { pips: 100 }]
const columns: TableColumn<(typeof rows)[number]>[] = [
  { key: 'pips', label: 'Pips', value: ({ pips }) => pips },
]

test.each([
  [null, [9, null, -12.5, 100]],
  [{ key: 'pips', isDescending: false }, [-12.5, 9, 100, null]],
  [{ key: 'pips', isDescending: true }, [100, 9, -12.5, null]],
])('sorts figures as figures, unknown ones last: %j', (sort, expected) => {
  expect(sortRows(rows, columns, sort).map(({ pips }) => pips)).toEqual(expected)
})
