export interface TableColumn<Row> {
  key: string
  label: string
  /** The text of the cell; it also sorts when `sortValue` is left out. A slot can draw more. */
  value?: (row: Row) => string | number | null | undefined
  sortValue?: (row: Row) => string | number | null | undefined
  isSortable?: boolean
  /** Figures stand at the end, where their places line up. */
  align?: 'start' | 'end'
  /** For a column of buttons: the label is only read out. */
  hidesLabel?: boolean
}

export interface TableSort {
  key: string
  isDescending: boolean
}

/** Rows without a value come last, whichever way the others are sorted. */
export function sortRows<Row>(
  rows: readonly Row[],
  columns: readonly TableColumn<Row>[],
  sort: TableSort | null,
): readonly Row[] {
  const column = columns.find(({ key }) => key === sort?.key)
  const read = column?.sortValue ?? column?.value
  if (!read) return rows
  const direction = sort?.isDescending ? -1 : 1
  return rows
    .map((row) => ({ row, value: read(row) ?? null }))
    .sort((a, b) => {
      if (a.value === null || b.value === null) {
        return Number(a.value === null) - Number(b.value === null)
      }
      return direction * compare(a.value, b.value)
    })
    .map(({ row }) => row)
}

function compare(a: string | number, b: string | number): number {
  if (typeof a === 'number' && typeof b === 'number') return a - b
  return String(a).localeCompare(String(b), 'en', { numeric: true })
}
